/*
 * Pins how keys are renamed and classed, which scopes a summary answers, and which records a
 * figure needs, using real keys of the indicator table.
 */
import { expect, test } from "vitest";
import {
  canonicalMetricKey,
  getChartMetricCategory,
  getMetricDataSources,
  isSnapshotMetricForScope,
  metricNeedsOrders,
} from "./indicadores";

// The first row covers blanks, capitals and a replaced key at once; a missing key becomes "" and
// falls to "general".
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

// The lists are compared in order, so visits must come before orders. An empty list can still go
// with true: ven_ventas_totales has a summary, which counts as needing orders although no source
// is named.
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
