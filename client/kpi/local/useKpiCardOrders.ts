import { useMemo } from "react";
import {
  filterOrdersBySeller,
  type KpiWindow,
  planKpiOrderQueries,
} from "#domain/kpi/local/consultaDePedidos";
import { type LocalFirstOrders, type LocalOrder, useLocalOrdersSnapshot } from "../../data/pedidos";

export interface KpiCardOrdersOptions {
  /** The card may read its own orders. */
  enabled: boolean;
  /** The card is on the screen. */
  active: boolean;
  /** All that the card shows: its figure, its challenge, its secondary figures. */
  claves: readonly string[];
  ventanas: readonly KpiWindow[];
  ciclo: KpiWindow | null;
  /** Only for one seller's own view. */
  vendedor?: { id: string; nombre: string } | null;
  conLineas?: boolean;
}

export interface KpiCardOrders {
  /** False: the card waits for the orders of the whole dashboard. */
  supported: boolean;
  orders: readonly LocalOrder[];
  /** Those of the card's seller. */
  dataP: readonly LocalOrder[];
  ready: boolean;
  error: unknown;
  retry: () => void;
}

const SIN_PEDIDOS: readonly LocalOrder[] = [];

/** A card's own orders from the device's copy: only the days that it shows, and without lines where it needs none. */
export function useKpiCardOrders(
  localOrders: LocalFirstOrders | null,
  { enabled, active, claves, ventanas, ciclo, vendedor = null, conLineas = false }: KpiCardOrdersOptions,
): KpiCardOrders {
  const plan = enabled ? planKpiOrderQueries(claves, ventanas, ciclo, conLineas) : null;
  const consulta = plan?.details ?? plan?.headers ?? undefined;
  const handle = plan ? localOrders : null;
  const { orders, ready, error, retry } = useLocalOrdersSnapshot(handle, active, consulta);
  const leidos = orders ?? SIN_PEDIDOS;
  const id = vendedor?.id;
  const nombre = vendedor?.nombre;
  const dataP = useMemo(
    () => (id === undefined ? leidos : filterOrdersBySeller(leidos, id, nombre)),
    [leidos, id, nombre],
  );
  return { supported: plan !== null, orders: leidos, dataP, ready: plan !== null && ready, error, retry };
}
