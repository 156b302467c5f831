import type { LiveChange, Query } from "#domain/protocol";

/** What changed in a live result. Equal queries share these objects: they are never changed after they were sent. */
export interface LiveSnapshot {
  /** The moment of the transaction that the result now shows: everything up to it is inside. */
  moment: number;
  /** The changes are the whole result as `added`: what was known before is void. */
  reset: boolean;
  changes: readonly LiveChange[];
}

/** Live queries on one project's documents. Rights are the caller's business. */
export interface LiveQueries {
  /**
   * Reports the whole result at once, also when it is empty, then one snapshot for each committed transaction that
   * changes it, by whatever copy of the server it was committed. `onFailure` ends the listener. Answers how to stop.
   */
  listen(
    query: Query,
    onSnapshot: (snapshot: LiveSnapshot) => void,
    onFailure: (failure: Error) => void,
  ): () => void;
  close(): Promise<void>;
}
