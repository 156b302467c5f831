import { RuleFailure } from "../ruleFailure";
import { CLIENTE_DE_MOSTRADOR } from "./cliente";

/** Whoever buys without a name can't be asked for money, and what he leaves behind the next one would spend. */
export function exigirNombrado(clienteId: string): void {
  if (clienteId !== CLIENTE_DE_MOSTRADOR) return;
  throw new RuleFailure(
    "A este cliente se le vende sin conocer su nombre: no puede deber ni tener saldo a favor. Crea la ficha de quien compra.",
  );
}
