/*
 * Asks for a reason and sends the cancellation of a handover that is still waiting. The request
 * names the shift that handed over, while the kept base is only shown and not sent.
 */
import { useState } from "react";
import type { Caja } from "#domain/punto-venta/caja";
import { formatoDineroPos } from "#domain/punto-venta/formato";
import { ejecutarOperacionCaja } from "../flujo";
import { usePos } from "../mostrador";
import { CampoMotivo } from "./campos";
import { MarcoOperacion } from "./MarcoOperacion";
import styles from "./operaciones.module.css";

/** For a shift that was handed over and that nobody comes to receive. */
export function CancelarRelevo({ caja }: { caja: Caja }) {
  const pos = usePos();
  const [motivo, setMotivo] = useState("");
  // Undefined once no handover is waiting, for instance after a reload of the register; the form
  // is then marked as not valid.
  const sesionAnteriorId = caja.relevoPendiente?.sesionId;
  return (
    <MarcoOperacion
      titulo="Cancelar entrega de turno"
      confirmar="Confirmar cancelación"
      valida={sesionAnteriorId !== undefined}
      onConfirmar={() => {
        // Repeats the check made for the frame, and narrows the type so that the request carries a
        // real shift id.
        if (sesionAnteriorId === undefined) return;
        void ejecutarOperacionCaja(pos, { accion: "CANCELAR_RELEVO", motivo, sesionAnteriorId });
      }}
    >
      <p className={styles.nota}>
        La cancelación queda registrada y conserva la base de {formatoDineroPos(caja.basePendiente)} en esta
        caja.
      </p>
      <CampoMotivo etiqueta="Motivo" value={motivo} onValueChange={setMotivo} />
    </MarcoOperacion>
  );
}
