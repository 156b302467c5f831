import { encodeValue, type Json, Timestamp } from "#domain/documents";
import { SYNC_FEED_COLLECTIONS } from "#domain/feeds";
import type { Project } from "#domain/protocol";
import type { JsonFields } from "./applyWrite";
import type { EventCollection } from "./collectionIndexes";
import { ORDERS, type OrdersStream } from "./ordersStream";
import type { Change } from "./workingCopy";

const FOLLOWED = new Set<string>(Object.values(SYNC_FEED_COLLECTIONS));
const EXPENSES = "gastos_generales";
const ACCOUNT_FIELDS = ["codigoCuentaContable", "cuentaContable"];

/** Remembered answers, and prices that hold no longer: many, large, and read by nobody but the server's functions. */
const UNWATCHED = new Set(["solicitudes_servidor", "productos_precios"]);

/**
 * Stock movements are only ever added, one for each line of an order. One entry names all of a transaction, and another
 * copy of the server finds them among the documents: written once more here they were a third of an order's journal.
 */
export const MOVEMENTS = "historial_cambios_inventario";

/** A change as the journal keeps it: a change event of a collection that devices follow, or of none (""). */
export interface JournalEntry {
  collection: EventCollection | "";
  id: string;
  data: JsonFields;
}

export interface Origin {
  project: Project;
  moment: number;
  /** Makes the ids of the entries unique, also among those that were never stored. */
  tag: string;
  /** The orders stream before the transaction, which takes the next numbers of it. */
  stream: OrdersStream;
}

/** The journal entries of one transaction. */
export function journalEntries(changes: readonly Change[], origin: Origin): JournalEntry[] {
  const entries: JournalEntry[] = [];
  let sequence = origin.stream.lastSequence;
  const add = (collection: JournalEntry["collection"], data: JsonFields) =>
    entries.push({ collection, id: `${origin.moment}-${origin.tag}-${entries.length}`, data });
  const watched = changes.filter(({ collection }) => !UNWATCHED.has(collection));
  const movements: string[] = [];
  // Each transaction has an entry: by it a copy of the server finds out whether its transaction was stored.
  for (const change of watched.length > 0 ? watched : changes) {
    if (change.collection === MOVEMENTS && change.after && !change.before) {
      movements.push(change.id);
      continue;
    }
    if (change.collection === ORDERS) {
      sequence += 1;
      add("erp_sync_events_v2", orderEvent(change, sequence, origin));
      continue;
    }
    add(FOLLOWED.has(change.collection) ? "erp_sync_events" : "", changeEvent(change, origin.moment));
    if (change.collection !== EXPENSES) continue;
    for (const scoped of expenseEvents(change, origin.moment)) add("erp_sync_events_expenses_scoped", scoped);
  }
  if (movements.length > 0) add("", { collection: MOVEMENTS, documentIds: movements });
  return entries;
}

function changeEvent({ collection, id, before, after }: Change, moment: number): JsonFields {
  return {
    collection,
    documentId: id,
    operation: after ? (before ? "updated" : "created") : "deleted",
    occurredAt: encodeValue(Timestamp.fromMillis(moment)),
    ...(after && { document: after }),
  };
}

/** One event for each account that the expense belongs to, and a deletion for each that it left. */
function expenseEvents(change: Change, moment: number): JsonFields[] {
  const now = accountsOf(change.after);
  const left = [...accountsOf(change.before)].filter((account) => !now.has(account));
  return [
    ...[...now].map((account) => ({ ...changeEvent(change, moment), audienceAccountKey: account })),
    ...left.map((account) => ({
      ...changeEvent({ ...change, after: null }, moment),
      audienceAccountKey: account,
    })),
  ];
}

function accountsOf(expense: JsonFields | null): Set<string> {
  const values = ACCOUNT_FIELDS.map((field) => expense?.[field]);
  return new Set(
    values.flatMap((value) => (typeof value === "string" && value.trim() ? [value.trim()] : [])),
  );
}

function orderEvent(
  { id, after }: Change,
  sequence: number,
  { project, moment, stream }: Origin,
): JsonFields {
  const { streamId } = stream;
  const { seconds, nanoseconds } = Timestamp.fromMillis(moment);
  return {
    schemaVersion: 2,
    environment: project,
    tenantId: "default",
    domain: ORDERS,
    audience: { type: "global" },
    eventId: `${streamId}:${sequence}`,
    entityId: id,
    position: { streamId, sequence },
    sourceVersion: { seconds, nanoseconds },
    operation: after ? "upsert" : "delete",
    ...(after && { payload: after }),
  };
}

/** An entry as it is read by another copy of the server. */
export interface ReadEntry extends JournalEntry {
  /** The stock movements that it names, by id. */
  movements: { [id: string]: JsonFields } | null;
}

/** The documents that an entry tells of: none when it is an extra event about one that has its own entry. */
export function changedDocuments({ collection, data, movements }: ReadEntry): ChangedDocument[] {
  if (collection === "erp_sync_events_expenses_scoped") return [];
  if (movements) return Object.entries(movements).map(([id, data]) => ({ collection: MOVEMENTS, id, data }));
  const document =
    collection === "erp_sync_events_v2"
      ? { collection: ORDERS, id: textOf(data.entityId), data: mapOf(data.payload) }
      : { collection: textOf(data.collection), id: textOf(data.documentId), data: mapOf(data.document) };
  return [document];
}

/** What a committed transaction changed, its change events included. */
export interface CommittedTransaction {
  /** Its number: they follow each other without a gap. */
  position: number;
  moment: number;
  changes: readonly ChangedDocument[];
}

export interface ChangedDocument {
  collection: string;
  id: string;
  /** Null: deleted. */
  data: JsonFields | null;
}

function textOf(value: Json | undefined): string {
  return typeof value === "string" ? value : "";
}

function mapOf(value: Json | undefined): JsonFields | null {
  return typeof value === "object" && value !== null && !Array.isArray(value) ? value : null;
}
