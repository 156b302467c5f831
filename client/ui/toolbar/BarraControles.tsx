/*
 * Lays out a toolbar: the search zone first, then the menu and the actions together inside
 * MarcoDesplazamiento. Other attributes, the ref among them, go to the outer element.
 */
import type { HTMLAttributes, ReactNode, Ref } from "react";
import { joinClasses } from "../joinClasses";
import { MarcoDesplazamiento } from "./MarcoDesplazamiento";
import styles from "./menuVistaStyles.module.css";

export interface BarraControlesProps extends HTMLAttributes<HTMLDivElement> {
  ref?: Ref<HTMLDivElement>;
  buscador?: ReactNode;
  menu?: ReactNode;
  acciones?: ReactNode;
  expandirBuscador?: boolean;
}

/**
 * An absent search field or absent actions leave no empty wrapper behind. The caller's class is
 * added to the toolbar's own.
 */
export function BarraControles({
  buscador,
  menu,
  acciones,
  expandirBuscador = false,
  className,
  ...rest
}: BarraControlesProps) {
  return (
    <div
      {...rest}
      className={joinClasses(styles.barraControles, expandirBuscador && styles.buscadorExpandido, className)}
    >
      {buscador && <div className={styles.zonaBusqueda}>{buscador}</div>}
      <MarcoDesplazamiento className={styles.zonaDerecha}>
        {menu}
        {acciones && <div className={styles.acciones}>{acciones}</div>}
      </MarcoDesplazamiento>
    </div>
  );
}
