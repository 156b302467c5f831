/*
 * Shows what a closing recorded, asks for a reason and sends RESOLVER_CIERRE with aprobar set to
 * false through ejecutarOperacionCaja. The figures come straight from the movement passed in, and
 * only the reason is state of its own. MarcoOperacion handles the submit. The request names the
 * closing by the shift's sesionId, not by the movement's own id.
 */
import { useState } from "react";
import { formatoDineroPos } from "#domain/punto-venta/formato";
import type { MovimientoCaja } from "#domain/punto-venta/turno";
import { ejecutarOperacionCaja } from "../flujo";
import { usePos } from "../mostrador";
import { Cifra } from "./Cifra";
import { CampoMotivo } from "./campos";
import { MarcoOperacion } from "./MarcoOperacion";
import styles from "./operaciones.module.css";

/** The last shift was closed with a wrong count: it is open again, as if nobody had counted. */
export function ContarDeNuevo({ cierre }: { cierre: MovimientoCaja }) {
  const pos = usePos();
  const [motivo, setMotivo] = useState("");
  // A closing without entrega shows two figures rather than three. A negative diferencia turns to
  // the error tone just as a positive one does; 0 stays neutral.
  const { contado, diferencia, entrega, usuarioNombre, sesionId } = cierre;
  return (
    <MarcoOperacion
      titulo="Solicitar nuevo conteo"
      confirmar="Solicitar nuevo conteo"
      onConfirmar={() =>
        void ejecutarOperacionCaja(pos, {
          accion: "RESOLVER_CIERRE",
          aprobar: false,
          motivo,
          solicitudId: sesionId,
        })
      }
    >
      <p className={styles.nota}>
        El turno de {usuarioNombre} queda abierto otra vez, y lo que este cierre asentó se anula. Después lo
        cuentan y lo cierran de nuevo.
      </p>
      <div className={styles.cifras}>
        <Cifra etiqueta="Efectivo contado" valor={formatoDineroPos(contado)} />
        <Cifra
          etiqueta="Diferencia"
          valor={formatoDineroPos(diferencia)}
          tono={diferencia ? "error" : "neutro"}
        />
        {entrega && <Cifra etiqueta="Entregado" valor={formatoDineroPos(entrega.importe)} />}
      </div>
      <CampoMotivo etiqueta="Motivo" value={motivo} onValueChange={setMotivo} />
    </MarcoOperacion>
  );
}
