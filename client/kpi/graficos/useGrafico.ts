/*
 * Turns a card's properties and its measured width into what the drawings of a chart share. The
 * reader's settings start from the card's properties and live in useAjuste; from them and the data
 * points a chain of memoised steps counts, builds bars, filters and cuts down to the visible
 * points. Totals and colours are derived from the end of that chain, so each step must run after
 * the one that feeds it. The scale and the usable width are worked out apart from the points.
 */
import { useMemo, useState } from "react";
import { type ClaveDeGrafico, claveDeGrafico, esGraficoDeDinero } from "#domain/kpi/graficos/clavesDeGrafico";
import type { ColoresDeGrafico } from "#domain/kpi/graficos/colores";
import { ANCHO_ESTRECHO } from "#domain/kpi/graficos/medidasDeBarras";
import { normalizeChartPeriod } from "#domain/kpi/graficos/periodosGrafico";
import {
  barrasDe,
  type CategoryFilter,
  contarPuntos,
  estaAgrupado,
  esVistaTemporal,
  type FiltroDeGrafico,
  filtrarPuntos,
  normalizeChartLimit,
  type PreparacionDeGrafico,
  puntosVisibles,
  type SortOrder,
  type TotalesDeGrafico,
  totalesDeGrafico,
} from "#domain/kpi/graficos/preparacion";
import type { ChartDataPoint } from "#domain/kpi/graficos/punto";
import { type UnidadDeGrafico, unidadDeGrafico } from "#domain/kpi/graficos/textosDeValor";
import { type ChartKind, normalizeChartType } from "#domain/kpi/graficos/tiposDeGrafico";
import { diaEnBogota } from "#domain/tiempo";
import { serverNow } from "../../data";
import { escalaDeContenido } from "./medidas";
import type { KpiChartProps } from "./propiedades";
import { useAjuste } from "./useAjuste";

/** Narrower than this a chart puts its controls below, smaller. */

/** How the reader wants the chart at this moment. */
interface AjustesDeLectura extends FiltroDeGrafico {
  chartKind: ChartKind;
  period: string;
  breakdown: string;
  customStartDate: string;
  customEndDate: string;
  /** How many results the curve shows. */
  curveWindow: string;
}

/** All that the drawings of a chart share. */
export interface Grafico extends TotalesDeGrafico {
  props: KpiChartProps;
  clave: ClaveDeGrafico;
  ajustes: AjustesDeLectura;
  ajustar: (cambios: Partial<AjustesDeLectura>) => void;
  /** Back to what the card says. */
  reiniciar: () => void;
  preparacion: PreparacionDeGrafico;
  analisis: boolean;
  temporal: boolean;
  agrupado: boolean;
  /**
   * Three stages of the same points: preparados are the bars before the reader's filter, filtrados
   * have passed the limit, order and window, and visibles are what is left for the current kind of
   * chart.
   */
  preparados: readonly ChartDataPoint[];
  filtrados: readonly ChartDataPoint[];
  visibles: readonly ChartDataPoint[];
  unidad: UnidadDeGrafico;
  colores: ColoresDeGrafico;
  /** How much the card enlarges its content. */
  escala: number;
  /** What the drawing has, in its own pixels; 0 until it has been measured. */
  ancho: number;
  estrecho: boolean;
}

export function useGrafico(props: KpiChartProps, anchoMedido: number): Grafico {
  const { dataPoints, kpiField, analysisControlsAsButtons: analisis = false } = props;
  const clave = useMemo(() => claveDeGrafico(kpiField), [kpiField]);
  const { ajustes, ajustar, reiniciar } = useAjustesDeLectura(props, clave);
  // Taken apart into single values so that each memo below depends only on what it reads. A new
  // sortOrder, for example, filters again but doesn't count the points again.
  const { chartKind, period, breakdown, customStartDate, customEndDate } = ajustes;
  const { categoryFilter, limitN, sortOrder, temporalWindow } = ajustes;
  // Read anew with every drawing, but the day is a text, so the memos that depend on it run again
  // only when the day changes.
  const hoy = diaEnBogota(serverNow());

  // The identity of this object drives nearly every step below. Built without a memo it would be
  // new each time, and all of them would run with every drawing.
  const preparacion = useMemo(
    (): PreparacionDeGrafico => ({
      clave,
      periodo: { period, breakdown, customStartDate, customEndDate, hoy },
      analisis,
    }),
    [clave, period, breakdown, customStartDate, customEndDate, hoy, analisis],
  );
  const temporal = esVistaTemporal(preparacion);
  const contados = useMemo(() => contarPuntos(dataPoints, preparacion), [dataPoints, preparacion]);
  const preparados = useMemo(() => barrasDe(contados, preparacion), [contados, preparacion]);
  const filtrados = useMemo(
    () => filtrarPuntos(preparados, temporal, { categoryFilter, limitN, sortOrder, temporalWindow }),
    [preparados, temporal, categoryFilter, limitN, sortOrder, temporalWindow],
  );
  // The first step that depends on the kind of chart: switching it leaves the counted, prepared
  // and filtered points as they are.
  const visibles = useMemo(
    () => puntosVisibles(filtrados, preparacion, chartKind, temporalWindow),
    [filtrados, preparacion, chartKind, temporalWindow],
  );
  const totales = useMemo(
    () => totalesDeGrafico(dataPoints, contados, visibles, preparacion),
    [dataPoints, contados, visibles, preparacion],
  );
  const agrupado = estaAgrupado(dataPoints, preparacion);
  const { maxVisibleValue } = totales;
  const {
    baseColor = "#3b82f6",
    barColorMode = "auto",
    customBarColor,
    customBarColors,
    viewContext,
  } = props;
  // The empty list for missing customBarColors is made inside the memo; as a default outside it
  // would be a new array each time and defeat the memo. bucketMax is set only for grouped points.
  const colores = useMemo(
    (): ColoresDeGrafico => ({
      baseColor,
      barColorMode,
      customBarColor,
      customBarColors: customBarColors ?? [],
      kpiField: clave.kpiField,
      deCliente: viewContext === "CLIENT",
      bucketMax: agrupado ? maxVisibleValue : undefined,
      maxVisibleValue,
    }),
    [baseColor, barColorMode, customBarColor, customBarColors, clave, viewContext, agrupado, maxVisibleValue],
  );

  const escala = escalaDeContenido(props, anchoMedido);
  // A drawing enlarged as a whole gets fewer pixels of its own: 700 measured at a scale of 1.35
  // leaves 519. Charts that grow by their letters keep the full 700. The scale is above zero,
  // since escalaDeContenido replaces a zoom of zero or less by 1.
  const ancho = Math.round(escalaPorTexto(chartKind, analisis) ? anchoMedido : anchoMedido / escala);
  return {
    ...totales,
    props,
    clave,
    ajustes,
    ajustar,
    reiniciar,
    preparacion,
    analisis,
    temporal,
    agrupado,
    preparados,
    filtrados,
    visibles,
    unidad: unidadDeGrafico(clave.isPdv, esGraficoDeDinero(clave, props.isMoney ?? false)),
    colores,
    escala,
    ancho,
    estrecho: ancho > 0 && ancho < ANCHO_ESTRECHO,
  };
}

/** Lists of text and the analysis grow by their letters; a drawing grows as a whole. */
export function escalaPorTexto(chartKind: ChartKind, analisis: boolean): boolean {
  return analisis || chartKind === "pareto";
}

function useAjustesDeLectura(props: KpiChartProps, clave: ClaveDeGrafico) {
  const iniciales = ajustesIniciales(props, clave);
  const [vuelta, setVuelta] = useState(0);
  // The initial settings are a new object each time, so they are compared as text: equal content
  // keeps the reader's changes, different content drops them. Raising vuelta changes the key
  // alone, which is how reiniciar returns to unchanged initial settings.
  const [ajustes, ajustar] = useAjuste(iniciales, `${vuelta} ${JSON.stringify(iniciales)}`);
  return { ajustes, ajustar, reiniciar: () => setVuelta(vuelta + 1) };
}

function ajustesIniciales(props: KpiChartProps, clave: ClaveDeGrafico): AjustesDeLectura {
  const { initialShowAll = false, initialCategoryFilter = "topN", initialLimitN } = props;
  const limitN = normalizeChartLimit(initialLimitN);
  // Showing everything wins over the card's top or bottom filter, and so does a field to which
  // category filters don't apply.
  const categoryFilter: CategoryFilter =
    clave.categoryFilterApplies && !initialShowAll ? initialCategoryFilter : "all";
  const sortOrder: SortOrder = "none";
  // An empty chartBreakdown also becomes "AUTO", whereas the other fallbacks here step in only for
  // null or undefined.
  return {
    chartKind: normalizeChartType(props.initialChartType, clave.kpiField),
    categoryFilter,
    limitN,
    sortOrder,
    temporalWindow: initialShowAll ? "all" : limitN,
    period: normalizeChartPeriod(props.initialPeriod ?? "ALL_TIME"),
    breakdown: props.chartBreakdown || "AUTO",
    customStartDate: props.customStartDate ?? "",
    customEndDate: props.customEndDate ?? "",
    curveWindow: props.gradientCurveWindow ?? "6",
  };
}
