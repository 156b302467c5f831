import { startTransition, useEffect, useRef, useState } from "react";
import type { Fields } from "#domain/documents";
import type { BackendQuery } from "../../backend";
import { askAgain } from "../../base/refusal";
import { backendDb, waitForAuthReady } from "../backendSession";
import { LISTEN_AGAIN_MS } from "./useConfigDocument";

interface LiveCollectionOptions {
  orderByField?: string;
  orderDirection?: "asc" | "desc";
  limitNum?: number;
  enabled?: boolean;
}

/** A small collection, as it is on the server at every moment. */
export function useLiveCollection<Item>(
  collectionName: string,
  transform: (record: Fields & { id: string }) => Item,
  { orderByField, orderDirection = "asc", limitNum, enabled = true }: LiveCollectionOptions = {},
): { data: Item[]; loading: boolean; answered: boolean } {
  const [data, setData] = useState<Item[]>([]);
  const [loading, setLoading] = useState(true);
  const [answered, setAnswered] = useState(false);
  const currentTransform = useRef(transform);
  currentTransform.current = transform;

  useEffect(() => {
    if (!enabled) return;
    let stop: () => void = () => undefined;
    let open = true;
    const fail = (what: string) => (error: unknown) => {
      console.error(`[Docstore] ${what} in ${collectionName}:`, error);
      if (!open) return;
      setLoading(false);
      stop();
      stop = askAgain(error, LISTEN_AGAIN_MS, start);
    };
    const query: BackendQuery = {
      collection: collectionName,
      ...(orderByField ? { orderBy: { field: orderByField, direction: orderDirection } } : {}),
      ...(limitNum ? { limit: limitNum } : {}),
    };
    const start = () => {
      listen().catch(fail("start listener failed"));
    };
    const listen = async () => {
      await waitForAuthReady();
      if (!open) return;
      stop = backendDb.listen(
        query,
        ({ documents }) =>
          startTransition(() => {
            setData(
              documents.map((document) => currentTransform.current({ ...document.data, id: document.id })),
            );
            setLoading(false);
            setAnswered(true);
          }),
        fail("onSnapshot error"),
      );
    };
    setLoading(true);
    start();
    return () => {
      open = false;
      stop();
    };
  }, [collectionName, orderByField, orderDirection, limitNum, enabled]);

  return { data, loading: enabled && loading, answered: enabled && answered };
}
