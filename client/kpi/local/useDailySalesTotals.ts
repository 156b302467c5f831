/*
 * Gives React the sales totals per day of one copy of the orders, and reads them again when the
 * handle moves to another revision. The latest totals per copy and generation stay in a map of the
 * module, so a component that mounts later starts with them. A failed read keeps the earlier
 * totals beside the error and schedules another attempt, which raises a counter that the reading
 * effect depends on.
 */
import { useEffect, useReducer, useState } from "react";
import type { TotalDelDia } from "#domain/kpi/local/ventasMensuales";
import type { Dia } from "#domain/tiempo";
import {
  type LocalFirstOrders,
  readDashboardOrderTotals,
  scheduleLocalRetry,
  withLocalDbRetry,
} from "../../data/pedidos";

export interface DailySalesTotals {
  /** The device's copy of orders that they are of. */
  key: string;
  /** -1 until they were read. */
  revision: number;
  /**
   * Can be filled while `error` is set: a failed read does not take away the days known before.
   */
  days: Readonly<Record<Dia, TotalDelDia>> | null;
  error: unknown;
}

const ultimos = new Map<string, DailySalesTotals>();

function ultimosDe(key: string): DailySalesTotals {
  return ultimos.get(key) ?? { key, revision: -1, days: null, error: null };
}

/** What was sold on each day, from the totals that the device keeps beside its orders. */
export function useDailySalesTotals(handle: LocalFirstOrders | null): DailySalesTotals {
  // The revision is left out, so the previous totals stay on view while those of a newer revision
  // are read.
  const key = handle ? `${handle.access.scopeHash}:${handle.generationId}` : "";
  const [propios, setPropios] = useState(() => ultimosDe(key));
  const [intento, reintentar] = useReducer((veces: number) => veces + 1, 0);
  // Just after a change of key the state still belongs to the former copy; its figures must not
  // show under the new key, not even for one render.
  const actuales = propios.key === key ? propios : ultimosDe(key);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another attempt reads the same totals again
  useEffect(() => {
    if (!handle) return;
    const conocidos = ultimosDe(key);
    // Another component may have read this revision already.
    if (conocidos.days && conocidos.revision === handle.revision) {
      setPropios(conocidos);
      return;
    }
    const control = new AbortController();
    const { access, generationId, revision } = handle;
    withLocalDbRetry(
      () => readDashboardOrderTotals(access.scopeHash, generationId, revision),
      control.signal,
    ).then(
      (totales) => {
        const leidos = { key, revision: totales.revision, days: totales.days, error: null };
        // A slow read may end after a newer one: with revision 5 kept, a late 4 is dropped. An
        // aborted read that still completes is kept too, since its totals serve other components.
        if (ultimosDe(key).revision <= leidos.revision) ultimos.set(key, leidos);
        if (!control.signal.aborted) setPropios(ultimosDe(key));
      },
      (error: unknown) => {
        // The error stays in this component's state; the shared map holds only successful reads.
        if (!control.signal.aborted) setPropios({ ...ultimosDe(key), error });
      },
    );
    return () => control.abort();
  }, [handle, key, intento]);

  const fallo = handle !== null && actuales.error !== null;
  useEffect(() => (fallo ? scheduleLocalRetry(reintentar) : undefined), [fallo]);
  return actuales;
}
