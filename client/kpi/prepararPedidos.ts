import type { PedidoKpi } from "#domain/kpi/contexto";
import { leerPedido } from "#domain/kpi/pedidoLeido";
import { forEachBlock } from "../base/blocks";

/**
 * Reads orders before the first chart asks for them all at once, which would hold the page. What was read
 * stays with the orders; `check` throws to give up.
 */
export function prepararPedidosKpi(pedidos: readonly PedidoKpi[], check?: () => void): Promise<void> {
  return forEachBlock(pedidos, { size: 500, check }, (bloque) => {
    for (const pedido of bloque) leerPedido(pedido);
  });
}
