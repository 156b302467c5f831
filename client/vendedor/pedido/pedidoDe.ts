import { sumarPesos } from "#domain/dinero";
import type { Pedido } from "#domain/pedidos/pedido";
import type { PedidoEnCurso } from "../../pedidos/enCurso/enviar";
import type { BorradorPedido } from "./borradores";

/** A seller's draft, as the road to the server knows an order. */
export function comoEnCurso(borrador: BorradorPedido, vendedorId: string): PedidoEnCurso {
  const { requestId, enviado, numEdiciones, porEnviar, cerradoEn } = borrador;
  const pedido = pedidoDe(borrador);
  return { requestId, enviado, numEdiciones, porEnviar, cerradoEn, pedido, opciones: { vendedorId } };
}

/** What a seller's order is on its way to the server. */
function pedidoDe(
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
