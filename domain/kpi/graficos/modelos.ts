import { clampNumber } from "../../numero";
import type { Color } from "../definiciones/tarjeta";
import { barColor, type ColoresDeGrafico, seriesColor } from "./colores";
import { pointKey } from "./etiquetas";
import { porValor, type SortOrder, sumarValores } from "./preparacion";
import type { ChartDataPoint } from "./punto";

/** What each drawing shows of the points, ready to be drawn. */

export interface SegmentoDeDona {
  punto: ChartDataPoint;
  color: Color;
  /** Share of the whole, 0 to 1. */
  parte: number;
  /** Length of what is drawn, and of the rest of the circle. */
  trazo: readonly [number, number];
  desplazamiento: number;
}

export const RADIO_DE_DONA = 44;

/** Arcs of one colour would run into each other. */
const ENTRE_ARCOS = 1.2;
const CIRCUNFERENCIA = 2 * Math.PI * RADIO_DE_DONA;

export function donutSegments(
  visibles: readonly ChartDataPoint[],
  barsValue: number,
  colores: ColoresDeGrafico,
): SegmentoDeDona[] {
  let recorrido = 0;
  return visibles.map((punto, indice) => {
    const parte = barsValue === 0 ? 0 : punto.numericValue / barsValue;
    const arco = Math.max(0, parte * CIRCUNFERENCIA);
    const desplazamiento = -recorrido;
    recorrido += arco;
    const color = seriesColor(colores, punto, { indice, cuantos: visibles.length });
    const dibujado = arco > 3 * ENTRE_ARCOS && arco < CIRCUNFERENCIA ? arco - ENTRE_ARCOS : arco;
    const trazo = [dibujado, Math.max(0, CIRCUNFERENCIA - dibujado)] as const;
    return { punto, color, parte, trazo, desplazamiento };
  });
}

export interface FilaDeLista {
  punto: ChartDataPoint;
  color: Color;
  porcentaje: number;
}

export function listRows(
  visibles: readonly ChartDataPoint[],
  colores: ColoresDeGrafico,
  { barsValue, isPdv, isHistoricKey }: { barsValue: number; isPdv: boolean; isHistoricKey: boolean },
): FilaDeLista[] {
  const ordenadas = isHistoricKey ? visibles : porValor(visibles, "desc");
  return ordenadas.map((punto) => ({
    punto,
    color: barColor(colores, punto),
    porcentaje: isPdv ? clampNumber(punto.numericValue, 0, 100) : porcentajeDe(punto.numericValue, barsValue),
  }));
}

export interface FilaDePareto {
  punto: ChartDataPoint;
  color: Color;
  rank: number;
  participation: number;
  /** The share of this row and of all that are larger. */
  cumulative: number;
}

/** All points that count, the largest first, each with its place among all of them. */
export function paretoModel(
  preparados: readonly ChartDataPoint[],
  colores: ColoresDeGrafico,
): readonly FilaDePareto[] {
  const positivos = porValor(preparados, "desc").filter(({ numericValue }) => numericValue > 0);
  const total = sumarValores(positivos);
  let acumulado = 0;
  return positivos.map((punto, indice) => {
    acumulado += punto.numericValue;
    return {
      punto,
      color: barColor(colores, punto),
      rank: indice + 1,
      participation: porcentajeDe(punto.numericValue, total),
      cumulative: porcentajeDe(acumulado, total),
    };
  });
}

/** The rows that a filter leaves, in its order. They keep their places. Periods too stand by their value, not by date. */
export function filasDeParetoElegidas(
  filas: readonly FilaDePareto[],
  filtrados: readonly ChartDataPoint[],
  { temporal, sortOrder }: { temporal: boolean; sortOrder: SortOrder },
): readonly FilaDePareto[] {
  if (temporal) return sortOrder === "asc" ? filas.toReversed() : filas;
  const porPunto = new Map(filas.map((fila) => [fila.punto, fila]));
  return filtrados.flatMap((punto) => porPunto.get(punto) ?? []);
}

export interface ModeloDeResumen {
  filas: readonly ChartDataPoint[];
  mejor: ChartDataPoint | undefined;
  indiceActual: number;
  actual: ChartDataPoint | undefined;
  maximo: number;
}

/** Without a choice a chart over time speaks of its latest period, any other of its first place. */
export function spotlightModel(
  visibles: readonly ChartDataPoint[],
  filtrados: readonly ChartDataPoint[],
  { temporal, elegido }: { temporal: boolean; elegido: ChartDataPoint | null },
): ModeloDeResumen {
  const filas = temporal ? visibles : porValor(visibles, "desc");
  const [mejor] = porValor(temporal ? filtrados : filas, "desc");
  const clave = pointKey(elegido);
  const posicion = clave === "" ? -1 : filas.findIndex((punto) => pointKey(punto) === clave);
  const indiceActual = posicion >= 0 ? posicion : temporal ? Math.max(0, filas.length - 1) : 0;
  const maximo = filas.reduce((mayor, { numericValue }) => Math.max(mayor, numericValue), 1);
  return { filas, mejor, indiceActual, actual: filas[indiceActual], maximo };
}

export function porcentajeDe(valor: number, total: number): number {
  return total === 0 ? 0 : (valor / total) * 100;
}
