/*
 * Builds the delivery record for an order that the office reports as delivered in full, along with
 * the money received. The money is checked against the order and the accounts before
 * registroParaGuardar shapes the record; saving it is left to the caller.
 */
import { z } from "zod";
import { metodoDeRecaudo, sumarRecaudo } from "#domain/entregas/recaudo";
import { lineasDeEntrega } from "#domain/entregas/registroEntrega";
import {
  comprobarRecaudo,
  type RegistroGuardado,
  registroParaGuardar,
} from "#domain/entregas/registroRecibido";
import { aTextoIso } from "#domain/tiempo";
import type { PedidoGuardado } from "../../steps/pedidos";
import { cuentasDeRecaudo } from "../../steps/tesoreria";
import type { Call } from "../function";
import { importeSchema, sinNulos } from "../payload";

/** The money that came in with a delivery that the office reports. */
export const recaudoSchema = z.preprocess(
  sinNulos,
  z.object({
    montoEfectivo: importeSchema.default(0),
    montoTransferencia: importeSchema.default(0),
    banco: z.string().optional(),
  }),
);

/** The record of an order that the office knows to be delivered in full: nobody asked the client how he was served. */
export async function entregaCompleta(
  call: Call,
  pedido: PedidoGuardado,
  recaudo: z.infer<typeof recaudoSchema> = { montoEfectivo: 0, montoTransferencia: 0 },
): Promise<RegistroGuardado> {
  const { montoEfectivo, montoTransferencia, banco } = recaudo;
  const importes = { efectivo: montoEfectivo, transferencia: montoTransferencia };
  // Whoever reports the delivery stands in the record as the one who delivered it.
  const { userId, nombre } = call.actor;
  // The client and account fields are left blank here, and registroParaGuardar gets the order
  // along with the record. Without a reported payment both amounts are 0.
  const registro = {
    pedidoId: pedido.id,
    clienteId: "",
    clienteNombre: "",
    entregadorId: userId,
    entregadorNombre: nombre,
    fecha: aTextoIso(call.now),
    items: lineasDeEntrega(pedido),
    npsScore: 0,
    estadoFinal: "ENTREGADO_TOTAL" as const,
    observaciones: pedido.motivo ?? "",
    recaudo: {
      monto: sumarRecaudo(importes),
      metodo: metodoDeRecaudo(importes, { totalACobrar: 0, aCredito: false }) ?? "NO_PAGO",
      banco,
      cuentaEfectivo: "",
      cuentaTransferencia: "",
      montoEfectivo,
      montoTransferencia,
    },
    createdAt: null,
  };
  // Its result isn't used: it can stop the delivery only by throwing, so it has to come before the
  // record is returned.
  comprobarRecaudo(registro, pedido, await cuentasDeRecaudo(call));
  return registroParaGuardar(registro, pedido, nombre);
}
