import type { ReactNode } from "react";
import styles from "./piezas.module.css";

/** A few figures beside each other, each under its name. */
export function Cifras({ cifras }: { cifras: readonly (readonly [nombre: string, valor: ReactNode])[] }) {
  return (
    <dl className={styles.cifras}>
      {cifras.map(([nombre, valor]) => (
        <div key={nombre}>
          <dt>{nombre}</dt>
          <dd>{valor}</dd>
        </div>
      ))}
    </dl>
  );
}
