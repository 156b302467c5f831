import { z } from "zod";
import { formatCopExacto, importeDeFactura } from "#domain/dinero";
import { exigirEliminable } from "#domain/pedidos/cambios";
import { anotarEnBitacora } from "../../steps/cambioDeEstado";
import { exigirSinAbonos } from "../../steps/credito";
import { dejarRuta, exigirVisitaPagada } from "../../steps/manifiestos";
import { guardarPedido, leerPedido, liberarDinero } from "../../steps/pedidos";
import { defineFunction } from "../function";
import { idSchema } from "../payload";

/** Deletes an order that nobody has on his way or at his door. One that is gone already is what was asked for. */
export const eliminarPedidoSeguro = defineFunction({
  name: "eliminarPedidoSeguro",
  permission: ["pedidos:eliminar"],
  payload: z.object({ pedidoId: idSchema }),
  async run(call, { pedidoId }) {
    const pedido = await leerPedido(call, pedidoId);
    if (!pedido) return {};
    exigirEliminable(pedido);
    await exigirVisitaPagada(call, pedido);
    await exigirSinAbonos(call, pedidoId);
    const libre = await liberarDinero(call, pedido);
    // As a void order it gives back its goods and points, as everywhere else.
    await guardarPedido(call, pedido, { ...libre, ...(await dejarRuta(call, pedido)), estado: "ANULADO" });
    call.delete("pedidos", pedidoId);
    // Its number is missing from now on: somebody will ask why.
    const comentario = `Pedido eliminado: ${formatCopExacto(importeDeFactura(pedido))}`;
    anotarEnBitacora(call, pedido, { comentario });
    return {};
  },
});
