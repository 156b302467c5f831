import { Fragment } from "react";
import { iconSelectedMark as SelectedMark } from "../icons/iconSet";
import { joinClasses } from "../joinClasses";
import type { OpcionMenu } from "../toolbar";
import styles from "./SelectorLista.module.css";

export type TamanoLista = "compacto" | "legible";
export type TonoSeleccion = "verde" | "neutro";

interface OpcionesListaProps {
  opciones: readonly OpcionMenu[];
  value: string;
  tamano: TamanoLista;
  tonoSeleccion: TonoSeleccion;
  /** Labels as they are written; else in lower case. */
  conMayusculas: boolean;
  vacia: string;
  onElegir: (valor: string) => void;
}

/** The rows of a `SelectorLista`. A group's heading shows wherever the group changes from one row to the next. */
export function OpcionesLista({
  opciones,
  value,
  tamano,
  tonoSeleccion,
  conMayusculas,
  vacia,
  onElegir,
}: OpcionesListaProps) {
  const size = tamano === "legible" && styles.legible;
  if (opciones.length === 0) return <p className={joinClasses(styles.vacia, size)}>{vacia}</p>;
  return opciones.map((opcion, index) => {
    const chosen = opcion.valor === value;
    const opensGroup = opcion.grupo && opcion.grupo !== opciones[index - 1]?.grupo;
    return (
      <Fragment key={opcion.valor}>
        {opensGroup && <p className={joinClasses(styles.grupo, size)}>{opcion.grupo}</p>}
        <button
          type="button"
          role="menuitemradio"
          aria-checked={chosen}
          tabIndex={-1}
          data-control-size="menu"
          className={joinClasses(styles.opcion, size, chosen && styles[tonoSeleccion])}
          style={{ color: opcion.color }}
          disabled={opcion.deshabilitada}
          onClick={() => onElegir(opcion.valor)}
        >
          {opcion.colorIndicador && (
            <span className={styles.indicador} style={{ background: opcion.colorIndicador }} aria-hidden />
          )}
          <span className={styles.textos}>
            <span>{conMayusculas ? opcion.etiqueta : opcion.etiqueta.toLocaleLowerCase("es")}</span>
            {opcion.detalle && <span className={styles.detalle}>{opcion.detalle}</span>}
          </span>
          {chosen && <SelectedMark size={14} className={styles.marca} aria-hidden />}
        </button>
      </Fragment>
    );
  });
}
