import type { IncentiveRule } from "#domain/incentivos/incentivo";
import {
  backendAuth,
  backendDb,
  readCachedArray,
  scopedStorageKey,
  subscribeConfirmedMutations,
  subscribeSharedSource,
  writeCachedArray,
} from "../data";

const CACHE_KEY = "incentive_rules_v1";

/**
 * The whole catalogue of incentives: the device's copy first, then the server's after every change. A change made on
 * this device shows as soon as the server has confirmed it.
 */
export function subscribeIncentiveRules(
  onData: (rules: IncentiveRule[]) => void,
  onError?: (error: unknown) => void,
): () => void {
  const uid = backendAuth.currentUser?.uid ?? "";
  const cacheKey = scopedStorageKey(CACHE_KEY);
  return subscribeSharedSource<IncentiveRule[]>(
    {
      key: `${cacheKey}:${uid}`,
      initialData: [],
      emitInitialData: false,
      keepAliveMs: 0,
      start: (onValue, onFailure) => follow({ uid, cacheKey }, onValue, onFailure),
    },
    onData,
    onError,
  );
}

function follow(
  { uid, cacheKey }: { uid: string; cacheKey: string },
  onValue: (rules: IncentiveRule[]) => void,
  onFailure: (error: unknown) => void,
): () => void {
  let open = true;
  let accepted = false;
  // Somebody else may have signed in on this page meanwhile: the copies are his now.
  const isCurrent = () =>
    open && backendAuth.currentUser?.uid === uid && scopedStorageKey(CACHE_KEY) === cacheKey;

  const accept = (items: unknown) => {
    if (!isCurrent()) return;
    if (!Array.isArray(items)) {
      onFailure(new Error("El catálogo de incentivos no contiene una lista válida."));
      return;
    }
    accepted = true;
    onValue(items);
    void writeCachedArray(cacheKey, items);
  };

  void readCachedArray(cacheKey).then((stored) => {
    if (stored && !accepted && isCurrent()) onValue(stored as IncentiveRule[]);
  });
  const stopWrites = subscribeConfirmedMutations("configuracion", ({ id, type, data }) => {
    if (id === "incentivosLista" && type === "upsert" && data.items !== undefined) accept(data.items);
  });
  const stopDocument = backendDb.listenDocument(
    "configuracion",
    "incentivosLista",
    ({ data, fromCache }) => {
      if (data || !fromCache) accept(data?.items ?? []);
    },
    (error) => {
      if (isCurrent()) onFailure(error);
    },
  );
  return () => {
    open = false;
    stopWrites();
    stopDocument();
  };
}
