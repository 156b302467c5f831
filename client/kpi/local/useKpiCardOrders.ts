import { useMemo } from "react";
import { filterOrdersBySeller } from "#domain/kpi/local/consultaDePedidos";
import type { ConsultaDePedidos } from "#domain/kpi/tablero/necesidades";
import { type LocalFirstOrders, type LocalOrder, useLocalOrdersSnapshot } from "../../data/pedidos";

export interface KpiCardOrdersOptions {
  /** Null where the card needs none. */
  consulta: ConsultaDePedidos | null;
  /** Only for one seller's own view. */
  vendedor?: { id: string; nombre: string } | null;
}

export interface KpiCardOrders {
  orders: readonly LocalOrder[];
  /** Those of the card's seller. */
  dataP: readonly LocalOrder[];
  ready: boolean;
  error: unknown;
  retry: () => void;
}

const SIN_PEDIDOS: readonly LocalOrder[] = [];

/** A card's own orders from the device's copy. Cards that look at the same days share them. */
export function useKpiCardOrders(
  localOrders: LocalFirstOrders | null,
  { consulta, vendedor = null }: KpiCardOrdersOptions,
): KpiCardOrders {
  const handle = consulta ? localOrders : null;
  const { orders, ready, error, retry } = useLocalOrdersSnapshot(handle, consulta ?? undefined);
  const leidos = orders ?? SIN_PEDIDOS;
  const id = vendedor?.id;
  const nombre = vendedor?.nombre;
  const dataP = useMemo(
    () => (id === undefined ? leidos : filterOrdersBySeller(leidos, id, nombre)),
    [leidos, id, nombre],
  );
  return { orders: leidos, dataP, ready, error, retry };
}
