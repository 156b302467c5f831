/**
 * Moments and days. A moment is a number of epoch milliseconds; a day is a text YYYY-MM-DD, so that days compare
 * as texts. The business lives in Bogotá, which is five hours behind UTC all year.
 */

/** A calendar day, YYYY-MM-DD. */
export type Dia = string;

/** A time of day, HH:MM on the 24-hour clock. */
export type Hora = string;

/** What a time field of a stored record may hold: a timestamp, its bare copy, or an ISO text in local copies. */
export type ValorTiempo = { seconds: number; nanoseconds: number } | string | number;

/**
 * The time that a transaction stamps on its records. Versions never go back: after a clock that ran ahead for a minute,
 * they stay ahead until it has caught up.
 */
export type TiempoDeVersion = number & { readonly deVersion: true };

export function tiempoDeVersion(milisegundos: number): TiempoDeVersion {
  return milisegundos as TiempoDeVersion;
}

/** A time off the clock. Days, hours and limits come from it, and the compiler refuses the time of a version. */
export type TiempoDeReloj = number & { readonly deVersion?: never };

export const DIA_MS = 86_400_000;
const DESFASE_BOGOTA_MS = 5 * 3_600_000;

/** Any stored time value in whole epoch milliseconds, rounded down; 0 when it is none. A day counts from its beginning. */
export function aMilisegundos(valor: unknown): number {
  return Math.floor(aMilisegundosExactos(valor));
}

/** As `aMilisegundos`, with the fraction that a timestamp's nanoseconds give: orders what happened within one. */
export function aMilisegundosExactos(valor: unknown): number {
  if (typeof valor === "number") return Number.isFinite(valor) ? valor : 0;
  if (typeof valor === "string") return valor.trim() === "" ? 0 : momentoDeTexto(valor);
  if (typeof valor !== "object" || valor === null) return 0;
  if (valor instanceof Date) return finito(valor.getTime());
  if (!("seconds" in valor) || typeof valor.seconds !== "number") return 0;
  const nanoseconds = "nanoseconds" in valor && typeof valor.nanoseconds === "number" ? valor.nanoseconds : 0;
  return finito(valor.seconds * 1000 + nanoseconds / 1e6);
}

const SOLO_DIA = /^\d{4}-\d{2}-\d{2}$/;

/**
 * A bare day would be read as midnight in UTC, which is the evening before for everybody who works here. Whole histories
 * are read by this, so it doesn't look the day up in the calendar.
 */
function momentoDeTexto(texto: string): number {
  return finito(Date.parse(texto) + (SOLO_DIA.test(texto) ? DESFASE_BOGOTA_MS : 0));
}

function finito(numero: number): number {
  return Number.isFinite(numero) ? numero : 0;
}

/** Any stored time value as ISO text in UTC; empty when it is none. */
export function aTextoIso(valor: unknown): string {
  const milisegundos = aMilisegundos(valor);
  return milisegundos === 0 ? "" : textoUtc(milisegundos);
}

/** The business day of a moment. */
export function diaEnBogota(milisegundos: TiempoDeReloj): Dia {
  return diaUtc(milisegundos - DESFASE_BOGOTA_MS);
}

export function horaEnBogota(milisegundos: TiempoDeReloj): Hora {
  return textoUtc(milisegundos - DESFASE_BOGOTA_MS).slice(11, 16);
}

/** A moment as a text in Bogotá's time: `2026-10-05T08:02:11.000-05:00`. Always of this form, so that texts compare as moments. */
export function instanteEnBogota(milisegundos: TiempoDeReloj): string {
  return textoUtc(milisegundos - DESFASE_BOGOTA_MS).replace("Z", "-05:00");
}

/** The moment at which a day begins in Bogotá, or a time of that day. */
export function momentoEnBogota(dia: Dia, hora: Hora = "00:00"): number {
  return Date.parse(`${dia}T${hora}:00.000Z`) + DESFASE_BOGOTA_MS;
}

/** The UTC day: an evening in Bogotá already counts as the next one. */
export function diaUtc(milisegundos: number): Dia {
  return textoUtc(milisegundos).slice(0, 10);
}

/** Empty for what is no moment: a spoiled record must not take a whole list down with it. */
function textoUtc(milisegundos: number): string {
  const fecha = new Date(milisegundos);
  return Number.isNaN(fecha.getTime()) ? "" : fecha.toISOString();
}

/** Whether a value is a day that the calendar has: 2026-02-30 is none. */
export function esDia(valor: unknown): valor is Dia {
  if (typeof valor !== "string" || !SOLO_DIA.test(valor)) return false;
  const milisegundos = Date.parse(`${valor}T00:00:00.000Z`);
  return Number.isFinite(milisegundos) && diaUtc(milisegundos) === valor;
}

export function esHora(valor: unknown): valor is Hora {
  return typeof valor === "string" && /^([01]\d|2[0-3]):[0-5]\d$/.test(valor);
}

/** The day that begins a text such as an ISO date-time; empty when none does. */
export function diaDeTexto(valor: unknown): Dia {
  return typeof valor === "string" ? (/^\d{4}-\d{2}-\d{2}/.exec(valor)?.[0] ?? "") : "";
}

export function sumarDias(dia: Dia, dias: number): Dia {
  return diaUtc(Date.parse(`${dia}T00:00:00.000Z`) + dias * DIA_MS);
}

/** Whole days from one day to another, negative when the second is the earlier. */
export function diasEntre(desde: Dia, hasta: Dia): number {
  return Math.floor((Date.parse(hasta) - Date.parse(desde)) / DIA_MS);
}

/**
 * Up to which day something daily is done, by the day that was noted. One that is still to come was noted by a clock that
 * ran ahead: whoever believed it would do nothing until then.
 */
export function hechoHasta(anotado: Dia, hoy: Dia): Dia {
  return anotado > hoy ? sumarDias(hoy, -1) : anotado;
}

/** The Monday on or before a day. */
export function lunesDe(dia: Dia): Dia {
  return sumarDias(dia, -((new Date(dia).getUTCDay() + 6) % 7));
}

export function finDeMes(dia: Dia): Dia {
  const enElSiguiente = sumarDias(`${dia.slice(0, 7)}-28`, 4);
  return sumarDias(`${enElSiguiente.slice(0, 7)}-01`, -1);
}

/** Nobody plans or buys so far ahead: a year was mistyped, and the record would never come to its day. */
export function esDiaLejano(dia: Dia, hoy: Dia): boolean {
  return dia > sumarDias(hoy, 366);
}

export const DIA_LEJANO = "La fecha está a más de un año. Revísala.";

/** A day for the reader: 05/10/2026. Whatever else stands in its place stays as it is. */
export function diaEscrito(dia: Dia): string {
  return esDia(dia) ? dia.split("-").reverse().join("/") : dia;
}

const MESES = ["ene", "feb", "mar", "abr", "may", "jun", "jul", "ago", "sep", "oct", "nov", "dic"];

/** For a note beside something else: "3 ene". */
export function diaCorto(dia: Dia): string {
  const [, mes = "", numero = ""] = dia.split("-");
  return `${Number(numero)} ${MESES[Number(mes) - 1]}`;
}

/** "01/10/2026 — 31/10/2026"; one day stands alone. */
export function diasEscritos(desde: Dia, hasta: Dia): string {
  return desde === hasta ? diaEscrito(desde) : `${diaEscrito(desde)} — ${diaEscrito(hasta)}`;
}

/** A time of day for the reader: 04:17 p. m. Whatever else stands in its place stays as it is. */
export function horaEscrita(hora: Hora): string {
  if (!esHora(hora)) return hora;
  const [horas = 0, minutos = 0] = hora.split(":").map(Number);
  const dosCifras = (numero: number) => String(numero).padStart(2, "0");
  // It never breaks between the figures and their half of the day.
  return `${dosCifras(horas % 12 || 12)}:${dosCifras(minutos)}\u00a0${horas < 12 ? "a" : "p"}.\u00a0m.`;
}

/** A moment for the reader, as a clock in Bogotá showed it: 05/10/2026 04:17 p. m. Empty for none. */
export function momentoEscrito(momento: unknown): string {
  const milisegundos = aMilisegundos(momento);
  if (milisegundos === 0) return "";
  return `${diaEscrito(diaEnBogota(milisegundos))} ${horaEscrita(horaEnBogota(milisegundos))}`;
}
