/*
 * Draws a button with the label of the chosen option and, below it, a menu panel that lists the
 * options and may carry a search field. The caller owns `value`; state here is no more than
 * whether the panel was opened and what was typed. Options go through `search` to `OpcionesLista`,
 * and a click on a row or Enter in the search comes back through `choose`, which tells the caller,
 * closes and returns the focus. The folded texts that `search` compares are kept for the whole
 * module, so selectors that are given the same option objects share them.
 */
import {
  type CSSProperties,
  type FocusEvent,
  type KeyboardEvent,
  type MouseEvent,
  useId,
  useRef,
  useState,
} from "react";
import { contienePalabras, palabrasDeBusqueda, plegar } from "#domain/texto";
import { iconChevronDown as ChevronDown } from "../icons/iconSet";
import { joinClasses } from "../joinClasses";
import { LAYERS } from "../layers";
import { CampoBusqueda, type OpcionMenu } from "../toolbar";
import { MenuDesplegable } from "./MenuDesplegable";
import { OpcionesLista, type TamanoLista, type TonoSeleccion } from "./OpcionesLista";
import styles from "./SelectorLista.module.css";

export interface SelectorListaProps {
  /**
   * Each `valor` must be unique: it is the React key of its row and what `value` is compared with.
   */
  opciones: readonly OpcionMenu[];
  value: string;
  onChange: (valor: string) => void;
  etiquetaAccesible: string;
  placeholder?: string;
  disabled?: boolean;
  id?: string;
  className?: string;
  buttonStyle?: CSSProperties;
  wrapperStyle?: CSSProperties;
  /**
   * Spread after the width, so a `width` in here wins over `anchoPanel`.
   */
  panelStyle?: CSSProperties;
  anchoPanel?: number;
  alineacion?: "derecha" | "izquierda";
  buscable?: boolean;
  placeholderBusqueda?: string;
  /** What it says while the whole list is empty: it may be on its way still, and a search says nothing about it. */
  sinOpciones?: string;
  tamano?: TamanoLista;
  tonoSeleccion?: TonoSeleccion;
  /** For labels that are names: lists write theirs in lower case. */
  conMayusculas?: boolean;
}

/**
 * Enter and Space aren't needed here: the browser turns them into a click on a button.
 */
const OPENING_KEYS = ["ArrowDown", "ArrowUp", "Home", "End"];

export function SelectorLista({
  opciones,
  value,
  onChange,
  etiquetaAccesible,
  placeholder = "Seleccionar",
  disabled = false,
  id,
  className,
  buttonStyle,
  wrapperStyle,
  panelStyle,
  anchoPanel = 300,
  alineacion = "izquierda",
  buscable = false,
  placeholderBusqueda = "Buscar",
  sinOpciones,
  tamano = "compacto",
  tonoSeleccion = "verde",
  conMayusculas = false,
}: SelectorListaProps) {
  const [opened, setOpened] = useState(false);
  // Also the key of `OpcionesLista`: each new text mounts the rows afresh, so the count of drawn
  // rows starts over.
  const [query, setQuery] = useState("");
  const trigger = useRef<HTMLButtonElement>(null);
  const panelId = useId();

  // Derived, so the panel is already shut in the very render in which `disabled` arrives.
  const open = opened && !disabled;
  const shown = search(opciones, query);
  // Looked up in all options, not in `shown`: the button keeps its label while a search hides the
  // chosen row.
  const chosen = opciones.find(({ valor }) => valor === value);
  const label = chosen?.etiqueta ?? placeholder;
  const text = conMayusculas ? label : label.toLocaleLowerCase("es");

  // Setting state while rendering makes React render again at once, and then `opened` is false, so
  // it doesn't loop. Without this the list would open by itself as soon as `disabled` is lifted.
  if (disabled && opened) close();

  // Leaves the focus where it is, for the cases in which it has already gone elsewhere. The text
  // is cleared too, so the next opening shows the whole list.
  function close() {
    setOpened(false);
    setQuery("");
  }

  function closeToTrigger() {
    close();
    trigger.current?.focus();
  }

  function choose(valor: string) {
    onChange(valor);
    closeToTrigger();
  }

  /** Whoever has typed what he looks for takes the first that was found. */
  function chooseFirst(event: KeyboardEvent) {
    if (event.key !== "Enter") return;
    // Comes before the checks below, so Enter doesn't submit a surrounding form even when nothing
    // is chosen.
    event.preventDefault();
    const first = shown.find(({ deshabilitada }) => !deshabilitada);
    // While the text is blank the first row is no answer to anything, so Enter leaves the value
    // alone.
    if (query.trim() !== "" && first) choose(first.valor);
  }

  // Focus that moves between the search field and the rows stays within the panel and keeps it
  // open. When nothing takes the focus, `relatedTarget` is null, passes both checks and the list
  // closes.
  function closeWhenLeft({ relatedTarget }: FocusEvent) {
    // The button's own click decides here; closing first would make that click open the list
    // again.
    if (relatedTarget === trigger.current) return;
    if (relatedTarget instanceof Element && relatedTarget.closest(`[id="${panelId}"]`)) return;
    close();
  }

  return (
    <MenuDesplegable
      abierto={open}
      onCerrar={close}
      etiquetaAccesible={etiquetaAccesible}
      alineacion={alineacion}
      className="selector-lista-sistema"
      style={{ minWidth: 0, maxWidth: "100%", ...wrapperStyle }}
      panelId={panelId}
      panelStyle={{ width: anchoPanel, border: 0, zIndex: LAYERS.listPanel, ...panelStyle }}
      boton={
        <button
          ref={trigger}
          id={id}
          type="button"
          data-control-size="standard"
          data-thumb-room
          className={joinClasses(
            "control-selector selector-lista-sistema-boton",
            styles.boton,
            tamano === "legible" && styles.legible,
            className,
          )}
          style={buttonStyle && { ...buttonStyle, border: 0, boxShadow: "none" }}
          aria-label={etiquetaAccesible}
          aria-haspopup="menu"
          aria-expanded={open}
          aria-controls={open ? panelId : undefined}
          title={text}
          disabled={disabled}
          onMouseDown={open ? keepFocus : undefined}
          onClick={() => (open ? close() : setOpened(true))}
          onKeyDown={(event) => {
            if (open || !OPENING_KEYS.includes(event.key)) return;
            // Keeps the arrows, Home and End from scrolling the page as well.
            event.preventDefault();
            setOpened(true);
          }}
        >
          <span className="control-selector__texto">{text}</span>
          <ChevronDown className="control-selector__flecha" aria-hidden />
        </button>
      }
      resumen={
        buscable && (
          <div role="none" onBlur={closeWhenLeft}>
            <CampoBusqueda
              data-control-size="search"
              className={joinClasses(styles.busqueda, tamano === "legible" && styles.legible)}
              autoComplete="off"
              placeholder={placeholderBusqueda}
              aria-label={placeholderBusqueda}
              value={query}
              onChange={(event) => setQuery(event.target.value)}
              onClear={() => setQuery("")}
              onKeyDown={chooseFirst}
            />
          </div>
        )
      }
    >
      <div role="none" onBlur={closeWhenLeft} onMouseDown={keepFocus}>
        <OpcionesLista
          key={query}
          opciones={shown}
          value={value}
          tamano={tamano}
          tonoSeleccion={tonoSeleccion}
          conMayusculas={conMayusculas}
          desdeArriba={buscable}
          vacia={
            (opciones.length === 0 && sinOpciones) ||
            (query.trim() ? "Sin resultados" : "Sin opciones disponibles")
          }
          onElegir={choose}
        />
      </div>
    </MenuDesplegable>
  );
}

/** Some browsers take the focus away when a button is pressed; the list would close before the press counts. */
function keepFocus(event: MouseEvent) {
  // Stops just the move of the focus; the click still follows.
  event.preventDefault();
}

/** Folded once an option, not once a key. One text a line; the last is its code. */
const foldedTexts = new WeakMap<OpcionMenu, string>();

/**
 * Remembered by object, not by content: an option changed in place would keep its old text, so
 * changes must come as new objects.
 */
function foldedText(opcion: OpcionMenu): string {
  const { valor, etiqueta, grupo, detalle, codigo } = opcion;
  // The line breaks keep a search from matching the end of one field together with the start of
  // the next.
  const text = foldedTexts.get(opcion) ?? [valor, etiqueta, grupo, detalle, codigo].map(plegar).join("\n");
  foldedTexts.set(opcion, text);
  return text;
}

/** What was typed stands in one piece where it can; among thousands of products people type a word of each part. */
function search(opciones: readonly OpcionMenu[], query: string): readonly OpcionMenu[] {
  const folded = plegar(query);
  // Hands back the same array, so the slices that `OpcionesLista` memoizes by it stay valid from
  // render to render.
  if (folded === "") return opciones;
  // One code may be part of another, and whoever scans doesn't look which one comes first.
  const scanned = opciones.filter((opcion) => opcion.codigo && foldedText(opcion).endsWith(`\n${folded}`));
  // With the codes 123 and 9123, typing 123 stops here with the first alone, since the line break
  // before it demands the whole code.
  if (scanned.length > 0) return scanned;
  const found = opciones.filter((opcion) => foldedText(opcion).includes(folded));
  if (found.length > 0) return found;
  // "123 andres" gets this far for "Camión de Andrés" with detail "ABC 123": both words are there,
  // but in different fields and the other way round.
  const words = palabrasDeBusqueda(query);
  return opciones.filter((opcion) => contienePalabras(foldedText(opcion), words));
}
