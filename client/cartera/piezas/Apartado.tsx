import { type ReactNode, useId } from "react";
import { joinClasses } from "../../ui/joinClasses";
import styles from "./piezas.module.css";

/** A part of a receivables screen under its own heading. */
export function Apartado({
  titulo,
  detalle,
  acciones,
  superficie = false,
  etiqueta,
  children,
}: {
  titulo: ReactNode;
  detalle?: ReactNode;
  acciones?: ReactNode;
  /** On white, for figures and forms; lists bring the ground of their rows. */
  superficie?: boolean;
  /** Names it in place of the heading. */
  etiqueta?: string;
  children?: ReactNode;
}) {
  const id = useId();
  return (
    <section
      className={joinClasses(styles.apartado, superficie && styles.superficie)}
      aria-label={etiqueta}
      aria-labelledby={etiqueta ? undefined : id}
    >
      <div className={styles.cabecera}>
        <div>
          <h2 id={id}>{titulo}</h2>
          {detalle && <p>{detalle}</p>}
        </div>
        {acciones && <div className={styles.herramientas}>{acciones}</div>}
      </div>
      {children}
    </section>
  );
}
