/*
 * Turns a batch of orders into delivery figures, one rule for each key. The rules on resends,
 * partial deliveries, punctuality and boxes ask deRutas for the summed outcome of the finished
 * manifests, and count the batch's own orders when it gives null. For a batch of a single scope,
 * cerrados passes on no manifests. Shares go through porcentaje, so an empty base gives 0.
 */
import { aNumero } from "../../numero";
import { primerPresente } from "../../texto";
import type { PedidoKpi } from "../contexto";
import {
  isDeliveredOrder,
  isDispatchedOrder,
  isPartialDelivery,
  isPerfectDelivery,
  isResendOrder,
  isVisitedOrder,
  isVoidStateOrder,
  orderDeclaredValue,
  type PedidoEntregable,
} from "../lectura/entregas";
import { esPedidoDevuelto } from "../lectura/estados";
import { countBoxes, lineasDe } from "../lectura/lineas";
import { valorDevuelto } from "./cliente";
import { esDeUnAmbito, type LoteOperaciones } from "./lote";
import { finishedManifests, type ManifestOutcome, sumManifestOutcomes } from "./manifiestos";
import { NADIE, type Reglas } from "./tipos";

/**
 * How deliveries ended. What was delivered, and what arrived complete, is told by the orders: a route holds those of
 * several sellers and months. The rest goes by the routes that were closed in the window, and without any by the orders.
 */
export const reglasEntregas = {
  des_pedidos_entregados: (lote) => lote.pedidos.filter(isDeliveredOrder).length,
  des_total_pedidos_manifiesto: pedidosDeRutas,
  // Perfect deliveries are sought among the visited orders alone: of 20 orders with 12 visited and
  // 9 of those perfect, the share is 75. The count below goes over all orders, so it need not be
  // the numerator of this share.
  des_entrega_perfecta: (lote) => parteDe(visitados(lote), isPerfectDelivery),
  des_conteo_perfectas: (lote) => lote.pedidos.filter(isPerfectDelivery).length,
  des_tasa_rechazo: (lote) => parteDe(visitados(lote), isVoidStateOrder),
  des_anulados_estado_count: ({ pedidos }) => pedidos.filter(isVoidStateOrder).length,
  des_anulados_estado_valor: ({ pedidos }) => sumarValores(pedidos.filter(isVoidStateOrder)),
  des_total_devoluciones: ({ pedidos }) => pedidos.filter(esPedidoDevuelto).length,
  des_valor_devoluciones: ({ pedidos }) => valorDevuelto(pedidos),
  // A 0 from the routes is an answer and stays; only a null outcome leads to the orders.
  des_reenvio_count: (lote) => deRutas(lote)?.reenviosConteo ?? lote.pedidos.filter(isResendOrder).length,
  des_reenvio_pct: (lote) => {
    const rutas = deRutas(lote);
    // The base changes with the source: the total of the routes, or else the visited orders of the
    // batch.
    return rutas ? porcentaje(rutas.reenviosConteo, rutas.total) : parteDe(visitados(lote), isResendOrder);
  },
  des_parciales_count: (lote) =>
    deRutas(lote)?.parcialesConteo ?? lote.pedidos.filter(isPartialDelivery).length,
  des_parciales_pct: (lote) => {
    const rutas = deRutas(lote);
    return rutas
      ? porcentaje(rutas.parcialesConteo, rutas.total)
      : parteDe(visitados(lote), isPartialDelivery);
  },
  des_parciales_valor: (lote) =>
    deRutas(lote)?.parcialesValor ?? sumarValores(lote.pedidos.filter(isPartialDelivery)),
  des_bultos_promedio: bultosPorEntrega,
  des_puntualidad: (lote) => {
    const rutas = deRutas(lote);
    // Punctuality is measured against what was delivered, not against the total as the shares of
    // resends and partial deliveries are.
    if (rutas) return porcentaje(rutas.punctual, rutas.delivered);
    return parteDe(lote.pedidos.filter(isDeliveredOrder), aTiempo);
  },
  des_conteo_puntuales: (lote) =>
    deRutas(lote)?.punctual ?? lote.pedidos.filter(isDeliveredOrder).filter(aTiempo).length,
} satisfies Reglas<LoteOperaciones>;

/** A route carries the orders of several sellers and clients: its figures are nobody's own. */
function cerrados(lote: LoteOperaciones) {
  const { contexto, start, end } = lote;
  return esDeUnAmbito(lote) ? NADIE : finishedManifests(contexto.manifiestos ?? NADIE, start, end);
}

function deRutas(lote: LoteOperaciones): ManifestOutcome | null {
  // The orders of everybody are preferred, because a route can hold some that are not in a
  // narrower list.
  const { globalPeds, peds = NADIE } = lote.contexto;
  return sumManifestOutcomes(cerrados(lote), globalPeds ?? peds);
}

function pedidosDeRutas(lote: LoteOperaciones): number {
  if (esDeUnAmbito(lote)) return lote.pedidos.filter(isDispatchedOrder).length;
  return cerrados(lote).reduce((suma, manifiesto) => {
    // The first of these fields that is not 0 wins, in this order, and the length of the id list
    // serves when all are 0. With 0, 14 and 15 the route adds 14.
    const escritos = ["totalPedidosRuta", "pedidosTotales", "totalPedidos"].map((campo) =>
      aNumero(primerPresente(manifiesto, [campo])),
    );
    return suma + (escritos.find((valor) => valor !== 0) ?? manifiesto.pedidosIds?.length ?? 0);
  }, 0);
}

function visitados({ pedidos }: LoteOperaciones): PedidoKpi[] {
  return pedidos.filter(isVisitedOrder);
}

function aTiempo({ entregaInfo }: PedidoEntregable): boolean {
  // An order without delivery details counts as on time; only a rescheduled one does not.
  return !entregaInfo?.reprogramado;
}

function porcentaje(parte: number, total: number): number {
  return total > 0 ? (parte / total) * 100 : 0;
}

function parteDe(pedidos: readonly PedidoKpi[], prueba: (pedido: PedidoEntregable) => boolean): number {
  return porcentaje(pedidos.filter(prueba).length, pedidos.length);
}

function sumarValores(pedidos: readonly PedidoKpi[]): number {
  return pedidos.reduce((suma, pedido) => suma + orderDeclaredValue(pedido), 0);
}

function bultosPorEntrega(lote: LoteOperaciones): number {
  const rutas = deRutas(lote);
  // Routes that delivered orders but noted no pieces would give an average of 0, so both figures
  // must be above zero before they are used.
  if (rutas && rutas.delivered > 0 && rutas.piezasTotalesEntregadas > 0) {
    return rutas.piezasTotalesEntregadas / rutas.delivered;
  }
  const { pedidos, contexto } = lote;
  if (pedidos.length === 0) return 0;
  // Here the divisor is all orders of the batch, delivered or not, while the routes divide by the
  // delivered ones.
  return sumarCajas(pedidos, contexto.catalogo ?? NADIE) / pedidos.length;
}

/** Each order is packed for itself, so its boxes are rounded up by themselves. */
export function sumarCajas(
  pedidos: readonly PedidoKpi[],
  catalogo: Parameters<typeof countBoxes>[1],
): number {
  // Two orders that each fill half a box of the same product make 2 boxes; one call with the lines
  // of both would make 1.
  return pedidos.reduce((suma, pedido) => suma + countBoxes(lineasDe(pedido), catalogo), 0);
}
