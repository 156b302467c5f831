/*
 * Answers three questions about one client from the order copy on the device: a page of summaries
 * with totals, the complete list of orders with items, and what is already in memory. The ids are
 * reduced to distinct codes, each alias of these is looked up in the index, and the headers found
 * are merged by order id and sorted. The reads run inside `conRevision`, so that rows, totals and
 * checkpoint describe one state of the orders. `getLocalClientOrders` puts a cache and shared
 * loads in front of the complete read, with the revision as part of the key, and
 * `peekCachedClientOrders` looks into that cache without waiting.
 */
import { sumarPesos } from "#domain/dinero";
import { aNumero } from "#domain/numero";
import { aliasForms, keyText, orderClientAliases, upperKey } from "#domain/pedidos/aliasCliente";
import { BoundedMap } from "../../base/boundedMap";
import { InFlight } from "../../base/inFlight";
import type { OrdersAccess } from "./acceso";
import type { LocalFirstScope, SyncCheckpoint } from "./contrato";
import { MAX_PAGE, MAX_ROWS, queryOrders } from "./lecturas";
import { indexRange } from "./rangos";
import {
  type LocalOrder,
  type LocalOrderSummary,
  orderDetailOf,
  orderFromLocalDetail,
  orderSummaryOf,
} from "./registroPedido";
import type { StoredOrderHeader } from "./registros";
import { conRevision, type PinnedOrders, readPinnedOrders } from "./revision";

/** A client's orders, found by every code that the client has had. */

/** What the application's root hands to the modules: the device's orders at one revision. */
export interface LocalFirstOrders {
  access: OrdersAccess;
  generationId: string;
  /**
   * Must be the same number as the checkpoint's `position.sequence`: `getLocalClientOrders` stores
   * under that one and `peekCachedClientOrders` looks up with this one.
   */
  revision: number;
}

export interface LocalClientInvoicePage {
  rows: LocalOrderSummary[];
  page: number;
  pageSize: number;
  /** Of all the client's orders, like `totalAmount`. */
  total: number;
  totalAmount: number;
  hasMore: boolean;
  checkpoint: SyncCheckpoint;
}

const MAX_CLIENT_IDS = 6;
const INVALID_QUERY = "Consulta local de facturas del cliente inválida.";

/**
 * Duplicates are dropped after `upperKey`, so two spellings with the same key count as one code,
 * and ids with an empty key vanish.
 */
function clientCodes(clientIds: readonly string[]): string[] {
  return [...new Set(clientIds.map(upperKey))].filter((code) => code !== "");
}

/**
 * The limit applies to distinct codes: seven ids of which two share a key pass as six. A list with
 * nothing but empty codes is refused like an empty one.
 */
function requireClientCodes(clientIds: readonly string[]): string[] {
  const codes = clientCodes(clientIds);
  if (codes.length < 1 || codes.length > MAX_CLIENT_IDS) throw new Error(INVALID_QUERY);
  return codes;
}

export async function getLocalClientInvoicePage(
  scope: LocalFirstScope,
  clientIds: readonly string[],
  page: number,
  pageSize: number,
): Promise<LocalClientInvoicePage | null> {
  const codes = requireClientCodes(clientIds);
  if (!isWhole(page, Number.MAX_SAFE_INTEGER) || !isWhole(pageSize, MAX_PAGE)) throw new Error(INVALID_QUERY);
  // Pages start at 1. Page 3 with 20 rows a page has offset 40 and takes the headers 40 to 59;
  // `hasMore` is true from 61 headers on, since 40 + 20 < 61.
  const offset = (page - 1) * pageSize;
  // Two safe integers can have a product beyond the safe range, where the offset would no longer
  // be exact.
  if (!Number.isSafeInteger(offset)) throw new Error("Página local del cliente fuera de rango.");
  const moved = "Pedidos cambiaron durante la consulta local; reintentar.";
  return conRevision(scope, { moved }, async (pinned) => {
    // All headers are read for any page, because the totals cover the whole history. A page past
    // the end has no rows but the same totals.
    const headers = await readClientHeaders(pinned, codes);
    return {
      rows: headers.slice(offset, offset + pageSize).map(orderSummaryOf),
      page,
      pageSize,
      total: headers.length,
      totalAmount: sumarPesos(headers.map(({ data }) => aNumero(data.total))),
      hasMore: offset + pageSize < headers.length,
      checkpoint: pinned.checkpoint,
    };
  });
}

function isWhole(value: number, most: number): boolean {
  return Number.isSafeInteger(value) && value >= 1 && value <= most;
}

const byText = new Intl.Collator().compare;

/** Newest first. */
async function readClientHeaders(
  { scopeHash, generationId }: PinnedOrders,
  codes: readonly string[],
): Promise<StoredOrderHeader[]> {
  const aliases = aliasForms(codes);
  // One query for each alias, in parallel. An order filed under two of the aliases comes back
  // twice and is merged below.
  const found = await Promise.all(
    aliases.map((alias) =>
      queryOrders(scopeHash, generationId, {
        index: "by_alias_date",
        range: indexRange(scopeHash, generationId, [alias]),
        direction: "descending",
        limit: MAX_ROWS,
      }),
    ),
  );
  // A full answer can't be told from one that was cut off, so exactly `MAX_ROWS` is refused too.
  // Going on would give totals that are silently too low.
  if (found.some(({ length }) => length >= MAX_ROWS)) {
    throw new Error("El historial del cliente supera el límite de la consulta local.");
  }
  const moments = new Map<string, { header: StoredOrderHeader; moment: string }>();
  for (const header of found.flat()) {
    // The first header of an id wins. The aliases are computed again from the header itself, so an
    // index entry alone does not make an order the client's.
    if (moments.has(header.id) || !orderClientAliases(header).some((alias) => aliases.includes(alias)))
      continue;
    moments.set(header.id, { header, moment: `${header.date} ${keyText(header.data.hora)}` });
  }
  // Orders of the same moment go by id, descending. Without this second key their order would
  // depend on the order of the codes, and pages asked with another order of codes could repeat or
  // skip a row.
  return [...moments.values()]
    .sort((a, b) => byText(b.moment, a.moment) || byText(b.header.id, a.header.id))
    .map(({ header }) => header);
}

const MOVED = "El historial del cliente cambió durante la lectura.";
const EXPIRED = "La revisión local del cliente cambió durante la consulta.";

/** All orders of a client with their items, newest first. */
export async function readAllLocalClientOrders(
  scope: LocalFirstScope,
  clientIds: readonly string[],
  revision?: number,
): Promise<LocalOrder[] | null> {
  const codes = requireClientCodes(clientIds);
  return conRevision(scope, { revision, expired: EXPIRED, moved: MOVED }, (pinned) =>
    readPinnedClientOrders(pinned, codes),
  );
}

/** The same at a state of the orders that the caller has settled. */
export async function readPinnedClientOrders(
  pinned: PinnedOrders,
  clientIds: readonly string[],
): Promise<LocalOrder[]> {
  // The ids go on as given: the check for one to six codes is done by `readAllLocalClientOrders`
  // before it calls this.
  const ids = (await readClientHeaders(pinned, clientIds)).map(({ id }) => id);
  const orders = await readPinnedOrders(pinned, ids, MOVED);
  return orders.map((order) => {
    // One missing detail fails the whole read; a shorter list would look like a complete history.
    if (!order) throw new Error("Falta el detalle de una factura del cliente.");
    return orderFromLocalDetail(orderDetailOf(order, pinned.checkpoint));
  });
}

/** Screens of one client ask for the same orders. A client with a huge history does not fill the memory. */
const MAX_KEPT_ORDERS = 2000;
const kept = new BoundedMap<string, LocalOrder[]>(8);
const loads = new InFlight<LocalOrder[] | null>();

/**
 * The codes are made distinct and sorted, so C2, C1 and again C2 give the same key as C1, C2. JSON
 * keeps the borders between the parts, whatever characters they contain.
 */
function keyOf(
  scopeHash: string,
  generationId: string,
  revision: number,
  clientIds: readonly string[],
): string {
  return JSON.stringify([scopeHash, generationId, revision, clientCodes(clientIds).sort()]);
}

/** The same, shared by all who ask at one revision. */
export async function getLocalClientOrders(
  scope: LocalFirstScope,
  clientIds: readonly string[],
  revision?: number,
): Promise<LocalOrder[] | null> {
  const moved = "Pedidos cambiaron durante la lectura compartida del cliente; reintentar.";
  return conRevision(
    scope,
    { revision, expired: EXPIRED, moved },
    ({ scopeHash, generationId, checkpoint }) => {
      // The number comes from the pinned checkpoint, as `revision` may be absent.
      const { sequence } = checkpoint.position;
      const key = keyOf(scopeHash, generationId, sequence, clientIds);
      const orders = kept.get(key);
      // Everyone who asks gets the same array, so callers must not sort or change it in place.
      if (orders) return Promise.resolve(orders);
      return loads.share(key, async () => {
        // The inner read is asked for the very revision in the key; without it, orders of a later
        // state could be stored under this one.
        const read = await readAllLocalClientOrders(scope, clientIds, sequence);
        // A list of 2000 orders is still kept. One of 2001 is returned but read anew at the next
        // request, and a null is not remembered either.
        if (read && read.length <= MAX_KEPT_ORDERS) kept.set(key, read);
        return read;
      });
    },
  );
}

/** What `getLocalClientOrders` has in memory for this revision: a screen can show it in its first frame. */
export function peekCachedClientOrders(
  { access, generationId, revision }: LocalFirstOrders,
  clientIds: readonly string[],
): LocalOrder[] | null {
  // Null means only that nothing is in memory, not that the client has no orders. No load is
  // started and the number of ids is not checked.
  return kept.get(keyOf(access.scopeHash, generationId, revision, clientIds)) ?? null;
}
