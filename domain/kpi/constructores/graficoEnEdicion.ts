/*
 * Holds the state of a chart while it is edited and the steps that change it. A stored definition
 * is first completed with defaults, so the rest of the code can rely on each required field being
 * there; choosing an indicator, kind or colour then returns a changed copy and leaves the old
 * object as it was. Before saving, one function names the first thing that is missing and another
 * turns the state back into a definition. Whatever changes the indicator also passes through the
 * repair of the chart kind.
 */
import { aNumero } from "../../numero";
import { aTexto } from "../../texto";
import {
  CHART_COLOR_PRESETS,
  colorPrincipal,
  leerColor,
  REGLAS_DE_BARRAS_INICIALES,
} from "../definiciones/colores";
import { normalizeGridSpan } from "../definiciones/lectura";
import type { ChartBarColorRule, DefinicionKpi } from "../definiciones/tarjeta";
import { canonicalMetricKey } from "../indicadores";
import { faltaEnComun } from "./faltaEnComun";
import {
  CHART_DISPLAY_TYPES,
  type ClaseOfrecida,
  findChartMetric,
  type GraficoOfrecido,
} from "./graficosOfrecidos";

/** A card with a chart while somebody makes or changes it. */

/** How many points show first; 0 for all. Old cards hold any number. */
export function normalizeChartItemsLimit(valor: unknown): 0 | 5 | 10 | 30 | 90 {
  // Numeric text is accepted as well, and null becomes 0, which means all points; only undefined
  // and unreadable values take the default of 30.
  const numero = valor === undefined ? Number.NaN : Number(valor);
  if (!Number.isFinite(numero)) return 30;
  if (numero === 0) return 0;
  // From here each number rises to the next step: 7 gives 10 and 31 gives 90. Negative numbers end
  // here as 5, and 90 is the ceiling.
  if (numero <= 5) return 5;
  if (numero <= 10) return 10;
  return numero <= 30 ? 30 : 90;
}

/**
 * Kinds that stored charts may still carry. They turn into BAR while the chart is opened, before
 * the repair compares the kind with those on offer.
 */
const RETIRADAS: ReadonlySet<string> = new Set([
  "RIBBON_WAVE",
  "TREND_BAND",
  "DOT_AREA",
  "LINE",
  "AREA",
  "DONUT",
  "HEATMAP",
  "PRODUCT_TREND",
  "TREEMAP",
  "SPLINE_PRO",
]);

/** The fields that the builder sets. Others pass through as they are. */
export interface GraficoEnEdicion {
  /**
   * Absent until a new chart is closed, which is when it gets its id.
   */
  id?: string;
  /** Absent on a new card: it comes last. */
  order?: number;
  mobileOrder?: number;
  label: string;
  /**
   * Empty until an indicator is chosen; on opening, a stored key is replaced by its canonical one.
   */
  fieldKey: string;
  active: boolean;
  period: string;
  customStartDate: string;
  customEndDate: string;
  chartDisplayType: string;
  chartColorPreset: string;
  customChartColor: string;
  chartItemsLimit: 0 | 5 | 10 | 30 | 90;
  chartItemsMode: string;
  chartSize: string;
  /** "SHOW", "HIDE", or "AUTO" for what cards of this kind do. */
  chartControlsMode: string;
  chartDetailMode: string;
  gradientCurveOrder: string;
  gradientCurveSmoothing: string;
  gradientCurveWindow: string;
  chartBreakdown: string;
  barColorMode: string;
  customBarColor: string;
  /**
   * In any order while editing; closing sorts them from the highest threshold down.
   */
  customBarColors: readonly ChartBarColorRule[];
  showInInicio: boolean;
  showInVendedorProfile: boolean;
  showInClientView: boolean;
  showInProviderView: boolean;
  showInVentasView: boolean;
  showInChartsView: boolean;
  hideOnMobile: boolean;
  hideOnDesktop: boolean;
  gridSpan: 1 | 2 | 3 | 4;
  cardBgColor: string;
  cardTextColor: string;
  cardIconColor: string;
  iconKey: string;
  valueFontSize: string;
  valueFontWeight: string;
  showIcon: boolean;
  targetRole: string;
  /**
   * Kept as it was stored, without checking its form; only null or undefined becomes an empty
   * list.
   */
  specificUserIds: unknown;
  /** How the chart behaves otherwise: there are no fields for it. */
  otros: DefinicionKpi;
}

export function normalizeChartConfig(grafico: DefinicionKpi = {}): GraficoEnEdicion {
  const g = grafico;
  // An empty text counts as missing and takes the default.
  const texto = (campo: string, siFalta: string) => aTexto(g[campo]) || siFalta;
  // Only undefined takes the default here. A stored false must survive, or a view that was
  // switched off would come back on at the next opening.
  const bandera = (campo: string, siFalta: boolean) => (g[campo] === undefined ? siFalta : Boolean(g[campo]));
  const iconColor = texto("cardIconColor", "#3b82f6");
  // Colours fall back in a chain: the bars take the chart's colour, the chart the icon's. A card
  // that stores just a red icon therefore opens red throughout.
  const chartColor = texto("customChartColor", iconColor);
  const clase = texto("chartDisplayType", "BAR");
  const { id, order, mobileOrder, specificUserIds } = g;
  // The optional fields are spread in so that their keys are absent, not undefined. An empty id is
  // dropped too, otherwise closing would keep it instead of making a new one.
  return reparada({
    ...(id && { id }),
    ...(mobileOrder !== undefined && { mobileOrder }),
    ...(order !== undefined && { order }),
    label: aTexto(g.label),
    fieldKey: canonicalMetricKey(g.fieldKey),
    active: bandera("active", true),
    period: texto("period", "MONTH"),
    customStartDate: aTexto(g.customStartDate),
    customEndDate: aTexto(g.customEndDate),
    chartDisplayType: RETIRADAS.has(clase) ? "BAR" : clase,
    chartColorPreset: texto("chartColorPreset", "blue"),
    customChartColor: chartColor,
    chartItemsLimit: normalizeChartItemsLimit(g.chartItemsLimit),
    chartItemsMode: texto("chartItemsMode", "top"),
    chartSize: texto("chartSize", "normal"),
    chartControlsMode: texto("chartControlsMode", "AUTO"),
    chartDetailMode: texto("chartDetailMode", "AUTO"),
    gradientCurveOrder: texto("gradientCurveOrder", "original"),
    gradientCurveSmoothing: texto("gradientCurveSmoothing", "soft"),
    gradientCurveWindow: texto("gradientCurveWindow", "6"),
    chartBreakdown: texto("chartBreakdown", "AUTO"),
    barColorMode: texto("barColorMode", "auto"),
    customBarColor: texto("customBarColor", chartColor),
    customBarColors: Array.isArray(g.customBarColors) ? g.customBarColors : REGLAS_DE_BARRAS_INICIALES,
    showInInicio: bandera("showInInicio", false),
    showInVendedorProfile: bandera("showInVendedorProfile", false),
    showInClientView: bandera("showInClientView", false),
    showInProviderView: bandera("showInProviderView", false),
    showInVentasView: bandera("showInVentasView", false),
    showInChartsView: bandera("showInChartsView", true),
    hideOnMobile: bandera("hideOnMobile", false),
    hideOnDesktop: bandera("hideOnDesktop", false),
    gridSpan: normalizeGridSpan(g.gridSpan, { enEditor: true }),
    cardBgColor: texto("cardBgColor", "#ffffff"),
    cardTextColor: texto("cardTextColor", "#1e293b"),
    cardIconColor: iconColor,
    iconKey: texto("iconKey", "trending"),
    valueFontSize: texto("valueFontSize", "normal"),
    valueFontWeight: texto("valueFontWeight", "bold"),
    showIcon: bandera("showIcon", true),
    targetRole: texto("targetRole", "ALL"),
    specificUserIds: specificUserIds ?? [],
    otros: {
      chartShowLegend: bandera("chartShowLegend", true),
      chartShowGrid: bandera("chartShowGrid", true),
      chartAnimated: bandera("chartAnimated", true),
      lineStrokeWidth: aNumero(g.lineStrokeWidth, 3.4),
      showLinePoints: bandera("showLinePoints", true),
      pointStrokeWidth: aNumero(g.pointStrokeWidth, 2),
      showLineFill: bandera("showLineFill", true),
      lineFillSize: aNumero(g.lineFillSize, 100),
    },
  });
}

/**
 * Looks at own keys only, so a stored text such as "toString" doesn't pass as a kind.
 */
function seOfrece(clase: string): clase is ClaseOfrecida {
  return Object.hasOwn(CHART_DISPLAY_TYPES, clase);
}

/** A kind that nobody offers gives way to the one that suits the indicator. */
function reparada(grafico: GraficoEnEdicion): GraficoEnEdicion {
  const metrica = findChartMetric(grafico.fieldKey);
  // Without a known indicator there is nothing to take a kind from, so the chart keeps the one it
  // has, even if it isn't offered.
  if (!metrica || seOfrece(grafico.chartDisplayType)) return grafico;
  return { ...grafico, chartDisplayType: metrica.clase };
}

export function elegirMetrica(grafico: GraficoEnEdicion, elegida: GraficoOfrecido): GraficoEnEdicion {
  const anterior = findChartMetric(grafico.fieldKey);
  // A title is somebody's own when it is neither empty nor the name of the indicator being
  // replaced. That indicator must be looked up from the old key, before the copy below receives
  // the new one.
  const propio = grafico.label !== "" && grafico.label !== anterior?.nombre;
  return reparada({
    ...grafico,
    fieldKey: elegida.clave,
    label: propio ? grafico.label : elegida.nombre,
    chartBreakdown: elegida.temporal ? grafico.chartBreakdown || "AUTO" : "AUTO",
  });
}

/** The summary has a colour of its own, unless the card has one already. */
export function elegirClase(grafico: GraficoEnEdicion, clase: ClaseOfrecida): GraficoEnEdicion {
  // Blue is the default, so a chart counts as uncoloured only while both its preset and its colour
  // are still that blue.
  const sinColor =
    grafico.chartColorPreset === "blue" &&
    grafico.customChartColor.toLowerCase() === CHART_COLOR_PRESETS.blue;
  // The yellow comes only on the change to the summary; choosing the summary again leaves the
  // colours as they are.
  const estrena = clase === "METRIC_SPOTLIGHT" && grafico.chartDisplayType !== clase && sinColor;
  return {
    ...grafico,
    chartDisplayType: clase,
    ...(estrena && {
      chartColorPreset: "custom",
      customChartColor: "#F4EA29",
      customBarColor: "#F4EA29",
      barColorMode: "single",
    }),
  };
}

/** The colour of the chart and of its bars, unless these go by their figures. A Pareto has a colour of its own. */
export function elegirColor(grafico: GraficoEnEdicion, color: string): GraficoEnEdicion {
  const esPareto = grafico.chartDisplayType === "PARETO";
  const { barColorMode } = grafico;
  // With "auto" the bars would not follow the chosen colour, so the mode becomes "single". The
  // modes "gradient" and "custom" stay, since there the colours were set up on purpose. For a
  // Pareto only the colour of the chart changes.
  return {
    ...grafico,
    chartColorPreset: "custom",
    customChartColor: color,
    ...(!esPareto && {
      customBarColor: color,
      barColorMode: barColorMode === "auto" ? "single" : barColorMode,
    }),
  };
}

export function faltaEnGrafico(grafico: GraficoEnEdicion): string {
  // One message at a time, in the order in which the builder is filled in: indicator, title, then
  // the period and visibility that cards share.
  if (grafico.fieldKey === "") return "Selecciona una métrica para el chart";
  return grafico.label === "" ? "Ingresa un título para el chart" : faltaEnComun({ ...grafico });
}

const MODOS_DE_COLOR = ["auto", "single", "gradient", "custom"];

export function cerrarGrafico(grafico: GraficoEnEdicion, ahora: number): DefinicionKpi {
  // The fields without controls are taken out of their group, so they are saved beside the others
  // and not nested under `otros`.
  const { otros, ...campos } = grafico;
  const principal = colorPrincipal(grafico);
  // Also the colour of each rule below whose own can't be read.
  const deBarras = grafico.customBarColor.trim() || principal;
  // Later entries win: edited fields over `otros`, and the repaired values over both. An existing
  // id is kept; a new chart takes it from `ahora`, so 1700 gives "chart_1700". Thresholds that are
  // no numbers become 0, and the sorting works on the array that `map` has just made, so the rules
  // being edited keep their order.
  return {
    ...otros,
    ...campos,
    id: grafico.id ?? `chart_${ahora}`,
    type: "STRING",
    isChart: true,
    customChartColor: principal,
    cardIconColor: principal,
    barColorMode: MODOS_DE_COLOR.includes(grafico.barColorMode) ? grafico.barColorMode : "auto",
    customBarColor: deBarras,
    customBarColors: grafico.customBarColors
      .map(({ threshold, color }) => ({
        threshold: Number(threshold) || 0,
        color: leerColor(color) ?? deBarras,
      }))
      .sort((a, b) => b.threshold - a.threshold),
    chartUseCombinedDisplay: false,
    chartSecondaryDisplayType: "",
  };
}
