import type { Dia } from "../../../tiempo";
import { GLOBAL_START, toDateKey } from "../../calendario/periodos";
import type { PedidoKpi } from "../../contexto";
import { esVendido } from "../../lectura/estados";
import { recordarPorLista } from "../../memoria";
import { esDeUnAmbito, type LoteVentas } from "../lote";
import { summarizeOrderWindow } from "../ventana";

/** The orders that a chart is made of, of any day and state. */
export function pedidosDelGrafico(lote: LoteVentas): readonly PedidoKpi[] {
  return esDeUnAmbito(lote) ? lote.propios : lote.todos;
}

/** The window of a chart; without a first day it is open. */
export function ventanaDelGrafico({ start, end }: LoteVentas): { start: Dia; end: Dia } {
  return { start: start || GLOBAL_START, end };
}

export const vendidos = recordarPorLista((pedidos: readonly PedidoKpi[]): readonly PedidoKpi[] =>
  pedidos.filter(esVendido),
);

/** The chart's orders of its window. */
export function enVentana(lote: LoteVentas): readonly PedidoKpi[] {
  const { start, end } = ventanaDelGrafico(lote);
  return summarizeOrderWindow(pedidosDelGrafico(lote), start, end).all;
}

export function vendidosEnVentana(lote: LoteVentas): readonly PedidoKpi[] {
  return vendidos(enVentana(lote));
}

export function diaDe({ fecha }: PedidoKpi): Dia {
  return toDateKey(fecha);
}

export const SIN_DATOS = "Sin datos";
export const SIN_DATOS_CERO = "Sin datos::0";
