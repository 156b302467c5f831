import { sumarPesos } from "#domain/dinero";
import type { Pedido } from "#domain/pedidos/pedido";
import type { BorradorPedido } from "./borradores";

/** What a seller's order is on its way to the server. */
export function pedidoDe(
  borrador: Pick<
    BorradorPedido,
    "clienteId" | "clienteNombre" | "lineas" | "comentario" | "pedidoOrigenId" | "creditoUsar"
  >,
): Pedido {
  const { clienteId, clienteNombre, lineas, comentario, pedidoOrigenId, creditoUsar } = borrador;
  const items = lineas.map((linea) => ({ ...linea, qty: linea.unidades }));
  return {
    clienteId,
    clienteNombre,
    items,
    notas: comentario,
    comentario,
    creditoUsar,
    total: sumarPesos(items.map(({ subtotal }) => subtotal)),
    ...(pedidoOrigenId && { pedidoOrigenId }),
  };
}
