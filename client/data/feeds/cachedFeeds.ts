/*
 * Turns operational collections into live lists for the screens, each with a copy on the device. A
 * definition names the feed, its storage keys and its order; from it `createCachedFeed` makes a
 * shared source, told apart by project, user, collection and cache key. Once started, the local
 * collection feeds a list store, whose listener passes each list on together with whether it has
 * been certified. The preload subscribes to chosen feeds in turn and leaves each after its first
 * list or failure.
 */
import { type DocumentRecord, type Fields, withIsoTimes } from "#domain/documents";
import { type FeedKey, SYNC_FEED_COLLECTIONS } from "#domain/feeds";
import { aMilisegundosExactos } from "#domain/tiempo";
import { isRefusal } from "../../base/refusal";
import { withLimits } from "../../base/waiting";
import { backendAuth, backendProjectId } from "../backendSession";
import { scopedStorageKey } from "../dispositivo/scopedStorage";
import { createIndexedClientFeed } from "./clientActivityFeed";
import { deviceCopy } from "./deviceCopy";
import { asArrived, type ListOrder, sortedBy } from "./listOrder";
import { listStore } from "./listStore";
import { type LocalCollection, type LocalStore, openLocalCollection } from "./localCollection";
import { subscribeSharedSource } from "./sharedSource";
import { writeSoon } from "./writeSchedule";

/** Operational collections that screens read whole: one source and one copy on the device for all of them. */
export type FeedRecord = Fields & { id: string };

export interface CachedFeedDefinition {
  key: FeedKey;
  /** In the array cache, scoped to the user. */
  cacheKey: string;
  checkpointKey: string;
  order: ListOrder<FeedRecord>;
  /** Routes are planned anew all the time: their copy is certified at every start, and again after a failure. */
  isRoute?: boolean;
  keepAliveMs?: number;
  /** As in `LocalCollection`. */
  validForMs?: number;
  uncertified?: string;
  loadSnapshot?: LocalCollection["loadSnapshot"];
}

/**
 * Fits wherever an `OnCopy` is asked for, since a function may ignore further arguments: such
 * subscribers can't tell a certified list from the device's copy.
 */
type OnRecords = (records: FeedRecord[]) => void;
/** `certified`: this page has compared the list with the server. Until then it is as the device had it. */
type OnCopy = (records: FeedRecord[], certified: boolean) => void;
type OnError = (error: unknown) => void;
type Subscribe = (onData: OnRecords, onError?: OnError) => () => void;
/** With client keys: only the records of these clients, found by index. */
type SubscribeClients = (onData: OnRecords, onError?: OnError, clientKeys?: readonly string[]) => () => void;

const KEEP_ALIVE_MS = 300_000;
/**
 * Holds for each feed by itself, not for the whole preload: five feeds that don't answer take up
 * to 225 seconds.
 */
const PRELOAD_MS = 45_000;

/**
 * Must stand above the feeds below: they build their definitions while the module loads, and a
 * constant can't be read before its line has run.
 */
const newestFirst: ListOrder<FeedRecord> = sortedBy(
  ({ fecha }) => aMilisegundosExactos(fecha),
  (a, b) => b - a,
);

export const subscribeDeliveryRecords = clientFeed("entregas", "delivery_records");
export const subscribeReturns = clientFeed("devoluciones", "returns");
export const subscribeClientVisits = clientFeed("visitas", "client_visits");
export const subscribeClientComments = clientFeed("comentarios", "client_comments");
export const subscribeGeneralExpenses = wholeFeed("gastos", "general_expenses");
export const subscribeCachedDeliveryManifests = wholeFeed("manifiestos", "delivery_manifests");
export const subscribeAudits = wholeFeed("auditorias", "audits");
const subscribeSupplierPayments = wholeFeed("pagosProveedores", "supplier_payments");
const subscribeRouteDailyKpis = wholeFeed("kpiRutaDiaria", "route_daily_kpis");

const ROUTE_FEEDS = {
  rutas_optimizadas: "rutasOptimizadas",
  rutas_optimizadas_resumen: "rutasResumen",
  rutas: "rutasLegacy",
} as const;

export type RouteCollection = keyof typeof ROUTE_FEEDS;

export function subscribeRoutesCachedFeed(
  collection: RouteCollection,
  onData: OnCopy,
  onError?: OnError,
): () => void {
  // Made anew at each call, which does no harm to sharing: sources are told apart by a joined
  // text, not by this object. The collection's name in both keys keeps the three route lists
  // apart.
  const definition: CachedFeedDefinition = {
    key: ROUTE_FEEDS[collection],
    cacheKey: `app_routes_local_v1:${collection}`,
    checkpointKey: `app_routes_checkpoint_v1:${collection}`,
    order: asArrived(),
    isRoute: true,
  };
  return createCachedFeed(definition, onData, onError);
}

/**
 * `satisfies` checks the entries but keeps their exact names, so the preload accepts no feed that
 * is missing here.
 */
const PRELOADED = {
  entregas: subscribeDeliveryRecords,
  manifiestos: subscribeCachedDeliveryManifests,
  gastos: subscribeGeneralExpenses,
  pagosProveedores: subscribeSupplierPayments,
  kpiRutaDiaria: subscribeRouteDailyKpis,
} satisfies Partial<Record<FeedKey, Subscribe>>;

/**
 * Brings these feeds one after another, so that the screens which need them find them running. One that fails doesn't
 * hold up the next.
 */
export async function preloadOperationalFeeds(names: readonly (keyof typeof PRELOADED)[]): Promise<void> {
  const failures: unknown[] = [];
  for (const name of new Set(names)) {
    await firstData(PRELOADED[name]).catch((error: unknown) => failures.push(error));
  }
  // Looked at only after every feed has had its turn. Refusals are passed over; of the other
  // failures the first is thrown.
  const failure = failures.find((error) => !isRefusal(error));
  if (failure) throw failure;
}

async function firstData(subscribe: Subscribe): Promise<void> {
  // Does nothing until `subscribe` has returned: if that throws, the promise rejects and the
  // clean-up below still has something to call.
  let stop: () => void = () => undefined;
  // The first list settles it, whether certified or not, and later ones change nothing.
  const received = new Promise<void>((resolve, reject) => {
    stop = subscribe(() => resolve(), reject);
  });
  const onTimeout = () => new Error("La precarga operativa excedió el tiempo permitido.");
  // Unsubscribes after success, failure and timeout alike. That the screens still find the feed
  // running rests on the `keepAliveMs` given to the shared source.
  await withLimits(received, { timeoutMs: PRELOAD_MS, onTimeout }).finally(() => stop());
}

/**
 * "returns" gives `app_returns_cache_v1` and `app_returns_checkpoint_v1`. Under a changed name the
 * copies already on devices would no longer be found.
 */
function definitionOf(key: FeedKey, name: string): CachedFeedDefinition {
  return {
    key,
    cacheKey: `app_${name}_cache_v1`,
    checkpointKey: `app_${name}_checkpoint_v1`,
    order: newestFirst,
  };
}

function wholeFeed(key: FeedKey, name: string): Subscribe {
  const definition = definitionOf(key, name);
  return (onData, onError) => createCachedFeed(definition, onData, onError);
}

function clientFeed(key: FeedKey, name: string): SubscribeClients {
  const subscribeList = wholeFeed(key, name);
  // An empty list of client keys also takes the indexed way; only leaving the argument out gives
  // the whole collection.
  return (onData, onError, clientKeys) =>
    clientKeys
      ? createIndexedClientFeed(definitionOf(key, name), onData, onError, clientKeys, subscribeList)
      : subscribeList(onData, onError);
}

export function createCachedFeed(
  definition: CachedFeedDefinition,
  onData: OnCopy,
  onError?: OnError,
): () => void {
  const { key, cacheKey, isRoute = false, keepAliveMs = KEEP_ALIVE_MS } = definition;
  const { validForMs, loadSnapshot } = definition;
  const collection = SYNC_FEED_COLLECTIONS[key];
  // Part of the source's key, so that a list loaded for one user isn't handed to the next one in
  // the same page.
  const userId = backendAuth.currentUser?.uid ?? "sin-sesion";
  return subscribeSharedSource<{ records: FeedRecord[]; certified: boolean }>(
    {
      key: [backendProjectId, userId, "cached-feed", collection, cacheKey].join(":"),
      initialData: { records: [], certified: false },
      emitInitialData: false,
      keepAliveMs,
      start: (emit, fail, showCopy) => {
        // Whether any list has gone out since this start. Until then a failure is passed on to the
        // subscribers; afterwards only route feeds still report it.
        let sent = false;
        let certified = false;
        // The listener reads `certified` at each call, so the same store goes over from `showCopy`
        // to `emit` without being built anew.
        const list = listStore(listOf(definition), (records) => {
          sent = true;
          const show = certified ? emit : showCopy;
          show({ records, certified });
        });
        const store: LocalStore = {
          ...list,
          replace(records, confirmedAt) {
            // Set before the list is replaced: a listener called from within `replace` would
            // otherwise still hand the list out as a mere copy. It isn't reset until the source
            // starts again.
            certified = true;
            return list.replace(records, confirmedAt);
          },
        };
        const uncertified = definition.uncertified ?? `No fue posible certificar ${collection}.`;
        return openLocalCollection(
          {
            feedKey: key,
            store,
            uncertified,
            certifyAtEveryStart: isRoute,
            ...(validForMs !== undefined && { validForMs }),
            ...(loadSnapshot && { loadSnapshot }),
          },
          (error) => {
            console.warn(
              `[CachedFeed] Feed de ${collection} interrumpido; se conserva la caché mientras el canal reintenta.`,
              error,
            );
            // Whoever has a list keeps it; the collection goes on by itself.
            if (!sent || isRoute) fail(error ?? new Error(`No fue posible cargar ${collection}.`));
          },
        );
      },
    },
    ({ records, certified }) => onData(records, certified),
    onError,
  );
}

/**
 * The storage key is worked out once, when the source starts, and the copy keeps to it.
 */
function listOf({ cacheKey, checkpointKey, order, isRoute }: CachedFeedDefinition) {
  const key = scopedStorageKey(cacheKey);
  return {
    toItem: ({ id, data }: DocumentRecord): FeedRecord => ({
      // Routes are compared and sent back as plain records.
      ...(isRoute ? withIsoTimes(data) : data),
      id,
    }),
    // The item itself serves as data, so its `id` is among the fields, and routes keep their
    // converted times.
    toRecord: (record: FeedRecord): DocumentRecord => ({ id: record.id, data: record }),
    order,
    copy: deviceCopy<FeedRecord>({
      key,
      checkpointKey,
      // Mode or user may change while the source lives. The key worked out afresh then differs,
      // say in "luis" instead of "ana", and this answers false.
      isCurrent: () => scopedStorageKey(cacheKey) === key,
      schedule: writeSoon,
      fromStored: readFeedRecords,
    }),
  };
}

/** Lists of this kind are only written here. */
function readFeedRecords(stored: unknown[]): FeedRecord[] {
  // An entry without a text `id` is dropped by itself and the rest of the list is kept; `toRecord`
  // relies on that `id`.
  return stored.filter((record): record is FeedRecord => {
    return typeof record === "object" && record !== null && "id" in record && typeof record.id === "string";
  });
}
