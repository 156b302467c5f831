import { GLOBAL_START, getPeriodDateRange, isDateInPeriod } from "../calendario/periodos";
import type { KpiMetricContext, PedidoKpi, VisitaKpi } from "../contexto";
import { buildClientAliasMap, type ClienteKpi, findClientForRecord } from "../lectura/clientes";
import { visitDateKey } from "../lectura/contactos";
import { recordarPorListas } from "../memoria";
import { NADIE } from "./tipos";
import { type OrderWindowSummary, summarizeOrderWindow } from "./ventana";

/** What all figures of sales begin with. */
export interface LoteVentas {
  contexto: KpiMetricContext;
  /** TODAY, MONTH …, or empty for a window that was chosen by its days. */
  periodo: string;
  /** The window. `start` may be `GLOBAL_START`; either may be empty. */
  start: string;
  end: string;
  /** The commercial cycle, else the window. */
  cicloDesde: string;
  cicloHasta: string;
  /** All orders, and those of the card's scope. */
  todos: readonly PedidoKpi[];
  propios: readonly PedidoKpi[];
}

export function prepararVentas(contexto: KpiMetricContext, clave: string): LoteVentas {
  const { hoy, peds = NADIE, globalPeds = peds, clientes = NADIE, chartAnalysis } = contexto;
  const periodo = leerCodigo(contexto.kpiPeriod || contexto.period);
  const rango = periodo
    ? getPeriodDateRange(periodo, hoy, contexto.kpiCustomStartDate, contexto.kpiCustomEndDate)
    : { start: "", end: "" };
  const sinComienzo = chartAnalysis && clave.startsWith("chart_");
  const start = sinComienzo ? GLOBAL_START : contexto.startDate || rango.start;
  const end = contexto.endDate || rango.end;
  const canonicos = (pedidos: readonly PedidoKpi[]) =>
    chartAnalysis ? conClienteCanonico(pedidos, clientes) : pedidos;
  return {
    contexto,
    periodo,
    start,
    end,
    cicloDesde: contexto.commercialCycleStartDate || start,
    cicloHasta: contexto.commercialCycleEndDate || end,
    todos: canonicos(globalPeds),
    propios: canonicos(peds),
  };
}

/** Whether a figure is of one seller or one client, not of the company. */
export function esDeUnAmbito({ contexto }: LoteVentas | LoteOperaciones): boolean {
  return Boolean(contexto.forcedContextId?.trim() || contexto.userContext);
}

/** Some cards say "this year". */
function leerCodigo(codigo = ""): string {
  const texto = codigo.trim().toUpperCase();
  if (texto === "DAY" || texto === "HOY") return "TODAY";
  return texto.startsWith("THIS_") ? texto.slice("THIS_".length) : texto;
}

/** Whoever explores a chart must not find one client under two codes. */
const conClienteCanonico = recordarPorListas(
  (pedidos: readonly PedidoKpi[], clientes: readonly ClienteKpi[]): readonly PedidoKpi[] => {
    const porAlias = buildClientAliasMap(clientes);
    return pedidos.map((pedido) => {
      const cliente = findClientForRecord(pedido, porAlias);
      const clienteId = cliente?.id || cliente?.codigo;
      return clienteId && clienteId !== pedido.clienteId ? { ...pedido, clienteId } : pedido;
    });
  },
);

export function ventanaPropia({ propios, start, end }: LoteVentas): OrderWindowSummary {
  return summarizeOrderWindow(propios, start, end);
}

export function ventanaDeTodos({ todos, start, end }: LoteVentas): OrderWindowSummary {
  return summarizeOrderWindow(todos, start, end);
}

/** What all figures of the field and the warehouse begin with. */
export interface LoteOperaciones {
  contexto: KpiMetricContext;
  start: string;
  end: string;
  /** Orders of the window, of any state. */
  pedidos: readonly PedidoKpi[];
}

export function prepararOperaciones(contexto: KpiMetricContext): LoteOperaciones {
  const { peds = NADIE, startDate: start = "", endDate: end = "" } = contexto;
  return { contexto, start, end, pedidos: summarizeOrderWindow(peds, start, end).all };
}

/** Orders that neither failed nor came back. */
export function pedidosActivos({ pedidos }: LoteOperaciones): PedidoKpi[] {
  return pedidos.filter(
    ({ estado }) => estado !== "ANULADO" && estado !== "RECHAZADO" && estado !== "DEVOLUCION",
  );
}

export function visitasDe({ contexto, start, end }: LoteOperaciones): VisitaKpi[] {
  return (contexto.visits ?? NADIE).filter((visita) => isDateInPeriod(visitDateKey(visita), start, end));
}
