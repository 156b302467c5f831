/*
 * Takes a checked request, writes one movement and raises the client's balance by the same amount,
 * then reads the balance back through the same call as the answer. A request that comes again
 * writes nothing: it gets the balance as it is by then, marked `repetido`.
 */
import { randomUUID } from "node:crypto";
import { z } from "zod";
import { exigirMotivoSaldoFavor } from "#domain/cartera/motivosSaldoFavor";
import type { MovimientoSaldoFavor } from "#domain/cartera/registros";
import { exigirNombrado } from "#domain/clientes/sinNombre";
import { cambiarSaldoFavor } from "../../steps/saldoFavor";
import { defineFunction } from "../function";
import { REGISTRAR_SALDOS, saldoActual, saldoSchema } from "./saldosFavor";

/** A client gets an amount to his credit: he paid in advance or too much, or was promised it. */
export const registrarSaldoFavorCliente = defineFunction({
  name: "registrarSaldoFavorCliente",
  permission: REGISTRAR_SALDOS,
  payload: z.object(saldoSchema),
  async run(call, { clienteId, anticipo, requestId: _id, ...origen }) {
    exigirMotivoSaldoFavor(origen);
    exigirNombrado(clienteId);
    // The answer is dropped. The read is there because it throws for a client who doesn't exist,
    // before anything is written.
    await saldoActual(call, clienteId);
    call.create("saldos_favor_movimientos", randomUUID(), {
      clienteId,
      tipo: "ANTICIPO",
      anticipo,
      delta: anticipo,
      ...origen,
      pedidoId: "",
      anulado: false,
      version: 0,
      createdBy: call.actor.userId,
      createdByName: call.actor.nombre,
    } satisfies MovimientoSaldoFavor);
    // The same amount as the movement's `delta`, so that history and balance move together.
    await cambiarSaldoFavor(call, clienteId, anticipo);
    return { ...(await saldoActual(call, clienteId)), repetido: false };
  },
  repeated: async (call, { clienteId }) => ({ ...(await saldoActual(call, clienteId)), repetido: true }),
});
