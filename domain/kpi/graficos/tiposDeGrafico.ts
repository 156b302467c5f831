import { aTexto } from "../../texto";
import { esClaveTemporal } from "./clavesDeGrafico";

/** The drawings that a chart has. */
const CHART_KINDS = [
  "bar",
  "horizontal",
  "simplelist",
  "metricspotlight",
  "gradientcurve",
  "pareto",
  "donut",
] as const;

export type ChartKind = (typeof CHART_KINDS)[number];

const CODIGOS: ReadonlyMap<string, ChartKind> = new Map([
  ["HORIZONTAL_BAR", "horizontal"],
  ["HORIZONTAL", "horizontal"],
  ["DONUT", "donut"],
  ["SIMPLE_LIST", "simplelist"],
  ["SIMPLELIST", "simplelist"],
  ["PARETO", "pareto"],
  ["GRADIENT_CURVE", "gradientcurve"],
  ["GRADIENTCURVE", "gradientcurve"],
  ["METRIC_SPOTLIGHT", "metricspotlight"],
  ["METRICSPOTLIGHT", "metricspotlight"],
]);

/** Cards that were saved for drawings of earlier versions: where they run over time, a curve shows them best. */
const RETIRADOS: ReadonlySet<string> = new Set([
  "LINE",
  "AREA",
  "SPLINE_PRO",
  "SPLINE",
  "RIBBON_WAVE",
  "RIBBON",
  "TREND_BAND",
  "TRENDBAND",
  "DOT_AREA",
  "DOTAREA",
  "HEATMAP",
  "MAPA_CALOR",
  "PRODUCT_TREND",
  "PRODUCTTREND",
  "TENDENCIA",
  "TREEMAP",
  "HIDDEN",
]);

/** The drawing for a stored chart type. */
export function normalizeChartType(codigo: unknown, kpiField: string): ChartKind {
  const tipo = aTexto(codigo).toUpperCase();
  return CODIGOS.get(tipo) ?? (RETIRADOS.has(tipo) && esClaveTemporal(kpiField) ? "gradientcurve" : "bar");
}
