import styles from "./BarraAvance.module.css";

/** How far a goal has come; more than reached is reached, and less than nothing is nothing. */
export function BarraAvance({ nombre, avance, meta }: { nombre: string; avance: number; meta: number }) {
  return (
    <progress
      className={styles.barra}
      max={meta}
      value={Math.min(meta, Math.max(0, avance))}
      aria-label={nombre}
    />
  );
}
