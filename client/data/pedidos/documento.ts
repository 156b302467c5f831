import { isFields, type Value } from "#domain/documents";
import type { LineaPedido, Pedido } from "#domain/pedidos/pedido";
import type { SourceVersion } from "./contrato";
import type { OrderHeader, OrderLine } from "./registros";

/** Stands where a list that was written by hand holds no line. */
const NOTHING: LineaPedido = { sku: "", precio: 0, unidades: 0, subtotal: 0 };

/** An order document as its header and its lines: the same for snapshots and for stream events. */
export function splitOrderDocument(
  id: string,
  { items, ...data }: Pedido,
  sourceVersion: SourceVersion,
): { header: OrderHeader; lines: OrderLine[] } {
  const header: OrderHeader = {
    id,
    clientId: text(data.clienteId),
    date: text(data.fecha),
    sellerId: text(data.vendedorId),
    status: text(data.estado) || text(data.status),
    invoice: text(data.facturaNum),
    sourceVersion,
    data,
  };
  const lines = Array.isArray(items) ? items : [];
  return {
    header,
    lines: lines.map((item, position) => {
      const line: LineaPedido = isFields(item) ? item : NOTHING;
      return {
        id: `${id}:${position}`,
        orderId: id,
        clientId: header.clientId,
        date: header.date,
        sku: text(line.sku),
        sourceVersion,
        data: line,
      };
    }),
  };
}

function text(value: Value | undefined): string {
  return typeof value === "string" ? value : "";
}
