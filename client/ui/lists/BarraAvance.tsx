import styles from "./BarraAvance.module.css";

/**
 * How far a goal has come; more than reached is reached, and less than nothing is nothing. Its colours and height are
 * the `--barra-*` of whatever it stands in.
 */
export function BarraAvance({
  nombre,
  avance,
  meta,
}: {
  /** Absent where the figure itself stands beside it. */
  nombre?: string;
  avance: number;
  meta: number;
}) {
  return (
    <progress
      className={styles.barra}
      max={meta}
      value={Math.min(meta, Math.max(0, avance))}
      aria-label={nombre}
      aria-hidden={nombre === undefined}
    />
  );
}
