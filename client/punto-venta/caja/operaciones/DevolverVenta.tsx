/*
 * Refunds a whole sale: it reads the receipt to learn how the sale was paid, shows the amount for
 * each payment method and sends DEVOLVER once the confirmation is ticked. If the sale's shift
 * closed short by at least its cash part, a supervisor may state that this cash never entered, and
 * the total, the breakdown, the confirmation text and the request all follow. Until the receipt
 * arrives the total stands without a breakdown.
 */
import { useState } from "react";
import { sumarPesos } from "#domain/dinero";
import { formatoDineroPos } from "#domain/punto-venta/formato";
import { MEDIOS_DE_PAGO, type MedioPagoPos } from "#domain/punto-venta/medios";
import { importesDePago } from "#domain/punto-venta/pago";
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
  // The defaults let the form draw for a movement that lacks these fields; an empty pedidoId is
  // then stopped at sending.
  const { pedidoId = "", facturaNum = "", importe = 0 } = venta;
  const { data: comprobante } = useLectura({
    key: pedidoId || null,
    ask: () => consultarComprobantePos(pedidoId),
  });
  // Falsy until the receipt is there, and also for a receipt without puntoVenta. The cash then
  // counts as 0, so the question about absent cash isn't asked.
  const pagado = comprobante?.puntoVenta && importesDePago(comprobante.puntoVenta.pago);
  const ausente = useEfectivoAusente(venta, pagado?.efectivo ?? 0);
  // The tick alone isn't enough: if ausente goes back to 0, its checkbox leaves the screen while
  // noEntro stays true. For a sale of 80000 with 30000 in absent cash, the refund shown is 50000.
  const sinEfectivo = noEntro && ausente > 0;
  return (
    <MarcoOperacion
      titulo="Devolución total"
      confirmar="Confirmar devolución"
      onConfirmar={() => {
        // Nothing goes out without the tick or without an order to refund.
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
        detalle={pagado && porDondeVuelve({ ...pagado, ...(sinEfectivo && { efectivo: 0 }) })}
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

/** Whoever sees only the total gives all of it back in cash. */
function porDondeVuelve(importes: Record<MedioPagoPos, number>): string {
  // Follows the order of MEDIOS_DE_PAGO and drops methods at 0, which is how cash set to 0 by the
  // caller disappears from the text.
  return MEDIOS_DE_PAGO.filter(({ medio }) => importes[medio] > 0)
    .map(({ medio, nombre }) => `${nombre} ${formatoDineroPos(importes[medio])}`)
    .join(" · ");
}

/** The cash of a sale, where its shift was closed with at least so much missing and a supervisor looks at it; else 0. */
function useEfectivoAusente({ sesionId }: MovimientoCaja, efectivo: number): number {
  const { has } = usePermissions();
  const esDeEsteTurno = useMostrador((estado) => turnoActual(estado)?.id === sesionId);
  const faltaba = useMostrador(({ historial }) => faltanteDelTurno(historial?.movimientos ?? [], sesionId));
  // The shortage counts only for a user with pos:administrar, and only when the sale belongs to a
  // shift other than the current one.
  const falto = !esDeEsteTurno && has("pos:administrar") ? faltaba : 0;
  // All or nothing: with 50000 missing, a cash part of 30000 is returned whole, while one of 60000
  // gives 0, because the shortage can't account for all of it.
  return efectivo <= falto ? efectivo : 0;
}
