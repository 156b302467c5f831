import type { PedidoKpi } from "../../contexto";
import { esCompra } from "../../lectura/estados";
import { leerPedido } from "../../lectura/pedidoLeido";
import { deMayor } from "../../sumas";
import { claveDeCliente, type Identidades } from "./identidades";

/** What one client bought, and brought back: who did no more than that has no orders here. Where he is and what kind of client he is follows from him, not from each order. */
export interface ComprasDeCliente {
  clave: string;
  importe: number;
  pedidos: number;
  zona: string;
  segmento: string;
}

export function comprasPorCliente(
  pedidos: readonly PedidoKpi[],
  identidades: Identidades,
): ComprasDeCliente[] {
  const clientes = new Map<string, ComprasDeCliente>();
  for (const pedido of pedidos) {
    const clave = claveDeCliente(pedido);
    let compras = clientes.get(clave);
    if (!compras) {
      const zona = identidades.zoneOfOrder(pedido);
      compras = { clave, importe: 0, pedidos: 0, zona, segmento: identidades.segmentOfOrder(pedido) };
      clientes.set(clave, compras);
    }
    compras.importe += leerPedido(pedido).importe;
    if (esCompra(pedido)) compras.pedidos++;
  }
  return [...clientes.values()];
}

export interface ComprasDeSegmento {
  name: string;
  amount: number;
  clients: number;
  orders: number;
}

/** The largest first. */
export function comprasPorSegmento(compras: readonly ComprasDeCliente[]): ComprasDeSegmento[] {
  const segmentos = new Map<string, ComprasDeSegmento>();
  for (const { segmento: name, importe, pedidos } of compras) {
    const suyas = segmentos.get(name) ?? { name, amount: 0, clients: 0, orders: 0 };
    suyas.amount += importe;
    if (pedidos > 0) suyas.clients++;
    suyas.orders += pedidos;
    segmentos.set(name, suyas);
  }
  return [...segmentos.values()].sort(deMayor("amount", "name"));
}
