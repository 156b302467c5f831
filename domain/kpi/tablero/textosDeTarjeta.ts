import type { ReglaRemuneracion } from "../../incentivos/remuneracion";
import { aTexto, enMinusculas } from "../../texto";
import { type Dia, diasEscritos, esDia } from "../../tiempo";
import type { ReglaDiasHabiles } from "../calendario/diasHabiles";
import { abreviaturaDeMes, sumarMeses } from "../calendario/periodos";
import type { KpiCardDefinition } from "../definiciones/tarjeta";

const MESES = [
  "Enero",
  "Febrero",
  "Marzo",
  "Abril",
  "Mayo",
  "Junio",
  "Julio",
  "Agosto",
  "Septiembre",
  "Octubre",
  "Noviembre",
  "Diciembre",
];

/** "Marzo 2026" for a day or a month. */
export function nombreDeMes(mes: string): string {
  return `${MESES[Number(mes.slice(5, 7)) - 1]} ${mes.slice(0, 4)}`;
}

/** The period that a card is of, or that the reader of its chart has chosen. */
export type PeriodoMostrado = Pick<KpiCardDefinition, "period"> &
  Partial<Pick<KpiCardDefinition, "customStartDate" | "customEndDate">>;

/** For when a card's figure is, as it stands under its title. */
export function kpiPeriodLabel(
  { period, customStartDate, customEndDate }: PeriodoMostrado,
  hoy: Dia,
): string {
  switch (period) {
    case "TODAY":
    case "DAY":
    case "HOY":
      return "Hoy";
    case "YESTERDAY":
      return "Ayer";
    case "MONTH":
      return nombreDeMes(hoy);
    case "LAST_MONTH":
      return nombreDeMes(sumarMeses(hoy.slice(0, 7), -1));
    case "YEAR":
      return `Año ${hoy.slice(0, 4)}`;
    case "LAST_YEAR":
      return `Año ${Number(hoy.slice(0, 4)) - 1}`;
    case "WEEK":
      return "Esta Semana";
    case "LAST_WEEK":
      return "Semana Pasada";
    case "ALL_TIME":
      return "Histórico Global";
    case "CUSTOM":
      return esDia(customStartDate) && esDia(customEndDate)
        ? diasEscritos(customStartDate, customEndDate)
        : "Rango Personalizado";
    default:
      return "";
  }
}

const TONOS = ["blue", "green", "purple", "orange", "red", "teal", "pink"] as const;
export type TonoDeTarjeta = (typeof TONOS)[number] | "neutral";

const TONO_DE_COLOR: ReadonlyMap<string, TonoDeTarjeta> = new Map([
  ["#3b82f6", "blue"],
  ["#2563eb", "blue"],
  ["#10b981", "green"],
  ["#8b5cf6", "purple"],
  ["#7c3aed", "purple"],
  ["#f59e0b", "orange"],
  ["#ef4444", "red"],
  ["#14b8a6", "teal"],
  ["#ec4899", "pink"],
]);

/** The colour family in which a card is framed while it is arranged. Takes the stored card: absent isn't blue. */
export function kpiCardTone(definicion: { [campo: string]: unknown }): TonoDeTarjeta {
  const preset = aTexto(definicion.chartColorPreset).toLowerCase();
  const color = aTexto(definicion.cardIconColor) || aTexto(definicion.fixedColor);
  return TONOS.find((tono) => tono === preset) ?? TONO_DE_COLOR.get(color.toLowerCase()) ?? "neutral";
}

interface ConDias {
  includeSaturdays?: unknown;
  excludedDates?: unknown;
}

/** How the working days of a person are counted: by his pay rule, else by what his record says, else by the cycle. */
export function resolveWorkingDayConfig(
  usuario: (ConDias & { id?: unknown; username?: unknown }) | null,
  ciclo: ConDias,
  reglas: readonly ReglaRemuneracion[] = [],
): Required<ReglaDiasHabiles> {
  const delCiclo = { includeSaturdays: Boolean(ciclo.includeSaturdays), excludedDates: dias(ciclo) };
  if (!usuario) return delCiclo;
  const nombres = [usuario.id, usuario.username].map(enMinusculas).filter((nombre) => nombre !== "");
  const regla = reglas.find(({ userId }) => nombres.includes(enMinusculas(userId)));
  const propia: ConDias = regla ?? usuario;
  const decide = regla ? regla.includeSaturdays != null : usuario.includeSaturdays !== undefined;
  return {
    includeSaturdays: decide ? propia.includeSaturdays === true : delCiclo.includeSaturdays,
    excludedDates: [...new Set([...delCiclo.excludedDates, ...dias(propia)])],
  };
}

function dias({ excludedDates }: ConDias): Dia[] {
  if (!Array.isArray(excludedDates)) return [];
  return excludedDates.map((dia) => aTexto(dia).trim()).filter((dia) => dia !== "");
}

/** Without a network a figure may be of another day: then it says so. */
export function textoDeAntiguedad(dia: Dia, hoy: Dia): string {
  if (dia >= hoy) return "";
  return `del ${Number(dia.slice(8))} ${abreviaturaDeMes(dia).toLowerCase()}`;
}
