import { aNumero } from "../../numero";
import { aTexto, enMinusculas } from "../../texto";
import type { Dia } from "../../tiempo";
import {
  esResultadoDeTarjeta,
  freshCachedValue,
  type KpiCardResult,
  trimToJsonBudget,
} from "../resultadoDeTarjeta";

/** The rules of the results that a device remembers for its dashboards, so that they open with figures. */

export type ResultadosPorFirma = ReadonlyMap<string, unknown>;

export const CARD_RESULT_MAX_AGE_MS = 172_800_000;
const CARD_RESULT_STORAGE_BUDGET = 700_000;
const CARD_RESULT_MEMORY_BUDGET = 12_000_000;

/** A stored result, if it can be shown. */
export function leerResultado(guardado: unknown, ahora: number): KpiCardResult | null {
  if (!esResultadoDeTarjeta(guardado)) return null;
  if (!freshCachedValue(guardado, CARD_RESULT_MAX_AGE_MS, ahora)) return null;
  const { subMetrics, materializedRevision, ...resto } = guardado;
  return {
    ...resto,
    subMetrics: Array.isArray(subMetrics) ? subMetrics : [],
    ...(Number.isFinite(materializedRevision) && { materializedRevision: aNumero(materializedRevision) }),
  };
}

export interface ResultadoBuscado {
  cardId: string;
  fieldKey: string;
  /** Each stands somewhere in the signature. */
  fichas: readonly string[];
  /** Empty: whatever it is. */
  contrato?: string;
  dia?: Dia;
  desde?: Dia;
  hasta?: Dia;
}

/** The newest result of the same card under another goal or another state of the orders. */
export function resultadoParecido(
  entradas: ResultadosPorFirma,
  { cardId, fieldKey, fichas, contrato = "", dia = "", desde = "", hasta = "" }: ResultadoBuscado,
  ahora: number,
): KpiCardResult | null {
  const id = cardId.trim();
  const clave = enMinusculas(fieldKey);
  if (id === "" && clave === "") return null;
  const buscadas = fichas.map(enMinusculas);
  const exactos = [
    [0, contrato],
    [4, dia],
    [9, desde],
    [10, hasta],
  ] as const;
  let mejor: KpiCardResult | null = null;
  for (const [firma, guardado] of entradas) {
    const resultado = leerResultado(guardado, ahora);
    if (!resultado || (mejor && resultado.updatedAt <= mejor.updatedAt)) continue;
    const campos = leerFirma(firma);
    if (!campos || exactos.some(([lugar, valor]) => valor !== "" && aTexto(campos[lugar]) !== valor))
      continue;
    if (id !== "" ? aTexto(campos[5]) !== id : enMinusculas(campos[6]) !== clave) continue;
    const planos = new Set(campos.map(enMinusculas));
    if (buscadas.every((ficha) => planos.has(ficha))) mejor = resultado;
  }
  return mejor;
}

function leerFirma(firma: string): readonly unknown[] | null {
  try {
    const leida: unknown = JSON.parse(firma);
    return Array.isArray(leida) ? leida : null;
  } catch {
    return null;
  }
}

/** What stays in memory and what goes to storage: the newest of each card, as far as there is room. */
export function recortarResultados(entradas: ResultadosPorFirma, limite: number, ahora: number) {
  const vigentes = [...entradas]
    .map(([firma, guardado]) => ({ entrada: [firma, guardado] as const, hora: horaDe(guardado) }))
    .filter(({ hora }) => ahora - hora <= CARD_RESULT_MAX_AGE_MS)
    .sort((a, b) => b.hora - a.hora)
    .slice(0, limite)
    .map(({ entrada }) => entrada);
  return {
    paraGuardar: trimToJsonBudget(vigentes, CARD_RESULT_STORAGE_BUDGET),
    enMemoria: trimToJsonBudget(vigentes, CARD_RESULT_MEMORY_BUDGET),
  };
}

function horaDe(guardado: unknown): number {
  return esResultadoDeTarjeta(guardado) ? guardado.updatedAt : 0;
}
