import type { HTMLAttributes, ReactNode, Ref } from "react";
import { joinClasses } from "../joinClasses";
import { MarcoDesplazamiento } from "./MarcoDesplazamiento";
import styles from "./menuVistaStyles.module.css";

export interface BarraControlesProps extends HTMLAttributes<HTMLDivElement> {
  ref?: Ref<HTMLDivElement>;
  buscador?: ReactNode;
  menu?: ReactNode;
  acciones?: ReactNode;
  /** The bar stands inside a header, which brings its own space below. */
  integrada?: boolean;
  expandirBuscador?: boolean;
}

export function BarraControles({
  buscador,
  menu,
  acciones,
  integrada = false,
  expandirBuscador = false,
  className,
  ...rest
}: BarraControlesProps) {
  return (
    <div
      {...rest}
      className={joinClasses(
        styles.barraControles,
        integrada && styles.integrada,
        expandirBuscador && styles.buscadorExpandido,
        className,
      )}
    >
      {buscador && <div className={styles.zonaBusqueda}>{buscador}</div>}
      <MarcoDesplazamiento className={styles.zonaDerecha}>
        {menu}
        {acciones && <div className={styles.acciones}>{acciones}</div>}
      </MarcoDesplazamiento>
    </div>
  );
}
