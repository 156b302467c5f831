/*
 * A plain card that passes a div's attributes on, and one built on it for when there is nothing to
 * show.
 */
import type { HTMLAttributes, ReactNode } from "react";
import { joinClasses } from "../../ui/joinClasses";
import styles from "./piezas.module.css";

interface Props extends HTMLAttributes<HTMLDivElement> {
  oscura?: boolean;
}

export function Tarjeta({ oscura = false, className, ...rest }: Props) {
  // The caller's class is joined to the card's own; left in `rest`, it would be overwritten.
  return <div {...rest} className={joinClasses(styles.tarjeta, oscura && styles.oscura, className)} />;
}

/** Says that there is nothing to show, and what to do next. */
export function TarjetaVacia({
  icono,
  titulo,
  texto,
  role,
  children,
}: {
  icono?: ReactNode;
  titulo: string;
  texto?: string;
  /**
   * Given for failures, so that screen readers announce them.
   */
  role?: "alert";
  children?: ReactNode;
}) {
  return (
    <Tarjeta className={styles.vacia} role={role}>
      {icono}
      <h2>{titulo}</h2>
      {texto && <p>{texto}</p>}
      {children}
    </Tarjeta>
  );
}
