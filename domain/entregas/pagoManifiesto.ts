import { aNumero } from "../numero";
import type { ManifiestoEntrega } from "./registros";

/**
 * What a delivery person earns with a route, as shown to him. The tariff that is booked counts the points and the
 * bonus of travelling routes as well; manifests are made so that both agree.
 */
export function calcularPagoManifiesto(manifiesto: ManifiestoEntrega): number {
  const partes = [manifiesto.pagoBase, manifiesto.tarifaCantidad, manifiesto.tarifaKm].map((parte) =>
    aNumero(parte),
  );
  if (partes.some((parte) => parte > 0)) return partes.reduce((suma, parte) => suma + parte, 0);
  return aNumero(manifiesto.tarifaBase);
}

export function contarPedidosManifiesto(manifiesto: ManifiestoEntrega): number {
  return aNumero(manifiesto.totalPedidosRuta) || (manifiesto.pedidosIds?.length ?? 0);
}
