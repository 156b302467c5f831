import type { LiveChange, Query } from "#domain/protocol";
import { checkQuery } from "../documents/checkQuery";
import { queryKey } from "../documents/matchQuery";
import { readBounded } from "../documents/mostDocuments";
import type { PlacedResult, ProjectStore } from "../documents/store";
import { Turns } from "../turns";
import { QueryRoutes } from "./queryRoutes";
import { type Listener, SharedQuery } from "./sharedQuery";

/** What changed in a live result. Equal queries share these objects: they are never changed after they were sent. */
export interface LiveSnapshot {
  /** The result now holds everything up to this moment. */
  until: number;
  /** The changes are the whole result as `added`: what was known before is void. */
  reset: boolean;
  changes: readonly LiveChange[];
}

/** Live queries on one project's documents. Rights are the caller's business. */
export interface LiveQueries {
  /**
   * Reports the whole result at once, also when it is empty, then one snapshot for each committed transaction that
   * changes it, by whatever copy of the server it was committed. `onFailure` ends the listener. Four results at a time
   * are read for a `person`. Answers how to stop.
   */
  listen(
    query: Query,
    onSnapshot: (snapshot: LiveSnapshot) => void,
    onFailure: (failure: Error) => void,
    person: string,
  ): () => void;
  close(): void;
}

export function openLiveQueries(store: ProjectStore): LiveQueries {
  const queries = new Map<string, SharedQuery>();
  const routes = new QueryRoutes<SharedQuery>();
  const context = {
    read: (query: Query) => readResult(store, query),
    setReading: (query: SharedQuery, reading: boolean) =>
      reading ? routes.openAll(query) : routes.closeAll(query),
    noteMembers: routes.noteMembers.bind(routes),
    turns: new Turns(4),
  };
  const unfollow = store.journal.follow({
    onTransaction(transaction) {
      for (const [query, changes] of routes.dispatch(transaction.changes))
        query.take({ transaction, changes });
    },
    onGap() {
      for (const query of queries.values()) query.renew();
    },
  });

  function sharedQuery(query: Query): SharedQuery {
    const key = JSON.stringify([
      query.collection,
      query.filters,
      query.orderBy,
      query.limit,
      query.startAfter,
    ]);
    const existing = queries.get(key);
    if (existing) return existing;
    const shared = new SharedQuery(query, context);
    queries.set(key, shared);
    routes.add(shared);
    return shared;
  }

  function leave(shared: SharedQuery, listener: Listener): void {
    shared.leave(listener);
    if (!shared.isAbandoned) return;
    if (queries.get(queryKey(shared.query)) === shared) queries.delete(queryKey(shared.query));
    routes.remove(shared, shared.memberIds);
  }

  return {
    listen(query, onSnapshot, onFailure, person) {
      const listener = { person, onSnapshot, onFailure };
      try {
        checkQuery(query);
      } catch (error) {
        queueMicrotask(() => onFailure(error instanceof Error ? error : new Error(String(error))));
        return () => undefined;
      }
      const shared = sharedQuery(query);
      shared.join(listener);
      return () => leave(shared, listener);
    },
    close() {
      unfollow();
      queries.clear();
    },
  };
}

async function readResult(store: ProjectStore, query: Query): Promise<PlacedResult> {
  // In a company in which nothing happens the last transaction may be old, and the result holds everything since.
  const { settledUntil } = store;
  const result = await readBounded(
    query,
    (bounded) => store.queryPlaced(bounded),
    ({ documents }) => documents,
  );
  await store.journal.reached(result.position);
  return { ...result, moment: Math.max(result.moment, settledUntil) };
}
