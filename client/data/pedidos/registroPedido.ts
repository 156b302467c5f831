import type { Fields } from "#domain/documents";
import { traeVenta } from "#domain/kpi/lectura/estados";
import { aNumero } from "#domain/numero";
import { keyText } from "#domain/pedidos/aliasCliente";
import type { LineaPedido, Pedido } from "#domain/pedidos/pedido";
import { aTexto } from "#domain/texto";
import type { SourceVersion, SyncCheckpoint } from "./contrato";
import type { OrderLineRecord, StoredOrder, StoredOrderHeader } from "./registros";

/** Stored orders in the shapes that screens use. */

export interface LocalOrderSummary {
  id: string;
  clientId: string;
  date: string;
  sellerId: string;
  invoice: string;
  status: string;
  total: number;
  sourceVersion: SourceVersion;
}

export interface LocalOrderDetail {
  summary: LocalOrderSummary;
  /** The order document without its items. */
  data: Fields;
  items: LineaPedido[];
  /** The state of the device's orders at which it was read. */
  checkpoint: SyncCheckpoint;
}

/** An order as screens know it. Read from its header alone it has no items. */
export type LocalOrder = Pedido &
  Required<
    Pick<Pedido, "clienteId" | "clienteNombre" | "fecha" | "items" | "comentario" | "total" | "estado">
  > & {
    id: string;
  };

export function orderSummaryOf(header: StoredOrderHeader): LocalOrderSummary {
  const { id, data, sourceVersion } = header;
  return {
    id,
    clientId: keyText(header.clientId),
    date: keyText(header.date),
    sellerId: keyText(header.sellerId),
    invoice: keyText(header.invoice),
    status: keyText(data.estado) || "Facturado",
    total: aNumero(data.total),
    sourceVersion,
  };
}

export function orderDetailOf({ header, lines }: StoredOrder, checkpoint: SyncCheckpoint): LocalOrderDetail {
  return { summary: orderSummaryOf(header), data: header.data, items: itemsOf(lines), checkpoint };
}

/** Lines are stored under their place in the order, as text: 10 comes before 2 there. */
function itemsOf(lines: readonly OrderLineRecord[]): LineaPedido[] {
  const placeOf = ({ id, orderId }: OrderLineRecord) => Number(id.slice(orderId.length + 1));
  return lines.toSorted((a, b) => placeOf(a) - placeOf(b)).map(({ data }) => data);
}

export function orderFromLocalDetail({ summary, data, items }: LocalOrderDetail): LocalOrder {
  return orderFrom(summary, data, items);
}

export function orderFromHeader(header: StoredOrderHeader): LocalOrder {
  const order = orderFrom(orderSummaryOf(header), header.data, []);
  return { ...order, clienteNombre: order.clienteNombre.trim(), comentario: order.comentario.trim() };
}

function orderFrom(summary: LocalOrderSummary, data: Fields, items: LineaPedido[]): LocalOrder {
  return {
    ...data,
    id: summary.id,
    clienteId: summary.clientId,
    clienteNombre: aTexto(data.clienteNombre),
    fecha: summary.date,
    items,
    comentario: aTexto(data.comentario) || aTexto(data.notas),
    total: summary.total,
    // Of an old order without a total, which reads as 0 from here on.
    conVenta: traeVenta(data),
    estado: summary.status,
  };
}
