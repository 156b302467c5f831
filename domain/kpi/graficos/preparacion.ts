import { aNumero } from "../../numero";
import { esRegistro } from "../../registro";
import type { Dia } from "../../tiempo";
import { sumarMeses } from "../calendario/periodos";
import { bucketSeriesByPeriod } from "./agrupacion";
import type { ClaveDeGrafico } from "./clavesDeGrafico";
import { contarClientesPorCubeta, periodUniqueClients } from "./clientesActivos";
import { mesDeEtiqueta } from "./etiquetas";
import {
  diaAlComienzo,
  getChartPeriodRange,
  isDayInRange,
  normalizeChartPeriod,
  type PeriodoGrafico,
  type RangoGrafico,
} from "./periodosGrafico";
import { type ChartDataPoint, listaDe, primerDetalle } from "./punto";
import type { ChartKind } from "./tiposDeGrafico";
import {
  type CifrasDePunto,
  clientesConFrecuencia,
  comprasEnPeriodo,
  pesoDe,
  pointValueInPeriod,
  tieneEntradasEn,
  ventanaDeValores,
} from "./valorEnPeriodo";

/** From the points that a metric found to the points that are drawn, and their totals. */

export interface PreparacionDeGrafico {
  clave: ClaveDeGrafico;
  periodo: PeriodoGrafico;
  /** The chart stands in the analysis view. */
  analisis: boolean;
}

/** The points are periods: always for some metrics, for others once a grouping is chosen. */
export function esVistaTemporal({ clave, periodo }: PreparacionDeGrafico): boolean {
  const agrupada = (periodo.breakdown || "AUTO") !== "AUTO";
  return clave.isTemporalKey || (clave.isCategoricalKey && agrupada);
}

export function estaAgrupado(puntos: readonly ChartDataPoint[], preparacion: PreparacionDeGrafico): boolean {
  return (
    esVistaTemporal(preparacion) &&
    puntos.some((punto) => listaDe(primerDetalle(punto), "seriesByDate").length > 0)
  );
}

/**
 * What each point brought within the period. Here are also those that only took goods back: they are no bars, but without
 * them the chart's total would be more than was sold.
 */
export function contarPuntos(
  puntos: readonly ChartDataPoint[],
  preparacion: PreparacionDeGrafico,
): readonly ChartDataPoint[] {
  const { clave, periodo } = preparacion;
  const codigo = normalizeChartPeriod(periodo.period);
  if (estaAgrupado(puntos, preparacion)) {
    const cubetas = bucketSeriesByPeriod(puntos, { ...periodo, aggregation: clave.aggregation });
    if (clave.isClientHistory) return contarClientesPorCubeta(cubetas, puntos, periodo);
    // Where nobody audited there is no score, which isn't one of 0.
    return clave.isPdv
      ? cubetas.filter((cubeta) => listaDe(primerDetalle(cubeta), "seriesByDate").length > 0)
      : cubetas;
  }
  const rango = getChartPeriodRange(periodo);
  const opciones = { sinLimite: codigo === "ALL_TIME", soloFechados: preparacion.analisis };
  const ventana = ventanaDeValores(rango, opciones);
  const frecuencia = esDeFrecuencia(clave);
  const compras = frecuencia ? comprasEnPeriodo(puntos, rango) : [];
  const conValor = puntos.map((punto) =>
    conCifras(
      punto,
      pointValueInPeriod(punto, ventana),
      frecuencia ? clientesConFrecuencia(punto, compras) : undefined,
    ),
  );
  if (clave.isTemporalKey && codigo !== "ALL_TIME") {
    return conValor.filter(({ label }) => esDelPeriodo(label, codigo, periodo.hoy));
  }
  const segunEntradas = clave.isPdv || (preparacion.analisis && !esVistaTemporal(preparacion) && !frecuencia);
  return segunEntradas ? conValor.filter((punto) => tieneEntradasEn(punto, rango)) : conValor;
}

/** The points that are drawn. */
export function barrasDe(
  contados: readonly ChartDataPoint[],
  { clave, periodo, ...preparacion }: PreparacionDeGrafico,
): readonly ChartDataPoint[] {
  const porPeriodos = esVistaTemporal({ clave, periodo, ...preparacion });
  const soloConValor = porPeriodos
    ? clave.isTemporalKey && normalizeChartPeriod(periodo.period) !== "ALL_TIME"
    : clave.isCategoricalKey;
  return soloConValor ? contados.filter(tieneValor) : contados;
}

export function prepararPuntos(
  puntos: readonly ChartDataPoint[],
  preparacion: PreparacionDeGrafico,
): readonly ChartDataPoint[] {
  return barrasDe(contarPuntos(puntos, preparacion), preparacion);
}

function tieneValor({ numericValue }: ChartDataPoint): boolean {
  return numericValue > 0;
}

function esDeFrecuencia({ kpiField }: ClaveDeGrafico): boolean {
  return kpiField === "chart_frecuencia_compra";
}

function conCifras(
  punto: ChartDataPoint,
  { valor, unidades }: CifrasDePunto,
  frecuencia: number | undefined,
): ChartDataPoint {
  const numericValue = frecuencia ?? valor ?? punto.numericValue;
  if (unidades === undefined) {
    return numericValue === punto.numericValue ? punto : { ...punto, numericValue };
  }
  const [primero, ...otros] = punto.details;
  const detalle = { ...primero, unidadesVendidas: unidades, unidades, units: unidades };
  return { ...punto, numericValue, details: [detalle, ...otros] };
}

/** Metrics that name their months ("Ene 25") carry all of them. Whatever names no month belongs to every period. */
function esDelPeriodo(label: string, codigo: string, hoy: Dia): boolean {
  const mes = mesDeEtiqueta(label);
  if (mes === "") return true;
  const actual = hoy.slice(0, 7);
  switch (codigo) {
    case "TODAY":
    case "YESTERDAY":
    case "WEEK":
    case "LAST_WEEK":
    case "MONTH":
      return mes === actual;
    case "LAST_MONTH":
      return mes === sumarMeses(actual, -1);
    case "YEAR":
      return mes.slice(0, 4) === actual.slice(0, 4);
    case "LAST_YEAR":
      return mes.slice(0, 4) === sumarMeses(actual, -12).slice(0, 4);
    default:
      return true;
  }
}

export type CategoryFilter = "all" | "topN" | "bottomN";
export type SortOrder = "none" | "asc" | "desc";

/** How many categories or periods are shown; "all" for the periods of a chart that isn't cut. */
export interface FiltroDeGrafico {
  categoryFilter: CategoryFilter;
  limitN: number;
  sortOrder: SortOrder;
  temporalWindow: number | "all";
}

export function filtrarPuntos(
  preparados: readonly ChartDataPoint[],
  temporal: boolean,
  { categoryFilter, limitN, sortOrder }: FiltroDeGrafico,
): readonly ChartDataPoint[] {
  if (temporal) return preparados;
  const elegidos = elegirCategorias(preparados, categoryFilter, limitN);
  return sortOrder === "none" ? elegidos : porValor(elegidos, sortOrder);
}

function elegirCategorias(puntos: readonly ChartDataPoint[], filtro: CategoryFilter, cuantas: number) {
  if (filtro === "all") return puntos;
  return porValor(puntos, filtro === "topN" ? "desc" : "asc").slice(0, cuantas);
}

export function porValor(puntos: readonly ChartDataPoint[], orden: "asc" | "desc"): ChartDataPoint[] {
  const signo = orden === "asc" ? 1 : -1;
  return puntos.toSorted((a, b) => signo * (a.numericValue - b.numericValue));
}

/** Where there is room for so many periods only, the latest ones are shown. */
export function puntosVisibles(
  filtrados: readonly ChartDataPoint[],
  preparacion: PreparacionDeGrafico,
  chartKind: ChartKind,
  temporalWindow: number | "all",
): readonly ChartDataPoint[] {
  const recortada = esVistaTemporal(preparacion) && (preparacion.analisis || chartKind === "metricspotlight");
  return recortada && temporalWindow !== "all" ? filtrados.slice(-temporalWindow) : filtrados;
}

export interface TotalesDeGrafico {
  /** What the bars are shares of. */
  barsValue: number;
  averageValue: number;
  /** What the chart comes to: a total, an average, or how many clients there were. Null: nobody has audited. */
  headlineValue: number | null;
  /** The heading counts clients, each once, however many days he bought on. */
  cuentaClientes: boolean;
  /** Never 0: lengths are shares of it. */
  maxVisibleValue: number;
}

export function totalesDeGrafico(
  puntos: readonly ChartDataPoint[],
  contados: readonly ChartDataPoint[],
  visibles: readonly ChartDataPoint[],
  preparacion: PreparacionDeGrafico,
): TotalesDeGrafico {
  const { clave, periodo } = preparacion;
  const barras = clave.isKeyedChart ? barrasDe(contados, preparacion) : visibles;
  const barsValue = sumarValores(barras);
  const unicos = clave.isClientHistory ? periodUniqueClients(puntos, periodo) : undefined;
  const total = () => (clave.isKeyedChart ? sumarValores(contados) : barsValue);
  const promedio = () => weightedAverageValue(barras, getChartPeriodRange(periodo));
  const mayor = visibles.reduce((maximo, { numericValue }) => Math.max(maximo, numericValue), 0);
  return {
    barsValue,
    averageValue: barsValue / Math.max(1, barras.length),
    cuentaClientes: unicos !== undefined,
    headlineValue: unicos ?? (clave.aggregation === "average" ? promedio() : total()),
    maxVisibleValue: mayor || 1,
  };
}

export function sumarValores(puntos: readonly ChartDataPoint[]): number {
  return puntos.reduce((total, { numericValue }) => total + numericValue, 0);
}

/**
 * The average over all records of these days behind the points: a period with many of them counts for more, one without
 * any (a day on which nobody audited) isn't a zero.
 */
function weightedAverageValue(puntos: readonly ChartDataPoint[], rango: RangoGrafico): number | null {
  let suma = 0;
  let peso = 0;
  for (const punto of puntos) {
    const detalle = primerDetalle(punto);
    const serie = listaDe(detalle, "seriesByDate");
    if (!Array.isArray(detalle.seriesByDate)) {
      suma += punto.numericValue;
      peso += 1;
    }
    for (const entrada of serie) {
      if (!esRegistro(entrada) || !isDayInRange(diaAlComienzo(entrada.date), rango)) continue;
      const muestras = pesoDe(entrada);
      suma += aNumero(entrada.amount) * muestras;
      peso += muestras;
    }
  }
  return peso > 0 ? suma / peso : null;
}

/** The limits that a chart offers; a stored one is rounded up to the next. */
export function normalizeChartLimit(valor: unknown): number {
  const limite = Number(valor || 30);
  return [5, 10, 30].find((opcion) => limite <= opcion) ?? 90;
}
