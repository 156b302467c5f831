import { startTransition, useEffect, useRef, useState } from "react";
import type { DocumentRecord } from "#domain/documents";
import { type CoreCollectionDefinition, coreCollection, coreProjection } from "../feeds/coreCollection";
import { openLocalCollection } from "../feeds/localCollection";

interface CoreCollectionOptions<Item extends object> extends CoreCollectionDefinition<Item> {
  enabled: boolean;
  /** Only for figures: shows `storageRecords`, or the server's file, and doesn't follow changes. */
  storageOnly?: boolean;
  storageRecords?: readonly DocumentRecord[];
}

interface CoreCollectionState<Item> {
  data: Item[];
  loading: boolean;
  /** There is a whole list, from the device or from the server. */
  ready: boolean;
}

const NO_RECORDS: readonly DocumentRecord[] = [];

export function useCoreCollection<Item extends object>({
  collectionName,
  cacheKey,
  enabled,
  transform,
  resolveId,
  storageOnly = false,
  storageRecords = NO_RECORDS,
}: CoreCollectionOptions<Item>): CoreCollectionState<Item> {
  const [state, setState] = useState<CoreCollectionState<Item>>({ data: [], loading: true, ready: false });
  // Every empty list is the same one: callers make a new one whenever they draw.
  const givenRecords = storageOnly && storageRecords.length > 0 ? storageRecords : NO_RECORDS;
  // Callers write them in place: a new function must not load everything again.
  const rules = useRef({ transform, resolveId });
  rules.current = { transform, resolveId };

  useEffect(() => {
    if (!enabled) return;
    const definition: CoreCollectionDefinition<Item> = {
      collectionName,
      cacheKey,
      transform: (record) => rules.current.transform(record),
      resolveId: (item) => rules.current.resolveId(item),
    };
    setState((current) => ({ ...current, loading: true }));
    let shown = false;
    const onItems = (data: Item[]) => {
      const show = () => setState({ data, loading: false, ready: true });
      if (shown) startTransition(show);
      else show();
      shown = true;
    };
    return openLocalCollection(
      storageOnly ? coreProjection(definition, givenRecords, onItems) : coreCollection(definition, onItems),
      (error) => {
        console.warn(
          `[CoreSync] Feed de ${collectionName} interrumpido; se conservará la caché mientras el canal reintenta.`,
          error,
        );
        setState((current) => ({ ...current, loading: false }));
      },
    );
  }, [collectionName, cacheKey, enabled, storageOnly, givenRecords]);

  return enabled ? state : { data: [], loading: false, ready: false };
}
