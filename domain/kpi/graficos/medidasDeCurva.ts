import { clampNumber } from "../../numero";
import { type PuntoDeCurva, smoothCurvePath } from "./curva";
import { porValor } from "./preparacion";
import type { ChartDataPoint } from "./punto";

/** The curve of a series: its line, the area under it and where each of its points lies. */

export const ALTO_DE_CURVA = 278;
export const ARRIBA_DE_CURVA = 14;
export const BASE_DE_CURVA = 246;

export interface AjustesDeCurva {
  ancho: number;
  /** "all", or how many results are shown: the latest periods, or the first categories. */
  ventana: string;
  orden: "original" | "asc" | "desc";
  suavizado: "natural" | "soft" | "very-soft";
  analisis: boolean;
  temporal: boolean;
}

export interface ModeloDeCurva {
  filas: readonly ChartDataPoint[];
  puntos: readonly PuntoDeCurva[];
  slotWidth: number;
  linea: string;
  area: string;
}

const TENSIONES = { natural: 0.08, soft: 0.12, "very-soft": 0.16 } as const;

export function gradientCurveModel(
  visibles: readonly ChartDataPoint[],
  ajustes: AjustesDeCurva,
): ModeloDeCurva {
  const { ancho, orden, suavizado } = ajustes;
  const enVentana = recortar(visibles, ajustes);
  const filas = orden === "original" ? enVentana : porValor(enVentana, orden);
  const puntos = puntosDeCurva(
    filas.map(({ numericValue }) => numericValue),
    ancho,
  );
  const tension = TENSIONES[suavizado];
  return {
    filas,
    puntos,
    slotWidth: ancho / Math.max(1, filas.length),
    linea: smoothCurvePath(puntos, { tension }),
    area: smoothCurvePath(puntos, { tension, baseline: BASE_DE_CURVA }),
  };
}

function recortar(visibles: readonly ChartDataPoint[], { analisis, ventana, temporal }: AjustesDeCurva) {
  const cuantos = Number(ventana);
  if (analisis || !(cuantos > 0)) return visibles;
  return temporal ? visibles.slice(-cuantos) : visibles.slice(0, cuantos);
}

/** The lowest value keeps its distance from the base line: a good month shouldn't look like nothing beside a better. */
function puntosDeCurva(valores: readonly number[], ancho: number): PuntoDeCurva[] {
  const minimo = valores.reduce((a, b) => Math.min(a, b), Number.POSITIVE_INFINITY);
  const maximo = valores.reduce((a, b) => Math.max(a, b), Number.NEGATIVE_INFINITY);
  const amplitud = Math.max(1, maximo - minimo);
  const desde = minimo - 0.85 * amplitud;
  const escala = Math.max(1, maximo + 0.2 * amplitud - desde);
  const paso = ancho / Math.max(1, valores.length - 1);
  const alto = BASE_DE_CURVA - ARRIBA_DE_CURVA;
  return valores.map((valor, indice) => ({
    x: indice * paso,
    y: ARRIBA_DE_CURVA + alto * (1 - (valor - desde) / escala),
  }));
}

/** Which point is marked until the reader points at another: one in the second half, with room around it. */
export function focoInicial(cuantos: number): number {
  return clampNumber(Math.round((cuantos - 1) * 0.58), 0, Math.max(0, cuantos - 1));
}
