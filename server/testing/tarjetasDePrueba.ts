/*
 * Provides the periods and the commercial cycle that cards are tried with, and picks from a list
 * in memory the orders that a card's query asks for.
 */
import { resolveCommercialCycle } from "#domain/kpi/calendario/cicloComercial";
import { toDateKey } from "#domain/kpi/calendario/periodos";
import type { PedidoKpi } from "#domain/kpi/contexto";
import type { DefinicionKpi } from "#domain/kpi/definiciones/tarjeta";
import type { ConsultaDePedidos } from "#domain/kpi/tablero/necesidades";
import { HOY } from "./empresaAlAzar";

/** What cards ask of a company at random. */

export const PERIODOS: readonly DefinicionKpi[] = [
  { period: "MONTH" },
  { period: "LAST_MONTH" },
  { period: "TODAY" },
  { period: "ALL_TIME" },
  { period: "CUSTOM", customStartDate: "2026-02-26", customEndDate: "2026-03-25" },
];

/**
 * Built from the last entry of PERIODOS, so the custom range has to stay last there.
 */
export const CICLO = resolveCommercialCycle([{ fieldKey: "sys_ciclo_comercial", ...PERIODOS.at(-1) }], HOY);

/** The orders that a card would read, and no others. */
export function consultar(pedidos: readonly PedidoKpi[], consulta: ConsultaDePedidos | null): PedidoKpi[] {
  if (!consulta) return [];
  // Without an end date, "9" sorts after date keys such as "2026-03-25". Both ends are included.
  const { dateFrom = "", dateTo = "9", headersOnly } = consulta;
  return pedidos
    .filter(({ fecha }) => toDateKey(fecha) >= dateFrom && toDateKey(fecha) <= dateTo)
    .map((pedido) => (headersOnly ? { ...pedido, items: [] } : pedido));
}
