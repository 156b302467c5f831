import { aNumero, sumaDe } from "../numero";
import type { ManifiestoEntrega } from "./registros";

/**
 * What a delivery person earns with a route, as shown to him. The tariff that is booked counts the points and the
 * bonus of travelling routes as well; manifests are made so that both agree.
 */
export function calcularPagoManifiesto(manifiesto: ManifiestoEntrega): number {
  const partes = [manifiesto.pagoBase, manifiesto.tarifaCantidad, manifiesto.tarifaKm].map((parte) =>
    aNumero(parte),
  );
  if (partes.some((parte) => parte > 0)) return sumaDe(partes);
  return aNumero(manifiesto.tarifaBase);
}

/** While a route is open the office reads its pay as if all that it carries were paid for; its delivery person, what he has earned so far. */
export function pagoSegunRecaudo({ estado, porcentajeRecaudo }: ManifiestoEntrega): boolean {
  return estado !== "FINALIZADO" && aNumero(porcentajeRecaudo) > 0;
}

export function contarPedidosManifiesto(manifiesto: ManifiestoEntrega): number {
  return aNumero(manifiesto.totalPedidosRuta) || (manifiesto.pedidosIds?.length ?? 0);
}
