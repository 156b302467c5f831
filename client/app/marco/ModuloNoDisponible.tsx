import styles from "./Marco.module.css";

/** For a role whose module doesn't exist in this version: better said than an empty page. */
export function ModuloNoDisponible() {
  return (
    <main className={styles.aviso}>
      <h1>Tu módulo aún no está disponible</h1>
      <p>Esta versión todavía no incluye las pantallas de tu rol. Habla con tu administrador.</p>
    </main>
  );
}
