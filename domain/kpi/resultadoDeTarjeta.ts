import { esRegistro } from "../registro";
import type { Dia } from "../tiempo";
import type { KpiMetricValue } from "./calculo/tipos";
import type { TipoValor } from "./definiciones/tarjeta";
import type { MetaPorDia } from "./tablero/preguntas";

/** What a card showed last. Devices keep it, so that a dashboard has figures as soon as it opens. */
export interface KpiCardResult {
  value: KpiMetricValue;
  challengeValue?: KpiMetricValue;
  subMetrics: readonly {
    id: string;
    fieldKey: string;
    label: string;
    type: TipoValor;
    value: KpiMetricValue;
  }[];
  /** What had been reached of the goals that are told by the day, when that day began. */
  antes?: { readonly [Meta in MetaPorDia]?: number };
  /** The goals in force when it was computed. */
  goalSignature?: string;
  /** When it was computed. */
  updatedAt: number;
  /** The server's summaries that it was read from. */
  materializedGeneration?: string;
  materializedRevision?: number;
}

/** A stored result as it is, if it has a value and isn't older than `maxAge` milliseconds. */
export function freshCachedValue<Resultado extends { value?: unknown; updatedAt?: number }>(
  guardado: Resultado | null | undefined,
  maxAge: number,
  ahora: number,
): Resultado | undefined {
  if (!guardado || ahora - (guardado.updatedAt ?? 0) > maxAge) return undefined;
  return esValor(guardado.value) ? guardado : undefined;
}

function esValor(valor: unknown): valor is KpiMetricValue {
  return typeof valor === "number" || typeof valor === "string";
}

export function esResultadoDeTarjeta(valor: unknown): valor is KpiCardResult {
  return (
    esRegistro(valor) &&
    esValor(valor.value) &&
    typeof valor.updatedAt === "number" &&
    Number.isFinite(valor.updatedAt) &&
    valor.updatedAt > 0
  );
}

/** The elements that fit into so many characters of JSON, in their order. One that doesn't fit makes room for others. */
export function trimToJsonBudget<Elemento>(elementos: readonly Elemento[], presupuesto: number): Elemento[] {
  let usados = 2;
  return elementos.filter((elemento) => {
    const tamano = JSON.stringify(elemento).length + 1;
    if (usados + tamano > presupuesto) return false;
    usados += tamano;
    return true;
  });
}

/** Where a card's key says what: the key is a list of all that its figure depends on. */
export const KPI_CARD_KEY_FIELDS = {
  definition: 0,
  day: 4,
  id: 5,
  field: 6,
  goal: 12,
  revision: 23,
  user: 25,
  scope: 26,
} as const;

const CAMPOS_DE_CLAVE = 28;
const VERSION = 2;

/** Under this a result is stored: one record serves a card whatever its goal and however its orders change. */
export function normalizeKpiCardKey(claveDeTarjeta: string): string {
  const campos: unknown = JSON.parse(claveDeTarjeta);
  if (!Array.isArray(campos)) return "";
  const fields = campos.with(KPI_CARD_KEY_FIELDS.goal, "").with(KPI_CARD_KEY_FIELDS.revision, "");
  return JSON.stringify({ version: VERSION, fields });
}

export function parseKpiCardKey(guardada: string): readonly unknown[] | undefined {
  try {
    const leida: unknown = JSON.parse(guardada);
    if (!esRegistro(leida) || leida.version !== VERSION || !Array.isArray(leida.fields)) return undefined;
    return leida.fields.length === CAMPOS_DE_CLAVE ? leida.fields : undefined;
  } catch {
    return undefined;
  }
}

/** By what a dashboard looks for a card's result of today. */
export interface TarjetaBuscada {
  dia: Dia;
  cardId: string;
  fieldKey: string;
  definition: string;
  userId: string;
  viewScope: string;
}

export function esClaveDe(guardada: string, buscada: TarjetaBuscada): boolean {
  const campos = parseKpiCardKey(guardada);
  const { definition, day, id, field, user, scope } = KPI_CARD_KEY_FIELDS;
  return (
    campos !== undefined &&
    campos[definition] === buscada.definition &&
    campos[day] === buscada.dia &&
    campos[id] === buscada.cardId &&
    campos[field] === buscada.fieldKey &&
    campos[user] === `user:${buscada.userId}` &&
    campos[scope] === `scope:${buscada.viewScope}`
  );
}
