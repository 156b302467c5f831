/*
 * Fetches the numbered order events in two ways, as a bounded read and as a live watch, which
 * share one query. The status document tells which numbers exist, and a snapshot can be restored
 * through the same source. Events leave it as unknown data: `sequenceOf` reads their number before
 * any check, while `toOrderDelta` expects an event that has already been validated and makes the
 * record for the device's store.
 */
import { esRegistro } from "#domain/registro";
import type { LocalFirstScope, SyncEventV2 } from "./contrato";
import { splitOrderDocument } from "./documento";
import { downloadChunk } from "./fragmentos";
import { importOrdersSnapshotV2, readOrdersSnapshotManifest } from "./importar";
import { type OrdersBackend, pageBackend } from "./origen";
import type { OrderDelta } from "./registros";

/** The server's stream of order changes: one event a change, numbered without a gap. */

export const MAX_EVENTS = 200;

/** Which events the server still keeps. An empty stream begins at 1 and ends at 0. */
export interface OrderStreamStatus {
  streamId: string;
  /**
   * Equals `lastSequence + 1` when no event is kept, also after earlier ones are gone: 11 and 10
   * describe such a stream.
   */
  firstAvailableSequence: number;
  lastSequence: number;
}

export interface OrdersFeedSource {
  readStatus(): Promise<OrderStreamStatus>;
  /** In order, at most 200. */
  readEvents(after: number, upTo: number): Promise<unknown[]>;
  restoreSnapshot(scope: LocalFirstScope, grantedGlobalAccess: boolean, signal?: AbortSignal): Promise<void>;
  /** Reports the first 200 events after a number, again whenever they change or the connection returns. */
  watchEvents(
    after: number,
    onEvents: (events: unknown[], fromServer: boolean) => void,
    onError: (error: Error) => void,
  ): () => void;
}

const EVENTS = "erp_sync_events_v2";
const SEQUENCE = "position.sequence";

function createOrdersFeedSource(backend: OrdersBackend): OrdersFeedSource {
  const { documents } = backend;
  // The bound is exclusive: with 7 the first event is number 8. A caller can therefore pass the
  // last number it has applied.
  const eventsAfter = (after: number) => ({
    collection: EVENTS,
    filters: [{ field: SEQUENCE, operator: ">" as const, value: after }],
    orderBy: { field: SEQUENCE },
    limit: MAX_EVENTS,
  });
  return {
    async readStatus() {
      const status = await documents.get("sistema_sync", "pedidos_v2_stream");
      // A missing status is an error and differs from an empty stream, which has a document with 1
      // and 0.
      if (!status) throw new Error("Feed v2 de Pedidos aún no publicado.");
      validateOrderStreamStatus(status);
      return status;
    },
    async readEvents(after, upTo) {
      const query = eventsAfter(after);
      // `upTo` is included: after 7 and up to 10 gives 8, 9 and 10. If the span holds more than
      // 200 events, the rest takes another call that starts at the last number received.
      const filters = [...query.filters, { field: SEQUENCE, operator: "<=" as const, value: upTo }];
      return (await documents.query({ ...query, filters })).map(({ data }) => data);
    },
    async restoreSnapshot(scope, grantedGlobalAccess, signal) {
      // The manifest comes first, because the import works from what it describes. The signal goes
      // to both the chunk downloads and the import, so that a cancel reaches either.
      const manifest = await readOrdersSnapshotManifest(scope, grantedGlobalAccess, backend);
      await importOrdersSnapshotV2(scope, grantedGlobalAccess, manifest, {
        loadChunk: downloadChunk(backend, signal),
        ...(signal && { signal }),
      });
    },
    watchEvents(after, onEvents, onError) {
      // Returns the function that ends the watch. Metadata changes are included so that a report
      // also comes when the same events turn from cached to confirmed by the server; `fromServer`
      // would otherwise stay false.
      return documents.listen(
        eventsAfter(after),
        (snapshot) =>
          onEvents(
            snapshot.documents.map(({ data }) => data),
            !snapshot.fromCache,
          ),
        onError,
        { includeMetadataChanges: true },
      );
    },
  };
}

export const ordersFeedSourceV2: OrdersFeedSource = createOrdersFeedSource(pageBackend);

export function validateOrderStreamStatus(status: unknown): asserts status is OrderStreamStatus {
  // Anything that is no map leaves the three members undefined and fails the test below with the
  // same message.
  const { streamId, firstAvailableSequence: first, lastSequence: last } = esRegistro(status) ? status : {};
  const isValid =
    typeof streamId === "string" &&
    streamId !== "" &&
    isWhole(first) &&
    isWhole(last) &&
    first >= 1 &&
    last >= 0 &&
    first <= last + 1;
  if (!isValid) throw new Error("Estado del feed v2 de Pedidos inválido.");
}

function isWhole(value: unknown): value is number {
  return typeof value === "number" && Number.isSafeInteger(value);
}

/** The number of an event that has not been checked yet; null when it can't be read. */
export function sequenceOf(event: unknown): number | null {
  const position = esRegistro(event) ? event.position : null;
  const sequence = esRegistro(position) ? position.sequence : null;
  return isWhole(sequence) ? sequence : null;
}

/**
 * `entityId` goes on as `orderId`. A delete carries only the identifying fields; an upsert also
 * gets the parts into which `splitOrderDocument` divides the payload.
 */
export function toOrderDelta(event: SyncEventV2): OrderDelta {
  const { eventId, entityId: orderId, position, sourceVersion } = event;
  const base = { eventId, orderId, position, sourceVersion };
  if (event.operation === "delete") return { ...base, operation: "delete" };
  return { ...base, operation: "upsert", ...splitOrderDocument(orderId, event.payload, sourceVersion) };
}
