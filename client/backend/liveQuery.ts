/*
 * Keeps a local copy of one query's result and reports it whenever the live connection brings
 * changes. Each delivery is applied to the copy first and then reported together with what
 * changed. Lost connections and pending writes alter only the state around the data, which is
 * reported separately and more sparingly. Both subscriptions end together, through the returned
 * function.
 */
import { type DocumentRecord, decodeFields, sameValue } from "#domain/documents";
import type { LiveChange, Query } from "#domain/protocol";
import { notify } from "../base/notify";
import type { LiveConnection } from "./connection";
import { BackendError } from "./failure";
import type { PendingWrites } from "./pendingWrites";
import type { BackendFailure, ListenOptions, QuerySnapshot, Unsubscribe } from "./types";

type Changes = QuerySnapshot["changes"];

/**
 * One listener's view of its result. It hears nothing before the server's first answer: an empty list that nobody
 * has confirmed would look like data that is gone.
 */
export function listenQuery(
  connection: LiveConnection,
  pending: PendingWrites,
  query: Query,
  onSnapshot: (snapshot: QuerySnapshot) => void,
  onError: (failure: BackendFailure) => void = () => undefined,
  { includeMetadataChanges = false, onLost = () => undefined }: ListenOptions = {},
): Unsubscribe {
  // Null until the first answer, unlike an empty list, which is a confirmed result.
  let documents: DocumentRecord[] | null = null;
  let fromCache = true;
  let completeUntil = 0;
  let reported = { fromCache: true, hasPendingWrites: false };

  const report = (changes: Changes) => {
    if (!documents) return;
    reported = { fromCache, hasPendingWrites: pending.touch(query.collection, documents) };
    // The list is copied, so a listener that sorts its own doesn't disturb the order that later
    // indexes rely on.
    const snapshot = { documents: [...documents], changes, completeUntil, ...reported };
    notify(() => onSnapshot(snapshot));
  };

  const reportState = () => {
    if (!documents) return;
    const hasPendingWrites = pending.touch(query.collection, documents);
    // Whoever was told of a pending write is also told of its end: some wait for it.
    const settled = reported.hasPendingWrites && !hasPendingWrites;
    const changed = reported.fromCache !== fromCache || reported.hasPendingWrites !== hasPendingWrites;
    // Without `includeMetadataChanges` only the end of a pending write is reported, with an empty
    // list of changes.
    if (changed && (includeMetadataChanges || settled)) report([]);
  };

  const stopListening = connection.listen({
    query,
    onChanges(received, { reset, until }) {
      fromCache = false;
      completeUntil = until;
      const before = documents ?? [];
      // After a reset the delivery holds the whole result, so it is built from nothing and
      // compared with the earlier one; otherwise everything would be reported as added.
      const next = applyChanges(reset ? [] : before, received);
      documents = next;
      report(reset ? differences(before, next) : namedChanges(received, before));
    },
    onLost() {
      // Set before reporting. The documents stay, now marked as coming from the cache.
      fromCache = true;
      reportState();
      notify(onLost);
    },
    onFailure({ code, message }) {
      stopWatchingWrites();
      notify(() => onError(new BackendError(code, message)));
    },
  });
  const stopWatchingWrites = pending.onChange(reportState);
  return () => {
    stopListening();
    stopWatchingWrites();
  };
}

/**
 * Changes apply in order, each index counting in the list as the previous ones left it. In [a, b,
 * c], a modified "a" with index 2 is taken out, leaving [b, c], and put back as [b, c, a].
 */
function applyChanges(current: readonly DocumentRecord[], changes: readonly LiveChange[]): DocumentRecord[] {
  const documents = [...current];
  for (const change of changes) {
    if (change.type !== "added") {
      const id = change.type === "removed" ? change.id : change.document.id;
      const index = documents.findIndex((document) => document.id === id);
      // An unknown id gives -1, with which `splice` would remove the last document.
      if (index >= 0) documents.splice(index, 1);
    }
    if (change.type !== "removed") documents.splice(change.index, 0, recordOf(change));
  }
  return documents;
}

function recordOf({ document }: Exclude<LiveChange, { type: "removed" }>): DocumentRecord {
  return { id: document.id, data: decodeFields(document.data) };
}

function namedChanges(changes: readonly LiveChange[], before: readonly DocumentRecord[]): Changes {
  return changes.flatMap((change): Changes => {
    if (change.type !== "removed") return [{ type: change.type, document: recordOf(change) }];
    // A removal names only the id, so the record comes from the list before the change; an unknown
    // one is not reported.
    const document = before.find(({ id }) => id === change.id);
    return document ? [{ type: "removed", document }] : [];
  });
}

/** What happened while the connection was away. */
function differences(before: readonly DocumentRecord[], after: readonly DocumentRecord[]): Changes {
  const known = new Map(before.map((document) => [document.id, document]));
  const changes: Changes = [];
  for (const document of after) {
    const earlier = known.get(document.id);
    // What is still in the map after the loop is gone from the result. From [a, b] to [b changed,
    // c] this gives: a removed, b modified, c added. A mere change of position isn't listed.
    known.delete(document.id);
    if (!earlier) changes.push({ type: "added", document });
    else if (!sameValue(earlier.data, document.data)) changes.push({ type: "modified", document });
  }
  return [...[...known.values()].map((document) => ({ type: "removed" as const, document })), ...changes];
}
