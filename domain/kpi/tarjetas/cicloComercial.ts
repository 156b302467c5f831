import type { Dia } from "../../tiempo";
import { businessDaysLeft, countBusinessDays } from "../calendario/diasHabiles";
import { GLOBAL_START, getPeriodDateRange } from "../calendario/periodos";
import type { KpiCardDefinition } from "../definiciones/tarjeta";

/** The days that a card covers and the rule for working days: for a cycle card those of the company's cycle. */
export interface CicloDeTarjeta {
  workingDays: number;
  includeSaturdays: boolean;
  startDate: Dia;
  endDate: Dia;
  excludedDates: readonly Dia[];
}

/** How much of the commercial cycle is over, in working days. */
export interface CommercialCycleProgress {
  daysElapsed: number;
  daysLeft: number;
  totalWorkingDays: number;
  /** Of all working days, unrounded. */
  porcentaje: number;
  statusText: "Inicio" | "Avanzado" | "Cierre";
}

export function commercialCycleProgress(
  tarjeta: KpiCardDefinition,
  {
    valor,
    target,
    ciclo,
    hoy,
  }: { valor: number; target: number; ciclo: CicloDeTarjeta | undefined; hoy: Dia },
): CommercialCycleProgress {
  const totalWorkingDays =
    [ciclo?.workingDays ?? 0, target].find((dias) => dias > 0) ?? diasDelPeriodo(tarjeta, hoy);
  const daysLeft = Math.min(totalWorkingDays, Math.max(0, quedanDe(ciclo, hoy, totalWorkingDays) ?? valor));
  const daysElapsed = totalWorkingDays - daysLeft;
  const porcentaje = totalWorkingDays > 0 ? (daysElapsed / totalWorkingDays) * 100 : 0;
  const statusText = porcentaje <= 40 ? "Inicio" : porcentaje <= 80 ? "Avanzado" : "Cierre";
  return { daysElapsed, daysLeft, totalWorkingDays, porcentaje, statusText };
}

/** Before the cycle all of its days are left, however they were counted. Absent where its dates aren't known. */
function quedanDe(ciclo: CicloDeTarjeta | undefined, hoy: Dia, todos: number): number | undefined {
  if (!ciclo?.startDate || !ciclo.endDate) return undefined;
  return hoy < ciclo.startDate ? todos : businessDaysLeft(ciclo.startDate, ciclo.endDate, hoy, ciclo);
}

function diasDelPeriodo(tarjeta: KpiCardDefinition, hoy: Dia): number {
  const { period, customStartDate, customEndDate, includeSaturdays, excludedDates } = tarjeta;
  const { start, end } = getPeriodDateRange(period, hoy, customStartDate, customEndDate);
  return start === GLOBAL_START ? 0 : countBusinessDays(start, end, { includeSaturdays, excludedDates });
}
