import type { FailureCode } from "./protocol";

/**
 * Raised by a business rule that can't allow what was asked. Its message is one whole Spanish sentence for the
 * person. A screen shows it, the server answers it as a refusal with this code; whatever else is thrown is a fault
 * of the program.
 */
export class RuleFailure extends Error {
  readonly code: FailureCode;

  constructor(message: string, code: FailureCode = "failed-precondition") {
    super(message);
    this.name = "RuleFailure";
    this.code = code;
  }
}

/** What a calculation gives; null where a rule forbids it. */
export function unlessForbidden<Result>(calculate: () => Result): Result | null {
  try {
    return calculate();
  } catch (failure) {
    if (failure instanceof RuleFailure) return null;
    throw failure;
  }
}
