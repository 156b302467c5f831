import { enCentavos } from "../dinero";
import { aNumero } from "../numero";
import type { Pedido } from "../pedidos/pedido";
import { RuleFailure } from "../ruleFailure";

/**
 * How much of the client's credit balance an order uses: all that the seller promised, or the order is refused. He
 * has told the client the price, so a smaller discount than shown would be a surprise at the door.
 */
export function saldoFavorAAplicar(
  pedido: Pick<Pedido, "saldoFavorUsar" | "saldoFavorMaximo" | "totalAntesSaldo">,
  { disponible, yaAplicado = 0 }: { disponible: number; yaAplicado?: number },
): number {
  const prometido = aNumero(pedido.saldoFavorMaximo);
  if (pedido.saldoFavorUsar !== true || prometido <= 0) return 0;
  const alcanza = enCentavos(disponible) + enCentavos(yaAplicado) >= enCentavos(prometido);
  if (alcanza && enCentavos(aNumero(pedido.totalAntesSaldo)) >= enCentavos(prometido)) return prometido;
  throw new RuleFailure("El saldo a favor del cliente cambió. Actualiza la factura.");
}
