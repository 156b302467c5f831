import type { KpiCardDefinition } from "../definiciones/tarjeta";
import type { ChartDataPoint } from "../graficos/punto";
import { readPointLine, readRankingLine, splitResultText } from "../textoDeResultado";
import { importeEscrito, type ValorDeTarjeta } from "./valor";

/** Some figures are a list. A card hands it to a chart, or shows its first rows. */

const DE_PRESENTACION: ReadonlyMap<string, string> = new Map([
  ...["DONUT", "PIE", "LIQUID", "SEGMENT_RING", "DUAL_ARC"].map((codigo) => [codigo, "DONUT"] as const),
  ...["GAUGE", "SEMICIRCLE", "SOLID_BAR", "PULSE_COLUMNS"].map((codigo) => [codigo, "BAR"] as const),
  ...["BULLET", "TARGET_POINTER", "STACK_METER", "THERMOMETER", "STEP_PROGRESS"].map(
    (codigo) => [codigo, "HORIZONTAL_BAR"] as const,
  ),
  ["RADAR_HEX", "AREA"],
]);

/** Every code that has been a drawing. */
export const VISUAL_CHART_TYPES: ReadonlySet<string> = new Set([
  "BAR",
  "HORIZONTAL_BAR",
  "LINE",
  "AREA",
  ...DE_PRESENTACION.keys(),
]);

/** The chart that stands for a presentation of one figure when the figure is a list. */
export function visualFallbackChartType(codigo: string): string | undefined {
  return DE_PRESENTACION.get(codigo);
}

export function esLista(valor: ValorDeTarjeta): valor is string {
  return typeof valor === "string" && valor.includes("::");
}

/** Rankings of sellers are charts whatever else the card says, and the only ones whose controls show by themselves. */
export function esRankingDeVendedores(fieldKey: string): boolean {
  return fieldKey === "ven_ventas_por_vendedor_hoy" || fieldKey === "ven_ranking_diario";
}

/** Whether a chart draws the card. */
export function seDibujaComoGrafico(
  { isChart, fieldKey, chartType }: KpiCardDefinition,
  valor: ValorDeTarjeta,
  enAnalisis: boolean,
): boolean {
  if (isChart || fieldKey.startsWith("chart_") || enAnalisis) return true;
  const presentacion = chartType.toUpperCase();
  if (presentacion === "NONE") return false;
  return (
    esRankingDeVendedores(fieldKey) || (esLista(valor) && visualFallbackChartType(presentacion) !== undefined)
  );
}

interface FilaDeResultado {
  label: string;
  value: string;
}

export interface ListaDeResultado {
  dynamicTitle: string;
  allDataPoints: ChartDataPoint[];
  rows: FilaDeResultado[];
}

/** "1. Ana ($ 1.200.000) ::PCT::80": in a chart each seller of the ranking is a bar. */
function puestoComoPunto(linea: string) {
  const puesto = readRankingLine(linea);
  if (!puesto) return null;
  const { label, valueText, percent } = puesto;
  return { label, valueText, value: importeEscrito(valueText), details: [{ cumplimiento: percent }] };
}

export function parseChartResultText(valor: ValorDeTarjeta): ListaDeResultado {
  if (!esLista(valor)) return { dynamicTitle: "", allDataPoints: [], rows: [] };
  const { title, lines } = splitResultText(valor);
  const leidas = lines.map((linea) => ({ linea, punto: puestoComoPunto(linea) ?? readPointLine(linea) }));
  return {
    dynamicTitle: title,
    allDataPoints: leidas.flatMap(({ punto }) => {
      if (!punto || Number.isNaN(punto.value)) return [];
      const { label, valueText, value, details } = punto;
      return [{ label, valueStr: valueText, numericValue: value, details }];
    }),
    rows: leidas.map(({ linea, punto }) => ({
      label: (punto?.label ?? linea) || "-",
      value: punto?.valueText || "-",
    })),
  };
}
