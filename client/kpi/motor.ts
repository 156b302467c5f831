import { createKpiMetricEngine } from "#domain/kpi/motor";

/** One for the whole page: cards that ask the same share the answer. */
export const kpiMetricEngine = createKpiMetricEngine((clave, error) => {
  console.warn("[KPI] Error calculando métrica", clave, error);
});
