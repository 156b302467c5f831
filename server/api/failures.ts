import type { Failure, FailureCode } from "#domain/protocol";
import { RuleFailure } from "#domain/ruleFailure";
import { Refusal } from "../refusal";

export const HTTP_STATUS: Record<FailureCode, number> = {
  unauthenticated: 401,
  "permission-denied": 403,
  "invalid-argument": 400,
  "not-found": 404,
  "already-exists": 409,
  "failed-precondition": 412,
  "resource-exhausted": 429,
  aborted: 409,
  cancelled: 499,
  "deadline-exceeded": 504,
  internal: 500,
  unknown: 500,
  unavailable: 503,
};

/** Told apart so that a page sends the request again: nobody knows whether it took effect. */
const UNAVAILABLE: Failure = {
  code: "unavailable",
  message: "El servidor no está disponible. Intenta de nuevo en un momento.",
};
const INTERNAL: Failure = {
  code: "internal",
  message: "Ocurrió un error inesperado. Intenta de nuevo.",
};

/** What the caller hears of a failure. What nobody foresaw is logged and answered without its inner text. */
export function failureOf(error: unknown, log: (error: unknown) => void): Failure {
  if (error instanceof Refusal || error instanceof RuleFailure) {
    if (error.cause) log(error.cause);
    return { code: error.code, message: error.message };
  }
  log(error);
  return isOutage(error) ? UNAVAILABLE : INTERNAL;
}

/** The database is away or on its way back: connection errors of the system and of PostgreSQL. */
function isOutage(error: unknown): boolean {
  if (!(error instanceof Error)) return false;
  const code = "code" in error ? String(error.code) : "";
  return (
    /^(08\w{3}|57P0\d|53\d{3}|ECONN\w*|EPIPE|ETIMEDOUT|ENOTFOUND)$/.test(code) ||
    /connection terminated|timeout exceeded when trying to connect|not queryable/i.test(error.message)
  );
}
