import type { KpiMetricContext, PedidoKpi } from "#domain/kpi/contexto";
import { leerPedido } from "#domain/kpi/lectura/pedidoLeido";
import { createKpiMetricEngine, type KpiMetricValue } from "#domain/kpi/motor";
import { cederAlPlanificador, forEachBlock } from "../base/blocks";

/** One for the whole page: cards that ask the same share the answer. */
export const kpiMetricEngine = createKpiMetricEngine((clave, error) => {
  console.warn("[KPI] Error calculando métrica", clave, error);
});

/** What a page can spare between two frames. */
const RATO_MS = 8;

/** For charts of many orders, which would hold a phone for half a second. */
export function calculateKpiMetricSoon(
  fieldKey: unknown,
  context: KpiMetricContext,
): Promise<KpiMetricValue> {
  let desde = performance.now();
  return kpiMetricEngine.calculateInSteps(fieldKey, context, async () => {
    if (performance.now() - desde < RATO_MS) return;
    await cederAlPlanificador();
    desde = performance.now();
  });
}

/**
 * Reads orders before the first chart asks for them all at once, which would hold the page. What was read
 * stays with the orders.
 */
export function prepararPedidosKpi(pedidos: readonly PedidoKpi[]): Promise<void> {
  return forEachBlock(pedidos, 500, (bloque) => {
    for (const pedido of bloque) leerPedido(pedido);
  });
}
