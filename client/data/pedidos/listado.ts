import { aliasForms, upperKey } from "#domain/pedidos/aliasCliente";
import { palabrasDeBusqueda, plegar, plegarEstado } from "#domain/texto";
import { areSearchable, type SearchableOrder, searchableOf, searchableOrders } from "./buscables";
import { type LocalFirstScope, PEDIDOS } from "./contrato";
import { MAX_ROWS, type OrderQuery, queryOrders } from "./lecturas";
import { indexRange } from "./rangos";
import { type LocalOrder, orderFromHeader } from "./registroPedido";
import type { StoredOrderHeader } from "./registros";
import { conRevision, type PinnedOrders, readPinnedOrders } from "./revision";

/** A list of orders for somebody who looks for one: newest first, without their items. */

export interface OrderFilter {
  /** In one of these states, in any spelling; none for all. */
  states?: readonly string[];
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

/** Most searches are about lately. Where some of these are found and not enough, so many times as many are looked at. */
const LATEST = 500;
const FURTHER = 10;

export async function listLocalOrders(
  scope: LocalFirstScope,
  filter: OrderFilter,
  limit: number,
  { revision, signal }: { revision?: number; signal?: AbortSignal } = {},
): Promise<OrderList | null> {
  const expired = "La revisión local de Pedidos cambió antes de listarlos.";
  const moved = "Pedidos cambiaron mientras se listaban; reintentar.";
  return conRevision(scope, { revision, expired, moved }, async (pinned) => {
    const found = await findOrders(pinned, filter, { limit, moved, ...(signal && { signal }) });
    return { orders: found.slice(0, limit).map(orderFromHeader), hasMore: found.length > limit };
  });
}

interface Search {
  limit: number;
  moved: string;
  signal?: AbortSignal;
}

/** Newest first. One more than asked for tells whether there are more. */
async function findOrders(
  pinned: PinnedOrders,
  { clientId = "", ...filter }: OrderFilter,
  { limit, moved, signal }: Search,
): Promise<StoredOrderHeader[]> {
  const { scopeHash, generationId } = pinned;
  const matches = matching(filter);
  const query = (asked: Pick<OrderQuery, "index" | "range" | "limit" | "within">) =>
    queryOrders(scopeHash, generationId, {
      ...asked,
      direction: "descending",
      accepts: (header) => matches(searchableOf(header)),
      ...(signal && { signal }),
    });

  const aliases = aliasForms([clientId]);
  if (aliases.length > 0) {
    // A client's orders stand in days, not in moments: all of them are read.
    const ranges = aliases.map((alias) => indexRange(scopeHash, generationId, [alias]));
    const found = await Promise.all(
      ranges.map((range) => query({ index: "by_alias_date", range, limit: MAX_ROWS })),
    );
    const his = found.flat().filter(({ clientId: code }) => !isOfAnother(code, clientId, filter.names));
    const byId = new Map(his.map((header) => [header.id, header]));
    return [...byId.values()].sort((a, b) => b.createdKey - a.createdKey);
  }

  // Moments are numbers, which sort before texts: the range over them ends with a list, which sorts after both.
  const prefix = [scopeHash, PEDIDOS, generationId];
  const range = IDBKeyRange.bound(prefix, [...prefix, []]);
  const latest = { index: "by_created", range, limit: limit + 1 } as const;
  if (![filter.states?.length, filter.text, filter.sellerId].some((asked) => asked)) return query(latest);
  if (!areSearchable(pinned)) {
    for (const within of [LATEST, LATEST * FURTHER]) {
      const found = await query({ ...latest, within });
      if (found.length > limit) return found;
      if (found.length * FURTHER < limit) break;
    }
  }
  // What was sold long ago, and what there is little of.
  const ids: string[] = [];
  for (const order of await searchableOrders(pinned, moved)) {
    if (matches(order)) ids.push(order.id);
    if (ids.length > limit) break;
  }
  const orders = await readPinnedOrders(pinned, ids, moved, signal);
  return orders.flatMap((order) => order?.header ?? []);
}

/** Codes that differ in signs alone find each other's orders: older ones were written so. Two clients may have them, too. */
function isOfAnother(code: string, clientId: string, names: OrderFilter["names"]): boolean {
  return names?.has(code) === true && upperKey(code) !== upperKey(clientId);
}

function matching({ sellerId = "", names, ...filter }: Omit<OrderFilter, "clientId">) {
  const accepts = looksFor(filter);
  const seller = sellerId.trim().toUpperCase();
  const folded = names && foldedNames(names);
  return ({ sellerKey, state, text, clientId }: SearchableOrder) =>
    (seller === "" || sellerKey === seller) && accepts(state, text, folded?.get(clientId) ?? "");
}

/** Folded once a list of clients, not once a key. */
const folded = new WeakMap<ReadonlyMap<string, string>, ReadonlyMap<string, string>>();

function foldedNames(names: ReadonlyMap<string, string>): ReadonlyMap<string, string> {
  const known = folded.get(names) ?? new Map([...names].map(([code, name]) => [code, plegar(name)]));
  folded.set(names, known);
  return known;
}

/** Whether an order is looked for, by its state and by what somebody types of its number or client. */
export function acceptsOrder(filter: Pick<OrderFilter, "states" | "text">) {
  const accepts = looksFor(filter);
  return ({ estado, facturaNum = "", clienteNombre = "" }: OrderShown) =>
    accepts(plegarEstado(estado), plegar(`${facturaNum} ${clienteNombre}`), "");
}

/** Asks for the states and for each word, which may stand in either text. All are folded. */
function looksFor({ states = [], text = "" }: Pick<OrderFilter, "states" | "text">) {
  const wanted = states.map(plegarEstado);
  const words = palabrasDeBusqueda(text);
  return (state: string, shown: string, name: string) =>
    (wanted.length === 0 || wanted.includes(state)) &&
    words.every((word) => shown.includes(word) || name.includes(word));
}

interface OrderShown {
  estado: string;
  facturaNum?: string;
  clienteNombre?: string;
}
