/*
 * Keeps a list in React state in step with a server query: a snapshot replaces the whole list, its
 * records turned into items by the caller's function. `keepListening` waits for the session, opens
 * the listener and sees to it again after a failure. Another collection, order, limit or `enabled`
 * ends the listener, and rows already held stay until a new snapshot comes.
 */
import { startTransition, useEffect, useRef, useState } from "react";
import type { CollectionName, FieldOf, StoredIn } from "#domain/colecciones";
import type { BackendQuery } from "../../backend";
import { backendDb } from "../backendSession";
import { keepListening } from "./keepListening";

interface LiveCollectionOptions<C extends string> {
  orderByField?: FieldOf<C>;
  orderDirection?: "asc" | "desc";
  limitNum?: number;
  enabled?: boolean;
}

/** A small collection, as it is on the server at every moment. */
export function useLiveCollection<C extends string, Item>(
  collectionName: CollectionName<C>,
  transform: (record: StoredIn<C> & { id: string }) => Item,
  { orderByField, orderDirection = "asc", limitNum, enabled = true }: LiveCollectionOptions<C> = {},
): { data: Item[]; loading: boolean; answered: boolean } {
  const [data, setData] = useState<Item[]>([]);
  const [loading, setLoading] = useState(true);
  const [answered, setAnswered] = useState(false);
  // Callers write `transform` in place; as a dependency it would listen anew at every drawing. A
  // new one counts from the next snapshot on.
  const currentTransform = useRef(transform);
  currentTransform.current = transform;

  useEffect(() => {
    if (!enabled) return;
    const query: BackendQuery<C> = {
      collection: collectionName,
      ...(orderByField ? { orderBy: { field: orderByField, direction: orderDirection } } : {}),
      ...(limitNum ? { limit: limitNum } : {}),
    };
    setLoading(true);
    return keepListening(
      (fail) =>
        backendDb.listen(
          query,
          ({ documents }) =>
            startTransition(() => {
              // `id` comes last, so a stored field of that name can't replace the document's own.
              setData(documents.map(({ id, data: record }) => currentTransform.current({ ...record, id })));
              setLoading(false);
              setAnswered(true);
            }),
          fail,
        ),
      (error, hadBegun) => {
        const what = hadBegun ? "onSnapshot error" : "start listener failed";
        console.error(`[Docstore] ${what} in ${collectionName}:`, error);
        // `answered` stays as it was: an empty list with `answered` false is one the server never
        // gave.
        setLoading(false);
      },
    );
  }, [collectionName, orderByField, orderDirection, limitNum, enabled]);

  return { data, loading: enabled && loading, answered: enabled && answered };
}
