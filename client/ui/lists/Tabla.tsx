import { type MouseEvent, type ReactNode, useState } from "react";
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
  /** The one amount that a row is about: it stands as `derecha`, and on a card in bold beside what heads it. */
  importe?: boolean;
  /** Says by itself what it is, as a date or a state does: a card shows it without its title. */
  sola?: boolean;
  /** A code or a number of a document: it stays whole, also where it has a hyphen. */
  codigo?: boolean;
  /** What a row is known by: it heads the card. */
  principal?: boolean;
  /** The buttons of a row; a card needs no title beside them. */
  acciones?: boolean;
  /** The box that marks a row. Where a press on the row does nothing else, it marks it too. */
  marca?: boolean;
}

export interface Filas<Fila> {
  columnas: readonly Columna<Fila>[];
  /** What opens under a row, such as the form that corrects it. */
  bajoFila?: (fila: Fila) => ReactNode;
  /** What a row is known by becomes a button, for keys; a press anywhere on the row is one on it. */
  alElegir?: {
    elegir: (fila: Fila) => void;
    /** What the button says to who can't see it, in place of its text. */
    nombre?: (fila: Fila) => string;
    /** Whether it is the one that was chosen. */
    elegida?: (fila: Fila) => boolean;
    bloqueada?: boolean;
  };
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
  vacia?: ReactNode;
  ocupada?: boolean;
  tramo?: number;
}) {
  const [visibles, setVisibles] = useState(tramo);
  return (
    <div className={joinClasses(lista.list, lista.plainHeader, styles.lista)}>
      <table className={lista.table} aria-label={etiqueta} aria-busy={ocupada}>
        <Cabeza columnas={comoSeVen.columnas} />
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

export function Cabeza<Fila>({ columnas }: Pick<Filas<Fila>, "columnas">) {
  return (
    <thead data-colores-fijos>
      <tr>
        {columnas.map(({ titulo, cabecera, principal, derecha, importe, acciones, marca }) => (
          <th
            key={titulo}
            scope="col"
            data-filtro={cabecera !== undefined || undefined}
            data-principal={principal}
            data-marca={marca}
            aria-label={marca ? titulo : undefined}
            className={derecha || importe || acciones ? lista.right : undefined}
          >
            {marca ? null : (cabecera ?? titulo)}
          </th>
        ))}
      </tr>
    </thead>
  );
}

export function FilaDeTabla<Fila>({ fila, columnas, bajoFila, alElegir }: Filas<Fila> & { fila: Fila }) {
  const debajo = bajoFila?.(fila);
  const elegida = alElegir?.elegida?.(fila);
  return (
    <>
      <tr
        className={alElegir && styles.elegible}
        data-selected={elegida}
        aria-current={elegida || undefined}
        onClick={(event) => {
          if (!esDeLaFila(event)) return;
          if (!alElegir) casillaDe(event)?.click();
          else if (!alElegir.bloqueada) alElegir.elegir(fila);
        }}
      >
        {columnas.map(({ titulo, celda, derecha, importe, sola, codigo, principal, acciones, marca }) => {
          const contenido = celda(fila);
          if (acciones || marca) {
            return (
              <td key={titulo} data-marca={marca} className={acciones ? lista.right : undefined}>
                {contenido && <div className={styles.acciones}>{contenido}</div>}
              </td>
            );
          }
          return (
            <td
              key={titulo}
              data-titulo={titulo}
              data-principal={principal || undefined}
              data-importe={importe || undefined}
              data-sola={sola || undefined}
              className={joinClasses((derecha || importe) && lista.right, codigo && lista.nowrap)}
            >
              {principal && alElegir ? (
                <button
                  type="button"
                  data-control-size="custom"
                  data-elige-fila
                  aria-label={alElegir.nombre?.(fila)}
                  disabled={alElegir.bloqueada}
                >
                  {contenido}
                </button>
              ) : (
                contenido
              )}
            </td>
          );
        })}
      </tr>
      {debajo && (
        <tr className={styles.bajoFila}>
          <td colSpan={columnas.length}>{debajo}</td>
        </tr>
      )}
    </>
  );
}

/** Not of another control in the row, nor of a dialog that was opened from there. */
function esDeLaFila({ target, currentTarget }: MouseEvent): boolean {
  if (!(target instanceof Element) || !currentTarget.contains(target)) return false;
  return target.closest("button, a, input, label")?.matches("[data-elige-fila]") ?? true;
}

function casillaDe({ currentTarget }: MouseEvent): HTMLElement | null {
  return currentTarget.querySelector<HTMLElement>("[data-marca] input");
}
