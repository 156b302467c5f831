import type { OpcionMaestro } from "../configuracion/maestros";
import { diaEscrito } from "../tiempo";
import type { Pedido } from "./pedido";

/** How an order is paid, as its papers and lists say it. */
export function formaDePagoDe(
  pedido: Pick<Pedido, "creditoUsar" | "creditoVencimiento" | "forma_de_pago_id" | "formaDePagoNombre">,
  formasDePago: readonly OpcionMaestro[],
): string {
  const { creditoUsar = false, creditoVencimiento = "" } = pedido;
  // Who mostly pays at once owes this one all the same. It is due from the day of its delivery on.
  if (creditoUsar) return creditoVencimiento ? `Crédito, vence ${diaEscrito(creditoVencimiento)}` : "Crédito";
  const elegida = formasDePago.find(({ id }) => id === pedido.forma_de_pago_id);
  return elegida?.nombre || pedido.formaDePagoNombre || "N/A";
}
