import { aMilisegundos, type Dia, diaEnBogota, finDeMes, lunesDe, sumarDias } from "../../tiempo";

/** In the place of a first day: from the beginning of the records. */
export const GLOBAL_START = "GLOBAL_START";

/** The days that a figure covers, both ends included. `start` may be `GLOBAL_START`. */
export interface KpiDateRange {
  start: Dia;
  end: Dia;
}

const KPI_PERIOD_CODES = [
  "TODAY",
  "YESTERDAY",
  "WEEK",
  "LAST_WEEK",
  "MONTH",
  "LAST_MONTH",
  "YEAR",
  "LAST_YEAR",
  "ALL_TIME",
  "CUSTOM",
] as const;

export type KpiPeriodCode = (typeof KPI_PERIOD_CODES)[number];

/** Cards and charts are saved by editors that name some periods differently. */
const OTROS_NOMBRES = new Map<string, KpiPeriodCode>([
  ["", "MONTH"],
  ["DAY", "TODAY"],
  ["HOY", "TODAY"],
  ["THIS_MONTH", "MONTH"],
]);

/** The period that a stored code means; null for a code that nobody knows. */
export function leerPeriodo(codigo: unknown): KpiPeriodCode | null {
  const texto = typeof codigo === "string" ? codigo.trim().toUpperCase() : "";
  return OTROS_NOMBRES.get(texto) ?? KPI_PERIOD_CODES.find((periodo) => periodo === texto) ?? null;
}

const SOLO_DIA = /^\d{4}-\d{2}-\d{2}$/;
const DIA_AL_COMIENZO = /^\d{4}-\d{2}-\d{2}/;
const DIA_CON_BARRAS = /^(\d{2})\/(\d{2})\/(\d{4})/;

/**
 * The day of a stored date, whatever form it has; empty when it has none. A text that begins with a day means that
 * day: the business wrote it, no clock did. Bare numbers are no dates here.
 */
export function toDateKey(valor: unknown): Dia {
  if (typeof valor === "string") return diaDeFechaEscrita(valor);
  if (typeof valor !== "object") return "";
  const milisegundos = aMilisegundos(valor);
  return milisegundos === 0 ? "" : diaEnBogota(milisegundos);
}

function diaDeFechaEscrita(valor: string): Dia {
  if (SOLO_DIA.test(valor)) return valor;
  const texto = valor.trim();
  if (DIA_AL_COMIENZO.test(texto)) return texto.slice(0, 10);
  const barras = DIA_CON_BARRAS.exec(texto);
  if (barras) return `${barras[3]}-${barras[2]}-${barras[1]}`;
  const milisegundos = aMilisegundos(texto);
  return milisegundos === 0 ? "" : diaEnBogota(milisegundos);
}

export function isDateInPeriod(valor: unknown, start: Dia, end: Dia): boolean {
  const dia = toDateKey(valor);
  if (dia === "") return false;
  if (start === GLOBAL_START) return !end || dia <= end;
  return start !== "" && end !== "" && start <= dia && dia <= end;
}

/** The days of a period as of today; an unknown period is the current month. Custom days replace those of a month. */
export function getPeriodDateRange(
  codigo: unknown,
  hoy: Dia,
  customStart: Dia = "",
  customEnd: Dia = "",
): KpiDateRange {
  const periodo = leerPeriodo(codigo);
  const ano = Number(hoy.slice(0, 4));
  const elegidos = customStart && customEnd ? { start: customStart, end: customEnd } : null;
  switch (periodo) {
    case "TODAY":
      return { start: hoy, end: hoy };
    case "YESTERDAY":
      return { start: sumarDias(hoy, -1), end: sumarDias(hoy, -1) };
    case "WEEK":
      return { start: lunesDe(hoy), end: hoy };
    case "LAST_WEEK":
      return { start: sumarDias(lunesDe(hoy), -7), end: sumarDias(lunesDe(hoy), -1) };
    case "MONTH":
      return elegidos ?? mesDe(hoy);
    case "LAST_MONTH":
      return elegidos ?? mesDe(sumarDias(mesDe(hoy).start, -1));
    case "YEAR":
      return { start: `${hoy.slice(0, 4)}-01-01`, end: hoy };
    case "LAST_YEAR":
      return { start: `${ano - 1}-01-01`, end: `${ano - 1}-12-31` };
    case "ALL_TIME":
      return { start: GLOBAL_START, end: hoy };
    case "CUSTOM":
      return { start: customStart || GLOBAL_START, end: customEnd || hoy };
    case null:
      return mesDe(hoy);
  }
}

/** The first and the last day of a day's month. */
export function mesDe(dia: Dia): KpiDateRange {
  return { start: `${dia.slice(0, 7)}-01`, end: finDeMes(dia) };
}

/** The month that lies some months before or after another, each YYYY-MM. */
export function sumarMeses(mes: string, meses: number): string {
  const cuenta = Number(mes.slice(0, 4)) * 12 + Number(mes.slice(5, 7)) - 1 + meses;
  return `${Math.floor(cuenta / 12)}-${String((cuenta % 12) + 1).padStart(2, "0")}`;
}

const MESES = ["Ene", "Feb", "Mar", "Abr", "May", "Jun", "Jul", "Ago", "Sep", "Oct", "Nov", "Dic"];

/** The short name of the month of a day or month key. */
export function abreviaturaDeMes(clave: string): string {
  return MESES[Number(clave.slice(5, 7)) - 1] ?? "";
}

/** "Ene 2026". */
export function summaryMonthLabel(clave: string): string {
  return `${abreviaturaDeMes(clave)} ${clave.slice(0, 4)}`;
}

/** "Ene 26". */
export function mesCorto(clave: string): string {
  return `${abreviaturaDeMes(clave)} ${clave.slice(2, 4)}`;
}
