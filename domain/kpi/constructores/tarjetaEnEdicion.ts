/*
 * Turns a stored card into a state that can be edited, and that state back into a record.
 * `abrirTarjeta` fills in defaults and keeps the original in `guardado`; the choosing functions
 * give back a card and leave the given one unaltered; `cerrarTarjeta` derives the record to store.
 * `faltaEnTarjeta` checks the result of `cerrarTarjeta` laid over the original, so the check and
 * the saved record follow the same rules. An emptied metric falls back to the one in `guardado`,
 * which is why that record must travel with every copy.
 */
import { aNumero } from "../../numero";
import { aTexto, enMinusculas } from "../../texto";
import type { Dia } from "../../tiempo";
import { countBusinessDays } from "../calendario/diasHabiles";
import { getPeriodDateRange } from "../calendario/periodos";
import { resolveKpiTarget, type TargetRequest } from "../cuotas";
import { normalizeDynamicColorRanges, RANGOS_INICIALES } from "../definiciones/colores";
import { isCommercialCycleKpi, isTruthyFlag, leerTarjeta } from "../definiciones/lectura";
import { FORMA_DE_GRAFICO, VISTAS_KPI, type VistaKpi } from "../definiciones/presentacion";
import type {
  AjustesGrafico,
  DefinicionKpi,
  KpiCardDefinition,
  KpiColorRange,
  ModoColor,
} from "../definiciones/tarjeta";
import { targetKindOfMetric } from "../indicadores";
import { faltaEnComun } from "./faltaEnComun";
import {
  AREAS_DE_INDICADORES,
  type AreaDeIndicadores,
  indicadorOfrecido,
  KPI_METRIC_CATALOG,
  KPI_PRESENTATION_TYPES,
} from "./indicadoresOfrecidos";

/** A card of figures while somebody makes or changes it. */

type DeGrafico =
  | keyof AjustesGrafico
  | "isChart"
  | "chartColorPreset"
  | "customChartColor"
  | "barColorMode"
  | "customBarColor"
  | "customBarColors";

/**
 * The two goals are redefined because an empty field must differ from a goal of 0 while the card
 * is edited. `cerrarTarjeta` turns null into 0.
 */
export interface TarjetaEnEdicion
  extends Omit<KpiCardDefinition, DeGrafico | "targetValue" | "challengeTargetValue"> {
  area: AreaDeIndicadores;
  /** Null: the field is empty. */
  targetValue: number | null;
  challengeTargetValue: number | null;
  challengeSuccessIcon: string;
  visible: { readonly [Vista in VistaKpi]?: boolean };
  hideOnMobile: boolean;
  showInReportes: boolean;
  targetRole: string;
  specificUserIds: readonly string[];
  /** Everything else that the card was opened with and that only its record knows. */
  guardado: DefinicionKpi;
}

/** What only the builder of charts sets. */
const DE_GRAFICO: readonly string[] = [
  "isChart",
  "chartColorPreset",
  "customChartColor",
  "barColorMode",
  "customBarColor",
  "customBarColors",
  "chartBreakdown",
  "chartItemsMode",
  ...FORMA_DE_GRAFICO,
];

/**
 * Reads from two sources: `leida` has the interpreted values, while `kpi` still tells whether a
 * field was there at all. Without `kpi`, a missing goal couldn't be shown as an empty field.
 */
export function abrirTarjeta(kpi: DefinicionKpi, vistaInicial: VistaKpi): TarjetaEnEdicion {
  const leida = leerTarjeta(kpi);
  const sinGraficos = Object.fromEntries(
    Object.entries(leida).filter(([campo]) => !DE_GRAFICO.includes(campo)),
  ) as Omit<KpiCardDefinition, DeGrafico>;
  const area = guessMetricDomain(kpi);
  const esNueva = leida.id === "";
  // A view whose field is missing is switched on only if it is the one that the builder was opened
  // from. A stored value stands, even if it hides the card in that view.
  const porVista = Object.entries(VISTAS_KPI).map(([vista, { campo }]) => {
    const guardada = kpi[campo];
    return [vista, guardada === undefined ? vista === vistaInicial : isTruthyFlag(guardada)];
  });
  const personas: readonly unknown[] = Array.isArray(kpi.specificUserIds) ? kpi.specificUserIds : [];
  // The spread comes first so that the defaults below replace what was read. For example, a stored
  // card with a goal of 500 and no `targetSource` opens as MANUAL, a new one as INCENTIVES.
  return {
    ...sinGraficos,
    area,
    label: aTexto(kpi.label),
    type: leida.type || "CURRENCY",
    targetValue: kpi.targetValue === undefined ? null : leida.targetValue,
    targetSource: leida.targetSource ?? (leida.id && leida.targetValue > 0 ? "MANUAL" : "INCENTIVES"),
    challengeTargetValue:
      kpi.challengeTargetValue === undefined && !leida.isChallenge ? null : leida.challengeTargetValue,
    challengeFieldKey: leida.challengeFieldKey || leida.fieldKey,
    challengeFieldLabel: leida.challengeFieldLabel || leida.label,
    challengeSuccessIcon: aTexto(kpi.challengeSuccessIcon) || "medal",
    chartType: Object.hasOwn(KPI_PRESENTATION_TYPES, leida.chartType) ? leida.chartType : "NUMBER",
    // A stored card may lack these, and is drawn and counted by other rules then. That stays so until somebody chooses.
    simpleDataStyle: leida.simpleDataStyle ?? (esNueva ? "ROUND" : undefined),
    includeSaturdays: leida.includeSaturdays ?? (esNueva || leida.isCommercialCycle ? false : undefined),
    gridSpan: leida.gridSpan,
    iconKey: leida.iconKey || "money",
    cardBgColor: leida.cardBgColor ?? "#ffffff",
    cardTextColor: leida.cardTextColor ?? "#1e293b",
    cardIconColor: leida.cardIconColor ?? "#3b82f6",
    targetTextColor: leida.targetTextColor ?? "#9ca3af",
    valueFontWeight: leida.valueFontWeight || "bold",
    dynamicColorRanges: conRangos(leida.dynamicColorRanges, leida.dynamicColorMode),
    visible: Object.fromEntries(porVista),
    hideOnMobile: isTruthyFlag(kpi.hideOnMobile),
    showInReportes: kpi.showInReportes === undefined || isTruthyFlag(kpi.showInReportes),
    targetRole: aTexto(kpi.targetRole) || "ALL",
    specificUserIds: personas.map(aTexto),
    guardado: kpi,
  };
}

/**
 * Used on opening and on saving, so a card whose ranges are all dropped by the normalization gets
 * the initial ranges of its colour mode both times.
 */
export function conRangos(rangos: readonly KpiColorRange[], modo: ModoColor): readonly KpiColorRange[] {
  const validos = normalizeDynamicColorRanges(rangos);
  return validos.length > 0 ? validos : RANGOS_INICIALES[modo];
}

/**
 * Reached only by keys that the catalog lacks. `inv_stock_critico` is listed under LOGISTICS and
 * stays there, while an unlisted `inv_` key goes to OPERATIONAL.
 */
const POR_PREFIJO: readonly (readonly [string, AreaDeIndicadores])[] = [
  ["prod_", "PRODUCT"],
  ["op_", "OPERATIONAL"],
  ["inv_", "OPERATIONAL"],
  ["sys_", "OPERATIONAL"],
  ["cli_", "CLIENT"],
  ["ven_mejor_cliente", "CLIENT"],
  ["log_", "LOGISTICS"],
  ["des_", "DELIVERY"],
  ["mer_", "TRADE"],
];

/** In which area the builder opens a card. */
export function guessMetricDomain(kpi: DefinicionKpi): AreaDeIndicadores {
  // Tested before the stored area, so a card whose main figure is its challenge opens under
  // CHALLENGE whatever `metricDomain` says.
  if (kpi.challengePlacement === "PRIMARY") return "CHALLENGE";
  const guardada = aTexto(kpi.metricDomain).toUpperCase();
  if (esArea(guardada)) return guardada;
  const clave = aTexto(kpi.fieldKey).trim();
  const nombre = enMinusculas(kpi.label);
  const candidatos = KPI_METRIC_CATALOG.filter((indicador) => indicador.clave === clave);
  // The label decides between rows with the same key: `inv_valor_total` labelled "Valor Inventario
  // (Global)" is OPERATIONAL; with a label that fits neither row, it is LOGISTICS, the first.
  const elegido = candidatos.find((candidato) => candidato.nombre.toLowerCase() === nombre) ?? candidatos[0];
  return elegido?.area ?? POR_PREFIJO.find(([prefijo]) => clave.startsWith(prefijo))?.[1] ?? "SALES";
}

function esArea(texto: string): texto is AreaDeIndicadores {
  return Object.hasOwn(AREAS_DE_INDICADORES, texto);
}

export function elegirArea(anterior: TarjetaEnEdicion, area: AreaDeIndicadores): TarjetaEnEdicion {
  // Saved as the cycle, a new card would take the place of the company's.
  const isCommercialCycle = anterior.isCommercialCycle && isCommercialCycleKpi(anterior.guardado);
  const tarjeta = { ...anterior, isCommercialCycle };
  // The challenge's metric, name and type are copied to the main fields, since the challenge is
  // now the card's main figure. Its own title goes before the name of the metric.
  if (area === "CHALLENGE") {
    const { challengeFieldKey: fieldKey, challengeTitle, challengeFieldLabel, challengeType: type } = tarjeta;
    const label = challengeTitle || challengeFieldLabel;
    return { ...tarjeta, area, fieldKey, label, type, isChallenge: true, challengePlacement: "PRIMARY" };
  }
  // Leaving the CHALLENGE area switches off a challenge that was the main figure. One that merely
  // accompanied another figure stays on.
  const eraPrincipal = tarjeta.challengePlacement === "PRIMARY";
  return {
    ...tarjeta,
    area,
    fieldKey: "",
    challengePlacement: "SECONDARY",
    isChallenge: tarjeta.isChallenge && !eraPrincipal,
  };
}

/** A choice of the area names the card too, whatever it was called before. */
export function elegirIndicador(tarjeta: TarjetaEnEdicion, clave: string): TarjetaEnEdicion {
  const elegido = KPI_METRIC_CATALOG.find(
    (indicador) => indicador.area === tarjeta.area && indicador.clave === clave,
  );
  // A key outside the card's area only empties the metric; label and type stay as they were.
  if (!elegido) return { ...tarjeta, fieldKey: "" };
  return {
    ...tarjeta,
    fieldKey: clave,
    label: elegido.nombre,
    type: elegido.tipo,
    isCommercialCycle: clave === "sys_ciclo_comercial",
  };
}

/** A figure alone stands in a ring or over a bar. */
export function elegirPresentacion(tarjeta: TarjetaEnEdicion, chartType: string): TarjetaEnEdicion {
  // Choosing the same form again must not set `simpleDataStyle`: a stored card without it would
  // then be drawn differently, though nothing was chosen.
  if (chartType === tarjeta.chartType) return tarjeta;
  return { ...tarjeta, chartType, simpleDataStyle: tarjeta.simpleDataStyle ?? "ROUND" };
}

/**
 * A key that isn't in the catalog serves as its own label and counts as NUMBER. When the challenge
 * is the main figure, the main fields change with it, so that the two don't drift apart.
 */
export function elegirReto(tarjeta: TarjetaEnEdicion, clave: string): TarjetaEnEdicion {
  const elegido = indicadorOfrecido(clave);
  const label = elegido?.nombre ?? clave;
  const type = elegido?.tipo ?? "NUMBER";
  return {
    ...tarjeta,
    challengeFieldKey: clave,
    challengeFieldLabel: label,
    challengeType: type,
    ...(tarjeta.challengePlacement === "PRIMARY" && { fieldKey: clave, label, type }),
  };
}

/**
 * One metric with a goal kind is enough, be it the main one or a sub-metric. Without any,
 * `cerrarTarjeta` stores the goal as MANUAL.
 */
export function esMedible({ fieldKey, subMetrics }: TarjetaEnEdicion): boolean {
  return [fieldKey, ...subMetrics.map((una) => una.fieldKey)].some(targetKindOfMetric);
}

export type Personas = Pick<TargetRequest, "adminUsers" | "remuneracionRules">;

export function ventanaDe(tarjeta: TarjetaEnEdicion, hoy: Dia) {
  // Custom dates may linger in the card after another period is chosen, so they are passed on only
  // where they apply.
  const propios = tarjeta.period === "CUSTOM" || tarjeta.isCommercialCycle;
  const { customStartDate, customEndDate } = tarjeta;
  return getPeriodDateRange(
    tarjeta.period,
    hoy,
    propios ? customStartDate : "",
    propios ? customEndDate : "",
  );
}

/** The goal that the sellers' quotas make for the card. */
export function metaAutomatica(tarjeta: TarjetaEnEdicion, hoy: Dia, personas: Personas): number {
  const { start: startDate, end: endDate } = ventanaDe(tarjeta, hoy);
  // For a metric without a goal kind, `resolveKpiTarget` would return the request's `targetValue`,
  // which isn't sent here. Sales stand in, so that quotas can be summed.
  const clave = targetKindOfMetric(tarjeta.fieldKey) ? tarjeta.fieldKey : "ventas_totales";
  return resolveKpiTarget(clave, { hoy, startDate, endDate, targetSource: "INCENTIVES", ...personas });
}

/** Why a card can't be saved as it is; empty when it can. */
export function faltaEnTarjeta(tarjeta: TarjetaEnEdicion): string {
  if (claveDe(tarjeta) === "") return "Seleccione una métrica principal";
  if (tituloDe(tarjeta) === "") return "Asigne un nombre a la tarjeta";
  // Reports one problem at a time. The closed card lies over the stored record, so fields that the
  // builder leaves out, such as those of charts, are checked with their stored values.
  return faltaEnReto(tarjeta) || faltaEnComun({ ...tarjeta.guardado, ...cerrarTarjeta(tarjeta) });
}

function faltaEnReto(tarjeta: TarjetaEnEdicion): string {
  const { isChallenge, challengeFieldKey, challengeTargetValue, challengeStartDate, challengeDeadline } =
    tarjeta;
  if (!isChallenge) return "";
  if (challengeFieldKey === "") return "Seleccione la métrica del Reto";
  // Only an empty field stops the card; a goal of 0 passes.
  if (challengeTargetValue === null) return "Asigne una meta para el Reto";
  if (challengeStartDate === "" || challengeDeadline === "") {
    return "Seleccione las fechas de inicio y fin del Reto";
  }
  // Compared as text, which gives the order of time for days written year first. A challenge of a
  // single day passes.
  return challengeStartDate > challengeDeadline
    ? "La fecha inicial del Reto no puede ser posterior a la fecha final"
    : "";
}

function claveDe({ fieldKey, guardado }: TarjetaEnEdicion): string {
  // `elegirArea` empties the metric, so a stored card falls back to its former one until another
  // is chosen. A new card without a stored metric has nothing to fall back to and can't be saved.
  return fieldKey || aTexto(guardado.fieldKey).trim();
}

function tituloDe(tarjeta: TarjetaEnEdicion): string {
  return tarjeta.label.trim() || (indicadorOfrecido(claveDe(tarjeta))?.nombre ?? "");
}

/** The record that is stored. What the builder doesn't know stays in the stored card. */
export function cerrarTarjeta(tarjeta: TarjetaEnEdicion): DefinicionKpi {
  // These are taken out so that `campos` doesn't carry them into the record: `area` is stored as
  // `metricDomain`, `visible` as one field for each view but CHARTS, and `id` only if it isn't
  // empty.
  const { guardado, area, visible, id, cardIconColor, ...campos } = tarjeta;
  const fieldKey = claveDe(tarjeta);
  // Uses the resolved metric, not the possibly empty field, so that a commercial cycle keeps its
  // custom dates whatever its period.
  const esCiclo = isCommercialCycleKpi({ fieldKey, isCommercialCycle: tarjeta.isCommercialCycle });
  const conDias = esCiclo || tarjeta.period === "CUSTOM";
  const { order, context, active, commentFontSize, colorLogic } = guardado;
  // Later entries win. `campos` must stay above the derived fields, or its empty metric and null
  // goals would replace them.
  const definicion: DefinicionKpi = {
    // A new card has no place yet: it comes last.
    ...(order !== undefined && { order }),
    context: context || "VENDEDOR",
    active: active !== false,
    commentFontSize,
    colorLogic,
    ...campos,
    ...Object.fromEntries(
      Object.entries(VISTAS_KPI)
        .filter(([vista]) => vista !== "CHARTS")
        .map(([vista, { campo }]) => [campo, new Map(Object.entries(visible)).get(vista) === true]),
    ),
    fieldKey,
    label: tituloDe(tarjeta),
    metricDomain: area,
    type: fieldKey === "meta_mensual" ? "CURRENCY" : tarjeta.type,
    targetValue: tarjeta.targetValue ?? 0,
    targetSource: esMedible(tarjeta) ? tarjeta.targetSource : "MANUAL",
    challengeTargetValue: tarjeta.challengeTargetValue ?? 0,
    cardIconColor,
    fixedColor: cardIconColor,
    challengeColor: cardIconColor,
    challengeColorMode: "card",
    workingDays: 0,
    ...(!conDias && { customStartDate: "", customEndDate: "" }),
    challengeUseManualDates: false,
    challengeSelectedDates: [],
    challengeTotalDays: tarjeta.isChallenge ? diasDelReto(tarjeta) : tarjeta.challengeTotalDays,
    dynamicColorRanges: conRangos(tarjeta.dynamicColorRanges, tarjeta.dynamicColorMode).map(
      (rango, lugar) => ({
        ...rango,
        id: rango.id ?? `${tarjeta.dynamicColorMode}-${lugar}`,
      }),
    ),
    ...(id !== "" && { id }),
  };
  // An undefined value would still cover the stored one when this record is spread over
  // `guardado`.
  return Object.fromEntries(Object.entries(definicion).filter(([, valor]) => valor !== undefined));
}

function diasDelReto(tarjeta: TarjetaEnEdicion): number {
  const { challengeStartDate, challengeDeadline, challengeIncludeSaturdays, challengeExcludedDates } =
    tarjeta;
  return countBusinessDays(challengeStartDate, challengeDeadline, {
    includeSaturdays: challengeIncludeSaturdays,
    excludedDates: challengeExcludedDates,
  });
}

export function siguienteRango(
  rangos: readonly KpiColorRange[],
  color: string,
  ahora: number,
): KpiColorRange {
  // Starts one above the highest minimum: 0, 50 and 80 give 81. The 0 in `Math.max` makes an empty
  // list give 1. Two calls with the same `ahora` give the same id.
  return { id: `r-${ahora}`, min: Math.max(0, ...rangos.map(({ min }) => aNumero(min))) + 1, color };
}
