import { aNumero } from "../../numero";
import { type Dia, diasEntre } from "../../tiempo";
import { GLOBAL_START } from "./periodos";

/** How a day stands within the goal of its period. Pesos, rounded, unless there is no goal. */
export interface DailyGoalProgress {
  /** The goal spread evenly over all working days. */
  baseDailyGoal: number;
  accumulatedSalesBeforeDay: number;
  salesForDay: number;
  accumulatedSalesThroughDay: number;
  /** The day itself is one of them. */
  remainingBusinessDays: number;
  /** What the day must sell so that the rest of the goal spreads evenly over the days that are left. */
  dailyGoal: number;
  /** What the goal still lacks after the day. */
  pendingSalesThroughDay: number;
  /** The day's sales against the day's goal. */
  compliancePercent: number;
}

/** The arguments are stored values: people typed some of them. `businessDayNumber` counts the day among the period's. */
export function computeDailyGoalProgress(
  goal: unknown,
  accumulatedSalesBeforeDay: unknown,
  salesForDay: unknown,
  totalBusinessDays: unknown,
  businessDayNumber: unknown,
): DailyGoalProgress {
  const meta = aNumero(goal);
  const antes = Math.max(0, aNumero(accumulatedSalesBeforeDay));
  const delDia = Math.max(0, aNumero(salesForDay));
  const dias = Math.max(0, Math.trunc(aNumero(totalBusinessDays)));
  const ordinal = Math.min(dias, Math.max(0, Math.trunc(aNumero(businessDayNumber))));
  const hasta = antes + delDia;
  if (meta <= 0 || dias === 0) {
    return {
      baseDailyGoal: 0,
      accumulatedSalesBeforeDay: antes,
      salesForDay: delDia,
      accumulatedSalesThroughDay: hasta,
      remainingBusinessDays: 0,
      dailyGoal: 0,
      pendingSalesThroughDay: 0,
      compliancePercent: 0,
    };
  }
  const quedan = dias - Math.max(0, ordinal - 1);
  const metaDelDia = Math.max(0, meta - antes) / quedan;
  return {
    baseDailyGoal: Math.round(meta / dias),
    accumulatedSalesBeforeDay: Math.round(antes),
    salesForDay: Math.round(delDia),
    accumulatedSalesThroughDay: Math.round(hasta),
    remainingBusinessDays: quedan,
    dailyGoal: Math.round(metaDelDia),
    pendingSalesThroughDay: Math.round(Math.max(0, meta - hasta)),
    compliancePercent: metaDelDia > 0 ? Math.round((delDia / metaDelDia) * 100) : 0,
  };
}

/** What each of the remaining days has to bring for a goal. */
export function dailyTargetForRemaining(goal: unknown, achieved: unknown, remainingDays: unknown): number {
  if (!esFinito(goal) || !esFinito(achieved) || !esFinito(remainingDays)) return 0;
  if (goal <= 0 || remainingDays <= 0) return 0;
  return Math.round(Math.max(0, goal - Math.max(0, achieved)) / remainingDays);
}

function esFinito(valor: unknown): valor is number {
  return typeof valor === "number" && Number.isFinite(valor);
}

/** What a window will have brought at its end if it goes on as until yesterday. */
export function projectToPeriodEnd(valor: number, start: Dia, end: Dia, hoy: Dia): number {
  if (start === GLOBAL_START || hoy >= end) return valor;
  if (hoy < start) return 0;
  const transcurridos = Math.max(1, diasEntre(start, hoy));
  return (valor / transcurridos) * (diasEntre(start, end) + 1);
}
