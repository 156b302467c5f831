import { esPedidoDe } from "../../pedidos/pedido";
import { plegar } from "../../texto";
import { type Dia, esDia } from "../../tiempo";
import { FAST_DETAIL_KPI_KEYS, isFastPathKpiSet } from "../indicadores";
import { recordarPorLista } from "../memoria";

/** Which orders a card reads for itself, so that it needn't wait for those of the whole dashboard. */

export interface KpiWindow {
  /** May be `GLOBAL_START`. */
  start: Dia;
  end: Dia;
}

/** An end that is absent is open. Exactly one of the two is asked for. */
export interface KpiOrderQueryPlan {
  headers: { dateFrom?: Dia; dateTo?: Dia; headersOnly: true } | null;
  details: { dateFrom?: Dia; dateTo?: Dia } | null;
}

/** Goals of a day are measured against what the cycle has sold before. */
const DEL_CICLO = new Set(["ven_brecha_meta", "meta_diaria", "sys_ciclo_comercial"]);

/** Null where some figure of the card needs more than its own orders. */
export function planKpiOrderQueries(
  claves: readonly string[],
  ventanas: readonly KpiWindow[],
  ciclo: KpiWindow | null,
  conLineas = false,
): KpiOrderQueryPlan | null {
  if (!isFastPathKpiSet(claves)) return null;
  const todas = ciclo && claves.some((clave) => DEL_CICLO.has(clave)) ? [...ventanas, ciclo] : ventanas;
  const extremo = (dias: readonly Dia[], posicion: 0 | -1) =>
    dias.every(esDia) ? [...dias].sort().at(posicion) : undefined;
  const dateFrom = extremo(
    todas.map(({ start }) => start),
    0,
  );
  const dateTo = extremo(
    todas.map(({ end }) => end),
    -1,
  );
  const rango = { ...(dateFrom ? { dateFrom } : {}), ...(dateTo ? { dateTo } : {}) };
  return conLineas || claves.some((clave) => FAST_DETAIL_KPI_KEYS.has(clave))
    ? { headers: null, details: rango }
    : { headers: { ...rango, headersOnly: true }, details: null };
}

const filtrados = recordarPorLista((_pedidos: readonly object[]) => new Map<string, readonly unknown[]>());

/** One seller's orders: the same list for the same orders, so that figures are computed once. */
export function filterOrdersBySeller<Pedido extends object>(
  pedidos: readonly Pedido[],
  vendedorId: string,
  vendedorNombre = "",
): readonly Pedido[] {
  const persona = new Set([vendedorId, vendedorNombre].map(plegar).filter((nombre) => nombre !== ""));
  const conocidos = filtrados(pedidos) as Map<string, readonly Pedido[]>;
  const clave = JSON.stringify([...persona]);
  const conocido = conocidos.get(clave);
  if (conocido) return conocido;
  const suyos = pedidos.filter((pedido) => esPedidoDe(pedido, persona));
  conocidos.set(clave, suyos);
  return suyos;
}
