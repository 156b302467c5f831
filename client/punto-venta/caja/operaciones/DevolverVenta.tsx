import { useState } from "react";
import { formatoDineroPos } from "#domain/punto-venta/formato";
import type { MovimientoCaja } from "#domain/punto-venta/turno";
import { ejecutarOperacionCaja } from "../flujo";
import { usePos } from "../mostrador";
import { Cifra } from "./Cifra";
import { CampoMotivo, CasillaRequerida } from "./campos";
import { MarcoOperacion } from "./MarcoOperacion";
import styles from "./operaciones.module.css";

/** The whole sale comes back, and its money goes back the way it came. */
export function DevolverVenta({ venta }: { venta: MovimientoCaja }) {
  const pos = usePos();
  const [motivo, setMotivo] = useState("");
  const [recibida, setRecibida] = useState(false);
  const { pedidoId = "", facturaNum = "", importe } = venta;
  return (
    <MarcoOperacion
      titulo="Devolución total"
      confirmar="Confirmar devolución"
      onConfirmar={() => {
        if (!recibida || pedidoId === "") return;
        void ejecutarOperacionCaja(pos, { accion: "DEVOLVER", pedidoId, motivo, confirmarReembolso: true });
      }}
    >
      <p className={styles.nota}>Venta {facturaNum}</p>
      <Cifra etiqueta="Reembolso total" valor={formatoDineroPos(importe)} tono="destacada" />
      <CampoMotivo etiqueta="Motivo" value={motivo} onValueChange={setMotivo} />
      <CasillaRequerida
        texto="Confirmo la recepción de los productos y el reembolso por los medios originales."
        marcada={recibida}
        onChange={setRecibida}
      />
    </MarcoOperacion>
  );
}
