/*
 * Draws a long table as a window of rows between two blank ones that take the room of the rest, so
 * that the scroll bar keeps its length. The hook measures the table body through the ref and
 * answers with row positions and the two heights.
 */
import { useRef } from "react";
import { joinClasses } from "../joinClasses";
import lista from "../styles/reportTableStyles.module.css";
import styles from "./lists.module.css";
import { Cabeza, FilaDeTabla, type Filas } from "./Tabla";
import { useFilasALaVista } from "./useFilasALaVista";

/** A `Tabla` of thousands: only the rows in view are drawn, and all have one height. */
export function TablaLarga<Fila>({
  etiqueta,
  filas,
  ...comoSeVen
}: Omit<Filas<Fila>, "bajoFila"> & { etiqueta: string; filas: readonly Fila[] }) {
  const cuerpo = useRef<HTMLTableSectionElement>(null);
  const { aLaVista, antes, despues } = useFilasALaVista(cuerpo, filas.length);
  return (
    <div className={joinClasses(lista.list, lista.plainHeader, styles.lista, styles.larga)}>
      <table className={lista.table} aria-label={etiqueta}>
        <Cabeza columnas={comoSeVen.columnas} />
        <tbody ref={cuerpo}>
          <Hueco alto={antes} />
          {aLaVista.map((lugar) => {
            const fila = filas[lugar];
            // The key is the position, since a row needs no `id` here.
            return fila && <FilaDeTabla key={lugar} fila={fila} {...comoSeVen} />;
          })}
          <Hueco alto={despues} />
        </tbody>
      </table>
    </div>
  );
}

/**
 * `aria-hidden` also keeps it out of the hook's measuring of row heights. With 100 rows of 61 px
 * before the first drawn one, `alto` is 6100; at 0 nothing is drawn.
 */
function Hueco({ alto }: { alto: number }) {
  return alto > 0 && <tr aria-hidden className={styles.hueco} style={{ "--alto": `${alto}px` }} />;
}
