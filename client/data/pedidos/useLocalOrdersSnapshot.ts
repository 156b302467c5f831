/*
 * Loads the orders of a handle and a range of days, and derives in each render what a view may
 * show of them. A new `load` object starts the effect, which takes a snapshot, shows its headers
 * first and its full orders after, and releases it when the next load begins or the view goes.
 * Failures other than a superseded query raise `attempt` after a wait, which makes a new load.
 */
import { useCallback, useEffect, useMemo, useState } from "react";
import type { LocalFirstOrders } from "./consultasCliente";
import {
  acquireLocalOrdersSnapshot,
  type LocalOrdersSnapshotResult,
  localOrdersSnapshotKey,
  peekLocalOrdersSnapshot,
  type SnapshotOptions,
} from "./instantaneaKpi";
import type { LocalOrder } from "./registroPedido";
import { SupersededKpiQueryError, scheduleLocalRetry } from "./reintento";

export interface LocalOrdersView {
  /** Perhaps of an older revision, so that figures stay on display while the next ones load. */
  orders: LocalOrder[] | null;
  /** The orders are those of the present revision, with their items. */
  ready: boolean;
  /** The same, perhaps still without items. */
  headersReady: boolean;
  error: unknown;
  retry: () => void;
}

interface Shown {
  result: LocalOrdersSnapshotResult;
  /** The items are still being read. */
  isInterim: boolean;
}

/** The orders of some days for a view, following the device's orders as they change. */
export function useLocalOrdersSnapshot(
  handle: LocalFirstOrders | null,
  { dateFrom, dateTo, headersOnly }: SnapshotOptions = {},
): LocalOrdersView {
  const [attempt, setAttempt] = useState(0);
  const [shown, setShown] = useState<Shown | null>(null);
  // A failure remembers its load, so that it is no longer reported once another load has taken its
  // place.
  const [failure, setFailure] = useState<{ error: unknown; load: object } | null>(null);
  const retry = useCallback(() => setAttempt((count) => count + 1), []);

  // Depends on the single options, not on their object: a caller may pass a new object in each
  // render without starting a new load. `attempt` is there so that a retry makes one although
  // nothing else changed.
  const load = useMemo(() => {
    if (!handle) return null;
    const options = { dateFrom, dateTo, headersOnly };
    return { handle, options, key: localOrdersSnapshotKey(handle, options), attempt };
  }, [handle, dateFrom, dateTo, headersOnly, attempt]);

  useEffect(() => {
    if (!load) return;
    const { key, handle, options } = load;
    let isCurrent = true;
    setFailure(null);
    const { promise, onHeaders, release } = acquireLocalOrdersSnapshot(handle, options);
    onHeaders((headers) => {
      const result = { key, revision: handle.revision, headers, orders: headers };
      // With `headersOnly` the headers are already the whole answer, and nothing is interim.
      setShown({ result, isInterim: !options.headersOnly });
    });
    promise.then(
      (result) => {
        if (isCurrent) setShown({ result, isInterim: false });
      },
      (error: unknown) => {
        if (isCurrent) setFailure({ error, load });
      },
    );
    // A promise that settles after this must not overwrite what the next load shows.
    return () => {
      isCurrent = false;
      release();
    };
  }, [load]);

  const error = failure && failure.load === load ? failure.error : null;
  const isSuperseded = error instanceof SupersededKpiQueryError;
  const mustRetry = error !== null && !isSuperseded;
  // A retry makes a new load, which sets `mustRetry` back to false. A second failure therefore
  // turns it true again and starts another wait.
  useEffect(() => (mustRetry ? scheduleLocalRetry(retry) : undefined), [mustRetry, retry]);

  const key = handle && localOrdersSnapshotKey(handle, { dateFrom, dateTo, headersOnly });
  const isShown = shown !== null && shown.result.key === key;
  const result = isShown ? shown.result : peekLocalOrdersSnapshot(key ?? "");
  // Orders of revision 0 under a handle of revision 1 are still returned, but do not count as
  // ready.
  const headersReady = handle !== null && result?.revision === handle.revision && !isSuperseded;
  return {
    orders: result?.orders ?? null,
    headersReady,
    ready: headersReady && !(isShown && shown.isInterim),
    error: isSuperseded ? null : error,
    retry,
  };
}
