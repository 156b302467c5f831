import { salirDeSesion } from "../arranque/cierre";
import styles from "./Marco.module.css";

/** In place of a module whose rights nobody can confirm: without this it would blame the person's role. */
export function RolSinConfirmar() {
  return (
    <section className={`${styles.modulo} ${styles.sinConfirmar}`} role="status">
      <h1>Conéctate para seguir</h1>
      <p>
        Este dispositivo lleva más de siete días sin confirmar tu rol. Tus pantallas aparecen en cuanto haya
        conexión; lo que dejaste sin terminar sigue guardado.
      </p>
      <p>Si tuviste señal hace poco, revisa la fecha del dispositivo.</p>
      <button type="button" className="btn primary" onClick={salirDeSesion}>
        Cerrar sesión
      </button>
    </section>
  );
}
