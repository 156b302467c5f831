import { RuleFailure } from "#domain/ruleFailure";
import { Refusal } from "../refusal";

/** How it went: "hecho", or what the person reads. Refusals are part of life; any other failure is a fault. */
export async function comoResulto(pedida: Promise<unknown>): Promise<string> {
  try {
    await pedida;
    return "hecho";
  } catch (fallo) {
    if (fallo instanceof Refusal || fallo instanceof RuleFailure) return fallo.message;
    throw fallo;
  }
}
