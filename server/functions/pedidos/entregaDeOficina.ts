import { z } from "zod";
import { importesDeRecaudo, metodoDeRecaudo, recaudoConImportes } from "#domain/entregas/recaudo";
import {
  comprobarRecaudo,
  type RegistroGuardado,
  registroParaGuardar,
} from "#domain/entregas/registroRecibido";
import { loQueQuedo, type Visita } from "#domain/entregas/visitas";
import { porMedio } from "#domain/tesoreria/medios";
import { aTextoIso } from "#domain/tiempo";
import type { PedidoGuardado } from "../../steps/pedidos";
import { cuentasDeRecaudo } from "../../steps/tesoreria";
import type { Call } from "../function";
import { importeSchema, sinNulos } from "../payload";

/** The money that came in with a delivery that the office reports. */
export const recaudoSchema = z.preprocess(
  sinNulos,
  z.object({
    ...porMedio("monto", () => importeSchema.default(0)),
    banco: z.string().optional(),
  }),
);

type RecaudoDeOficina = z.infer<typeof recaudoSchema>;

/**
 * The record of an order that the office knows to be delivered: whole, or as an earlier visit had left it. Only such a visit
 * can have left a part of it, and have asked the client how he was served.
 */
export async function entregaDeOficina(
  call: Call,
  pedido: PedidoGuardado,
  { recaudo = porMedio("monto", () => 0), visita }: { recaudo?: RecaudoDeOficina; visita?: Visita },
): Promise<RegistroGuardado> {
  const importes = importesDeRecaudo(recaudo);
  const quien = visita ?? { entregadorId: call.actor.userId, entregadorNombre: call.actor.nombre };
  const items = loQueQuedo(pedido, visita);
  const registro = {
    pedidoId: pedido.id,
    clienteId: "",
    clienteNombre: "",
    entregadorId: quien.entregadorId,
    entregadorNombre: quien.entregadorNombre,
    fecha: aTextoIso(call.now),
    items,
    npsScore: visita?.npsScore ?? 0,
    estadoFinal: items === visita?.items ? ("ENTREGADO_PARCIAL" as const) : ("ENTREGADO_TOTAL" as const),
    observaciones: pedido.motivo ?? "",
    recaudo: {
      ...recaudoConImportes(importes),
      metodo: metodoDeRecaudo(importes, { totalACobrar: 0, aCredito: false }) ?? "NO_PAGO",
      banco: recaudo.banco,
    },
    createdAt: null,
  };
  comprobarRecaudo(registro, pedido, await cuentasDeRecaudo(call));
  return registroParaGuardar(registro, pedido, quien.entregadorNombre);
}
