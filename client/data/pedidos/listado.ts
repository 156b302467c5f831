import { aliasForms } from "#domain/pedidos/aliasCliente";
import { aTexto, contienePalabras, palabrasDeBusqueda, plegar, plegarEstado } from "#domain/texto";
import { type LocalFirstScope, PEDIDOS } from "./contrato";
import { MAX_ROWS, type OrderQuery, queryOrders } from "./lecturas";
import { indexRange } from "./rangos";
import { type LocalOrder, orderFromHeader } from "./registroPedido";
import type { StoredOrderHeader } from "./registros";
import { conRevision, type PinnedOrders } from "./revision";

/** A list of orders for somebody who looks for one: newest first, without their items. */

export interface OrderFilter {
  /** Any spelling of a state; empty for all. */
  status?: string;
  /** A client's code. */
  clientId?: string;
  /** A seller's user id. */
  sellerId?: string;
  /** Words of the client's name, or a part of the invoice number, as somebody reads it from paper. */
  text?: string;
  /** What clients are called now, by their codes: what was delivered keeps the name that it was made out to. */
  names?: ReadonlyMap<string, string>;
}

export interface OrderList {
  orders: LocalOrder[];
  hasMore: boolean;
}

export async function listLocalOrders(
  scope: LocalFirstScope,
  filter: OrderFilter,
  limit: number,
  { revision, signal }: { revision?: number; signal?: AbortSignal } = {},
): Promise<OrderList | null> {
  const expired = "La revisión local de Pedidos cambió antes de listarlos.";
  const moved = "Pedidos cambiaron mientras se listaban; reintentar.";
  return conRevision(scope, { revision, expired, moved }, async (pinned) => {
    const accepts = matching(filter);
    const found = new Map<string, StoredOrderHeader>();
    for (const query of queriesFor(pinned, filter)) {
      const headers = await queryOrders(pinned.scopeHash, pinned.generationId, {
        ...query,
        direction: "descending",
        accepts,
        ...(signal && { signal }),
        // One more tells whether there are more. A client's orders stand in days, not in moments: all of them are read.
        limit: query.index === "by_created" ? limit + 1 : MAX_ROWS,
      });
      for (const header of headers) found.set(header.id, header);
    }
    const newest = [...found.values()].sort((a, b) => b.createdKey - a.createdKey);
    return { orders: newest.slice(0, limit).map(orderFromHeader), hasMore: newest.length > limit };
  });
}

function queriesFor(
  { scopeHash, generationId }: PinnedOrders,
  { clientId = "" }: OrderFilter,
): Pick<OrderQuery, "index" | "range">[] {
  const aliases = aliasForms([clientId]);
  if (aliases.length === 0) {
    // Moments are numbers, which sort before texts: the range over them ends with a list, which sorts after both.
    const prefix = [scopeHash, PEDIDOS, generationId];
    return [{ index: "by_created", range: IDBKeyRange.bound(prefix, [...prefix, []]) }];
  }
  return aliases.map((alias) => ({
    index: "by_alias_date",
    range: indexRange(scopeHash, generationId, [alias]),
  }));
}

function matching({ sellerId = "", names, ...filter }: OrderFilter) {
  const accepts = acceptsOrder(filter);
  const seller = sellerId.trim().toUpperCase();
  const namesOf = ({ clientId, data }: StoredOrderHeader) =>
    `${aTexto(data.clienteNombre)} ${names?.get(clientId) ?? ""}`;
  return (header: StoredOrderHeader) =>
    (seller === "" || header.sellerKey === seller) &&
    accepts({ estado: header.statusKey, facturaNum: header.invoice, clienteNombre: namesOf(header) });
}

/** Whether an order is looked for, by its state and by what somebody types of its number or client. */
export function acceptsOrder({ status = "", text = "" }: Pick<OrderFilter, "status" | "text">) {
  const state = plegarEstado(status);
  const words = palabrasDeBusqueda(text);
  return ({ estado, facturaNum = "", clienteNombre = "" }: OrderShown) =>
    (state === "" || plegarEstado(estado) === state) &&
    (words.length === 0 || contienePalabras(plegar(`${facturaNum} ${clienteNombre}`), words));
}

interface OrderShown {
  estado: string;
  facturaNum?: string;
  clienteNombre?: string;
}
