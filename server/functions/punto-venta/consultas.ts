import { z } from "zod";
import type { Pedido } from "#domain/pedidos/pedido";
import { comoRegistro, esRegistro } from "#domain/registro";
import { findOwnRequest } from "../../documents/rememberedRequests";
import { Refusal } from "../../refusal";
import { idSchema } from "../payload";
import { definirAccion, exigirPermiso } from "./accion";
import { puedeVer } from "./caja";
import { responderDeNuevo } from "./recordado";

/** The receipt of a sale, for who made it and for who may look into the history. */
export const comprobante = definirAccion("COMPROBANTE", {
  solicitud: z.object({ pedidoId: idSchema }),
  async ejecutar(call, { pedidoId }) {
    const guardado = await call.get("pedidos", pedidoId);
    const pedido = guardado && comoRegistro<Pedido>(pedidoId, guardado);
    if (!pedido?.puntoVenta) {
      throw new Refusal("not-found", "No se encontró el comprobante de esta venta.");
    }
    const { cajaId, usuarioId } = pedido.puntoVenta;
    if (!puedeVer(call, cajaId)) throw new Refusal("permission-denied", "No tienes acceso a esta caja.");
    const propia = usuarioId === call.actor.userId;
    if (!propia && !call.actor.holds("pos:historial")) exigirPermiso(call, "pos:reimprimir");
    return { pedido };
  },
});

/** What became of a request whose answer was lost. Null: it was never carried out, and can be sent again. */
export const resultado = definirAccion("RESULTADO", {
  permisos: [],
  solicitud: z.object({ requestId: z.string().trim() }),
  async ejecutar(call, { requestId }) {
    const key = { funcion: "operarPuntoVenta", requestId, actorId: call.actor.userId };
    const guardada = await findOwnRequest(call, key);
    if (!esRegistro(guardada?.respuesta)) return { resultado: null };
    return { resultado: await responderDeNuevo(call, guardada.respuesta) };
  },
});
