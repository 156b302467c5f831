import type { CSSProperties, ReactNode } from "react";
import type { ChartBarColorRule, ModoColorBarras } from "#domain/kpi/definiciones/tarjeta";
import type { SelectionFacts } from "#domain/kpi/detalle/hechos";
import type { AjustesDeCurva } from "#domain/kpi/graficos/medidasDeCurva";
import type { ChartDataPoint, ChartSelection } from "#domain/kpi/graficos/punto";
import type { PeriodoMostrado } from "#domain/kpi/tablero/textosDeTarjeta";
import type { Dia } from "#domain/tiempo";

export interface KpiChartProps {
  dataPoints: readonly ChartDataPoint[];
  kpiField: string;
  dynamicTitle?: string;
  isMoney?: boolean;
  /** The goal that a point's share is told of. */
  target?: number;
  /** "CLIENT" on the card of one client: other amounts count as much there. */
  viewContext?: "CLIENT" | undefined;
  baseColor?: string | undefined;
  detailAccentColor?: string | undefined;
  contentStyle?: CSSProperties & { zoom?: number };
  chartSize?: string;
  initialChartType?: string;
  barColorMode?: ModoColorBarras;
  customBarColor?: string | undefined;
  customBarColors?: readonly ChartBarColorRule[];
  initialLimitN?: unknown;
  initialCategoryFilter?: "topN" | "bottomN";
  initialShowAll?: boolean;
  showControls?: boolean;
  showDetailPanel?: boolean;
  wrapCategoryLabels?: boolean;
  /** The chart has the analysis view to itself: a heading above, its controls below. */
  analysisControlsAsButtons?: boolean;
  analysisHeader?: ReactNode;
  onLoadAnalysisDetail?: CargadorDeDetalle | undefined;
  gradientCurveOrder?: AjustesDeCurva["orden"];
  gradientCurveSmoothing?: AjustesDeCurva["suavizado"];
  gradientCurveWindow?: string;
  initialPeriod?: string;
  customStartDate?: Dia;
  customEndDate?: Dia;
  chartBreakdown?: string;
  /** Hears which period the chart shows: its reader may choose another than the card's. */
  onPeriodShown?: ((periodo: PeriodoMostrado) => void) | undefined;
}

/** Brings what lies behind a point. `peek` answers at once when that is known already. */
export interface CargadorDeDetalle {
  (seleccion: ChartSelection): Promise<SelectionFacts>;
  /** Names the data that it reads: another text means other answers. */
  sourceKey?: string;
  peek?: (seleccion: ChartSelection) => SelectionFacts | undefined;
}

const DE_ESTILO = ["pointerEvents", "height", "zoom"] as const;

/** Cards make their style anew with every drawing; a chart is drawn again only when it would look different. */
export function mismasPropiedades(a: KpiChartProps, b: KpiChartProps): boolean {
  const { contentStyle: estiloA, ...restoA } = a;
  const { contentStyle: estiloB, ...restoB } = b;
  const deB = new Map<string, unknown>(Object.entries(restoB));
  return (
    Object.keys(restoA).length === deB.size &&
    Object.entries(restoA).every(([campo, valor]) => Object.is(valor, deB.get(campo))) &&
    DE_ESTILO.every((campo) => estiloA?.[campo] === estiloB?.[campo])
  );
}
