/*
 * Keeps the first page of each client's credit balance in memory and on the device, and shares
 * requests that are under way. A read tries memory first and then the stored list, and checks the
 * age and shape of what it finds. A fetched first page is compared with the kept one by balance
 * version: the later balance is what the caller gets, and only the latest request may save.
 * Callers take the session key before they ask and hand it back, so that an answer arriving after
 * a change of user isn't stored.
 */
import {
  type HistorialCreditoCacheado,
  type HistorialSaldoFavor,
  isCreditHistoryStale as isStaleAt,
  isValidCreditHistoryEntry,
  versionDeSaldo,
} from "#domain/cartera/historialSaldoFavor";
import { esRegistro } from "#domain/registro";
import { BoundedMap } from "../../base/boundedMap";
import { InFlight } from "../../base/inFlight";
import { readScopedJson, writeScopedJson } from "../../data";
import { sessionScope } from "../sessionScope";

/** The first page of a client's credit balance stays on the device for a while: the same clients are opened all day. */
const MAX_CLIENTS = 8;
const STORAGE = { scope: "global" } as const;

const memory = new BoundedMap<string, HistorialCreditoCacheado>(MAX_CLIENTS);
const requests = new InFlight<HistorialSaldoFavor>();
/** The latest request for the first page of a client: an earlier one that is answered later is out of date. */
const latestFirstPage = new Map<string, symbol>();

export { sessionScope as getCreditHistoryCacheKey };

export function readCachedCreditHistory(clienteId: string): HistorialCreditoCacheado | null {
  const cacheKey = sessionScope();
  if (cacheKey === "") return null;
  const key = entryKey(cacheKey, clienteId);
  const remembered = memory.get(key);
  // An entry that has become too old in memory falls through to the stored list, where
  // `readStored` applies the same check.
  if (isValidCreditHistoryEntry(remembered, clienteId, Date.now())) return remembered;
  const stored = readStored(cacheKey).find((entry) => entry.clienteId === clienteId);
  if (!stored) return null;
  memory.set(key, stored);
  return stored;
}

export function isCreditHistoryStale(
  entrada: HistorialCreditoCacheado | null,
  saldoFavorUpdatedAt: string,
): boolean {
  return isStaleAt(entrada, saldoFavorUpdatedAt, Date.now());
}

export function saveCreditHistory(clienteId: string, historial: HistorialSaldoFavor, cacheKey: string): void {
  if (cacheKey === "" || cacheKey !== sessionScope()) return;
  const entry = { clienteId, historial, savedAt: Date.now() };
  if (!isValidCreditHistoryEntry(entry, clienteId, entry.savedAt)) return;
  // Only a strictly later version blocks the save, so the same balance read again renews
  // `savedAt`.
  if (newerCached(clienteId, historial)) return;
  memory.set(entryKey(cacheKey, clienteId), entry);
  const others = readStored(cacheKey).filter((stored) => stored.clienteId !== clienteId);
  // The entry just saved goes to the front, so the cut drops the client saved longest ago.
  writeScopedJson(cacheKey, [entry, ...others].slice(0, MAX_CLIENTS), STORAGE);
}

/** One request for each page however many screens ask; `fetch` calls the server. */
export function fetchCreditHistoryDeduped(
  clienteId: string,
  cursor: string,
  pedidoId: string,
  cacheKey: string,
  fetch: () => Promise<HistorialSaldoFavor>,
): Promise<HistorialSaldoFavor> {
  // Without a session there is no key to share or store under, so each caller makes its own
  // request.
  if (cacheKey === "") return fetch();
  return requests.share(JSON.stringify([cacheKey, clienteId, cursor, pedidoId]), () =>
    cursor === "" ? fetchFirstPage(clienteId, cacheKey, fetch) : fetch(),
  );
}

async function fetchFirstPage(
  clienteId: string,
  cacheKey: string,
  fetch: () => Promise<HistorialSaldoFavor>,
): Promise<HistorialSaldoFavor> {
  const key = entryKey(cacheKey, clienteId);
  // Requests that differ in `pedidoId` aren't shared, so two for the same first page can run at
  // once. The token tells which began last.
  const token = Symbol();
  latestFirstPage.set(key, token);
  try {
    const historial = await fetch();
    // After a change of user the cache read here would be somebody else's, so it is compared only
    // while the session is the same.
    const newer = cacheKey === sessionScope() ? newerCached(clienteId, historial) : null;
    if (newer) return newer;
    // An overtaken answer still goes to its own caller, but it isn't kept.
    if (latestFirstPage.get(key) === token) saveCreditHistory(clienteId, historial, cacheKey);
    return historial;
  } finally {
    // Runs after a failure too. A later request has put its own token here, and that one must
    // stay.
    if (latestFirstPage.get(key) === token) latestFirstPage.delete(key);
  }
}

/** The page on the device, when it shows a later balance than this one. */
function newerCached(clienteId: string, historial: HistorialSaldoFavor): HistorialSaldoFavor | null {
  const cached = readCachedCreditHistory(clienteId)?.historial;
  return cached && versionDeSaldo(cached) > versionDeSaldo(historial) ? cached : null;
}

function readStored(cacheKey: string): HistorialCreditoCacheado[] {
  const stored = readScopedJson(cacheKey, STORAGE);
  if (!Array.isArray(stored)) return [];
  const now = Date.now();
  // Entries are judged one by one, so a damaged or expired one doesn't cost the others.
  return stored.filter(
    (entry): entry is HistorialCreditoCacheado =>
      esRegistro(entry) &&
      typeof entry.clienteId === "string" &&
      isValidCreditHistoryEntry(entry, entry.clienteId, now),
  );
}

function entryKey(cacheKey: string, clienteId: string): string {
  return `${cacheKey}:${clienteId}`;
}
