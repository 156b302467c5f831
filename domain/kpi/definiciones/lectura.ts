/*
 * Turns a loosely typed stored card into a complete one by checking field by field and putting a
 * default where a value doesn't fit. The main reader takes the basic and challenge fields itself
 * and spreads in two groups, colours and chart settings, built from the same record. Small helpers
 * do the repeated work: picking one of a few allowed values, cleaning lists of text and limiting
 * column counts. The flag and width readers are also exported for use on single values. The stored
 * record is never changed.
 */
import { aNumero, clampNumber } from "../../numero";
import { esRegistro } from "../../registro";
import { aTexto, enMayusculas, enMinusculas } from "../../texto";
import {
  leerColor,
  leerReglasDeBarras,
  normalizeDynamicColorMode,
  normalizeDynamicColorRanges,
} from "./colores";
import type { DefinicionKpi, KpiCardDefinition, KpiSubMetric } from "./tarjeta";

const TIPOS = ["CURRENCY", "NUMBER", "PERCENTAGE", "STRING"] as const;
const ALINEACIONES = ["left", "center", "right"] as const;
const MODOS_CONTROL = ["AUTO", "SHOW", "HIDE"] as const;

/** A stored card, complete. No field can spoil it: what is missing or odd counts as its default. */
export function leerTarjeta(definicion: DefinicionKpi): KpiCardDefinition {
  const d = definicion;
  const excludedDates = leerTextos(d.excludedDates);
  // Stays undefined when nothing valid is stored, so that a card without a setting can be told
  // from one that says no.
  const includeSaturdays = typeof d.includeSaturdays === "boolean" ? d.includeSaturdays : undefined;
  // The empty text means that no valid type is stored. The challenge type below then falls through
  // to "NUMBER".
  const type = unaDe(TIPOS, enMayusculas(d.type), "");
  // Flags read with `=== true` are off unless stored as exactly true; those with `!== false` are
  // on until switched off. A challenge goal stored as 0 stays 0, because `??` only passes over
  // null and undefined; the card's goal is then borrowed only if the card is a challenge.
  // Saturdays and excluded dates fall back to the card's in either case, and the date list is then
  // the very same array, so changing one in place changes both.
  return {
    id: aTexto(d.id).trim(),
    isChart: d.isChart === true,
    isCommercialCycle: isCommercialCycleKpi(d),
    label: aTexto(d.label),
    description: aTexto(d.description),

    fieldKey: aTexto(d.fieldKey).trim(),
    type,
    period: enMayusculas(d.period) || "MONTH",
    customStartDate: aTexto(d.customStartDate).trim(),
    customEndDate: aTexto(d.customEndDate).trim(),
    targetSource: unaDe(["MANUAL", "INCENTIVES"], d.targetSource, undefined),
    targetValue: aNumero(d.targetValue),
    subMetrics: leerSubMetricas(d),

    includeSaturdays,
    excludedDates,
    showSalesDays: d.showSalesDays === true,

    isChallenge: d.isChallenge === true,
    challengePlacement: unaDe(["PRIMARY"], d.challengePlacement, "SECONDARY"),
    challengeFieldKey: aTexto(d.challengeFieldKey).trim(),
    challengeFieldLabel: aTexto(d.challengeFieldLabel),
    challengeType: unaDe(TIPOS, d.challengeType, type || "NUMBER"),
    challengeTargetValue: aNumero(d.challengeTargetValue ?? (d.isChallenge === true ? d.targetValue : 0)),
    challengeStartDate: aTexto(d.challengeStartDate).trim(),
    challengeDeadline: aTexto(d.challengeDeadline).trim(),
    challengeIncludeSaturdays:
      typeof d.challengeIncludeSaturdays === "boolean"
        ? d.challengeIncludeSaturdays
        : (includeSaturdays ?? false),
    challengeExcludedDates: Array.isArray(d.challengeExcludedDates)
      ? leerTextos(d.challengeExcludedDates)
      : excludedDates,
    challengeTotalDays: aNumero(d.challengeTotalDays),
    challengeUseManualDates: d.challengeUseManualDates === true,
    challengeSelectedDates: leerTextos(d.challengeSelectedDates),
    challengeTitle: aTexto(d.challengeTitle).trim(),
    challengeDisplayMode: unaDe(["compact"], d.challengeDisplayMode, "detailed"),
    challengeTextAlign: unaDe(ALINEACIONES, d.challengeTextAlign, "left"),
    challengeBarHeight: clampNumber(aNumero(d.challengeBarHeight) || 8, 4, 16),
    challengeShowStatus: d.challengeShowStatus !== false,
    challengeShowValues: d.challengeShowValues !== false,
    challengeShowPercentage: d.challengeShowPercentage !== false,
    challengeShowGap: d.challengeShowGap !== false,
    challengeShowDailyTarget: d.challengeShowDailyTarget !== false,

    chartType: aTexto(d.chartType).trim() || "NUMBER",
    simpleDataStyle: unaDe(["ROUND", "BAR"], d.simpleDataStyle, undefined),
    internalGridCols: columnas(aNumero(d.internalGridCols, 1)),
    gridSpan: normalizeGridSpan(d.gridSpan),
    chartSize: aTexto(d.chartSize) || "normal",
    textAlign: unaDe(ALINEACIONES, d.textAlign, "left"),
    valueFontSize: aTexto(d.valueFontSize) || "normal",
    valueFontWeight: aTexto(d.valueFontWeight),
    showIcon: d.showIcon !== false,
    iconKey: aTexto(d.iconKey),

    ...leerApariencia(d),
    ...leerAjustesGrafico(d),
  };
}

/**
 * The icon and bar colours are read first because other fields fall back on them.
 */
function leerApariencia(d: DefinicionKpi) {
  const cardIconColor = leerColor(d.cardIconColor);
  const customBarColor = leerColor(d.customBarColor);
  // Whoever has chosen a colour wants it on the bars. That of a Pareto is chosen apart.
  const eligioColor = d.chartColorPreset === "custom" && d.chartDisplayType !== "PARETO";
  // A valid stored bar mode wins over the one derived from the preset. The fallback colour for bar
  // rules serves rules whose own colour is invalid: with a bar colour of "#abc", a rule with "red"
  // gets "#aabbcc". `satisfies` checks the field names without loosening the types to optional, as
  // a `Partial` return type would.
  return {
    cardBgColor: leerColor(d.cardBgColor),
    cardTextColor: leerColor(d.cardTextColor),
    cardIconColor,
    fixedColor: leerColor(d.fixedColor),
    targetTextColor: leerColor(d.targetTextColor),
    commentTextColor: leerColor(d.commentTextColor),
    chartColorPreset: aTexto(d.chartColorPreset) || "blue",
    customChartColor: leerColor(d.customChartColor),
    barColorMode: unaDe(["single", "gradient", "custom"], d.barColorMode, eligioColor ? "single" : "auto"),
    customBarColor,
    customBarColors: leerReglasDeBarras(
      d.customBarColors,
      customBarColor ?? leerColor(d.customChartColor) ?? cardIconColor ?? "#3b82f6",
    ),
    dynamicColorMode: normalizeDynamicColorMode(d.dynamicColorMode),
    dynamicColorRanges: normalizeDynamicColorRanges(d.dynamicColorRanges),
    challengeColor: leerColor(d.challengeColor) ?? cardIconColor,
  } satisfies Partial<KpiCardDefinition>;
}

function leerAjustesGrafico(d: DefinicionKpi) {
  // The window is turned into text before it is matched, so a stored number 12 counts as "12"; the
  // comparison is strict and would otherwise give "6".
  return {
    chartDisplayType: aTexto(d.chartDisplayType),
    chartBreakdown: aTexto(d.chartBreakdown).toUpperCase() || "AUTO",
    chartItemsLimit: d.chartItemsLimit,
    chartItemsMode: unaDe(["bottom"], d.chartItemsMode, "top"),
    chartControlsMode: unaDe(MODOS_CONTROL, d.chartControlsMode, "AUTO"),
    chartDetailMode: unaDe(MODOS_CONTROL, d.chartDetailMode, "AUTO"),
    gradientCurveOrder: unaDe(["asc", "desc"], d.gradientCurveOrder, "original"),
    gradientCurveSmoothing: unaDe(["natural", "very-soft"], d.gradientCurveSmoothing, "soft"),
    gradientCurveWindow: unaDe(["all", "12"], aTexto(d.gradientCurveWindow), "6"),
    lineStrokeWidth: aNumero(d.lineStrokeWidth, 3.4),
    showLinePoints: d.showLinePoints !== false,
    pointStrokeWidth: aNumero(d.pointStrokeWidth, 2),
    showLineFill: d.showLineFill !== false,
    lineFillSize: aNumero(d.lineFillSize, 100),
  } satisfies Partial<KpiCardDefinition>;
}

/** The secondary figures. A stored `subMetrics` counts even when it is empty; `subMetricas` is its older form. */
function leerSubMetricas(definicion: DefinicionKpi): KpiSubMetric[] {
  const listas = [definicion.subMetrics, definicion.subMetricas];
  // Takes the first candidate that is a list, whatever its length. The two lists are never merged.
  const lista = listas.find((candidata) => Array.isArray(candidata)) ?? [];
  return lista.filter(esRegistro).flatMap((elemento) => {
    // Both spellings are tried on each entry, whichever list it came from. An entry without a key
    // has no figure to show and is dropped.
    const fieldKey = aTexto(elemento.fieldKey).trim() || aTexto(elemento.k).trim();
    if (fieldKey === "") return [];
    const label = aTexto(elemento.label) || aTexto(elemento.l) || fieldKey;
    const type = unaDe(TIPOS, aTexto(elemento.type) || elemento.t, "NUMBER");
    // The made-up id depends only on key and label, so reading the same record again gives the
    // same id.
    return [{ id: aTexto(elemento.id) || `${fieldKey}-${label}`, label, fieldKey, type }];
  });
}

export function isCommercialCycleKpi(definicion: DefinicionKpi): boolean {
  return definicion.isCommercialCycle === true || definicion.fieldKey === "sys_ciclo_comercial";
}

/** Whether a view flag is set. Older records hold it as a number or a text. */
export function isTruthyFlag(valor: unknown): boolean {
  // Strict comparison keeps out other truthy values, such as 2 or "yes".
  return (
    valor === true || valor === 1 || (typeof valor === "string" && ["1", "true", "TRUE"].includes(valor))
  );
}

/**
 * The width of a card in columns of the grid; 4 is the whole row. Numbers above 4 are older widths in per cent.
 * The dashboard takes no text for columns; the builder opens "3%" and "30" as it always has.
 */
export function normalizeGridSpan(valor: unknown, { enEditor = false } = {}): 1 | 2 | 3 | 4 {
  // Real numbers are read alike for dashboard and builder: 4 is four columns, but 5 is 5 per cent
  // and so one column.
  if (typeof valor === "number") return valor > 4 ? anchoDePorcentaje(valor) : anchoDeColumnas(valor);
  const texto = enMinusculas(valor);
  if (texto === "full") return 4;
  const esPorcentaje = texto.endsWith("%");
  // Text that is no number counts as 1, the narrowest card.
  const numero = aNumero(esPorcentaje ? texto.slice(0, -1) : texto, 1);
  // The sign is already gone, and a number takes the first branch, so this calls itself just once.
  // "30" becomes 30 per cent, 1.2 columns, and so 2.
  if (enEditor) return normalizeGridSpan(numero);
  if (esPorcentaje) return anchoDePorcentaje(numero);
  // Bare text above 4 isn't taken as per cent here, so "30" is one column on the dashboard.
  return numero > 4 ? 1 : anchoDeColumnas(numero);
}

/**
 * Rounds parts of a column up and keeps the result from 1 to 4. Zero, negative numbers and NaN
 * fail all the comparisons and give 1.
 */
function anchoDeColumnas(columnas: number): 1 | 2 | 3 | 4 {
  if (columnas > 3) return 4;
  if (columnas > 2) return 3;
  return columnas > 1 ? 2 : 1;
}

function anchoDePorcentaje(porcentaje: number): 1 | 2 | 3 | 4 {
  // A column is 25 per cent of the row: 60 gives 2.4 and so 3, while 50 gives exactly 2.
  return anchoDeColumnas(porcentaje / 25);
}

/**
 * Rounds down, unlike the card width: 2.9 gives 2. The inner grid has at most three columns.
 */
function columnas(cantidad: number): 1 | 2 | 3 {
  if (cantidad >= 3) return 3;
  return cantidad >= 2 ? 2 : 1;
}

/**
 * Keeps order and duplicates; blank entries go, and anything but a list gives an empty one.
 */
function leerTextos(lista: unknown): string[] {
  if (!Array.isArray(lista)) return [];
  return lista.map((elemento) => aTexto(elemento).trim()).filter((texto) => texto !== "");
}

/**
 * Matches strictly, so case and type must agree. The fallback needn't be among the options: with
 * only "PRIMARY" listed, a stored "SECONDARY" isn't found and still comes out right through the
 * fallback. The `const` parameter keeps the options as literal types, so callers get a narrow
 * union instead of plain text.
 */
function unaDe<const Opcion, SiFalta>(
  opciones: readonly Opcion[],
  valor: unknown,
  siFalta: SiFalta,
): Opcion | SiFalta {
  return opciones.find((opcion) => opcion === valor) ?? siFalta;
}
