import { delay } from "../../base/waiting";
import { handleLocalDbError, openLocalFirstDb } from "./conexion";
import { queryCancelled } from "./transaccion";

/** Reads of the device's orders that are asked again when the orders moved on or the database was lost meanwhile. */

/** The device already holds newer orders than were asked for. Nobody sees it: the newer question is on its way. */
export class SupersededKpiQueryError extends Error {
  constructor() {
    super("La consulta KPI fue reemplazada por una revisión local nueva.");
    this.name = "SupersededKpiQueryError";
  }
}

const RETRIABLE_NAMES = ["InvalidStateError", "UnknownError", "AbortError"];
const RETRIABLE_MESSAGES = [
  /(revisión|generación|pedidos|checkpoint).*cambi/is,
  /(connection|conexión).*(closed|closing|cerrad)/is,
  /bloquea.*IndexedDB/is,
  /(encabezados locales|generación local de pedidos).*aún no est.*disponible/is,
];

export function isRetriableLocalDbError(error: unknown): boolean {
  if (!(error instanceof Error) || error instanceof SupersededKpiQueryError) return false;
  return (
    RETRIABLE_NAMES.includes(error.name) || RETRIABLE_MESSAGES.some((message) => message.test(error.message))
  );
}

const WAITS_MS = [0, 150, 500];

export async function withLocalDbRetry<Result>(
  work: () => Promise<Result>,
  signal?: AbortSignal,
): Promise<Result> {
  for (const wait of [...WAITS_MS, null]) {
    if (signal?.aborted) throw queryCancelled();
    const opening = openLocalFirstDb();
    try {
      await opening;
      if (signal?.aborted) throw queryCancelled();
      const result = await work();
      if (signal?.aborted) throw queryCancelled();
      return result;
    } catch (error) {
      if (signal?.aborted) throw queryCancelled();
      if (wait === null || !isRetriableLocalDbError(error)) throw error;
      await handleLocalDbError(await opening.catch(() => undefined), error);
      if (wait > 0) await cancellableDelay(wait, signal);
    }
  }
  throw queryCancelled();
}

async function cancellableDelay(milliseconds: number, signal: AbortSignal | undefined): Promise<void> {
  const cancelled = new Promise<void>((resolve) => signal?.addEventListener("abort", () => resolve()));
  await Promise.race([delay(milliseconds), cancelled]);
}

const VIEW_RETRY_MS = 2000;

/** For a view whose figures failed to load. Answers how to cancel it. */
export function scheduleLocalRetry(retry: () => void): () => void {
  const timer = setTimeout(retry, VIEW_RETRY_MS);
  return () => clearTimeout(timer);
}
