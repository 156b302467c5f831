import type { DocumentRecord } from "#domain/documents";
import { aNumero } from "#domain/numero";
import { comoPedido, diaDePedido } from "#domain/pedidos/pedido";
import { aTexto } from "#domain/texto";
import type { BackendFilter } from "../../backend";
import { backendDb } from "../backendSession";
import { useConsultaViva } from "../hooks/useConsultaViva";
import type { LocalOrder } from "./registroPedido";

/** Orders as the server has them, for as long as those of the company are on their way to this device. */

export async function fetchOrder(id: string): Promise<LocalOrder | null> {
  const data = await backendDb.get("pedidos", id);
  return data && orderFromDocument({ id, data });
}

export const NEWEST_ORDERS = 50;

/** The newest ones, as they stand at every moment; null until they have come, and where `wanted` is false. */
export function useNewestOrders(
  wanted: boolean,
  { clientId, sellerId }: { clientId: string; sellerId: string },
): readonly LocalOrder[] | null {
  const all: BackendFilter<"pedidos">[] = [
    { field: "clienteId", operator: "==", value: clientId },
    { field: "vendedorId", operator: "==", value: sellerId },
  ];
  const filters = all.filter(({ value }) => value !== "");
  const orderBy = { field: "createdAt", direction: "desc" } as const;
  const { data } = useConsultaViva(
    wanted ? [{ collection: "pedidos", filters, orderBy, limit: NEWEST_ORDERS }] : [],
  );
  return wanted && data ? data.map(orderFromDocument) : null;
}

function orderFromDocument({ id, data }: DocumentRecord): LocalOrder {
  const pedido = comoPedido(id, data);
  return {
    ...pedido,
    clienteId: aTexto(pedido.clienteId),
    clienteNombre: aTexto(pedido.clienteNombre).trim(),
    fecha: diaDePedido(pedido),
    items: pedido.items ?? [],
    comentario: aTexto(pedido.comentario) || aTexto(pedido.notas),
    total: aNumero(pedido.total),
    estado: pedido.estado || "FACTURADO",
  };
}
