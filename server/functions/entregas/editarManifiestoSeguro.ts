import { z } from "zod";
import { MAX_PEDIDOS_RUTA } from "#domain/entregas/limites";
import { pedidoGestionado } from "#domain/entregas/pedidoRuta";
import { Refusal } from "../../refusal";
import { dejarSinRuta } from "../../steps/cambioDeEstado";
import { avisarCambioDeRuta, exigirRutaAbierta } from "../../steps/manifiestos";
import { leerPedidos } from "../../steps/pedidos";
import { defineFunction } from "../function";

const ELIGE = "Elige los pedidos que salen de la ruta.";

/** Takes orders off an open route, so that another may have them. What has an outcome already stays with who brought it. */
export const editarManifiestoSeguro = defineFunction({
  name: "editarManifiestoSeguro",
  permission: ["entregas:editar"],
  permissionMessage: "No tienes permiso para cambiar rutas de entrega.",
  payload: z.object({
    requestId: z.string(),
    manifiestoId: z.string(),
    pedidosQuitados: z.array(z.string(), ELIGE).min(1, ELIGE).max(MAX_PEDIDOS_RUTA, ELIGE),
  }),
  needs: ({ manifiestoId, pedidosQuitados }) => [
    { collection: "manifiestos_entrega", ids: [manifiestoId] },
    { collection: "pedidos", ids: pedidosQuitados },
  ],
  async run(call, { manifiestoId, pedidosQuitados }) {
    const manifiesto = await exigirRutaAbierta(call, manifiestoId);
    const { pedidosIds = [], numeroManifiesto = "" } = manifiesto;
    const fuera = new Set(pedidosQuitados);
    const quitados = await leerPedidos(
      call,
      pedidosIds.filter((id) => fuera.has(id)),
    );
    if (quitados.length < fuera.size) {
      throw new Refusal("failed-precondition", "Uno de estos pedidos ya no está en la ruta.");
    }
    const visitado = quitados.find(pedidoGestionado);
    if (visitado) {
      const factura = visitado.facturaNum || visitado.id;
      throw new Refusal("failed-precondition", `El pedido ${factura} ya fue gestionado.`);
    }
    call.update("manifiestos_entrega", manifiestoId, {
      pedidosIds: pedidosIds.filter((id) => !fuera.has(id)),
    });
    await dejarSinRuta(call, quitados, `Sale de la ruta ${numeroManifiesto}`);
    const clientes = new Set(quitados.map(({ clienteNombre }) => clienteNombre || "Cliente"));
    avisarCambioDeRuta(call, manifiesto, `ya no llevas los pedidos de ${[...clientes].join(", ")}.`);
    return { updatedAtMs: call.moment, repetido: false };
  },
});
