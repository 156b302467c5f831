/*
 * Puts a button in a column's head that opens a menu of options, of which one is chosen. The
 * caller owns the chosen value and does the filtering; only whether the menu is open is kept here.
 * A choice goes out through `onChange`, then the menu closes and focus returns to the button. An
 * empty value counts as no filter, and any other marks the button as filtered.
 */
import { useRef, useState } from "react";
import { iconSelectedMark as SelectedMark } from "../icons/iconSet";
import { joinClasses } from "../joinClasses";
import { LAYERS } from "../layers";
import { iconChevronDown as ChevronDown, type OpcionMenu } from "../toolbar";
import styles from "./FiltroColumna.module.css";
import { MenuDesplegable } from "./MenuDesplegable";

interface Props {
  titulo: string;
  /** The first one, with an empty value, shows everything. */
  opciones: readonly OpcionMenu[];
  /**
   * Compared with each option's `valor`, both for the tick in the menu and for the button's text.
   */
  value: string;
  onChange: (valor: string) => void;
  /** Names the menu. */
  etiquetaAccesible: string;
  /** What the button is called, where its title and the choice don't say enough. */
  etiquetaBoton?: string;
}

/** The head of a table's column that also chooses which rows are shown. */
export function FiltroColumna({
  titulo,
  opciones,
  value,
  onChange,
  etiquetaAccesible,
  etiquetaBoton,
}: Props) {
  const [abierto, setAbierto] = useState(false);
  const boton = useRef<HTMLButtonElement>(null);
  const elegida = opciones.find(({ valor }) => valor === value)?.etiqueta ?? "Todos";

  const elegir = (valor: string) => {
    onChange(valor);
    setAbierto(false);
    // The pressed entry goes away with the menu, and focus would be lost with it. The button
    // stays, so keyboard users go on from there.
    boton.current?.focus();
  };

  return (
    <MenuDesplegable
      abierto={abierto}
      onCerrar={() => setAbierto(false)}
      etiquetaAccesible={etiquetaAccesible}
      alineacion="izquierda"
      panelStyle={{ width: 260, zIndex: LAYERS.listPanel }}
      boton={
        <button
          ref={boton}
          type="button"
          data-control-size="menu"
          data-filtered={value !== "" || undefined}
          className={joinClasses(styles.boton, value !== "" && styles.filtrado)}
          aria-label={etiquetaBoton ?? `${titulo}: ${elegida}`}
          aria-haspopup="menu"
          aria-expanded={abierto}
          title={elegida}
          onClick={() => setAbierto(!abierto)}
          onKeyDown={(evento) => {
            // Enter and Space already press the button by themselves; only the arrows need help.
            if (evento.key !== "ArrowDown" && evento.key !== "ArrowUp") return;
            // Otherwise the arrow would scroll the page as well.
            evento.preventDefault();
            // Opens but never toggles, unlike a click. Once open, the menu itself moves focus to
            // the chosen entry, or to the first if none is.
            setAbierto(true);
          }}
        >
          {titulo}
          <ChevronDown size={14} aria-hidden />
        </button>
      }
    >
      <div role="none" className={styles.opciones}>
        {opciones.map(({ valor, etiqueta }) => (
          <button
            key={valor}
            type="button"
            role="menuitemradio"
            aria-checked={valor === value}
            tabIndex={-1}
            data-control-size="menu"
            className={styles.opcion}
            onClick={() => elegir(valor)}
          >
            {etiqueta}
            {valor === value && <SelectedMark size={14} aria-hidden />}
          </button>
        ))}
      </div>
    </MenuDesplegable>
  );
}
