/*
 * Loads, checks and keeps the snapshot of a client's orders and activity, in memory and in the
 * device's cache. A load first asks whether the orders are confirmed recently enough, then reuses
 * a stored snapshot of the same state or reads what is missing, and checks user and checkpoint
 * again before keeping the result. Peeking answers synchronously from memory alone. Saving lets
 * the kardex add its suggestions, on condition that the checkpoint still matches. The user is part
 * of the storage key, so a change of user during a wait shows as a changed key.
 */
import type { CrossSellSuggestion } from "#domain/clientes/kardex/historial";
import type { PedidoKardex } from "#domain/clientes/kardex/indice";
import { comoRegistro, esRegistro } from "#domain/registro";
import { aMilisegundos, DIA_MS } from "#domain/tiempo";
import { BoundedMap } from "../../base/boundedMap";
import { InFlight } from "../../base/inFlight";
import {
  applyPendingMutations,
  backendAuth,
  backendProjectId,
  isFeedCheckpointFresh,
  isOfClients,
  normalizeClientKey,
  readCachedValue,
  readClientActivityCheckpoint,
  readClientActivityRecords,
  scopedStorageKey,
  waitForAuthReady,
  writeCachedValue,
} from "../../data";
import {
  isSameRevision,
  type LocalFirstOrders,
  readActiveGeneration,
  readCheckpoint,
  readPinnedClientOrders,
  type SyncCheckpoint,
} from "../../data/pedidos";

/**
 * The history of a client as his kardex showed it last, kept on the device so that the kardex opens with it at once.
 * A snapshot belongs to one user, one client under one set of names, and one state of the device's orders.
 */
export interface ClientKardexSnapshot {
  version: 1;
  scopeHash: string;
  clientId: string;
  /**
   * A load stores them trimmed, upper-cased, distinct and sorted; a save keeps them as they were
   * handed in, so comparisons normalise both sides.
   */
  identifiers: string[];
  generationId: string;
  /** Of the orders. */
  revision: number;
  orders: readonly PedidoKardex[];
  activity: ActividadCliente;
  suggestions?: readonly CrossSellSuggestion[];
  /** The state of the orders from which the suggestions were worked out. */
  suggestionsRevision?: number;
  /**
   * The age of the activity is counted from here. Serving a stored snapshot doesn't renew it.
   */
  savedAt: number;
}

export type RegistroActividad = { id: string };
export type FuenteActividad = "visits" | "comments" | "returns" | "deliveries";
type ActividadCliente = { readonly [fuente in FuenteActividad]: readonly RegistroActividad[] };

/**
 * cacheKey leads to the source's stored records and checkpoint, coleccion to the pending changes
 * that are laid over them. A source added here must also be added to FuenteActividad and to the
 * empty activity in leerActividad.
 */
export const KARDEX_ACTIVITY_SOURCES: readonly {
  fuente: FuenteActividad;
  cacheKey: string;
  coleccion: string;
}[] = [
  { fuente: "visits", cacheKey: "app_client_visits_cache_v1", coleccion: "clientes_visitas" },
  { fuente: "comments", cacheKey: "app_client_comments_cache_v1", coleccion: "clientes_comentarios" },
  { fuente: "returns", cacheKey: "app_returns_cache_v1", coleccion: "devoluciones" },
  { fuente: "deliveries", cacheKey: "app_delivery_records_cache_v1", coleccion: "registros_entregas" },
];

/**
 * Counted after blanks and duplicates are gone.
 */
const MAX_IDENTIFICADORES = 6;
const PEDIDOS_VIGENTES_MS = 7 * DIA_MS;
/**
 * Shorter than for the orders, and counted from when the snapshot was saved, not from when the
 * server confirmed something.
 */
const ACTIVIDAD_VIGENTE_MS = 2 * DIA_MS;

const enMemoria = new BoundedMap<string, ClientKardexSnapshot>(8);
/**
 * Simultaneous requests for the same client and names share one load.
 */
const enCurso = new InFlight<ClientKardexSnapshot | null>();

function normalizarIdentificadores(identificadores: readonly string[]): string[] {
  // Makes order, case and spaces irrelevant: " c-1" and "C-1" both end as the single name C-1.
  const claves = identificadores.map((identificador) => identificador.trim().toUpperCase());
  return [...new Set(claves)].filter((clave) => clave !== "").sort();
}

function kardexSnapshotKey(scopeHash: string, clientId: string): string {
  const uid = backendAuth.currentUser?.uid ?? "";
  return scopedStorageKey(
    ["client_kardex_snapshot_v1", uid, scopeHash, clientId.trim().toUpperCase()].join(":"),
  );
}

/** The stored snapshot while it holds, else a new one. Null when the device can't vouch for the whole history. */
export async function loadClientKardex(
  scopeHash: string,
  clientId: string,
  identificadores: readonly string[] = [clientId],
): Promise<ClientKardexSnapshot | null> {
  if (!/^[0-9a-f]{64}$/.test(scopeHash) || clientId.trim() === "") return null;
  // Before this the current user may not be known yet, so the check for one has to come after it.
  await waitForAuthReady();
  const identifiers = normalizarIdentificadores(identificadores);
  if (!backendAuth.currentUser || identifiers.length < 1 || identifiers.length > MAX_IDENTIFICADORES) {
    return null;
  }
  const clave = kardexSnapshotKey(scopeHash, clientId);
  // The names belong in this key because the storage key leaves them out: two sets of names for
  // one client must not share an answer.
  return enCurso.share(JSON.stringify([clave, identifiers]), () =>
    cargar({
      clave,
      scopeHash,
      clientId,
      identifiers,
      // Works the key out again with whoever is signed in at that moment; another user gives
      // another key.
      vigente: () => kardexSnapshotKey(scopeHash, clientId) === clave,
    }),
  );
}

interface Solicitud {
  clave: string;
  scopeHash: string;
  clientId: string;
  identifiers: string[];
  /** Nobody else has signed in meanwhile. */
  vigente: () => boolean;
}

async function cargar(solicitud: Solicitud): Promise<ClientKardexSnapshot | null> {
  const { clave, scopeHash, clientId, identifiers, vigente } = solicitud;
  const ahora = Date.now();
  // A snapshot in memory spares the read of the cache, but it goes through the same checks as a
  // stored one.
  const [generacion, punto, guardada] = await Promise.all([
    readActiveGeneration(scopeHash, "pedidos"),
    readCheckpoint(scopeHash, "pedidos"),
    enMemoria.get(clave) ?? readCachedValue(clave),
  ]);
  // The checkpoint has to belong to the generation in use, and the user must still be the one who
  // asked.
  if (!generacion || punto?.generationId !== generacion.generationId || !vigente()) return null;
  if (!esReciente(aMilisegundos(punto.serverConfirmedAt), ahora, PEDIDOS_VIGENTES_MS)) return null;

  // Whatever was stored is taken as unknown until both its shape and its state have been checked.
  const conservada =
    esInstantanea(guardada) && esDelMismoEstado(guardada, solicitud, punto) ? guardada : null;
  if (conservada && esReciente(conservada.savedAt, ahora, ACTIVIDAD_VIGENTE_MS)) {
    // It may have come from the cache; from now on peekClientKardex finds it too.
    enMemoria.set(clave, conservada);
    return conservada;
  }

  const { generationId } = punto;
  // Reached with a kept snapshot when just its activity is too old: its orders are of this very
  // state and needn't be read again.
  const [actividad, orders] = await Promise.all([
    leerActividad(identifiers, ahora),
    conservada?.orders ?? readPinnedClientOrders({ scopeHash, generationId, checkpoint: punto }, identifiers),
  ]);
  // The orders may have been synchronised during the reads. Then revision and contents might not
  // belong together, and nothing is kept.
  if (!actividad || !vigente() || !isSameRevision(punto, await readCheckpoint(scopeHash, "pedidos"))) {
    return null;
  }
  const instantanea: ClientKardexSnapshot = {
    version: 1,
    scopeHash,
    clientId,
    identifiers,
    generationId,
    revision: punto.position.sequence,
    orders,
    activity: actividad,
    ...(conservada?.suggestions && {
      suggestions: conservada.suggestions,
      suggestionsRevision: conservada.suggestionsRevision,
    }),
    savedAt: ahora,
  };
  enMemoria.set(clave, instantanea);
  // Not awaited: a failed write costs the copy on the device, while the caller still gets the
  // snapshot.
  writeCachedValue(clave, instantanea).catch((fallo: unknown) =>
    console.warn("[KardexCliente] No fue posible conservar la recuperación local.", fallo),
  );
  return instantanea;
}

function esReciente(instante: number, ahora: number, vigenciaMs: number): boolean {
  // An instant of zero or one ahead of the clock doesn't count as recent, nor does an age equal to
  // the limit: with two days allowed, one millisecond less passes and two days exactly fail.
  return instante > 0 && instante <= ahora && ahora - instante < vigenciaMs;
}

/** Only this module writes under its keys, so the shape says enough; another version counts as nothing. */
function esInstantanea(valor: unknown): valor is ClientKardexSnapshot {
  if (!esRegistro(valor) || valor.version !== 1) return false;
  const { activity } = valor;
  if (!Array.isArray(valor.orders) || !Array.isArray(valor.identifiers) || !esRegistro(activity))
    return false;
  // Checked source by source because the kardex reads all four lists without asking whether they
  // exist.
  return KARDEX_ACTIVITY_SOURCES.every(({ fuente }) => Array.isArray(activity[fuente]));
}

function esDelMismoEstado(
  guardada: ClientKardexSnapshot,
  { scopeHash, clientId, identifiers }: Solicitud,
  { generationId, position }: SyncCheckpoint,
): boolean {
  return (
    guardada.scopeHash === scopeHash &&
    guardada.clientId.trim().toUpperCase() === clientId.trim().toUpperCase() &&
    guardada.generationId === generationId &&
    guardada.revision === position.sequence &&
    sonLosMismos(guardada.identifiers, identifiers)
  );
}

function sonLosMismos(unos: readonly string[], otros: readonly string[]): boolean {
  return JSON.stringify(normalizarIdentificadores(unos)) === JSON.stringify(normalizarIdentificadores(otros));
}

/** All four sources or nothing: a history with a gap would look like a quiet client. */
async function leerActividad(
  identificadores: readonly string[],
  ahora: number,
): Promise<ActividadCliente | null> {
  // Normalised with the function of the data layer, whose isOfClients compares against these keys
  // below.
  const claves = new Set(identificadores.map(normalizeClientKey));
  try {
    const fuentes = await Promise.all(
      KARDEX_ACTIVITY_SOURCES.map(async ({ fuente, cacheKey, coleccion }) => {
        const uid = backendAuth.currentUser?.uid ?? "";
        const origen = [backendProjectId, uid, scopedStorageKey(cacheKey)].join(":");
        const punto = await readClientActivityCheckpoint(origen);
        // A source without a fresh checkpoint gives null, which spoils the whole result. An empty
        // list under a fresh checkpoint is fine: it says that there is nothing.
        if (!isFeedCheckpointFresh(punto, punto?.count ?? 0, ahora)) return null;
        const indexados = await readClientActivityRecords(origen, identificadores);
        const documentos = indexados.map(({ id, ...data }) => ({ id, data }));
        // The client filter comes after the pending changes, so it judges a record as it stands
        // once they are applied.
        const registros = (await applyPendingMutations(coleccion, documentos, punto.confirmedAt))
          .map(({ id, data }) => comoRegistro(id, data))
          .filter((registro) => isOfClients(registro, claves));
        return [fuente, registros] as const;
      }),
    );
    const completas = fuentes.filter((fuente) => fuente !== null);
    if (completas.length < fuentes.length) return null;
    // Object.fromEntries loses the names of the keys for the type checker; this base supplies
    // them, and the four sources then replace its empty lists.
    const vacia: ActividadCliente = { visits: [], comments: [], returns: [], deliveries: [] };
    return { ...vacia, ...Object.fromEntries(completas) };
  } catch (fallo) {
    console.warn("[KardexCliente] No se pudo recuperar la actividad local.", fallo);
    return null;
  }
}

/** What is in memory, for the first frame. With a handle or names it must have been made for exactly these. */
export function peekClientKardex(
  scopeHash: string,
  clientId: string,
  orders?: LocalFirstOrders | null,
  identificadores?: readonly string[],
): ClientKardexSnapshot | null {
  if (scopeHash === "" || clientId === "" || !backendAuth.currentUser) return null;
  const instantanea = enMemoria.get(kardexSnapshotKey(scopeHash, clientId));
  if (!instantanea || (identificadores && !sonLosMismos(instantanea.identifiers, identificadores)))
    return null;
  // Without orders there is no state to compare with, and what memory holds is accepted as it is.
  const esOtroEstado =
    orders &&
    (instantanea.scopeHash !== orders.access.scopeHash ||
      instantanea.generationId !== orders.generationId ||
      instantanea.revision !== orders.revision);
  return esOtroEstado ? null : instantanea;
}

/** Keeps what the kardex has worked out, unless the device's orders have moved on since. */
export async function saveClientKardex(instantanea: ClientKardexSnapshot): Promise<void> {
  if (!backendAuth.currentUser) return;
  const { scopeHash, clientId, generationId, revision } = instantanea;
  // Taken before the wait and compared after it, so that one user's history never lands in memory
  // or cache under another's key.
  const clave = kardexSnapshotKey(scopeHash, clientId);
  const punto = await readCheckpoint(scopeHash, "pedidos");
  // With the checkpoint at 7, a snapshot worked out from revision 6 is silently given up.
  const esActual = punto?.generationId === generationId && punto.position.sequence === revision;
  if (!esActual || kardexSnapshotKey(scopeHash, clientId) !== clave) return;
  enMemoria.set(clave, instantanea);
  await writeCachedValue(clave, instantanea);
}
