import { type DocumentRecord, decodeDocuments, type Json } from "#domain/documents";
import { InFlight } from "../../base/inFlight";
import { isRefusal } from "../../base/refusal";
import { isAbortError } from "../../base/waiting";
import { recordReadAudit } from "./readAudit";
import { downloadStorageText } from "./storageText";

/** A whole collection as the server publishes it: with it a copy on the device is certified as complete. */
export interface CollectionSnapshot {
  documents: DocumentRecord[];
  /** The documents hold every change up to this moment. */
  checkpointMillis: number;
}

interface SnapshotFile {
  version: number;
  scope: string;
  collection: string;
  count: number;
  generatedAtMillis: number;
  documents: { id: string; data: { [field: string]: Json } }[];
}

const DOWNLOAD_MS = 60_000;

const loading = new InFlight<CollectionSnapshot | null>();

/**
 * The collection's file; null when there is none or it can't be had. Fails when this person may not have it. Whoever asks meanwhile gets the same load.
 * `pedidosScopeUserId`: only the orders of that user.
 */
export function loadSharedHistoricalSnapshot(
  collection: string,
  { pedidosScopeUserId, signal }: { pedidosScopeUserId?: string; signal?: AbortSignal } = {},
): Promise<CollectionSnapshot | null> {
  const userId = collection === "pedidos" ? pedidosScopeUserId : undefined;
  return loading.share(`${collection}:storage:${userId ?? "global"}`, () =>
    loadHistoricalSnapshotFile(collection, userId, signal),
  );
}

async function loadHistoricalSnapshotFile(
  collection: string,
  userId?: string,
  signal?: AbortSignal,
): Promise<CollectionSnapshot | null> {
  const path = userId
    ? `historical_snapshots/users/${userId}/pedidos/latest.json`
    : `historical_snapshots/default/${collection}/latest.json`;
  try {
    const file: SnapshotFile = JSON.parse(await downloadStorageText(path, signal, DOWNLOAD_MS));
    if (!isWhole(file, collection, userId ? "user-orders" : "default")) return null;
    recordReadAudit(collection, "snapshot", file.documents.length);
    return {
      documents: decodeDocuments(file.documents),
      checkpointMillis: file.generatedAtMillis,
    };
  } catch (error) {
    if (isAbortError(error) || isRefusal(error)) throw error;
    console.warn(
      `[Sync] Instantánea compartida de ${collection} no disponible; se conservará la caché local sin lectura masiva.`,
      error,
    );
    return null;
  }
}

function isWhole(file: SnapshotFile, collection: string, scope: string): boolean {
  return (
    file.version === 1 &&
    file.scope === scope &&
    file.collection === collection &&
    Array.isArray(file.documents) &&
    file.count === file.documents.length &&
    file.generatedAtMillis > 0
  );
}
