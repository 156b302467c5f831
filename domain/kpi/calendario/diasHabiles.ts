import { DIA_MS, type Dia } from "../../tiempo";
import { getPeriodDateRange, type KpiPeriodCode, leerPeriodo } from "./periodos";

/** How a card, a cycle or a person's pay counts working days. Sundays never are. */
export interface ReglaDiasHabiles {
  includeSaturdays?: boolean;
  /** Further days on which nobody works. */
  excludedDates?: readonly Dia[];
}

export function isBusinessDay(dia: Dia, regla: ReglaDiasHabiles = {}): boolean {
  return countBusinessDays(dia, dia, regla) === 1;
}

/** The working days from one day to another, both included. People type years such as 20226: it isn't counted day by day. */
export function countBusinessDays(
  desde: Dia,
  hasta: Dia,
  { includeSaturdays = false, excludedDates = [] }: ReglaDiasHabiles = {},
): number {
  const primero = numeroDeDia(desde);
  const ultimo = numeroDeDia(hasta);
  if (!(primero <= ultimo)) return 0;
  const laborables = includeSaturdays ? [...DE_LUNES_A_VIERNES, SABADO] : DE_LUNES_A_VIERNES;
  let dias = 0;
  for (const diaDeSemana of laborables) {
    dias += semanasHasta(ultimo, diaDeSemana) - semanasHasta(primero - 1, diaDeSemana);
  }
  for (const libre of new Set([...festivosEntre(desde, hasta), ...excludedDates.map(numeroDeDia)])) {
    if (libre >= primero && libre <= ultimo && laborables.includes(diaDeSemanaDe(libre))) dias--;
  }
  return dias;
}

const DE_LUNES_A_VIERNES: readonly number[] = [1, 2, 3, 4, 5];
const SABADO = 6;
/** Day 0 of the epoch. */
const JUEVES = 4;

function diaDeSemanaDe(numero: number): number {
  return (((numero + JUEVES) % 7) + 7) % 7;
}

/** How many Mondays, Tuesdays … there were until a day. */
function semanasHasta(numero: number, diaDeSemana: number): number {
  return Math.floor((numero + JUEVES - diaDeSemana) / 7);
}

/** Days since the epoch, so that a count neither parses nor compares texts. A 31st of February is the 3rd of March. */
function numeroDeDia(dia: Dia): number {
  const [ano = Number.NaN, mes = Number.NaN, delMes = Number.NaN] = dia.split("-").map(Number);
  return Date.UTC(ano, mes - 1, delMes) / DIA_MS;
}

/** Beyond that many years of a window somebody has typed a wrong one, and its holidays make no difference. */
const ANOS_CON_FESTIVOS = 100;

function festivosEntre(desde: Dia, hasta: Dia): number[] {
  const [primero = 0, ultimo = 0] = [desde, hasta].map((dia) => Number.parseInt(dia, 10));
  const anos = Math.min(ultimo - primero + 1, ANOS_CON_FESTIVOS);
  return Array.from({ length: anos }, (_, i) => festivosDe(primero + i)).flat();
}

/** Month and day: those that stay on their day, and those that move to the next Monday. */
const FIJOS = ["01-01", "05-01", "07-20", "08-07", "12-08", "12-25"];
const AL_LUNES = ["01-06", "03-19", "06-29", "08-15", "10-12", "11-01", "11-11"];
/** Days after Easter: Thursday and Friday of its week, and three feasts on their Mondays. */
const TRAS_PASCUA = [-3, -2, 43, 64, 71];
const LUNES = 1;

const porAno = new Map<number, readonly number[]>();

/** The public holidays of a year: nobody is expected to sell on them. */
function festivosDe(ano: number): readonly number[] {
  const conocidos = porAno.get(ano);
  if (conocidos) return conocidos;
  const enAno = (mesYDia: string) => numeroDeDia(`${ano}-${mesYDia}`);
  const lunesDesde = (dia: number) => dia + ((LUNES - diaDeSemanaDe(dia) + 7) % 7);
  const pascua = domingoDePascua(ano);
  const festivos = [
    ...FIJOS.map(enAno),
    ...AL_LUNES.map((mesYDia) => lunesDesde(enAno(mesYDia))),
    ...TRAS_PASCUA.map((dias) => pascua + dias),
  ];
  porAno.set(ano, festivos);
  return festivos;
}

/** The Sunday after the first full moon of spring, by the rule of the Gregorian calendar. */
function domingoDePascua(ano: number): number {
  const siglo = Math.floor(ano / 100);
  const ciclo = ano % 19;
  const corregido = siglo - Math.floor(siglo / 4) - Math.floor((8 * siglo + 13) / 25);
  const edad = (corregido + 19 * ciclo + 15) % 30;
  const luna =
    edad - Math.floor(edad / 28) * (1 - Math.floor(29 / (edad + 1)) * Math.floor((21 - ciclo) / 11));
  const diaDeLuna = (ano + Math.floor(ano / 4) + luna + 2 - siglo + Math.floor(siglo / 4)) % 7;
  return numeroDeDia(`${ano}-03-28`) + luna - diaDeLuna;
}

/** The first day that a count over all records begins at. */
const PRIMER_DIA = "2000-01-01";

/** The working days that a card announces for its period. Periods that it can't count announce the current month's. */
export function businessDaysInPeriod(
  codigo: unknown,
  hoy: Dia,
  {
    customStart = "",
    customEnd = "",
    ...regla
  }: ReglaDiasHabiles & { customStart?: Dia; customEnd?: Dia } = {},
): number {
  const periodo = leerPeriodo(codigo);
  if (periodo === "ALL_TIME") return countBusinessDays(PRIMER_DIA, hoy, regla);
  const conDias = customStart !== "" && customEnd !== "";
  const contable = periodo === "CUSTOM" ? conDias : periodo !== null && CONTADOS.has(periodo);
  const { start, end } = contable
    ? getPeriodDateRange(periodo, hoy, customStart, customEnd)
    : getPeriodDateRange("MONTH", hoy);
  return countBusinessDays(start, end, regla);
}

const CONTADOS: ReadonlySet<KpiPeriodCode> = new Set(["TODAY", "WEEK", "MONTH", "LAST_MONTH", "YEAR"]);

/** The working days that are left of a window, today among them; all of them before it begins. */
export function businessDaysLeft(desde: Dia, hasta: Dia, hoy: Dia, regla: ReglaDiasHabiles = {}): number {
  return hoy > hasta ? 0 : countBusinessDays(hoy < desde ? desde : hoy, hasta, regla);
}

/**
 * Which working day of the period today is, from 1. A free day counts as the next working one: what is missing of a goal is
 * shared out over the days to come.
 */
export function businessDayNumber(desde: Dia, hoy: Dia, regla: ReglaDiasHabiles = {}): number {
  return countBusinessDays(desde, hoy, regla) + (isBusinessDay(hoy, regla) ? 0 : 1);
}
