/*
 * Combines period records of one scope in two ways. mergeSummaries adds up the periods that make a
 * window, while conSeries keeps them apart, keyed by period, and fills the daily and monthly
 * series of the longer ones from the shorter ones. Neither changes the records it is given.
 */
import { type ClaveDePeriodo, type KpiSummary, leerAmbito, MEDIDAS, TODO_EL_TIEMPO } from "./registros";

/** Several periods make one record of their sums; a single one is itself. */
export function mergeSummaries(resumenes: readonly KpiSummary[]): KpiSummary {
  const [primero, ...otros] = resumenes;
  if (!primero) return {};
  if (otros.length === 0) return { ...primero };
  // The sum has no scope, period or series, since those of one part would be wrong for the whole.
  const suma: KpiSummary = {};
  for (const campo of [...MEDIDAS, "activeClientCount"] as const) {
    suma[campo] = resumenes.reduce((total, resumen) => total + (resumen[campo] ?? 0), 0);
  }
  return suma;
}

/** Longer periods know what their days and months brought. Of a client only purchases are counted there. */
export function conSeries(resumenes: readonly KpiSummary[]): ReadonlyMap<ClaveDePeriodo, KpiSummary> {
  const periodos = new Map<ClaveDePeriodo, KpiSummary>();
  const todo: KpiSummary = { salesSeriesByDate: {}, salesSeriesByMonth: {}, activeClientCountByPeriod: {} };
  // A month sorts before its own days, "2026-03" before "2026-03-10", so its record exists when
  // they are added to it. "ALL" comes after the digits.
  const enOrden = [...resumenes].sort((a, b) => ((a.periodKey ?? "") < (b.periodKey ?? "") ? -1 : 1));
  for (const resumen of enOrden) {
    const { periodKey = "", scopeKey = "" } = resumen;
    if (periodKey === TODO_EL_TIEMPO) Object.assign(todo, resumen);
    else periodos.set(periodKey, { ...resumen, salesSeriesByDate: {} });
    const { salesTotal = 0, orderCount = 0, activeClientOrderCount = 0, activeClientCount = 0 } = resumen;
    const deCliente = leerAmbito(scopeKey).tipo === "CLIENT";
    const ventas = { salesTotal, orderCount: deCliente ? activeClientOrderCount : orderCount };
    if (periodKey.length === 7) {
      Object.assign(todo.salesSeriesByMonth ?? {}, { [periodKey]: ventas });
      Object.assign(todo.activeClientCountByPeriod ?? {}, { [periodKey]: { count: activeClientCount } });
    } else if (periodKey.length === 10) {
      // 2026-03-10 is entered in all time, in 2026-03 and in its own record. If the month has no
      // record, that entry is dropped.
      for (const padre of [todo, periodos.get(periodKey.slice(0, 7)), periodos.get(periodKey)]) {
        Object.assign(padre?.salesSeriesByDate ?? {}, { [periodKey]: ventas });
      }
    }
  }
  return periodos.set(TODO_EL_TIEMPO, todo);
}
