import type { IncentiveRule } from "#domain/incentivos/incentivo";
import { type AvanceIncentivo, avanceDeIncentivo } from "#domain/kpi/calculo/remuneracion";
import type { KpiMetricContext } from "#domain/kpi/contexto";

/** Null where nothing counts it; a failure says what couldn't be read. */
export type Contado = AvanceIncentivo | Error | null;

/** An order that can't be read costs one card its progress, and not the screen. */
export function contarAvance(incentivo: IncentiveRule, contexto: KpiMetricContext): Contado {
  try {
    return avanceDeIncentivo(incentivo, contexto);
  } catch (fallo) {
    console.warn("[Incentivos] No fue posible contar el avance:", fallo);
    return fallo instanceof Error ? fallo : new Error(String(fallo));
  }
}
