import type { Fields } from "#domain/documents";
import type { OrdersAccess } from "./acceso";
import { activateGeneration, importOrdersChunk, openProvisionalGeneration } from "./almacen";
import { computeSecurityScopeHash, type LocalFirstScope, type SnapshotManifestV2 } from "./contrato";
import { splitOrderDocument } from "./documento";
import { HEADERS } from "./esquema";
import { replyToDecodeRequest, type SnapshotDecodeReply, type SnapshotDecodeRequest } from "./fragmento";
import type { OrderDelta, OrderHeader, OrderLine } from "./registros";

/** Builders for tests: order documents, snapshots and stream events that fit together. */

export const DIGEST = "d".repeat(64);

let people = 0;

/** An empty copy of somebody's own: the tests of a file share one database, as the users of a device do. */
export async function newCopy(): Promise<OrdersAccess> {
  people += 1;
  const scope: LocalFirstScope = {
    schemaVersion: 2,
    environment: "production",
    tenantId: "default",
    userId: `ana-${people}`,
    roleId: "vendedor",
    permissionRevision: "r",
  };
  return { scope, scopeHash: await computeSecurityScopeHash(scope), grantedGlobalAccess: true };
}

/** Order documents by their id. */
export type Orders = Record<string, Fields>;

export function manifestOf(
  generationId: string,
  count: number,
  sequence = 0,
  streamId = "p-1",
): SnapshotManifestV2 {
  return {
    schemaVersion: 2,
    environment: "production",
    tenantId: "default",
    audience: { type: "global" },
    domain: "pedidos",
    generationId,
    feedPosition: { streamId, sequence },
    count,
    sha256: DIGEST,
    format: "ndjson+gzip-chunks",
    generatedAt: "2026-03-05T17:30:00.000Z",
    chunks: [],
  };
}

export function splitOrders(orders: Orders): { headers: OrderHeader[]; lines: OrderLine[] } {
  const documents = Object.entries(orders).map(([id, data]) =>
    splitOrderDocument(id, data, { seconds: 0, nanoseconds: 0 }),
  );
  return {
    headers: documents.map(({ header }) => header),
    lines: documents.flatMap(({ lines }) => lines),
  };
}

/** Makes these orders the ones that the device reads. */
export async function loadOrders(
  scopeHash: string,
  generationId: string,
  orders: Orders,
  sequence = 0,
  streamId = "p-1",
): Promise<void> {
  const { headers, lines } = splitOrders(orders);
  const manifest = manifestOf(generationId, headers.length, sequence, streamId);
  await openProvisionalGeneration(scopeHash, manifest, HEADERS);
  await importOrdersChunk(scopeHash, generationId, headers, lines);
  await activateGeneration(scopeHash, "pedidos", generationId, DIGEST);
}

/** The change number `sequence` of the stream: an order's new document, or null for its deletion. */
export function deltaOf(
  sequence: number,
  orderId: string,
  data: Fields | null,
  seconds = sequence,
): OrderDelta {
  const sourceVersion = { seconds, nanoseconds: 0 };
  const position = { streamId: "p-1", sequence };
  const base = { eventId: `p-1:${sequence}`, orderId, position, sourceVersion };
  return data
    ? { ...base, operation: "upsert", ...splitOrderDocument(orderId, data, sourceVersion) }
    : { ...base, operation: "delete" };
}

/** The background worker, run in the same thread: Node has no module workers of the browser's kind. */
export class WorkerHere {
  onmessage: ((event: { data: SnapshotDecodeReply }) => void) | null = null;
  onerror: (() => void) | null = null;

  postMessage(request: SnapshotDecodeRequest, transfer: ArrayBuffer[]): void {
    void replyToDecodeRequest(structuredClone(request, { transfer })).then((reply) => {
      this.onmessage?.({ data: structuredClone(reply) });
    });
  }

  terminate(): void {
    this.onmessage = null;
  }
}
