import { aNumero } from "../../numero";
import { isDateInPeriod } from "../calendario/periodos";
import type { PedidoKpi } from "../contexto";
import { esCompra, estadoGuardado, esVendido } from "../lectura/estados";
import { guardarConLimite, recordarPorLista } from "../memoria";

/** The orders of some days, and what they brought. */
export interface OrderWindowSummary {
  all: readonly PedidoKpi[];
  /** Without voided ones: a rejected or returned order was a sale. */
  valid: readonly PedidoKpi[];
  /** How many of the valid ones are purchases. */
  purchases: number;
  salesTotal: number;
  /** Of the orders that arrived: commissions are paid on these. */
  deliveredSalesTotal: number;
}

/** The cards of a dashboard share a few windows. */
const VENTANAS_POR_LISTA = 32;

const ventanasDe = recordarPorLista(
  (_pedidos: readonly PedidoKpi[]) => new Map<string, OrderWindowSummary>(),
);

export function summarizeOrderWindow(
  pedidos: readonly PedidoKpi[],
  start: string,
  end: string,
): OrderWindowSummary {
  const ventanas = ventanasDe(pedidos);
  const clave = `${start}|${end}`;
  const conocida = ventanas.get(clave);
  if (conocida) return conocida;
  const all = pedidos.filter(({ fecha }) => isDateInPeriod(fecha, start, end));
  const valid = all.filter(esVendido);
  let salesTotal = 0;
  let deliveredSalesTotal = 0;
  for (const pedido of valid) {
    const importe = aNumero(pedido.total);
    salesTotal += importe;
    if (estadoGuardado(pedido).toUpperCase() === "ENTREGADO") deliveredSalesTotal += importe;
  }
  const purchases = valid.filter(esCompra).length;
  const resumen = { all, valid, purchases, salesTotal, deliveredSalesTotal };
  guardarConLimite(ventanas, clave, resumen, VENTANAS_POR_LISTA);
  return resumen;
}
