import { type ReactNode, useState } from "react";
import { joinClasses } from "../joinClasses";
import lista from "../styles/reportTableStyles.module.css";
import { BotonAccion } from "../toolbar";
import styles from "./lists.module.css";
import { Vacia } from "./Vacia";

export interface Columna<Fila> {
  /** Stands above the column; on a phone beside each value. */
  titulo: string;
  /** In place of the title: a filter. */
  cabecera?: ReactNode;
  celda: (fila: Fila) => ReactNode;
  derecha?: boolean;
  /** What a row is known by: it heads the card on a phone. */
  principal?: boolean;
}

/**
 * One of the office's lists. On a phone each row is a card. Of a long one `tramo` rows are drawn, and as many more each
 * time that they are asked for: give it a `key` of its filter, so that another search begins at the top.
 */
export function Tabla<Fila extends { id: string }>({
  etiqueta,
  columnas,
  filas,
  vacia,
  ocupada = false,
  tramo = Number.POSITIVE_INFINITY,
}: {
  etiqueta: string;
  columnas: readonly Columna<Fila>[];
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
            {columnas.map(({ titulo, cabecera, derecha }) => (
              <th
                key={titulo}
                scope="col"
                data-filtro={cabecera !== undefined || undefined}
                className={derecha ? lista.right : undefined}
              >
                {cabecera ?? titulo}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {filas.slice(0, visibles).map((fila) => (
            <tr key={fila.id}>
              {columnas.map(({ titulo, celda, derecha, principal }) => (
                <td
                  key={titulo}
                  data-titulo={titulo}
                  data-principal={principal || undefined}
                  className={derecha ? lista.right : undefined}
                >
                  {celda(fila)}
                </td>
              ))}
            </tr>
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
