import { esRegistro } from "#domain/registro";

/** What somebody may not read stays refused until his rights change: asking again would only cost. */

const REFUSALS: readonly unknown[] = ["permission-denied", "storage/unauthorized"];

export function isRefusal(error: unknown): boolean {
  return esRegistro(error) && REFUSALS.includes(error.code);
}

const waiting = new Set<() => void>();

/** Calls back once when another person or other rights ask. Answers how to stop waiting. */
export function onRightsChange(callback: () => void): () => void {
  waiting.add(callback);
  return () => {
    waiting.delete(callback);
  };
}

export function announceRightsChange(): void {
  const told = [...waiting];
  waiting.clear();
  for (const callback of told) callback();
}

/** Asks once more when it may be answered otherwise: after the wait, or with other rights. Answers how to give up. */
export function askAgain(failure: unknown, waitMs: number, ask: () => void): () => void {
  if (isRefusal(failure)) return onRightsChange(ask);
  const timer = setTimeout(ask, waitMs);
  return () => clearTimeout(timer);
}
