import type { Dia } from "../../tiempo";

/**
 * A card of the dashboards: which figure, for which period, with which goal, how it looks and who sees it. The stored
 * record (`DefinicionKpi`) has grown over years and is edited by hand; `leerTarjeta` makes a `KpiCardDefinition` of it,
 * and nobody else knows the older forms.
 */

/** A card as it is published or edited: whatever fields it holds, it keeps. */
export type DefinicionKpi = {
  id?: string;
  order?: number;
  mobileOrder?: number;
  viewPresentation?: { [vista: string]: KpiViewPresentation };
  [campo: string]: unknown;
};

/** How a card stands in one view. */
export type KpiViewPresentation = {
  order?: number;
  mobileOrder?: number;
  appearance?: Apariencia;
  mobileAppearance?: Apariencia;
};

/** Some of the `KPI_APPEARANCE_FIELDS`. */
export type Apariencia = { [campo: string]: unknown };

/** "#" and six hexadecimal digits. */
export type Color = string;

export type TipoValor = "CURRENCY" | "NUMBER" | "PERCENTAGE" | "STRING";
export type Alineacion = "left" | "center" | "right";
export type ModoColor = "FIXED" | "PERCENTAGE" | "VALUE";
export type ModoColorBarras = "auto" | "single" | "gradient" | "custom";

export interface KpiSubMetric {
  id: string;
  label: string;
  fieldKey: string;
  type: TipoValor;
}

/** The colour from `min` upwards. */
export interface KpiColorRange {
  id?: string;
  min: number;
  color: Color;
}

export interface ChartBarColorRule {
  threshold: number;
  color: Color;
}

interface Identidad {
  /** Empty until the card is stored. */
  id: string;
  isChart: boolean;
  /** The card that holds the company's commercial cycle. */
  isCommercialCycle: boolean;
  label: string;
  description: string;
}

interface Cifra {
  fieldKey: string;
  type: TipoValor | "";
  period: string;
  customStartDate: Dia;
  customEndDate: Dia;
  /** Absent on cards from before goals could come from the incentives; see `fuenteDeMeta`. */
  targetSource?: "MANUAL" | "INCENTIVES";
  targetValue: number;
  subMetrics: readonly KpiSubMetric[];
}

interface DiasHabiles {
  /** Absent: the rule of the person and of the cycle holds. */
  includeSaturdays?: boolean;
  excludedDates: readonly Dia[];
  showSalesDays: boolean;
}

interface Reto {
  isChallenge: boolean;
  challengePlacement: "PRIMARY" | "SECONDARY";
  challengeFieldKey: string;
  challengeFieldLabel: string;
  challengeType: TipoValor;
  challengeTargetValue: number;
  challengeStartDate: Dia;
  challengeDeadline: Dia;
  challengeIncludeSaturdays: boolean;
  challengeExcludedDates: readonly Dia[];
  challengeTotalDays: number;
  challengeUseManualDates: boolean;
  challengeSelectedDates: readonly Dia[];
  challengeTitle: string;
  challengeDisplayMode: "compact" | "detailed";
  challengeTextAlign: Alineacion;
  challengeBarHeight: number;
  challengeShowStatus: boolean;
  challengeShowValues: boolean;
  challengeShowPercentage: boolean;
  challengeShowGap: boolean;
  challengeShowDailyTarget: boolean;
}

interface Presentacion {
  /** As stored: the drawings are chosen by the exact code. */
  chartType: string;
  /** Absent on cards from before there was a choice: they have a look of their own. */
  simpleDataStyle?: "ROUND" | "BAR";
  internalGridCols: 1 | 2 | 3;
  gridSpan: 1 | 2 | 3 | 4;
  chartSize: string;
  textAlign: Alineacion;
  valueFontSize: string;
  valueFontWeight: string;
  showIcon: boolean;
  iconKey: string;
}

/** May differ in each view and on phones. */
interface AparienciaTarjeta {
  cardBgColor?: Color;
  cardTextColor?: Color;
  cardIconColor?: Color;
  fixedColor?: Color;
  targetTextColor?: Color;
  commentTextColor?: Color;
  chartColorPreset: string;
  customChartColor?: Color;
  barColorMode: ModoColorBarras;
  customBarColor?: Color;
  customBarColors: readonly ChartBarColorRule[];
  dynamicColorMode: ModoColor;
  dynamicColorRanges: readonly KpiColorRange[];
  challengeColor?: Color;
}

/** Only charts read these. */
export interface AjustesGrafico {
  chartDisplayType: string;
  chartBreakdown: string;
  /** As stored: the chart and its builder round it in ways of their own. */
  chartItemsLimit: unknown;
  chartItemsMode: "top" | "bottom";
  chartControlsMode: "AUTO" | "SHOW" | "HIDE";
  chartDetailMode: "AUTO" | "SHOW" | "HIDE";
  gradientCurveOrder: "original" | "asc" | "desc";
  gradientCurveSmoothing: "natural" | "soft" | "very-soft";
  gradientCurveWindow: "all" | "12" | "6";
  lineStrokeWidth: number;
  showLinePoints: boolean;
  pointStrokeWidth: number;
  showLineFill: boolean;
  lineFillSize: number;
}

export interface KpiCardDefinition
  extends Identidad,
    Cifra,
    DiasHabiles,
    Reto,
    Presentacion,
    AparienciaTarjeta,
    AjustesGrafico {}
