import type { ReactNode } from "react";
import { joinClasses } from "../ui/joinClasses";
import lista from "../ui/styles/reportTableStyles.module.css";
import styles from "./fidelizacion.module.css";

export interface Columna {
  titulo: string;
  /** After the title, in small letters. */
  detalle?: string;
  /** In place of the title, such as a filter. */
  cabecera?: ReactNode;
}

export interface Fila {
  id: string;
  celdas: readonly ReactNode[];
}

/** A table whose rows become cards on phones, each value with its title. Its last column may be without one: actions. */
export function Tabla({ columnas, filas }: { columnas: readonly Columna[]; filas: readonly Fila[] }) {
  return (
    <div className={joinClasses(lista.list, lista.scroll)}>
      <table className={joinClasses(lista.table, styles.tabla)}>
        <thead>
          <tr>
            {columnas.map(({ titulo, detalle, cabecera }) => (
              <th key={titulo} scope="col">
                {cabecera ?? titulo}
                {detalle && <span className={styles.detalle}>{detalle}</span>}
                {titulo === "" && <span className={styles.oculto}>Acciones</span>}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {filas.map(({ id, celdas }) => (
            <tr key={id}>
              {columnas.map(({ titulo, detalle = "" }, lugar) => (
                <td key={titulo} data-titulo={`${titulo}${detalle}`}>
                  {celdas[lugar]}
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}
