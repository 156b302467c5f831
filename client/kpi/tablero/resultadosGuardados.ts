import type { KpiCardResult } from "#domain/kpi/resultadoDeTarjeta";
import {
  leerResultado,
  type ResultadoBuscado,
  recortarResultados,
  resultadoParecido,
} from "#domain/kpi/tablero/resultadosRecordados";
import { esRegistro } from "#domain/registro";
import { readScopedJson, scopedStorageKey, serverNow, writeScopedJson } from "../../data";

/**
 * The last result of each card, in memory and in the browser's storage: a dashboard that opens again shows its figures
 * at once. The company's and those of single users are kept apart, so that neither crowds out the other.
 */

interface CardResultStore {
  entries: Map<string, unknown>;
  flushTimer: ReturnType<typeof setTimeout> | undefined;
}

const GLOBAL = { key: "kpi_card_results_v3", limit: 160 };
const POR_USUARIO = { key: "kpi_user_card_results_v1", limit: 320 };

const stores = new Map<string, CardResultStore>();

/** The owner names the signed-in user and the company: each has a store of his own. */
export function getCardResultStore(porUsuario: boolean) {
  const { key, limit } = porUsuario ? POR_USUARIO : GLOBAL;
  const owner = scopedStorageKey(key);
  const conocido = stores.get(owner);
  if (conocido) return { store: conocido, key, limit, owner };
  const guardado = [readScopedJson(key), readScopedJson(key, { storage: "session" })].find(esRegistro);
  const store = { entries: new Map<string, unknown>(Object.entries(guardado ?? {})), flushTimer: undefined };
  stores.set(owner, store);
  return { store, key, limit, owner };
}

export function readCardResult(firma: string, porUsuario = false): KpiCardResult | null {
  const { entries } = getCardResultStore(porUsuario).store;
  const guardado = entries.get(firma) ?? (porUsuario && getCardResultStore(false).store.entries.get(firma));
  return leerResultado(guardado, serverNow());
}

export function findSimilarCardResult(buscado: ResultadoBuscado, conUsuario = false): KpiCardResult | null {
  const { entries } = getCardResultStore(false).store;
  const candidatas = conUsuario ? new Map([...entries, ...getCardResultStore(true).store.entries]) : entries;
  return resultadoParecido(candidatas, buscado, serverNow());
}

export function writeCardResult(firma: string, resultado: KpiCardResult, porUsuario = false): void {
  const { store, key, limit, owner } = getCardResultStore(porUsuario);
  store.entries.set(firma, resultado);
  // A dashboard brings forty results in one turn: they are written once.
  clearTimeout(store.flushTimer);
  store.flushTimer = setTimeout(() => {
    store.flushTimer = undefined;
    if (scopedStorageKey(key) !== owner) return;
    const { paraGuardar, enMemoria } = recortarResultados(store.entries, limit, serverNow());
    const registro = Object.fromEntries(paraGuardar);
    writeScopedJson(key, registro);
    writeScopedJson(key, registro, { storage: "session" });
    store.entries = new Map(enMemoria);
  }, 0);
}
