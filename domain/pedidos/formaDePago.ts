import type { OpcionMaestro } from "../configuracion/maestros";
import { getNetOrderTotal } from "../dinero";
import { importesDeRecaudo, sumarRecaudo } from "../entregas/recaudo";
import { aNumero } from "../numero";
import { MEDIOS_DE_RECAUDO } from "../tesoreria/medios";
import { aMilisegundos, diaEnBogota, diaEscrito, sumarDias } from "../tiempo";
import { haLlegado } from "./devoluciones";
import type { Pedido } from "./pedido";

/** How an order is paid, as it was agreed with its client: so its papers say it. */
export function formaDePagoDe(
  pedido: Pick<
    Pedido,
    | "creditoUsar"
    | "creditoVencimiento"
    | "creditoDias"
    | "registroEntrega"
    | "forma_de_pago_id"
    | "formaDePagoNombre"
  >,
  formasDePago: readonly OpcionMaestro[],
): string {
  // Who mostly pays at once owes this one all the same.
  if (pedido.creditoUsar) return creditoEscrito(pedido);
  const elegida = formasDePago.find(({ id }) => id === pedido.forma_de_pago_id);
  return elegida?.nombre || pedido.formaDePagoNombre || "N/A";
}

function creditoEscrito({
  creditoVencimiento: vence,
  creditoDias = 0,
  registroEntrega,
}: Pick<Pedido, "creditoVencimiento" | "creditoDias" | "registroEntrega">): string {
  // Its term begins with the delivery.
  if (!vence) return "Crédito";
  // `creditoDias` lead to the last instalment: when that is later, only a part is due on this day.
  const entrega = aMilisegundos(registroEntrega?.fecha);
  const faltanCuotas = entrega > 0 && sumarDias(diaEnBogota(entrega), creditoDias) > vence;
  return `Crédito, ${faltanCuotas ? "próximo vencimiento" : "vence"} ${diaEscrito(vence)}`;
}

/** How an order was paid at the door; until then how it is to be. On credit it stays as long as less was paid than it costs. */
export function comoSePago(pedido: Pedido, formasDePago: readonly OpcionMaestro[]): string {
  const { registroEntrega: registro, creditoUsar, saldoFavorAplicado } = pedido;
  if (!registro || !haLlegado(pedido)) return formaDePagoDe(pedido, formasDePago);
  const importes = importesDeRecaudo(registro.recaudo);
  if (creditoUsar && sumarRecaudo(importes) < getNetOrderTotal(pedido)) {
    return formaDePagoDe(pedido, formasDePago);
  }
  const [medio, otro] = MEDIOS_DE_RECAUDO.filter(({ clave }) => importes[clave] > 0);
  if (medio) return otro ? "Mixto" : medio.nombre;
  return aNumero(saldoFavorAplicado) > 0 ? "Saldo a favor" : "N/A";
}
