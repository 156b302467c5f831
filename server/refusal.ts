import type { FailureCode } from "#domain/protocol";

/** A refusal that the caller may read: a code for the program, one whole Spanish sentence for the person. */
export class Refusal extends Error {
  readonly code: FailureCode;

  constructor(code: FailureCode, message: string) {
    super(message);
    this.name = "Refusal";
    this.code = code;
  }
}

export function notSignedIn(): Refusal {
  return new Refusal("unauthenticated", "Inicia sesión para continuar.");
}
