import type { ReactNode } from "react";
import { BotonAccion } from "../../ui/toolbar";
import styles from "./editor.module.css";

/** A part of the form under its heading. */
export function Seccion({ titulo, nota, children }: { titulo: string; nota?: string; children: ReactNode }) {
  return (
    <section className={styles.seccion}>
      <h3>
        {titulo}
        {nota && <small>{nota}</small>}
      </h3>
      {children}
    </section>
  );
}

/** One of several things of a kind: a rule, a level, a reward. */
export function Bloque({
  quitar,
  onQuitar,
  children,
}: {
  quitar: string;
  onQuitar: () => void;
  children: ReactNode;
}) {
  return (
    <div className={styles.bloque}>
      <div className={styles.campos}>{children}</div>
      <BotonAccion peligro onClick={onQuitar}>
        {quitar}
      </BotonAccion>
    </div>
  );
}
