/*
 * Gives a column heading that opens a menu of states, of which one can be chosen, or all. The
 * chosen value belongs to the parent; only whether the menu is open is kept here. Opening moves
 * the focus to the checked option, the arrow keys walk the list from there, and choosing reports
 * the state, closes the menu and gives the focus back to the heading.
 */
import { type KeyboardEvent, useEffect, useRef, useState } from "react";
import { iconSelectedMark as SelectedMark } from "../ui/icons/iconSet";
import { joinClasses } from "../ui/joinClasses";
import { LAYERS } from "../ui/layers";
import { MenuDesplegable } from "../ui/menus/MenuDesplegable";
import { iconChevronDown as ChevronDown } from "../ui/toolbar";
import styles from "./FiltroEstado.module.css";

interface Props {
  /** Empty: all. */
  value: string;
  /**
   * May hold repeats and empty strings, as when taken straight from the rows: both are removed
   * before the options are drawn.
   */
  estados: readonly string[];
  /**
   * Receives an empty string when all states are chosen.
   */
  onChange: (estado: string) => void;
}

const TODOS = "Todos los estados";

/** The head of a state column, which shows one state of it or all. */
export function FiltroEstado({ value, estados, onChange }: Props) {
  const [abierto, setAbierto] = useState(false);
  const boton = useRef<HTMLButtonElement>(null);
  const lista = useRef<HTMLDivElement>(null);
  // The empty string comes first and stands for all, so empty states are filtered out to keep it
  // single. For example B, empty, A, B gives empty, B, A, in order of first appearance.
  const opciones = ["", ...new Set(estados.filter((estado) => estado !== ""))];

  // Waits for the render that opens the menu, because the options must be in the page before one
  // can take the focus. If the value isn't among the options, none is checked and the focus stays
  // where it was.
  useEffect(() => {
    if (!abierto) return;
    lista.current?.querySelector<HTMLElement>("[aria-checked=true]")?.focus({ preventScroll: true });
  }, [abierto]);

  const elegir = (estado: string) => {
    onChange(estado);
    setAbierto(false);
    // The focused option goes away with the menu; without this the keyboard user would lose their
    // place on the page.
    boton.current?.focus();
  };
  const recorrer = (evento: KeyboardEvent) => {
    // Tab closes the menu without cancelling the key, so the browser still moves the focus on by
    // itself.
    if (evento.key === "Tab") return setAbierto(false);
    const botones = [...(lista.current?.querySelectorAll("button") ?? [])];
    const actual = botones.findIndex((opcion) => opcion.matches(":focus"));
    // End uses -1 because at() counts negative places from the end. Keys outside this table give
    // undefined and keep their normal effect, so Enter and Space still press the focused option.
    const destino = { ArrowDown: actual + 1, ArrowUp: actual - 1, Home: 0, End: -1 }[evento.key];
    if (destino === undefined) return;
    evento.preventDefault();
    // The remainder and at() together make the list go round. With four options, down from the
    // last gives 4 % 4 = 0, the first, and up from the first gives -1, the last.
    botones.at(destino % botones.length)?.focus();
  };

  return (
    <MenuDesplegable
      abierto={abierto}
      onCerrar={() => setAbierto(false)}
      etiquetaAccesible="Filtrar por estado"
      alineacion="izquierda"
      panelStyle={{ width: 210, zIndex: LAYERS.listPanel }}
      boton={
        <button
          ref={boton}
          type="button"
          data-control-size="menu"
          className={joinClasses(styles.boton, value !== "" && styles.filtrado)}
          aria-label={value === "" ? "Filtrar por estado" : `Filtrar por estado: ${value}`}
          aria-haspopup="menu"
          aria-expanded={abierto}
          title={value || TODOS}
          onClick={() => setAbierto(!abierto)}
          onKeyDown={(evento) => {
            if (evento.key !== "ArrowDown" && evento.key !== "ArrowUp") return;
            // Keeps the arrow from scrolling the page while it opens the menu.
            evento.preventDefault();
            setAbierto(true);
          }}
        >
          Estado
          <ChevronDown size={14} aria-hidden />
        </button>
      }
    >
      <div ref={lista} role="none" className={styles.opciones} onKeyDown={recorrer}>
        {opciones.map((estado) => (
          <button
            key={estado}
            type="button"
            role="menuitemradio"
            aria-checked={estado === value}
            tabIndex={-1}
            data-control-size="menu"
            className={styles.opcion}
            onClick={() => elegir(estado)}
          >
            {estado || TODOS}
            {estado === value && <SelectedMark size={14} aria-hidden />}
          </button>
        ))}
      </div>
    </MenuDesplegable>
  );
}
