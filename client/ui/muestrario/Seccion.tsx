/*
 * Lays out a page of specimens: a titled section introduces a group of samples, and each sample
 * puts its caption above whatever it is given.
 */
import type { ReactNode } from "react";
import styles from "./muestrario.module.css";

interface SeccionProps {
  /**
   * Also the stem of the heading's id, which names the section for screen readers: "vista" gives
   * "vista-titulo". It has to be unique on the page.
   */
  id: string;
  titulo: string;
  descripcion: string;
  children: ReactNode;
}

export function Seccion({ id, titulo, descripcion, children }: SeccionProps) {
  return (
    <section id={id} className={styles.seccion} aria-labelledby={`${id}-titulo`}>
      <header className={styles.encabezado}>
        <h2 id={`${id}-titulo`}>{titulo}</h2>
        <p>{descripcion}</p>
      </header>
      <div className={styles.muestras}>{children}</div>
    </section>
  );
}

/** One specimen with its caption. `amplia` takes the whole width, `suelta` stands on the page without a card. */
export function Muestra({
  titulo,
  amplia = false,
  suelta = false,
  children,
}: {
  titulo: string;
  amplia?: boolean;
  suelta?: boolean;
  children: ReactNode;
}) {
  // React writes a boolean on a data attribute as text, so a style has to match "true" or "false",
  // not mere presence.
  return (
    <div className={styles.muestra} data-amplia={amplia} data-suelta={suelta}>
      <h3>{titulo}</h3>
      <div className={styles.contenido}>{children}</div>
    </div>
  );
}
