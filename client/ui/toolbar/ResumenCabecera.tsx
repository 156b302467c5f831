import { joinClasses } from "../joinClasses";
import styles from "./menuVistaStyles.module.css";
import type { Tono } from "./tones";

export interface ResumenCabeceraProps {
  elementos: readonly { etiqueta: string; valor: string | number }[];
  etiquetaAccesible: string;
  tono?: Tono;
}

/** The two or three figures that belong beside a view's title. */
export function ResumenCabecera({ elementos, etiquetaAccesible, tono = "azul" }: ResumenCabeceraProps) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset groups inputs, these are figures
    <div
      role="group"
      aria-label={etiquetaAccesible}
      className={joinClasses(styles.resumenCabecera, styles[tono])}
    >
      {elementos.map(({ etiqueta, valor }, index) => (
        <span key={etiqueta} className={styles.elementoResumen}>
          {index > 0 && <span className={styles.separadorResumen} aria-hidden />}
          <span className={styles.etiquetaResumen}>{etiqueta}</span>{" "}
          <span className={styles.valorResumen}>{valor}</span>
        </span>
      ))}
    </div>
  );
}
