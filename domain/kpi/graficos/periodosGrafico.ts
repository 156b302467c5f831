import { type Dia, diasEntre, esDia, lunesDe, sumarDias } from "../../tiempo";
import { GLOBAL_START, getPeriodDateRange, leerPeriodo, mesDe } from "../calendario/periodos";

/**
 * The days of a chart's period and their groups. A chart's month ends today, so that its last bar isn't drawn over
 * days that are still to come, and a chart over all time begins where its data do.
 */
export interface RangoGrafico {
  start?: Dia;
  end: Dia;
}

export type Agrupacion = "DAY" | "WEEK" | "MONTH";

/** The period of a chart, and how it asks for its days to be grouped ("AUTO" or an `Agrupacion`). */
export interface PeriodoGrafico {
  period: string;
  customStartDate?: Dia;
  customEndDate?: Dia;
  breakdown?: string;
  hoy: Dia;
}

/** Unknown codes stay as they are and cover the month so far. */
export function normalizeChartPeriod(codigo: unknown): string {
  const texto = typeof codigo === "string" ? codigo.trim().toUpperCase() : "";
  return leerPeriodo(texto) ?? texto;
}

export function getChartPeriodRange({
  period,
  customStartDate,
  customEndDate,
  hoy,
}: PeriodoGrafico): RangoGrafico {
  const periodo = leerPeriodo(period) ?? "MONTH";
  if (periodo === "MONTH") return { start: mesDe(hoy).start, end: hoy };
  const elegidos = periodo === "CUSTOM" ? ([customStartDate, customEndDate] as const) : [];
  const { start, end } = getPeriodDateRange(periodo, hoy, ...elegidos);
  return start === GLOBAL_START ? { end } : { start, end };
}

/** Whether a date that begins with a day falls into the range. */
export function isDayInRange(valor: unknown, { start, end }: RangoGrafico): boolean {
  const dia = diaAlComienzo(valor);
  return dia !== "" && (!start || start <= dia) && dia <= end;
}

const DIA_AL_COMIENZO = /^\d{4}-\d{2}-\d{2}/;

export function diaAlComienzo(valor: unknown): Dia {
  return typeof valor === "string" && DIA_AL_COMIENZO.test(valor) ? valor.slice(0, 10) : "";
}

export function resolveBreakdown(periodo: PeriodoGrafico): Agrupacion {
  const { breakdown } = periodo;
  if (breakdown === "DAY" || breakdown === "WEEK" || breakdown === "MONTH") return breakdown;
  return resolveAutoBreakdown(periodo);
}

function resolveAutoBreakdown(periodo: PeriodoGrafico): Agrupacion {
  switch (normalizeChartPeriod(periodo.period)) {
    case "TODAY":
    case "YESTERDAY":
    case "WEEK":
    case "LAST_WEEK":
      return "DAY";
    case "MONTH":
    case "LAST_MONTH":
      return "WEEK";
    case "YEAR":
    case "LAST_YEAR":
    case "ALL_TIME":
      return "MONTH";
    default:
      return agrupacionDeRango(getChartPeriodRange(periodo));
  }
}

function agrupacionDeRango({ start = "", end }: RangoGrafico): Agrupacion {
  if (!esDia(start) || !esDia(end)) return "MONTH";
  const dias = Math.max(1, diasEntre(start, end) + 1);
  if (dias <= 14) return "DAY";
  return dias <= 93 ? "WEEK" : "MONTH";
}

/** The first day of the group that a day belongs to; empty for a day that the calendar doesn't have. */
export function bucketStartKey(dia: Dia, agrupacion: Agrupacion): Dia {
  if (!esDia(dia)) return "";
  if (agrupacion === "DAY") return dia;
  return agrupacion === "WEEK" ? lunesDe(dia) : mesDe(dia).start;
}

function finDeCubeta(clave: Dia, agrupacion: Agrupacion): Dia {
  if (agrupacion === "DAY") return clave;
  return agrupacion === "WEEK" ? sumarDias(clave, 6) : mesDe(clave).end;
}

/** The days of a group that belong to the period: its first and last week or month may be cut. */
export function diasDeCubeta(
  clave: Dia,
  agrupacion: Agrupacion,
  { start, end }: RangoGrafico,
): Required<RangoGrafico> {
  const ultimo = finDeCubeta(clave, agrupacion);
  const dentro = { start: clave, end: ultimo };
  if (start && start > clave) dentro.start = start;
  if (end < ultimo) dentro.end = end;
  return dentro;
}

/** The groups from one day to another, also the empty ones; of a longer stretch those of its first 5000 days. */
export function clavesDeCubetas(desde: Dia, hasta: Dia, agrupacion: Agrupacion): Dia[] {
  if (!esDia(desde) || !esDia(hasta)) return [];
  const ultimo = sumarDias(desde, 4999);
  const fin = hasta < ultimo ? hasta : ultimo;
  const claves: Dia[] = [];
  let clave = bucketStartKey(desde, agrupacion);
  while (clave <= fin) {
    claves.push(clave);
    clave = sumarDias(finDeCubeta(clave, agrupacion), 1);
  }
  return desde <= hasta ? claves : [];
}
