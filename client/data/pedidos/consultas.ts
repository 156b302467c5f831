/*
 * Reads orders from the local copy and turns them into the shapes the screens use. Lists go
 * through conRevision, which ties a read to one revision of the copy and refuses the answer if
 * that moves. Single and grouped details compare or carry checkpoints themselves. Product search
 * and change lists first find ids and then fetch the orders through getLocalOrdersByIds, passing a
 * revision so that both steps speak of the same state.
 */
import { upperKey } from "#domain/pedidos/aliasCliente";
import { delay, isAbortError } from "../../base/waiting";
import { readCurrentCheckpoint } from "./almacen";
import { listOrderChanges } from "./cambios";
import { computeSecurityScopeHash, type LocalFirstScope } from "./contrato";
import { findOrderIdsBySkus, MAX_ROWS, queryOrders, readOrderDetail, readOrdersPage } from "./lecturas";
import { indexRange } from "./rangos";
import {
  type LocalOrder,
  type LocalOrderDetail,
  orderDetailOf,
  orderFromHeader,
  orderFromLocalDetail,
} from "./registroPedido";
import { conRevision, isSameRevision, readPinnedOrders } from "./revision";
import { queryCancelled } from "./transaccion";

/** The screens' questions about orders, answered from the device. Null: the device has no orders yet. */

export interface DateRange {
  /**
   * Days are written YYYY-MM-DD; an empty or missing bound leaves that side open.
   */
  dateFrom?: string | undefined;
  dateTo?: string | undefined;
}

/** The orders of some days without their items, newest first. */
export async function exportLocalOrdersByDate(
  scope: LocalFirstScope,
  revision?: number,
  { dateFrom, dateTo }: DateRange = {},
  signal?: AbortSignal,
): Promise<LocalOrder[] | null> {
  if (signal?.aborted) throw queryCancelled();
  // Days of this fixed width sort as text just as they do as dates, so a plain comparison finds a
  // reversed range.
  const isRange = isBound(dateFrom) && isBound(dateTo) && !(dateFrom && dateTo && dateFrom > dateTo);
  if (!isRange) throw new Error("Rango de Pedidos locales inválido.");
  // The first message is for a requested revision that is not the current one, the second for a
  // copy that changes while it is being read.
  const rules = {
    revision,
    expired: "La revisión local de Pedidos cambió durante la exportación.",
    moved: "Pedidos cambiaron durante la exportación local; reintentar.",
  };
  return conRevision(scope, rules, async ({ scopeHash, generationId }) => {
    const headers = await queryOrders(scopeHash, generationId, {
      index: "by_date",
      range: indexRange(scopeHash, generationId, [], { from: dateFrom, to: dateTo }),
      direction: "descending",
      limit: MAX_ROWS,
      signal,
    });
    // A full result may have been cut off at the limit, and the two cases look alike, so exactly
    // MAX_ROWS rows are refused too.
    if (headers.length >= MAX_ROWS) {
      throw new Error("La exportación supera el límite seguro de Pedidos locales.");
    }
    return headers.map(orderFromHeader);
  });
}

/** Screens end a month on its 31st whether it has one or not, which only some browsers read as a date. */
function isBound(day: string | undefined): boolean {
  // 2026-02-31 passes and 2026-13-01 does not: the pattern checks month and day separately, never
  // against the calendar.
  return !day || /^\d{4}-(0[1-9]|1[0-2])-(0[1-9]|[12]\d|3[01])$/.test(day);
}

/** The orders that contain one of up to five products. */
export async function getLocalOrdersByProducts(
  scope: LocalFirstScope,
  skus: readonly string[],
  revision?: number,
  signal?: AbortSignal,
): Promise<LocalOrder[] | null> {
  if (signal?.aborted) throw queryCancelled();
  // Normalising comes before removing duplicates, so " A1 " and "a1" use up one of the five
  // places.
  const wanted = [...new Set(skus.map(upperKey))].filter((sku) => sku !== "");
  if (wanted.length < 1 || wanted.length > 5) throw new Error("Consulta local de productos inválida.");
  const moved = "Los pedidos del producto cambiaron durante la consulta local.";
  const rules = { revision, expired: "La revisión local del producto cambió durante la consulta.", moved };
  return conRevision(scope, rules, async ({ scopeHash, generationId, checkpoint }) => {
    const found = await findOrderIdsBySkus(scopeHash, generationId, wanted, signal);
    // The search reports the state it read from. Ids from another state must not be combined with
    // orders of this one.
    if (!found || !isSameRevision(checkpoint, found.checkpoint)) throw new Error(moved);
    // Passing the sequence on as the revision makes the second read fail if the copy has moved
    // since the search.
    const orders = await getLocalOrdersByIds(
      scope,
      [...found.orderIds],
      checkpoint.position.sequence,
      signal,
    );
    if (!orders) throw new Error("Los pedidos del producto aún no están disponibles.");
    return orders;
  });
}

/**
 * Pauses in milliseconds between attempts: three attempts in all, with 150 ms of waiting at most.
 */
const DETAIL_WAITS = [50, 100];

/** One order; null also when it is missing or deleted. */
export async function getLocalOrderDetail(
  scope: LocalFirstScope,
  orderId: string,
): Promise<LocalOrderDetail | null> {
  const scopeHash = await computeSecurityScopeHash(scope);
  // The closing null marks the last attempt, after which there is no wait.
  for (const wait of [...DETAIL_WAITS, null]) {
    const checkpoint = await readCurrentCheckpoint(scopeHash);
    if (!checkpoint) return null;
    // From here on undefined means "try again", while null is a real answer: the order is not
    // there.
    const order = await readOrderDetail(scopeHash, checkpoint.generationId, orderId).catch(
      (error: unknown) => {
        // Another generation has just taken over.
        if (isAbortError(error)) return undefined;
        throw error;
      },
    );
    // The checkpoint is read again after the order. If it differs, the order may belong to another
    // state than the one it would be labelled with, so the attempt is repeated.
    if (order !== undefined && isSameRevision(checkpoint, await readCurrentCheckpoint(scopeHash))) {
      return order && orderDetailOf(order, checkpoint);
    }
    if (wait !== null) await delay(wait);
  }
  throw new Error("El detalle del pedido sigue sincronizándose. Espera unos instantes y reintenta.");
}

/** Up to 200 orders of one state, in the order asked. All of them must exist. */
export async function getLocalOrderDetails(
  scope: LocalFirstScope,
  orderIds: readonly string[],
): Promise<LocalOrderDetail[] | null> {
  const scopeHash = await computeSecurityScopeHash(scope);
  const checkpoint = await readCurrentCheckpoint(scopeHash);
  // The rows come with their own checkpoint, and that one labels the details below; the copy may
  // have moved since the first was read.
  const page = checkpoint && (await readOrdersPage(scopeHash, checkpoint.generationId, orderIds));
  if (!page) return null;
  return page.rows.map((order) => {
    if (!order) throw new Error("Falta el detalle de un Pedido v2.");
    return orderDetailOf(order, page.checkpoint);
  });
}

/** Whole orders by their ids, at a given revision; missing and deleted ones are left out. */
export async function getLocalOrdersByIds(
  scope: LocalFirstScope,
  orderIds: readonly string[],
  revision: number,
  signal?: AbortSignal,
): Promise<LocalOrder[] | null> {
  if (signal?.aborted) throw queryCancelled();
  // Ids are trimmed before duplicates go, and each keeps its first position, so "C", " A ", "C"
  // becomes C, A.
  const ids = [...new Set(orderIds.map((id) => id.trim()))].filter((id) => id !== "");
  if (ids.length === 0) return [];
  const moved = "Los pedidos locales cambiaron durante la consulta por ID.";
  const expired = "La revisión local de Pedidos cambió antes de consultar por ID.";
  return conRevision(scope, { revision, expired, moved }, async (pinned) => {
    const orders = await readPinnedOrders(pinned, ids, moved, signal);
    // Missing orders are dropped, so the result can be shorter than the list of ids and must not
    // be matched to it by position.
    return orders.flatMap((order) =>
      order ? [orderFromLocalDetail(orderDetailOf(order, pinned.checkpoint))] : [],
    );
  });
}

/**
 * An order appears in one of the two lists at most, according to its last change.
 */
export interface LocalOrderChanges {
  upserts: LocalOrder[];
  deletedIds: string[];
}

/** What changed between two revisions; null when the device no longer knows all of it. */
export async function getLocalOrderChanges(
  scope: LocalFirstScope,
  from: number,
  to: number,
): Promise<LocalOrderChanges | null> {
  const scopeHash = await computeSecurityScopeHash(scope);
  const checkpoint = await readCurrentCheckpoint(scopeHash);
  const changes = checkpoint && (await listOrderChanges(scopeHash, checkpoint.generationId, from, to));
  if (!changes) return null;
  // A later entry for the same order overwrites the earlier one, so this relies on the changes
  // arriving oldest first. Written at 41 and deleted at 43 leaves "delete".
  const last = new Map(changes.map(({ orderId, operation }) => [orderId, operation]));
  const idsOf = (wanted: "upsert" | "delete") =>
    [...last].filter(([, operation]) => operation === wanted).map(([orderId]) => orderId);
  // Orders are read as they stand at the end revision; if the copy is no longer there, the call
  // fails instead of returning newer contents.
  const upserts = await getLocalOrdersByIds(scope, idsOf("upsert"), to);
  return upserts && { upserts, deletedIds: idsOf("delete") };
}
