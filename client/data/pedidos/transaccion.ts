import type { IDBPTransaction } from "idb";
import { abortQuietly } from "../../base/database";
import { abortError } from "../../base/waiting";
import { handleLocalDbError, openLocalFirstDb } from "./conexion";
import type { LocalFirstSchema, LocalFirstStore } from "./esquema";

export type LocalTransaction<
  Stores extends LocalFirstStore,
  Mode extends IDBTransactionMode = "readonly",
> = IDBPTransaction<LocalFirstSchema, Stores[], Mode>;

/** What a cancelled query fails with, and what a read fails with whose generation is no longer the active one. */
export const queryCancelled = () => abortError("Consulta cancelada.");
export const transactionCancelled = () => abortError("Transacción local cancelada.");

type Work<Store extends LocalFirstStore, Mode extends IDBTransactionMode, Result> = (
  transaction: LocalTransaction<Store, Mode>,
) => Promise<Result>;

/**
 * Runs `work` in one transaction and waits until it is stored: all of it, or nothing. A failure of `work` aborts
 * the transaction and is the failure of the whole. `work` may await requests of the transaction only.
 */
export async function inTransaction<
  Store extends LocalFirstStore,
  Mode extends "readonly" | "readwrite",
  Result,
>(
  stores: readonly Store[],
  mode: Mode,
  work: Work<Store, Mode, Result>,
  signal?: AbortSignal,
): Promise<Result> {
  if (signal?.aborted) throw queryCancelled();
  const db = await openLocalFirstDb();
  if (signal?.aborted) throw queryCancelled();
  try {
    // The server holds everything that is stored here: waiting for the disk would buy nothing.
    return await run(db.transaction([...stores], mode, { durability: "relaxed" }), work, signal);
  } catch (error) {
    // Phones take the database away from a page that they put to sleep: whoever asks next opens it anew.
    await handleLocalDbError(db, error);
    throw error;
  }
}

async function run<Store extends LocalFirstStore, Mode extends "readonly" | "readwrite", Result>(
  transaction: LocalTransaction<Store, Mode>,
  work: Work<Store, Mode, Result>,
  signal: AbortSignal | undefined,
): Promise<Result> {
  const abort = () => abortQuietly(transaction);
  signal?.addEventListener("abort", abort);
  try {
    const [result] = await Promise.all([work(transaction), transaction.done]);
    if (signal?.aborted) throw queryCancelled();
    return result;
  } catch (error) {
    abort();
    await transaction.done.catch(() => undefined);
    // The platform's own abort error does not say what caused it.
    const isBareAbort = error instanceof DOMException && error.name === "AbortError";
    throw isBareAbort ? (transaction.error ?? transactionCancelled()) : error;
  } finally {
    signal?.removeEventListener("abort", abort);
  }
}

/** Every key that begins with these parts. */
export function prefixRange(...prefix: string[]): IDBKeyRange {
  return IDBKeyRange.bound(prefix, [...prefix, []], false, true);
}

/** Asks many at once: a promise a request, without what the wrapped stores add to each. */
export function answer<Result>(request: IDBRequest<Result>): Promise<Result> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}
