import type { FailureCode } from "#domain/protocol";
import type { BackendFailure } from "./types";

export class BackendError extends Error implements BackendFailure {
  readonly code: string;

  constructor(code: string, message: string, options?: ErrorOptions) {
    super(message, options);
    this.name = "BackendError";
    this.code = code;
  }
}

export function unreachable(cause?: unknown): BackendError {
  return new BackendError(
    "unavailable" satisfies FailureCode,
    "No hay conexión con el servidor. Revisa la red e intenta de nuevo.",
    { cause },
  );
}

export function tooLate(): BackendError {
  return new BackendError(
    "deadline-exceeded" satisfies FailureCode,
    "El servidor tardó demasiado en responder. Intenta de nuevo.",
  );
}

/** Whether the server said nothing: asked again it may well answer. */
export function isUnanswered(error: unknown): boolean {
  return (
    error instanceof BackendError && (error.code === "unavailable" || error.code === "deadline-exceeded")
  );
}

/** The same failure under another code: each door of the backend has its own prefix. */
export function recoded(error: unknown, code: (code: string) => string): unknown {
  if (!(error instanceof BackendError)) return error;
  return new BackendError(code(error.code), error.message, { cause: error });
}
