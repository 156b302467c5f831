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
 * What the published sums answered last for each card, in memory and in the browser's storage: a dashboard that opens
 * again shows its figures at once.
 */

interface CardResultStore {
  entries: Map<string, unknown>;
  flushTimer: ReturnType<typeof setTimeout> | undefined;
}

const KEY = "kpi_card_results_v3";
const LIMIT = 160;

const stores = new Map<string, CardResultStore>();

/** The owner names the signed-in user and the company: each has a store of his own. */
function getCardResultStore() {
  const owner = scopedStorageKey(KEY);
  const conocido = stores.get(owner);
  if (conocido) return { store: conocido, owner };
  const guardado = [readScopedJson(KEY), readScopedJson(KEY, { storage: "session" })].find(esRegistro);
  const store = { entries: new Map<string, unknown>(Object.entries(guardado ?? {})), flushTimer: undefined };
  stores.set(owner, store);
  return { store, owner };
}

export function readCardResult(firma: string): KpiCardResult | null {
  return leerResultado(getCardResultStore().store.entries.get(firma), serverNow());
}

export function findSimilarCardResult(buscado: ResultadoBuscado): KpiCardResult | null {
  return resultadoParecido(getCardResultStore().store.entries, buscado, serverNow());
}

export function writeCardResult(firma: string, resultado: KpiCardResult): void {
  const { store, owner } = getCardResultStore();
  store.entries.set(firma, resultado);
  // A dashboard brings forty results in one turn: they are written once.
  clearTimeout(store.flushTimer);
  store.flushTimer = setTimeout(() => {
    store.flushTimer = undefined;
    if (scopedStorageKey(KEY) !== owner) return;
    const { paraGuardar, enMemoria } = recortarResultados(store.entries, LIMIT, serverNow());
    const registro = Object.fromEntries(paraGuardar);
    writeScopedJson(KEY, registro);
    writeScopedJson(KEY, registro, { storage: "session" });
    store.entries = new Map(enMemoria);
  }, 0);
}
