import { DIA_MS, type Dia } from "../../tiempo";
import { getPeriodDateRange, type KpiPeriodCode, leerPeriodo } from "./periodos";

/** Public holidays: nobody is expected to sell on them. */
export const KPI_HOLIDAYS: ReadonlySet<Dia> = new Set([
  "2024-12-08",
  "2024-12-25",
  "2025-01-01",
  "2025-01-06",
  "2025-03-24",
  "2025-04-17",
  "2025-04-18",
  "2025-05-01",
  "2025-06-02",
  "2025-06-23",
  "2025-06-30",
  "2025-07-20",
  "2025-08-07",
  "2025-08-18",
  "2025-10-13",
  "2025-11-03",
  "2025-11-17",
  "2025-12-08",
  "2025-12-25",
  "2026-01-01",
  "2026-01-12",
  "2026-03-23",
  "2026-04-02",
  "2026-04-03",
  "2026-05-01",
  "2026-05-18",
  "2026-06-08",
  "2026-06-15",
  "2026-06-29",
  "2026-07-20",
  "2026-08-07",
  "2026-08-17",
  "2026-10-12",
  "2026-11-02",
  "2026-11-16",
  "2026-12-08",
  "2026-12-25",
]);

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
  for (const libre of new Set([...FESTIVOS, ...excludedDates.map(numeroDeDia)])) {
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

const FESTIVOS = [...KPI_HOLIDAYS].map(numeroDeDia);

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
