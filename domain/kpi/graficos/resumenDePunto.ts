/*
 * Condenses one chart point into the facts of a summary: its label, the days with data, its units,
 * its share of the goal and its clients. The point is first cut down to the chart's period, and
 * days, units and clients are read from that narrowed record.
 */
import { aNumero } from "../../numero";
import { aTexto, primerPresente } from "../../texto";
import { formatDayLabel, shortPeriodLabel } from "./etiquetas";
import { porcentajeDe } from "./modelos";
import { diaAlComienzo, getChartPeriodRange, resolveBreakdown } from "./periodosGrafico";
import type { PreparacionDeGrafico } from "./preparacion";
import { type ChartDataPoint, primerDetalle, registrosDe } from "./punto";
import { puntoEnRango } from "./puntoEnRango";

export interface ResumenDePunto {
  referencia: string;
  /** The first and the last day that brought something; empty without any. */
  rango: string;
  diasConDatos: number;
  unidades: number;
  /** Per cent of the goal; null without a goal. */
  aporteMeta: number | null;
  clientes: readonly { id: string; name: string }[];
}

export function resumenDePunto(
  punto: ChartDataPoint,
  { clave, periodo }: PreparacionDeGrafico,
  meta: number,
): ResumenDePunto {
  const detalle = primerDetalle(puntoEnRango(punto, getChartPeriodRange(periodo)));
  const porSemanas = clave.isTemporalKey && resolveBreakdown(periodo) === "WEEK";
  const dias = [...registrosDe(detalle, "seriesByDate")]
    .map(({ date }) => diaAlComienzo(date))
    .filter(Boolean);
  // Sorted as text, so the first and last entries are the earliest and latest for year-first days.
  const distintos = [...new Set(dias)].sort();
  // A set, so that a single day gives one label, not the same day on both sides of the dash.
  // Without days both ends are undefined and the range becomes "".
  const extremos = new Set([distintos[0], distintos.at(-1)].filter((dia) => dia !== undefined));
  return {
    referencia: porSemanas ? shortPeriodLabel(punto.label) : punto.label,
    rango: [...extremos].map(formatDayLabel).join(" – "),
    diasConDatos: distintos.length,
    unidades: Math.max(0, aNumero(primerPresente(detalle, ["unidadesVendidas", "unidades"]))),
    aporteMeta: meta > 0 ? porcentajeDe(punto.numericValue, meta) : null,
    clientes: [...registrosDe(detalle, "clients")].flatMap((cliente) => {
      const id = aTexto(cliente.id).trim();
      return id === "" ? [] : [{ id, name: aTexto(cliente.name).trim() || id }];
    }),
  };
}
