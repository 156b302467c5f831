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
    let range = prefixRange(scopeHash, PEDIDOS);
    for (;;) {
      const block: AppliedSyncEvent[] = await answer(events.getAll(range, BLOCK));
      for (const event of block) {
        const { orderId, operation, position } = event;
        if (position.sequence <= from || position.sequence > to) continue;
        if (!orderId || (operation !== "upsert" && operation !== "delete")) return null;
        changes.push(changeOf(event));
      }
      const last = block.at(-1);
      if (!last || block.length < BLOCK) break;
      range = IDBKeyRange.bound([scopeHash, PEDIDOS, last.eventId], range.upper, true, true);
    }
    changes.sort((a, b) => a.sequence - b.sequence);
    const isWhole =
      changes.length === to - from && changes.every(({ sequence }, index) => sequence === from + index + 1);
    return isWhole ? changes : null;
  });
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
