/*
 * Removes a route that is still ASIGNADO, along with what hangs on it: its notices, its hold on
 * the orders and any pay already booked. The route is read first, and its copy serves the later
 * steps once the record is deleted.
 */
import { z } from "zod";
import { Refusal } from "../../refusal";
import { dejarSinRuta } from "../../steps/cambioDeEstado";
import {
  avisarCambioDeRuta,
  corregirGastos,
  leerManifiesto,
  pagoDeRuta,
  rutaSinEntregador,
  SIN_SALIR,
} from "../../steps/manifiestos";
import { retirarAvisos } from "../../steps/notificar";
import { leerPedidos } from "../../steps/pedidos";
import { defineFunction } from "../function";
import { idSchema } from "../payload";

/** Deletes a route that never started: another may have its orders. One that is gone already is what was asked for. */
export const eliminarManifiestoSeguro = defineFunction({
  name: "eliminarManifiestoSeguro",
  permission: ["entregas:eliminar_manifiesto"],
  permissionMessage: "No tienes permiso para eliminar manifiestos.",
  payload: z.object({ manifiestoId: idSchema }),
  async run(call, { manifiestoId }) {
    const manifiesto = await leerManifiesto(call, manifiestoId);
    // Answers as a deletion does, so a repeated request succeeds.
    if (!manifiesto) return {};
    if (manifiesto.estado !== "ASIGNADO") {
      throw new Refusal("failed-precondition", "La ruta ya salió: solo se elimina la que no ha empezado.");
    }
    const pedidos = await leerPedidos(call, manifiesto.pedidosIds ?? []);
    // Pay booked in advance is corrected to that of a route that never left, with no orders
    // counted.
    if (manifiesto.gastosPagados) {
      const sinSalir = { ...manifiesto, ...SIN_SALIR };
      await corregirGastos(call, sinSalir, pagoDeRuta(sinSalir, []));
    }
    call.delete("manifiestos_entrega", manifiestoId);
    // Notices may be filed under either of two ids, so both are cleared.
    for (const id of [manifiestoId, rutaSinEntregador(manifiestoId)]) await retirarAvisos(call, id);
    await dejarSinRuta(call, pedidos, `Se eliminó la ruta ${manifiesto.numeroManifiesto ?? ""}`.trim());
    avisarCambioDeRuta(call, manifiesto, "la ruta se eliminó.");
    return {};
  },
});
