import { unwrap } from "idb";
import { localFirstMetadataKey, PEDIDOS } from "./contrato";
import { readActiveCheckpoint } from "./generacion";
import type { AppliedSyncEvent } from "./registros";
import { answer, inTransaction, prefixRange } from "./transaccion";

/** Which orders changed between two revisions, so that a view reads those instead of everything. */

export interface OrderChange {
  orderId: string;
  operation: "upsert" | "delete";
  sequence: number;
}

const BLOCK = 2000;

/** The changes after one revision up to another, in order; null when the device no longer knows all of them. */
export async function listOrderChanges(
  scopeHash: string,
  generationId: string,
  from: number,
  to: number,
): Promise<OrderChange[] | null> {
  localFirstMetadataKey(scopeHash, PEDIDOS);
  const isRange = Number.isSafeInteger(from) && Number.isSafeInteger(to) && from >= 0 && from <= to;
  if (!isRange || !generationId) throw new Error("Rango de cambios locales de Pedidos inválido.");
  if (from === to) return [];
  const stores = ["sync_metadata", "sync_generations", "sync_checkpoints", "sync_events_applied"] as const;
  return inTransaction(stores, "readonly", async (transaction) => {
    const checkpoint = await readActiveCheckpoint(transaction, scopeHash, generationId);
    if (checkpoint?.position.sequence !== to) return null;
    const remembered = recentChanges(scopeHash, generationId, from, to);
    if (remembered) return remembered;
    const events = unwrap(transaction.objectStore("sync_events_applied"));
    const changes: OrderChange[] = [];
    for await (const block of appliedEvents(events, scopeHash)) {
      for (const event of block) {
        const { orderId, operation, position } = event;
        if (position.sequence <= from || position.sequence > to) continue;
        if (!orderId || (operation !== "upsert" && operation !== "delete")) return null;
        changes.push(changeOf(event));
      }
    }
    changes.sort((a, b) => a.sequence - b.sequence);
    const isWhole =
      changes.length === to - from && changes.every(({ sequence }, index) => sequence === from + index + 1);
    return isWhole ? changes : null;
  });
}

/**
 * Forgets which orders changed long ago. Nobody asks for changes from so far back, and a device that is never filled
 * anew would gather hundreds of thousands of them in a year.
 */
export async function forgetChangesUpTo(scopeHash: string, sequence: number): Promise<void> {
  await inTransaction(["sync_events_applied"], "readwrite", async (transaction) => {
    const events = unwrap(transaction.objectStore("sync_events_applied"));
    for await (const block of appliedEvents(events, scopeHash)) {
      for (const { eventId, position } of block) {
        if (position.sequence <= sequence) events.delete([scopeHash, PEDIDOS, eventId]);
      }
    }
  });
}

/** In the order of their ids, which is not that of the stream. */
async function* appliedEvents(events: IDBObjectStore, scopeHash: string): AsyncGenerator<AppliedSyncEvent[]> {
  let range = prefixRange(scopeHash, PEDIDOS);
  for (;;) {
    const block: AppliedSyncEvent[] = await answer(events.getAll(range, BLOCK));
    yield block;
    const last = block.at(-1);
    if (!last || block.length < BLOCK) return;
    range = IDBKeyRange.bound([scopeHash, PEDIDOS, last.eventId], range.upper, true, true);
  }
}

function changeOf({ orderId, operation, position }: AppliedSyncEvent): OrderChange {
  return { orderId, operation, sequence: position.sequence };
}

/**
 * The last changes that this page applied itself, without a gap. Views ask for them after every batch, and the stored
 * events, which are not kept in order, number thousands after some months.
 */
const REMEMBERED = 1000;
let recent: { owner: string; changes: OrderChange[] } = { owner: "", changes: [] };

const ownerOf = (scopeHash: string, generationId: string) => `${scopeHash}:${generationId}`;

export function rememberChanges(
  scopeHash: string,
  generationId: string,
  events: readonly AppliedSyncEvent[],
): void {
  const [first] = events;
  if (!first) return;
  const owner = ownerOf(scopeHash, generationId);
  const follows = recent.owner === owner && recent.changes.at(-1)?.sequence === first.position.sequence - 1;
  const earlier = follows ? recent.changes : [];
  recent = { owner, changes: [...earlier, ...events.map(changeOf)].slice(-REMEMBERED) };
}

function recentChanges(
  scopeHash: string,
  generationId: string,
  from: number,
  to: number,
): OrderChange[] | null {
  const first = recent.changes[0]?.sequence;
  if (recent.owner !== ownerOf(scopeHash, generationId) || first === undefined || first > from + 1)
    return null;
  const changes = recent.changes.slice(from + 1 - first, to + 1 - first);
  return changes.length === to - from ? changes : null;
}
