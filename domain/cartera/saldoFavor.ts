import { cents, enCentavos } from "../dinero";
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

export interface SaldoFavorEnFactura {
  /** What this invoice may use: the client's balance and what the invoice holds of it already. */
  disponible: number;
  /** What the saved order holds. */
  registrado: number;
  usar: boolean;
  aplicado: number;
  /** False while an amount can't be trusted: then nothing is said about the balance. */
  confirmado: boolean;
}

/**
 * How much of the client's balance an invoice on the screen uses: all that is in play or nothing. `eleccion` is what
 * the seller has chosen; without a choice a new order uses the balance and a saved one stays as it is.
 */
export function saldoFavorEnFactura({
  total,
  saldoCliente,
  registrado: guardado,
  esNueva,
  eleccion,
}: {
  total: number;
  saldoCliente: number;
  registrado: number;
  esNueva: boolean;
  eleccion?: boolean;
}): SaldoFavorEnFactura {
  const confirmado = [saldoCliente, guardado].every((importe) => Number.isFinite(importe) && importe >= 0);
  const registrado = confirmado ? cents(guardado) : 0;
  const disponible = confirmado ? cents(saldoCliente + registrado) : 0;
  const usar = eleccion ?? (esNueva || registrado > 0);
  const enJuego = esNueva || eleccion !== undefined ? disponible : registrado;
  return {
    disponible,
    registrado,
    usar,
    aplicado: usar && cents(total) >= enJuego ? enJuego : 0,
    confirmado,
  };
}

/** What is left of an amount after another one; never below 0. */
export function restarImporte(importe: number, menos = 0): number {
  return Math.max(0, cents(importe - menos));
}
