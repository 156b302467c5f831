import { isUnanswered } from "../../backend";
import { isRefusal } from "../../base/refusal";
import { throwIfAborted } from "../../base/waiting";
import { recordDataMetric } from "../metrics/dataMetrics";
import { pageClock } from "../metrics/startupMetrics";
import {
  activateGeneration,
  countStoredChunks,
  discardProvisionalGeneration,
  importOrdersChunk,
  matchesManifest,
  openProvisionalGeneration,
  readActiveGeneration,
} from "./almacen";
import { isLostConnection } from "./conexion";
import {
  computeSecurityScopeHash,
  type LocalFirstScope,
  PEDIDOS,
  type SnapshotChunk,
  type SnapshotManifestV2,
  validateSnapshotManifest,
} from "./contrato";
import { HEADERS } from "./esquema";
import { type ChunkLoader, downloadChunk, SnapshotPieces } from "./fragmentos";
import { combinedChunkChecksum } from "./huella";
import { type OrdersBackend, pageBackend } from "./origen";
import type { OrderHeader } from "./registros";

/** Fills the device's order copy from the snapshot that the server has published. */

const MAX_MANIFEST_BYTES = 1_048_576;
const FIRST_PAGE = 50;

/** The reason for cancelling an import that is to go on when its reader comes back. */
export class ReaderLeftError extends Error {
  constructor() {
    super("Importación v2 en pausa.");
    this.name = "AbortError";
  }
}

export interface ImportOptions {
  signal?: AbortSignal;
  /** By default the piece is downloaded from the file storage. */
  loadChunk?: ChunkLoader;
  /** Hears of the first orders as soon as they are stored, long before the copy is whole. An earlier import may have. */
  onFirstPage?: (headers: OrderHeader[]) => void;
}

export async function readOrdersSnapshotManifest(
  scope: LocalFirstScope,
  grantedGlobalAccess: boolean,
  { files }: Pick<OrdersBackend, "files"> = pageBackend,
): Promise<SnapshotManifestV2> {
  const path = `historical_snapshots/v2/${scope.tenantId}/${PEDIDOS}/latest.manifest.json`;
  const bytes = await files.download(path, { maxBytes: MAX_MANIFEST_BYTES });
  const manifest: unknown = JSON.parse(new TextDecoder().decode(bytes));
  validateSnapshotManifest(manifest, scope, grantedGlobalAccess);
  if (manifest.domain !== PEDIDOS) throw new Error("Manifest v2 de dominio incorrecto.");
  return manifest;
}

/**
 * Leaves the manifest's orders as the active generation, or the one before it as it was. An import that was interrupted,
 * by a closed page or a lost connection, goes on where it stood.
 */
export async function importOrdersSnapshotV2(
  scope: LocalFirstScope,
  grantedGlobalAccess: boolean,
  manifest: SnapshotManifestV2,
  { signal, loadChunk = downloadChunk(pageBackend), onFirstPage }: ImportOptions = {},
): Promise<void> {
  validateSnapshotManifest(manifest, scope, grantedGlobalAccess);
  const { domain, generationId } = manifest;
  if (domain !== PEDIDOS) throw new Error("Solo se admite Pedidos en este importador.");
  const scopeHash = await computeSecurityScopeHash(scope);
  const worker = new Worker(new URL("./localFirstSnapshot.ts", import.meta.url), { type: "module" });
  const pieces = new SnapshotPieces(manifest.chunks, loadChunk, worker);
  const work: ImportWork = { records: 0, writeMs: 0, startedAt: pageClock() };
  const throwIfCancelled = () => throwIfAborted(signal, "Importación v2 cancelada.");
  let isOpen = false;
  try {
    throwIfCancelled();
    if (await isActiveAlready(scopeHash, manifest)) return;
    await openProvisionalGeneration(scopeHash, manifest, HEADERS);
    isOpen = true;
    const stored = await countStoredChunks(scopeHash, generationId);
    pieces.start(stored);
    for (const { index } of manifest.chunks.slice(stored)) {
      throwIfCancelled();
      const { headers, lines } = await pieces.next(index);
      throwIfCancelled();
      const writingFrom = pageClock();
      await importOrdersChunk(scopeHash, generationId, headers, lines, index);
      work.writeMs += pageClock() - writingFrom;
      work.records += headers.length;
      if (index === 0) onFirstPage?.(headers.slice(0, FIRST_PAGE));
    }
    await requireWhole(manifest, work.records + countOrders(manifest.chunks.slice(0, stored)));
    throwIfCancelled();
    await activateGeneration(scopeHash, domain, generationId, manifest.sha256);
    isOpen = false;
    reportImport(pieces, work);
  } catch (error) {
    // Another page may have finished the same import meanwhile.
    if (isOpen && (await isActiveAlready(scopeHash, manifest).catch(() => false))) return;
    reportWhole(pieces, work, "failed");
    if (isOpen && !isInterruption(signal?.reason ?? error)) {
      await discardProvisionalGeneration(scopeHash, domain, generationId).catch(() => undefined);
    }
    throw error;
  } finally {
    worker.terminate();
  }
}

async function isActiveAlready(scopeHash: string, manifest: SnapshotManifestV2): Promise<boolean> {
  const active = await readActiveGeneration(scopeHash, manifest.domain);
  if (active?.generationId !== manifest.generationId) return false;
  if (matchesManifest(active, manifest)) return true;
  throw new Error("La generación activa no coincide con el manifest.");
}

/**
 * The server or the device's database was out of reach, or the person left: nothing is wrong with what is stored, and
 * the next attempt needs it.
 */
function isInterruption(reason: unknown): boolean {
  const cause = reason instanceof Error ? reason.cause : null;
  return (
    reason instanceof ReaderLeftError ||
    isUnanswered(reason) ||
    isUnanswered(cause) ||
    isRefusal(reason) ||
    isLostConnection(reason)
  );
}

function countOrders(chunks: readonly SnapshotChunk[]): number {
  return chunks.reduce((total, { count }) => total + count, 0);
}

async function requireWhole({ chunks, count, sha256 }: SnapshotManifestV2, records: number): Promise<void> {
  const digest = await combinedChunkChecksum(chunks.map((chunk) => chunk.sha256));
  if (records !== count || digest !== sha256) {
    throw new Error("Integridad global del snapshot v2 inválida.");
  }
}

interface ImportWork {
  records: number;
  writeMs: number;
  startedAt: number;
}

function reportImport(pieces: SnapshotPieces, work: ImportWork): void {
  const { records, writeMs } = work;
  const { bytes, downloaded, downloadMs, decodeMs } = pieces;
  const measure = { domain: PEDIDOS, records };
  recordDataMetric({
    ...measure,
    source: "storage",
    operation: "snapshot-v2-download-chunks",
    records: downloaded,
    bytes,
    durationMs: downloadMs,
  });
  recordDataMetric({ ...measure, source: "cache", operation: "snapshot-v2-decode", durationMs: decodeMs });
  recordDataMetric({ ...measure, source: "cache", operation: "snapshot-v2-write", durationMs: writeMs });
  reportWhole(pieces, work, "ready");
}

function reportWhole({ bytes }: SnapshotPieces, { records, startedAt }: ImportWork, status: string): void {
  const durationMs = pageClock() - startedAt;
  const operation = "snapshot-v2-import";
  recordDataMetric({ source: "storage", operation, domain: PEDIDOS, records, bytes, durationMs, status });
}
