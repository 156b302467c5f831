/*
 * Asks whether the order on the screen is the one already stored, which is the question behind the
 * result `yaExistia` of enviar.ts. It keeps no state and sends nothing: the choice goes back
 * through the callbacks, and closing the modal is a third way out that chooses neither.
 */
import { AdminModal } from "../../ui/frames/AdminModal";
import { BotonAccion } from "../../ui/toolbar";
import styles from "./enCurso.module.css";

interface Props {
  numero: string;
  /**
   * While true, both buttons are disabled and closing is ignored, so no second answer can start
   * before the first is settled.
   */
  enviando: boolean;
  alCorregir: () => void;
  alCrearOtro: () => void;
  alCerrar: () => void;
}

/** An order had arrived although its answer was lost, and was changed since: only who made it knows what he meant. */
export function YaExistia({ numero, enviando, alCorregir, alCrearOtro, alCerrar }: Props) {
  return (
    <AdminModal
      open
      onClose={() => !enviando && alCerrar()}
      title={`El pedido ${numero} ya existe`}
      maxWidth="420px"
      useSheetMobile
    >
      <div className={styles.pregunta}>
        <p>
          Se había guardado en un envío anterior, sin tus últimos cambios. ¿Lo que tienes en pantalla es ese
          mismo pedido?
        </p>
        <BotonAccion principal tono="azul" className={styles.ancho} disabled={enviando} onClick={alCorregir}>
          Sí, cambiar el pedido {numero}
        </BotonAccion>
        <BotonAccion className={styles.ancho} disabled={enviando} onClick={alCrearOtro}>
          No, es un pedido nuevo
        </BotonAccion>
      </div>
    </AdminModal>
  );
}
