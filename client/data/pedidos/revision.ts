import { readCurrentCheckpoint } from "./almacen";
import { computeSecurityScopeHash, type LocalFirstScope, type SyncCheckpoint } from "./contrato";
import { isMostOfGeneration, MAX_PAGE, type OrdersPage, readOrdersPage, readOrdersStretch } from "./lecturas";
import type { StoredOrder } from "./registros";

/** Answers that reflect one state of the device's orders, although the feed goes on writing meanwhile. */

export interface PinnedOrders {
  scopeHash: string;
  generationId: string;
  /** The state that is read: its sequence is the revision. */
  checkpoint: SyncCheckpoint;
}

export interface RevisionRules {
  /** The revision that the caller shows; absent: whichever the device has now. */
  revision?: number | undefined;
  /** Said when the device no longer has that revision. */
  expired?: string;
  /** Said when the orders changed during the read. */
  moved: string;
}

/** Null while the device has no orders. Callers answer the failures by asking again with the next revision. */
export async function conRevision<Result>(
  scope: LocalFirstScope,
  { revision, expired, moved }: RevisionRules,
  read: (pinned: PinnedOrders) => Promise<Result>,
): Promise<Result | null> {
  const scopeHash = await computeSecurityScopeHash(scope);
  const checkpoint = await readCurrentCheckpoint(scopeHash);
  if (!checkpoint) return null;
  if (revision !== undefined && checkpoint.position.sequence !== revision) throw new Error(expired ?? moved);
  const result = await read({ scopeHash, generationId: checkpoint.generationId, checkpoint });
  if (!isSameRevision(checkpoint, await readCurrentCheckpoint(scopeHash))) throw new Error(moved);
  return result;
}

export function isSameRevision(a: SyncCheckpoint, b: SyncCheckpoint | null): boolean {
  return (
    a.generationId === b?.generationId &&
    a.position.streamId === b.position.streamId &&
    a.position.sequence === b.position.sequence
  );
}

const PAGES_AT_ONCE = 4;

/** Orders by their ids, however many; null for each that is missing or deleted. */
export async function readPinnedOrders(
  { scopeHash, generationId, checkpoint }: PinnedOrders,
  orderIds: readonly string[],
  moved: string,
  signal?: AbortSignal,
): Promise<(StoredOrder | null)[]> {
  const inStretches = await isMostOfGeneration(scopeHash, generationId, orderIds.length);
  const read = inStretches ? readOrdersStretch : readOrdersPage;
  const ids = inStretches ? [...orderIds].sort() : orderIds;
  const orders: (StoredOrder | null)[] = [];
  for (let start = 0; start < ids.length; start += PAGES_AT_ONCE * MAX_PAGE) {
    const stop = Math.min(start + PAGES_AT_ONCE * MAX_PAGE, ids.length);
    const pages: Promise<OrdersPage | null>[] = [];
    for (let from = start; from < stop; from += MAX_PAGE) {
      pages.push(read(scopeHash, generationId, ids.slice(from, from + MAX_PAGE), signal));
    }
    for (const page of await Promise.all(pages)) {
      if (!page || !isSameRevision(checkpoint, page.checkpoint)) throw new Error(moved);
      for (const order of page.rows) orders.push(order);
    }
  }
  if (!inStretches) return orders;
  const byId = new Map(orders.map((order) => [order?.header.id, order]));
  return orderIds.map((id) => byId.get(id) ?? null);
}
