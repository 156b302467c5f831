/*
 * Works out the figures of a route's day from its orders and its record, and changes neither.
 * Counts and sums take in only the orders that `pedidoGestionado` calls finished, while both
 * percentages divide by the whole route, so an open order holds them down until it is settled.
 * `manifiestoConRecaudo` returns a copy whose `tarifaCantidad` follows the money collected;
 * `calcularPagoManifiesto` reads that field, so the estimated pay follows the collection only if
 * that copy is what `calcularEstadisticasJornada` receives.
 */
import { aNumero } from "../numero";
import { ESTADOS_SIN_VENTA } from "../pedidos/estados";
import { type MedioDeRecaudo, porMedio } from "../tesoreria/medios";
import { calcularPagoManifiesto } from "./pagoManifiesto";
import { estadoVisibleDePedido, normalizarEstado, type PedidoRuta, pedidoGestionado } from "./pedidoRuta";
import type { ManifiestoEntrega } from "./registros";

/** The figures of a delivery person's day, as they grow. */
export interface EstadisticasJornada extends Record<MedioDeRecaudo["enJornada"], number> {
  total: number;
  entregadosTotal: number;
  entregadosParcial: number;
  reenvios: number;
  anulados: number;
  dineroRecaudado: number;
  /** Percent: a delivery in part counts half. */
  porcentajeEfectividad: number;
  /** The route's pay at this effectiveness. */
  gananciaEstimada: number;
}

export function calcularEstadisticasJornada(
  pedidos: readonly PedidoRuta[],
  manifiesto: ManifiestoEntrega | null,
): EstadisticasJornada {
  const gestionados = pedidos.filter(pedidoGestionado);
  const contar = (...detalles: string[]) =>
    gestionados.filter((pedido) => detalles.includes(normalizarEstado(pedido.estadoDetallado))).length;
  const sumar = (valor: (pedido: PedidoRuta) => number) =>
    gestionados.reduce((suma, pedido) => suma + valor(pedido), 0);

  const entregadosTotal = contar("ENTREGADO TOTAL");
  const entregadosParcial = contar("ENTREGADO PARCIAL");
  const porcentajeEfectividad = calcularEfectividad(entregadosTotal, entregadosParcial, pedidos.length);
  // Without a route record the pay is 0, and so is the estimate; the counts still hold.
  const pago = manifiesto ? calcularPagoManifiesto(manifiesto) : 0;
  return {
    total: pedidos.length,
    entregadosTotal,
    entregadosParcial,
    reenvios: contar("NO ENTREGADO", "REENVIO"),
    // The office may have voided already what its client refused.
    anulados: gestionados.filter((pedido) => estadoVisibleDePedido(pedido) === "ANULADO").length,
    dineroRecaudado: sumar((pedido) => aNumero(pedido.montoRecaudado)),
    ...porMedio("enJornada", (medio) => sumar((pedido) => recaudadoPor(pedido, medio))),
    porcentajeEfectividad,
    gananciaEstimada: Math.round((porcentajeEfectividad / 100) * pago),
  };
}

/** Older records tell only the whole amount and how it was paid. */
function recaudadoPor(pedido: PedidoRuta, { metodo, enPedidoRuta }: MedioDeRecaudo): number {
  // An amount of 0 falls through as a missing one does. A record with only `montoRecaudado` 40,000
  // gives 40,000 to the means whose `metodo` it names and 0 to the others.
  return (
    aNumero(pedido[enPedidoRuta]) || (pedido.recaudoMetodo === metodo ? aNumero(pedido.montoRecaudado) : 0)
  );
}

export function calcularEfectividad(total: number, parcial: number, pedidos: number): number {
  // With 10 orders, 6 delivered whole and 1 in part, this is 6.5 / 10, so 65; a pay of 80,000 is
  // then estimated at 52,000. An empty route gives 0 instead of dividing by zero.
  return pedidos === 0 ? 0 : Math.round(((total + parcial * 0.5) / pedidos) * 100);
}

export function calcularProgresoJornada(pedidos: readonly PedidoRuta[]): number {
  if (pedidos.length === 0) return 0;
  // Unlike effectiveness, an order that came back counts here in full: it needs no more work.
  return Math.round((pedidos.filter(pedidoGestionado).length / pedidos.length) * 100);
}

const SIN_RECAUDO: ReadonlySet<string> = new Set(ESTADOS_SIN_VENTA);

/** The route with what was collected so far, on which the pay by percentage rests. */
export function manifiestoConRecaudo<Manifiesto extends ManifiestoEntrega>(
  manifiesto: Manifiesto,
  pedidos: readonly PedidoRuta[],
): Manifiesto & { recaudoTotal: number } {
  // Either state field can rule an order out, so both are checked. A negative amount counts as 0
  // and can't lower the pay.
  const recaudoTotal = pedidos
    .filter((pedido) => !SIN_RECAUDO.has(normalizarEstado(pedido.estado)))
    .filter((pedido) => !SIN_RECAUDO.has(normalizarEstado(pedido.estadoDetallado)))
    .reduce((suma, pedido) => suma + Math.max(0, aNumero(pedido.montoRecaudado)), 0);
  const porcentaje = aNumero(manifiesto.porcentajeRecaudo);
  if (porcentaje <= 0) return { ...manifiesto, recaudoTotal };
  // This replaces the stored `tarifaCantidad`: 1,250,000 collected at 3 percent gives 37,500.
  return { ...manifiesto, recaudoTotal, tarifaCantidad: Math.round((recaudoTotal * porcentaje) / 100) };
}
