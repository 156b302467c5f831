import { Fragment, type KeyboardEvent, type ReactNode, useState } from "react";
import { joinClasses } from "../joinClasses";
import lista from "../styles/reportTableStyles.module.css";
import { BotonAccion } from "../toolbar";
import styles from "./lists.module.css";
import { Vacia } from "./Vacia";

export interface Columna<Fila> {
  /** Stands above the column; on a card beside each value. */
  titulo: string;
  /** In place of the title: a filter. */
  cabecera?: ReactNode;
  celda: (fila: Fila) => ReactNode;
  /** Amounts stand under each other at the end of their column. */
  derecha?: boolean;
  /** What a row is known by: it heads the card. */
  principal?: boolean;
  /** The buttons of a row; a card needs no title beside them. */
  acciones?: boolean;
}

interface Filas<Fila> {
  columnas: readonly Columna<Fila>[];
  /** What opens under a row, such as the form that corrects it. */
  bajoFila?: (fila: Fila) => ReactNode;
  /** Makes a button of the whole row. */
  alElegir?: { nombre: (fila: Fila) => string; elegir: (fila: Fila) => void; bloqueada: boolean };
}

/**
 * The list of a screen. Where it is narrow each row is a card. Of a long one `tramo` rows are drawn, and as many more
 * each time that they are asked for: give it a `key` of its filter, so that another search begins at the top.
 */
export function Tabla<Fila extends { id: string }>({
  etiqueta,
  filas,
  vacia,
  ocupada = false,
  tramo = Number.POSITIVE_INFINITY,
  ...comoSeVen
}: Filas<Fila> & {
  etiqueta: string;
  filas: readonly Fila[];
  /** What is told when there are no rows. */
  vacia?: string | false;
  ocupada?: boolean;
  tramo?: number;
}) {
  const [visibles, setVisibles] = useState(tramo);
  return (
    <div className={joinClasses(lista.list, lista.plainHeader, styles.lista)}>
      <table className={lista.table} aria-label={etiqueta} aria-busy={ocupada}>
        <thead data-colores-fijos>
          <tr>
            {comoSeVen.columnas.map(({ titulo, cabecera, derecha, acciones }) => (
              <th
                key={titulo}
                scope="col"
                data-filtro={cabecera !== undefined || undefined}
                className={derecha || acciones ? lista.right : undefined}
              >
                {cabecera ?? titulo}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {filas.slice(0, visibles).map((fila) => (
            <FilaDeTabla key={fila.id} fila={fila} {...comoSeVen} />
          ))}
        </tbody>
      </table>
      {filas.length === 0 && vacia && <Vacia>{vacia}</Vacia>}
      {filas.length > visibles && (
        <div className={styles.mas}>
          <BotonAccion onClick={() => setVisibles(visibles + tramo)}>
            Mostrar más ({filas.length - visibles})
          </BotonAccion>
        </div>
      )}
    </div>
  );
}

function FilaDeTabla<Fila>({ fila, columnas, bajoFila, alElegir }: Filas<Fila> & { fila: Fila }) {
  const debajo = bajoFila?.(fila);
  return (
    <Fragment>
      <tr {...(alElegir && atributosDeBoton(fila, alElegir))}>
        {columnas.map(({ titulo, celda, derecha, principal, acciones }) => {
          const contenido = celda(fila);
          return acciones ? (
            <td key={titulo} className={lista.right}>
              {contenido && <div className={styles.acciones}>{contenido}</div>}
            </td>
          ) : (
            <td
              key={titulo}
              data-titulo={titulo}
              data-principal={principal || undefined}
              className={derecha ? lista.right : undefined}
            >
              {contenido}
            </td>
          );
        })}
      </tr>
      {debajo && (
        <tr className={styles.bajoFila}>
          <td colSpan={columnas.length}>{debajo}</td>
        </tr>
      )}
    </Fragment>
  );
}

function atributosDeBoton<Fila>(
  fila: Fila,
  { nombre, elegir, bloqueada }: NonNullable<Filas<Fila>["alElegir"]>,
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
