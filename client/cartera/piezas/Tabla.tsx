import { Fragment, type KeyboardEvent, type ReactNode } from "react";
import { joinClasses } from "../../ui/joinClasses";
import report from "../../ui/styles/reportTableStyles.module.css";
import styles from "./piezas.module.css";

export interface Columna<Fila> {
  titulo: string;
  celda: (fila: Fila) => ReactNode;
  /** Amounts stand under each other at the end of their column. */
  importe?: boolean;
  /** Buttons need no heading over them on a phone. */
  acciones?: boolean;
}

interface Props<Fila> {
  etiqueta: string;
  columnas: readonly Columna<Fila>[];
  filas: readonly Fila[];
  /** What opens under a row, such as the form that corrects it. */
  bajoFila?: (fila: Fila) => ReactNode;
  /** Makes a button of the whole row. */
  alElegir?: { nombre: (fila: Fila) => string; elegir: (fila: Fila) => void; bloqueada: boolean };
}

/** Rows of the receivables: a table where there is room, and a card for each row on phones. */
export function Tabla<Fila extends { id: string }>({
  etiqueta,
  columnas,
  filas,
  bajoFila,
  alElegir,
}: Props<Fila>) {
  return (
    <div className={joinClasses(report.list, styles.tabla)}>
      <table className={report.table} aria-label={etiqueta}>
        <thead data-colores-fijos>
          <tr>
            {columnas.map(({ titulo, importe = false, acciones = false }) => (
              <th key={titulo} className={importe ? report.right : undefined} scope="col">
                {acciones ? <span className={styles.soloLeido}>{titulo}</span> : titulo}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {filas.map((fila) => {
            const debajo = bajoFila?.(fila);
            return (
              <Fragment key={fila.id}>
                <tr {...(alElegir && atributosDeBoton(fila, alElegir))}>
                  {columnas.map(({ titulo, celda, importe = false, acciones = false }) => (
                    <td
                      key={titulo}
                      data-titulo={acciones ? undefined : titulo}
                      className={joinClasses(importe && styles.importe, acciones && styles.acciones)}
                    >
                      {celda(fila)}
                    </td>
                  ))}
                </tr>
                {debajo && (
                  <tr className={styles.bajoFila}>
                    <td colSpan={columnas.length}>{debajo}</td>
                  </tr>
                )}
              </Fragment>
            );
          })}
        </tbody>
      </table>
    </div>
  );
}

function atributosDeBoton<Fila>(
  fila: Fila,
  { nombre, elegir, bloqueada }: NonNullable<Props<Fila>["alElegir"]>,
) {
  const pulsar = () => !bloqueada && elegir(fila);
  return {
    className: styles.elegible,
    tabIndex: 0,
    "aria-label": nombre(fila),
    onClick: pulsar,
    onKeyDown: (event: KeyboardEvent) => {
      if (event.target !== event.currentTarget || (event.key !== "Enter" && event.key !== " ")) return;
      event.preventDefault();
      pulsar();
    },
  };
}
