import { useState } from "react";
import { sumarPesos } from "#domain/dinero";
import { formatoDineroPos } from "#domain/punto-venta/formato";
import type { MovimientoCaja } from "#domain/punto-venta/turno";
import { usePermissions } from "../../../auth";
import { CampoCasilla } from "../../../ui/fields/CampoCasilla";
import { useLectura } from "../../../ui/useLectura";
import { consultarComprobantePos } from "../../datos/estadoCaja";
import { turnoActual } from "../estado";
import { ejecutarOperacionCaja } from "../flujo";
import { faltanteDelTurno } from "../historial";
import { useMostrador, usePos } from "../mostrador";
import { Cifra } from "./Cifra";
import { CampoMotivo, CasillaRequerida } from "./campos";
import { MarcoOperacion } from "./MarcoOperacion";
import styles from "./operaciones.module.css";

/** The whole sale comes back, and its money goes back the way it came. */
export function DevolverVenta({ venta }: { venta: MovimientoCaja }) {
  const pos = usePos();
  const [motivo, setMotivo] = useState("");
  const [recibida, setRecibida] = useState(false);
  const [noEntro, setNoEntro] = useState(false);
  const ausente = useEfectivoAusente(venta);
  const { pedidoId = "", facturaNum = "", importe = 0 } = venta;
  const sinEfectivo = noEntro && ausente > 0;
  return (
    <MarcoOperacion
      titulo="Devolución total"
      confirmar="Confirmar devolución"
      onConfirmar={() => {
        if (!recibida || pedidoId === "") return;
        void ejecutarOperacionCaja(pos, {
          accion: "DEVOLVER",
          pedidoId,
          motivo,
          confirmarReembolso: true,
          ...(sinEfectivo && { efectivoNuncaEntro: true }),
        });
      }}
    >
      <p className={styles.nota}>Venta {facturaNum}</p>
      <Cifra
        etiqueta="Reembolso total"
        valor={formatoDineroPos(sinEfectivo ? sumarPesos([importe, -ausente]) : importe)}
        tono="destacada"
        anuncia
      />
      {ausente > 0 && (
        <div>
          <CampoCasilla
            etiqueta="Ese efectivo nunca entró a la caja"
            value={noEntro}
            onValueChange={(marcada) => {
              setNoEntro(marcada);
              // What is confirmed below is something else now.
              setRecibida(false);
            }}
          />
          <p className={styles.nota}>
            Al cerrar ese turno faltaba. Si el cliente pagó con tarjeta o transferencia, márcalo y vende otra
            vez con el medio correcto.
          </p>
        </div>
      )}
      <CampoMotivo etiqueta="Motivo" value={motivo} onValueChange={setMotivo} />
      <CasillaRequerida
        texto={
          sinEfectivo
            ? "Confirmo que no sale efectivo de la caja."
            : "Confirmo la recepción de los productos y el reembolso por los medios originales."
        }
        marcada={recibida}
        onChange={setRecibida}
      />
    </MarcoOperacion>
  );
}

/** The cash of a sale, where its shift was closed with at least so much missing and a supervisor looks at it; else 0. */
function useEfectivoAusente({ pedidoId = "", sesionId }: MovimientoCaja): number {
  const { has } = usePermissions();
  const esDeEsteTurno = useMostrador((estado) => turnoActual(estado)?.id === sesionId);
  const faltaba = useMostrador(({ historial }) => faltanteDelTurno(historial?.movimientos ?? [], sesionId));
  const falto = !esDeEsteTurno && has("pos:administrar") ? faltaba : 0;
  const { data: comprobante } = useLectura({
    key: falto > 0 ? pedidoId : null,
    ask: () => consultarComprobantePos(pedidoId),
  });
  const efectivo = comprobante?.puntoVenta?.pago.montoEfectivo ?? 0;
  return efectivo <= falto ? efectivo : 0;
}
