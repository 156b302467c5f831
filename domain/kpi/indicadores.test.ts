import { expect, test } from "vitest";
import {
  canonicalMetricKey,
  FAST_DETAIL_KPI_KEYS,
  FAST_HEADER_KPI_KEYS,
  getChartMetricCategory,
  getMetricDataSources,
  isFastPathKpiSet,
  isSnapshotMetricForScope,
  KPI_METRIC_KEYS,
  MONEY_CHART_METRICS,
  metricNeedsOrders,
  SNAPSHOT_METRIC_KEYS,
} from "./indicadores";

test("the table holds every indicator that a card, a summary or a quick card may ask for", () => {
  expect(KPI_METRIC_KEYS).toHaveLength(152);
  expect(SNAPSHOT_METRIC_KEYS.size).toBe(50);
  expect(MONEY_CHART_METRICS.size).toBe(7);
  expect(FAST_HEADER_KPI_KEYS.size).toBe(20);
  expect(FAST_DETAIL_KPI_KEYS.size).toBe(8);
});

test.each([
  [" Chart_Ventas_Diario ", "chart_historico_ventas", "ventas"],
  [undefined, "", "general"],
  ["ven_top_ruta", "ven_top_ruta", "rutas"],
  ["cli_segmento", "cli_segmento", "segmentos"],
  ["prod_pareto_count", "prod_pareto_count", "general"],
  ["chart_clientes_segmentos", "chart_segmentos", "segmentos"],
])("%s is known as %s and shows %s", (clave, canonica, categoria) => {
  expect(canonicalMetricKey(clave)).toBe(canonica);
  expect(getChartMetricCategory(clave)).toBe(categoria);
});

test("a summary answers only for whom it is kept", () => {
  const quien = (clave: string) =>
    (["GLOBAL", "VENDOR", "CLIENT"] as const).filter((ambito) => isSnapshotMetricForScope(clave, ambito));
  expect(quien("chart_vendedores_ranking")).toEqual(["GLOBAL"]);
  expect(quien("chart_clientes_top")).toEqual(["GLOBAL", "CLIENT"]);
  expect(quien("chart_historico_ventas")).toEqual(["GLOBAL", "VENDOR", "CLIENT"]);
  expect(quien("chart_rutas_comparativo")).toEqual([]);
});

test.each([
  ["op_visitas_total", ["visitas"], true],
  ["mer_efectividad_visita", ["visitas", "pedidos"], true],
  ["cli_ultima_interaccion", ["visitas", "pedidos"], true],
  ["ven_conteo_no_ventas", ["visitas"], false],
  ["chart_rutas_visitas", ["visitas"], false],
  ["chart_rutas_comparativo", ["pedidos"], true],
  ["inv_stock_critico", [], false],
  ["ven_ventas_totales", [], true],
  ["prov_cuentas_cantidad", [], false],
  ["chart_pdv_presencia", [], false],
])("%s needs %s", (clave, fuentes, conPedidos) => {
  expect(getMetricDataSources(clave)).toEqual(fuentes);
  expect(metricNeedsOrders(clave)).toBe(conPedidos);
});

test("a card reads its own orders only when every key of it allows that", () => {
  expect(isFastPathKpiSet(["ventas_totales", "prod_best_seller"])).toBe(true);
  expect(isFastPathKpiSet(["ventas_totales", "cli_canal"])).toBe(false);
  expect(isFastPathKpiSet([])).toBe(false);
});
