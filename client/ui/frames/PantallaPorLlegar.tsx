import styles from "./PantallaPorLlegar.module.css";

/** In place of a screen that is still on its way. One that comes at once never lets it be seen. */
export function PantallaPorLlegar() {
  return (
    <div role="status" aria-label="Cargando" className={styles.porLlegar}>
      {["titulo", "uno", "dos", "tres", "cuatro"].map((parte) => (
        <span key={parte} />
      ))}
    </div>
  );
}
