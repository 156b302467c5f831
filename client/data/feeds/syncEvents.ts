/*
 * Turns raw event records into the changes that local copies apply. Each record is first
 * normalised on its own; a batch of the results is then filtered to followed collections,
 * completed with reads for the documents it lacks, and mapped to one change per remaining event.
 * An event's own document takes precedence over a read one, and what neither supplies becomes a
 * removal. A batch succeeds or fails as a whole: one refused collection or failed query rejects it
 * without partial results.
 */
import { type DocumentRecord, type Fields, isFields, type Value } from "#domain/documents";
import { type FeedKey, SYNC_FEED_COLLECTIONS } from "#domain/feeds";
import { DOCUMENT_ID } from "#domain/protocol";
import { aTexto } from "#domain/texto";
import { aMilisegundos } from "#domain/tiempo";
import { backendDb, serverNow } from "../backendSession";
import type { ChangeRecord } from "./changes";

/** One change of a followed document, as the server wrote it down. */
export interface SyncEvent {
  collection: string;
  documentId: string;
  deleted: boolean;
  occurredAtMillis: number;
  /** The whole document after the change, when the event carries it. */
  document: Fields | null;
  kpiImpact: Value | undefined;
}

export interface ResolvedSyncChange {
  key: FeedKey;
  occurredAtMillis: number;
  change: ChangeRecord;
}

/**
 * An event of these that lacks its document, unless it is a deletion, makes the whole batch fail
 * instead of being read.
 */
const ROUTE_COLLECTIONS: ReadonlySet<string> = new Set([
  "rutas_optimizadas",
  "rutas_optimizadas_resumen",
  "rutas",
]);

/** Reading these one by one would ask for what a person may see only through his own copy. */
const WHOLE_EVENT_COLLECTIONS: ReadonlySet<string> = new Set([
  "acciones_comerciales_pendientes",
  "fidelizacion_programas",
  "fidelizacion_cuentas",
  "fidelizacion_movimientos",
  "fidelizacion_cupones",
]);

/**
 * The table turned round. If two keys named one collection, the later would win and events would
 * carry that key alone.
 */
const KEY_OF_COLLECTION: ReadonlyMap<string, FeedKey> = new Map(
  typedKeys(SYNC_FEED_COLLECTIONS).map((key) => [SYNC_FEED_COLLECTIONS[key], key]),
);

const IDS_PER_READ = 10;
const READS_AT_ONCE = 2;

/**
 * Only the exact word "deleted" counts as a deletion. A time that yields 0 is replaced by the
 * server's present one, and a document that isn't a set of fields becomes null, which leads to a
 * read later.
 */
export function readSyncEvent({ data }: DocumentRecord): SyncEvent {
  const { document } = data;
  return {
    collection: aTexto(data.collection),
    documentId: aTexto(data.documentId).trim(),
    deleted: data.operation === "deleted",
    occurredAtMillis: aMilisegundos(data.occurredAt) || serverNow(),
    document: isFields(document) ? document : null,
    kpiImpact: data.kpiImpact,
  };
}

/** The changes that the events stand for, in their order. Documents that an event lacks are read. */
export async function resolveSyncEvents(events: readonly SyncEvent[]): Promise<ResolvedSyncChange[]> {
  // Dropped first, so that an event nobody follows can neither cost a read nor make the batch
  // fail.
  const followed = events.filter(
    ({ collection, documentId }) => documentId !== "" && KEY_OF_COLLECTION.has(collection),
  );
  const missing = followed.filter(({ deleted, document }) => !deleted && !document);
  // Checked for the whole batch before the first query goes out.
  for (const { collection } of missing) requireReadable(collection);
  const found = await readDocuments(missing);
  return followed.flatMap((event) => {
    const key = KEY_OF_COLLECTION.get(event.collection);
    if (!key) return [];
    // A read gives the document as it is now, perhaps newer than the event, while the change still
    // carries the event's time as its version.
    const data = event.deleted ? undefined : (event.document ?? found.get(keyOf(event)));
    const change: ChangeRecord = {
      id: event.documentId,
      data: data ?? {},
      type: data ? "modified" : "removed",
      versionMillis: event.occurredAtMillis,
    };
    return [{ key, occurredAtMillis: event.occurredAtMillis, change }];
  });
}

function requireReadable(collection: string): void {
  if (ROUTE_COLLECTIONS.has(collection)) {
    throw new Error(
      `El evento de ${collection} no incluye su documento; se requiere recuperar la instantánea.`,
    );
  }
  if (WHOLE_EVENT_COLLECTIONS.has(collection)) {
    throw new Error(`El evento de ${collection} no incluye los datos necesarios para actualizar IndexedDB.`);
  }
}

/** By collection and id. What the server doesn't return no longer exists. */
async function readDocuments(events: readonly SyncEvent[]): Promise<Map<string, Fields>> {
  const reads = [...new Set(events.map(({ collection }) => collection))].flatMap((collection) => {
    const ids = events.filter((event) => event.collection === collection).map(({ documentId }) => documentId);
    // 23 ids of one collection give 3 groups: 10, 10 and 3.
    const groups = Math.ceil(ids.length / IDS_PER_READ);
    return Array.from({ length: groups }, (_, group) => ({
      collection,
      ids: ids.slice(group * IDS_PER_READ, (group + 1) * IDS_PER_READ),
    }));
  });
  const found = new Map<string, Fields>();
  const work = async () => {
    // The workers share one queue. Nothing is awaited between looking and taking, so no group is
    // read twice.
    for (let read = reads.shift(); read; read = reads.shift()) {
      const { collection, ids } = read;
      const filters = [{ field: DOCUMENT_ID, operator: "in" as const, value: ids }];
      for (const { id, data } of await backendDb.query({ collection, filters })) {
        // The collection is part of the key because two collections may use the same id.
        found.set(keyOf({ collection, documentId: id }), data);
      }
    }
  };
  await Promise.all(Array.from({ length: READS_AT_ONCE }, work));
  return found;
}

function keyOf({ collection, documentId }: Pick<SyncEvent, "collection" | "documentId">): string {
  return `${collection}:${documentId}`;
}

function typedKeys<Key extends string>(table: Readonly<Record<Key, unknown>>): Key[] {
  return Object.keys(table) as Key[];
}
