/*
 * Moves the active generation of a local copy forward by a batch of order events. The batch is
 * checked first; then one transaction reads the checkpoint, the events already applied and the
 * affected orders, folds the deltas into those order states in memory, and writes the result. The
 * new position is stored in the same transaction as the orders, because the next batch must
 * continue exactly from it. The new events are handed to rememberChanges once the transaction has
 * succeeded.
 */
import { unwrap } from "idb";
import { storedHeader, storedLine } from "./almacen";
import { forgetChangesUpTo, rememberChanges } from "./cambios";
import { aliasRecordsOf } from "./claves";
import {
  compareSourceVersions,
  localFirstMetadataKey,
  PEDIDOS,
  type SyncCheckpoint,
  validateSourceVersion,
} from "./contrato";
import { PacedWriter } from "./escritura";
import { ALIASES, HEADERS, LINES, type LocalFirstStore, ORDER_STORES } from "./esquema";
import type {
  AppliedSyncEvent,
  GenerationKey,
  OrderDelta,
  OrderHeaderRecord,
  OrderLineRecord,
} from "./registros";
import { addToDashboardTotals, areTotalsCurrent, DASHBOARD_TOTALS } from "./totales";
import { answer, inTransaction, type LocalTransaction } from "./transaccion";

/** Advances the active generation by the ordered stream of changes: a whole batch, or nothing of it. */

const KEPT_CHANGES = 10_000;
const FORGET_EVERY = 1000;

export async function applyOrderDeltas(
  scopeHash: string,
  generationId: string,
  deltas: readonly OrderDelta[],
): Promise<void> {
  localFirstMetadataKey(scopeHash, PEDIDOS);
  if (!generationId) throw new Error("Generación local no indicada.");
  // The whole batch is checked before the transaction opens, so one malformed delta stops it
  // without a single read.
  deltas.forEach(validateOrderDelta);
  if (deltas.length === 0) return;
  const key: GenerationKey = { scopeHash, domain: PEDIDOS, generationId };
  // The pointer and the generation are only read, yet they belong to the scope: IndexedDB runs
  // overlapping readwrite transactions one after another, so no other can switch generations
  // between the check and the writes.
  const stores = [
    "sync_metadata",
    "sync_generations",
    "sync_checkpoints",
    "sync_events_applied",
    ...ORDER_STORES,
    "view_state",
  ] as const;
  const events = await inTransaction(stores, "readwrite", async (transaction) => {
    const [checkpoint, view, applied, orders] = await Promise.all([
      readWritableCheckpoint(transaction, key),
      transaction.objectStore("view_state").get([scopeHash, DASHBOARD_TOTALS]),
      readAppliedEvents(transaction, scopeHash, deltas),
      readOrderStates(transaction, key, deltas),
    ]);
    const { streamId } = checkpoint.position;
    let { sequence } = checkpoint.position;
    // Totals are adjusted by differences, which is right only if they stand at this generation and
    // sequence. Otherwise they stay out of the batch and the stored view is left as it was.
    const totals = areTotalsCurrent(view, generationId, sequence) ? view : null;
    const newEvents: AppliedSyncEvent[] = [];

    for (const delta of deltas) {
      if (delta.position.streamId !== streamId) throw new Error("Delta de otro stream.");
      const known = applied.get(delta.eventId);
      if (known) {
        // An event may come again, but with the same position and not ahead of the checkpoint.
        // With the checkpoint at 5, event 5 seen again is skipped; the same eventId at sequence 6
        // throws and ends the batch.
        const isSame =
          known.position.streamId === streamId &&
          known.position.sequence === delta.position.sequence &&
          delta.position.sequence <= sequence;
        if (!isSame) throw new Error("Evento duplicado con posición incompatible.");
        continue;
      }
      // Numbers must follow without a gap: after 7 only 8 is accepted, and both 9 and an unknown
      // event numbered 6 throw.
      if (delta.position.sequence !== sequence + 1) {
        throw new Error("Hueco o retroceso en el feed de Pedidos.");
      }
      const order = orders.get(delta.orderId);
      // A delta that is not newer than the stored order leaves it alone, but its event is still
      // recorded and the sequence still advances, or the next delta would look like a gap.
      if (order && isNewer(delta, order.header)) {
        const next = nextState(key, delta);
        // The old header is subtracted before Object.assign replaces it; afterwards its
        // contribution could no longer be taken out.
        if (totals) {
          addToDashboardTotals(totals, order.header, -1);
          addToDashboardTotals(totals, next.header, 1);
        }
        // Changes the state held in the map, so a second delta for the same order is compared with
        // this one, and the order is written once, in its last state.
        Object.assign(order, next);
      }
      const { eventId, orderId, position, operation } = delta;
      const event = { scopeHash, domain: PEDIDOS, eventId, position, orderId, operation };
      applied.set(eventId, event);
      newEvents.push(event);
      sequence = position.sequence;
    }

    await writeOrderStates(transaction, orders.values());
    const eventStore = unwrap(transaction.objectStore("sync_events_applied"));
    for (const event of newEvents) eventStore.put(event);
    // Written even if the batch held nothing but known events; the position then stays the same
    // and only committedAt changes.
    unwrap(transaction.objectStore("sync_checkpoints")).put({
      ...checkpoint,
      position: { streamId, sequence },
      committedAt: new Date().toISOString(),
    });
    // The revision moves along with the checkpoint, so that the next batch finds these totals
    // current.
    if (totals) unwrap(transaction.objectStore("view_state")).put({ ...totals, revision: sequence });
    return newEvents;
  });
  rememberChanges(scopeHash, generationId, events);
  // Forgetting is triggered by a batch that contains a multiple of FORGET_EVERY, and at most once
  // for it. A batch with event 12000 forgets the changes up to 12000 - 10000 = 2000.
  const turn = events.find(({ position }) => position.sequence % FORGET_EVERY === 0);
  if (turn) await forgetChangesUpTo(scopeHash, turn.position.sequence - KEPT_CHANGES);
}

function validateOrderDelta(delta: OrderDelta): void {
  const { eventId, orderId, position, header, lines } = delta;
  validateSourceVersion(delta.sourceVersion);
  const isPlaced =
    Boolean(eventId && orderId && position?.streamId) &&
    Number.isSafeInteger(position.sequence) &&
    position.sequence >= 1;
  // A deletion must carry neither header nor lines. An upsert needs a header of the same order and
  // a list of lines, which may be empty.
  const isWhole =
    delta.operation === "delete"
      ? header === undefined && lines === undefined
      : header?.id === orderId &&
        Array.isArray(lines) &&
        lines.every((line) => line.orderId === orderId && Boolean(line.id));
  if (!isPlaced || !isWhole) throw new Error("Delta de Pedido inválido para IndexedDB.");
}

type Writing = LocalTransaction<LocalFirstStore, "readwrite">;

async function readWritableCheckpoint(
  transaction: Writing,
  { scopeHash, domain, generationId }: GenerationKey,
): Promise<SyncCheckpoint> {
  const [pointer, generation, checkpoint] = await Promise.all([
    transaction.objectStore("sync_metadata").get(localFirstMetadataKey(scopeHash, domain)),
    transaction.objectStore("sync_generations").get([scopeHash, domain, generationId]),
    transaction.objectStore("sync_checkpoints").get([scopeHash, domain]),
  ]);
  // Another generation may have become active since the caller chose this one; its records must
  // not be mixed with these deltas.
  if (pointer?.generationId !== generationId) {
    throw new Error("Generación activa cambió durante el delta.");
  }
  if (generation?.status !== "active") throw new Error("Generación de Pedidos no activa.");
  // A missing checkpoint fails here too, since undefined differs from the scopeHash.
  if (checkpoint?.securityScopeHash !== scopeHash || checkpoint.generationId !== generationId) {
    throw new Error("Checkpoint fuera de la generación activa.");
  }
  return checkpoint;
}

async function readAppliedEvents(
  transaction: Writing,
  scopeHash: string,
  deltas: readonly OrderDelta[],
): Promise<Map<string, AppliedSyncEvent>> {
  const store = unwrap(transaction.objectStore("sync_events_applied"));
  const stored = await Promise.all(
    deltas.map(({ eventId }) => {
      return answer<AppliedSyncEvent | undefined>(store.get([scopeHash, PEDIDOS, eventId]));
    }),
  );
  return new Map(stored.flatMap((event) => (event ? [[event.eventId, event]] : [])));
}

/** An order while a batch is applied; `lines` is null as long as nothing newer has come. */
interface OrderState {
  header: OrderHeaderRecord | undefined;
  lines: OrderLineRecord[] | null;
  /** Keys of the lines and aliases that are stored. */
  storedLines: IDBValidKey[];
  storedAliases: IDBValidKey[];
}

async function readOrderStates(
  transaction: Writing,
  { scopeHash, domain, generationId }: GenerationKey,
  deltas: readonly OrderDelta[],
): Promise<Map<string, OrderState>> {
  const headers = unwrap(transaction.objectStore(HEADERS));
  const lines = unwrap(transaction.objectStore(LINES)).index("by_order");
  const aliases = unwrap(transaction.objectStore(ALIASES)).index("by_order");
  // Deltas of the same order share one state, so its records are read once.
  const orderIds = [...new Set(deltas.map((delta) => delta.orderId))];
  const states = orderIds.map(async (orderId): Promise<[string, OrderState]> => {
    // These four parts are both the primary key of the header and the full key of the by_order
    // indexes, so one array serves all three reads.
    const key = [scopeHash, domain, generationId, orderId];
    const [header, storedLines, storedAliases] = await Promise.all([
      answer<OrderHeaderRecord | undefined>(headers.get(key)),
      answer(lines.getAllKeys(key)),
      answer(aliases.getAllKeys(key)),
    ]);
    return [orderId, { header, lines: null, storedLines, storedAliases }];
  });
  return new Map(await Promise.all(states));
}

function isNewer(delta: OrderDelta, stored: OrderHeaderRecord | undefined): boolean {
  // A stored header without a version gives way to any delta. Otherwise only a result of 1
  // replaces the order.
  return !stored?.sourceVersion || compareSourceVersions(delta.sourceVersion, stored.sourceVersion) === 1;
}

function nextState(key: GenerationKey, delta: OrderDelta): Pick<OrderState, "header" | "lines"> {
  const { orderId: id, sourceVersion } = delta;
  // The deleted order leaves a header with its version, against which an older upsert arriving
  // later still loses. The empty list, unlike null, makes writeOrderStates remove the stored
  // lines.
  if (delta.operation === "delete")
    return { header: { ...key, id, deleted: true, sourceVersion }, lines: [] };
  const header = storedHeader(key, { ...delta.header, sourceVersion });
  return {
    header,
    lines: delta.lines.map((line) => storedLine(key, { ...line, sourceVersion }, header.date)),
  };
}

async function writeOrderStates(transaction: Writing, states: Iterable<OrderState>): Promise<void> {
  const headerStore = unwrap(transaction.objectStore(HEADERS));
  const lineStore = unwrap(transaction.objectStore(LINES));
  const aliasStore = unwrap(transaction.objectStore(ALIASES));
  const writer = new PacedWriter();
  for (const { header, lines, storedLines, storedAliases } of states) {
    // No delta replaced this order, so its records stay untouched.
    if (!header || !lines) continue;
    // Deletions go before the puts, because new lines can reuse old keys. If three lines were
    // stored and two come, the first two are written again and the third is gone.
    for (const key of storedLines) lineStore.delete(key);
    for (const key of storedAliases) aliasStore.delete(key);

    writer.put(headerStore, header);
    for (const line of lines) writer.put(lineStore, line);
    if (!header.deleted) for (const alias of aliasRecordsOf(header)) writer.put(aliasStore, alias);
    // The pause falls between orders and waits for a request of this same transaction, which
    // therefore doesn't commit early.
    await writer.breathe();
  }
}
