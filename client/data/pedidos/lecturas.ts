import { unwrap } from "idb";
import { isAbortError } from "../../base/waiting";
import { localFirstMetadataKey, PEDIDOS, type SyncCheckpoint, validateCheckpoint } from "./contrato";
import { ALIASES, HEADERS, LINES, type LocalFirstStore } from "./esquema";
import { isActiveGeneration, readActiveCheckpoint } from "./generacion";
import { HIGHEST, indexRange, walkHeaders } from "./rangos";
import type { OrderHeaderRecord, OrderLineRecord, StoredOrder, StoredOrderHeader } from "./registros";
import {
  answer,
  inTransaction,
  type LocalTransaction,
  prefixRange,
  queryCancelled,
  transactionCancelled,
} from "./transaccion";

/** Bounded reads of the active generation. Each is one transaction: what it answers belongs together. */

export const MAX_ROWS = 100_000;
export const MAX_PAGE = 200;

const READ_STORES = ["sync_metadata", "sync_generations", "sync_checkpoints"] as const;

type OrderIndex =
  | "by_date"
  | "by_created"
  | "by_client_date"
  | "by_seller_date"
  | "by_status_date"
  | "by_invoice"
  | "by_attention_date"
  | "by_alias_date"
  | "by_sku_date";

export interface OrderQuery {
  index: OrderIndex;
  range: IDBKeyRange;
  direction?: "ascending" | "descending";
  /** 1 to 100,000. */
  limit: number;
  /** How many are looked at, whether they are accepted or not; absent: all. */
  within?: number;
  accepts?: (header: StoredOrderHeader) => boolean;
  signal?: AbortSignal;
}

/** Headers in the order of an index. An order comes once for each alias or line that matches: callers merge by id. */
export async function queryOrders(
  scopeHash: string,
  generationId: string,
  {
    index,
    range,
    direction = "ascending",
    limit,
    within = Number.POSITIVE_INFINITY,
    accepts = () => true,
    signal,
  }: OrderQuery,
): Promise<StoredOrderHeader[]> {
  localFirstMetadataKey(scopeHash, PEDIDOS);
  if (signal?.aborted) throw queryCancelled();
  if (!generationId || !Number.isSafeInteger(limit) || limit < 1 || limit > MAX_ROWS) {
    throw new Error("Consulta local de Pedidos inválida.");
  }
  const found: StoredOrderHeader[] = [];
  let looked = 0;
  /** Answers whether there is room for more. */
  const collect = (headers: readonly (OrderHeaderRecord | undefined)[]) => {
    for (const header of headers) {
      if (header && !header.deleted && accepts(header)) found.push(header);
      looked += 1;
      if (found.length === limit || looked === within) return false;
    }
    return true;
  };
  const related = RELATED[index];
  const stores = ["sync_metadata", "sync_generations", HEADERS, ...(related ? [related] : [])] as const;
  const read = async (transaction: LocalTransaction<LocalFirstStore>) => {
    if (!(await isActiveGeneration(transaction, scopeHash, generationId))) throw transactionCancelled();
    const headers = unwrap(transaction.objectStore(HEADERS));
    if (!related) return walkHeaders(headers.index(index), { range, direction, limit, collect });
    const keys = await answer(unwrap(transaction.objectStore(related)).index(index).getAllKeys(range));
    if (direction === "descending") keys.reverse();
    for (let start = 0; start < keys.length; start += MAX_PAGE) {
      const orders = keys.slice(start, start + MAX_PAGE).map((key) => {
        const orderId = related === LINES ? orderIdOfLine(key) : lastPart(key);
        return answer<OrderHeaderRecord | undefined>(
          headers.get([scopeHash, PEDIDOS, generationId, orderId]),
        );
      });
      if (!collect(await Promise.all(orders))) return;
    }
  };
  try {
    await inTransaction(stores, "readonly", read, signal);
  } catch (error) {
    throw signal?.aborted && isAbortError(error) ? queryCancelled() : error;
  }
  return found;
}

/** Indexes that lead to an order over another store: its records' keys name the order. */
const RELATED: Partial<Record<OrderIndex, typeof ALIASES | typeof LINES>> = {
  by_alias_date: ALIASES,
  by_sku_date: LINES,
};

function lastPart(key: IDBValidKey): string {
  return String(Array.isArray(key) ? key.at(-1) : key);
}

/** A line's id is its order's id, a colon and its place. */
function orderIdOfLine(key: IDBValidKey): string {
  const id = lastPart(key);
  return id.slice(0, id.lastIndexOf(":"));
}

/** An order with its lines; null when it is missing or deleted. */
async function readOrder(
  headers: IDBObjectStore,
  linesByOrder: IDBIndex,
  key: [string, string, string, string],
): Promise<StoredOrder | null> {
  const [header, lines] = await Promise.all([
    answer<OrderHeaderRecord | undefined>(headers.get(key)),
    answer<OrderLineRecord[]>(linesByOrder.getAll(key)),
  ]);
  return header && !header.deleted ? { header, lines } : null;
}

export async function readOrderDetail(
  scopeHash: string,
  generationId: string,
  orderId: string,
): Promise<StoredOrder | null> {
  localFirstMetadataKey(scopeHash, PEDIDOS);
  if (!orderId?.trim() || !generationId) throw new Error("Detalle local de Pedido inválido.");
  const stores = ["sync_metadata", "sync_generations", HEADERS, LINES] as const;
  return inTransaction(stores, "readonly", async (transaction) => {
    if (!(await isActiveGeneration(transaction, scopeHash, generationId))) throw transactionCancelled();
    const headers = unwrap(transaction.objectStore(HEADERS));
    const lines = unwrap(transaction.objectStore(LINES)).index("by_order");
    return readOrder(headers, lines, [scopeHash, PEDIDOS, generationId, orderId]);
  });
}

export interface OrdersPage {
  checkpoint: SyncCheckpoint;
  /** One for each id, in the order asked; null for a missing or deleted order. */
  rows: (StoredOrder | null)[];
}

/** Up to 200 orders by id; null when the generation is not the active one. */
export async function readOrdersPage(
  scopeHash: string,
  generationId: string,
  orderIds: readonly string[],
  signal?: AbortSignal,
): Promise<OrdersPage | null> {
  localFirstMetadataKey(scopeHash, PEDIDOS);
  if (signal?.aborted) throw queryCancelled();
  if (!generationId || orderIds.length > MAX_PAGE || orderIds.some((id) => !id.trim())) {
    throw new Error("Página local de Pedidos inválida.");
  }
  const read = async (transaction: LocalTransaction<LocalFirstStore>): Promise<OrdersPage | null> => {
    const headers = unwrap(transaction.objectStore(HEADERS));
    const lines = unwrap(transaction.objectStore(LINES)).index("by_order");
    const [checkpoint, rows] = await Promise.all([
      readActiveCheckpoint(transaction, scopeHash, generationId),
      Promise.all(orderIds.map((id) => readOrder(headers, lines, [scopeHash, PEDIDOS, generationId, id]))),
    ]);
    if (!checkpoint) return null;
    validateCheckpoint(checkpoint, scopeHash, PEDIDOS, generationId);
    return { checkpoint, rows };
  };
  return inTransaction([...READ_STORES, HEADERS, LINES], "readonly", read, signal);
}

/** Below a quarter of the stored orders, asking for each costs less than reading those between them too. */
const DENSE = 4;
const FEW = 1000;

/** Whether so many orders are read sooner with those that lie between them than one by one. */
export async function isMostOfGeneration(
  scopeHash: string,
  generationId: string,
  wanted: number,
): Promise<boolean> {
  if (wanted < FEW) return false;
  return inTransaction([HEADERS], "readonly", async (transaction) => {
    const range = prefixRange(scopeHash, PEDIDOS, generationId);
    return wanted * DENSE >= (await transaction.objectStore(HEADERS).count(range));
  });
}

/**
 * The same page for ids in the order of the device's keys, read as one stretch: two requests instead of two for each
 * order.
 */
export async function readOrdersStretch(
  scopeHash: string,
  generationId: string,
  orderIds: readonly string[],
  signal?: AbortSignal,
): Promise<OrdersPage | null> {
  const range = IDBKeyRange.bound(
    [scopeHash, PEDIDOS, generationId, orderIds[0]],
    [scopeHash, PEDIDOS, generationId, orderIds.at(-1)],
  );
  const read = async (transaction: LocalTransaction<LocalFirstStore>): Promise<OrdersPage | null> => {
    const [checkpoint, headers, lines] = await Promise.all([
      readActiveCheckpoint(transaction, scopeHash, generationId),
      answer<OrderHeaderRecord[]>(unwrap(transaction.objectStore(HEADERS)).getAll(range)),
      answer<OrderLineRecord[]>(unwrap(transaction.objectStore(LINES)).index("by_order").getAll(range)),
    ]);
    if (!checkpoint) return null;
    validateCheckpoint(checkpoint, scopeHash, PEDIDOS, generationId);
    const found = new Map<string, StoredOrder>();
    for (const header of headers) if (!header.deleted) found.set(header.id, { header, lines: [] });
    for (const line of lines) found.get(line.orderId)?.lines.push(line);
    return { checkpoint, rows: orderIds.map((id) => found.get(id) ?? null) };
  };
  return inTransaction([...READ_STORES, HEADERS, LINES], "readonly", read, signal);
}

export interface SkuSearch {
  checkpoint: SyncCheckpoint;
  orderIds: Set<string>;
}

/** The orders that contain one of 1 to 5 products (upper case); null when the generation is not the active one. */
export async function findOrderIdsBySkus(
  scopeHash: string,
  generationId: string,
  skus: readonly string[],
  signal?: AbortSignal,
): Promise<SkuSearch | null> {
  localFirstMetadataKey(scopeHash, PEDIDOS);
  if (signal?.aborted) throw queryCancelled();
  if (!generationId || skus.length < 1 || skus.length > 5 || skus.some((sku) => !sku.trim())) {
    throw new Error("Consulta local de productos inválida.");
  }
  const search = async (transaction: LocalTransaction<LocalFirstStore>): Promise<SkuSearch | null> => {
    const lines = unwrap(transaction.objectStore(LINES)).index("by_sku_date");
    const [checkpoint, ...keys] = await Promise.all([
      readActiveCheckpoint(transaction, scopeHash, generationId),
      ...skus.map((sku) => answer(lines.getAllKeys(indexRange(scopeHash, generationId, [sku]), MAX_ROWS))),
    ]);
    if (!checkpoint) return null;
    if (keys.some((found) => found.length >= MAX_ROWS)) {
      throw new Error("La consulta local del producto supera el límite seguro.");
    }
    validateCheckpoint(checkpoint, scopeHash, PEDIDOS, generationId);
    return { checkpoint, orderIds: new Set(keys.flat().map(orderIdOfLine)) };
  };
  return inTransaction([...READ_STORES, LINES], "readonly", search, signal);
}

/** Every invoice number (upper case) that begins with a prefix, without reading the orders themselves. */
export async function readInvoices(
  scopeHash: string,
  generationId: string,
  prefix: string,
  visit: (invoice: string, orderId: string) => void,
): Promise<void> {
  const stores = ["sync_metadata", "sync_generations", HEADERS] as const;
  await inTransaction(stores, "readonly", async (transaction) => {
    if (!(await isActiveGeneration(transaction, scopeHash, generationId))) throw transactionCancelled();
    const range = indexRange(scopeHash, generationId, [], { from: prefix, to: `${prefix}${HIGHEST}` });
    const request = unwrap(transaction.objectStore(HEADERS)).index("by_invoice").openKeyCursor(range);
    await new Promise<void>((resolve, reject) => {
      request.onerror = () => reject(request.error);
      request.onsuccess = () => {
        const cursor = request.result;
        if (!cursor) return resolve();
        visit(lastPart(cursor.key), lastPart(cursor.primaryKey));
        cursor.continue();
      };
    });
  });
}
