import { setTimeout as wait } from "node:timers/promises";
import { DatabaseError } from "pg";
import { Refusal } from "../refusal";

/**
 * Classes of failures that lie in what was sent and would come again: values that can't be stored or compared, a
 * broken constraint, a wrong statement, a limit of the program. All others pass: a lost session, a full disk.
 */
const DATA_CLASSES = new Set(["21", "22", "23", "42", "54"]);

/** How long work is kept and tried again while the database can't be reached. */
export const OUTAGE_LIMIT_MS = 20_000;
const RETRY_MS = 100;

export function causedByData(failure: unknown): failure is DatabaseError {
  return failure instanceof DatabaseError && DATA_CLASSES.has(failure.code?.slice(0, 2) ?? "");
}

/** The code of the database or of the network; empty where a session was lost without a word. */
export function reasonOf(failure: unknown): string {
  return failure instanceof Error && "code" in failure ? String(failure.code ?? "") : "";
}

/** What the caller hears of it. */
export function refusalFor(failure: Error): Error {
  const code = (failure instanceof DatabaseError && failure.code) || "";
  if (code === "23505") return new Refusal("already-exists", "El registro ya existe.");
  // Values that the database can't take, such as a text of many pages in a field that it has an index for.
  if (!/^(22|54)/.test(code)) return failure;
  const refusal = new Refusal("invalid-argument", "El registro tiene campos no válidos.");
  refusal.cause = failure;
  return refusal;
}

export function unavailable(): Refusal {
  return new Refusal("unavailable", "El servicio no está disponible en este momento. Intenta de nuevo.");
}

/** Everything that is under way fails at once: a line for each would fill the disk. */
const REPORT_EVERY_MS = 5000;
let reportedAt = Number.NEGATIVE_INFINITY;

export function reportOutage(what: string, cause: unknown): void {
  const now = performance.now();
  if (now - reportedAt < REPORT_EVERY_MS) return;
  reportedAt = now;
  console.error(what, cause);
}

/** Tries again until the database is back: for work that may be done twice. */
export async function patiently<Result>(work: () => Promise<Result>): Promise<Result> {
  const limit = performance.now() + OUTAGE_LIMIT_MS;
  for (;;) {
    try {
      return await work();
    } catch (error) {
      if (error instanceof Refusal || error instanceof TypeError || causedByData(error)) throw error;
      if (performance.now() > limit) {
        reportOutage("The database can't be reached.", error);
        throw unavailable();
      }
      await wait(RETRY_MS);
    }
  }
}
