import type { ReglaRemuneracion } from "../../incentivos/remuneracion";
import type { Dia } from "../../tiempo";
import type { CommercialCycle } from "../calendario/cicloComercial";
import { countBusinessDays, type ReglaDiasHabiles } from "../calendario/diasHabiles";
import { getPeriodDateRange, type KpiDateRange, leerPeriodo } from "../calendario/periodos";
import type { KpiMetricContext } from "../contexto";
import type { UsuarioKpi } from "../cuotas";
import type { KpiCardDefinition } from "../definiciones/tarjeta";
import { type ClaveDeIndicador, canonicalMetricKey, targetKindOfMetric } from "../indicadores";
import { resolveWorkingDayConfig } from "./textosDeTarjeta";

/** What a card measures: which figure, over which days, counted by which rule. Worked out before anything is computed. */
export interface PlanDeTarjeta {
  /** With its source of goals, and the period that it is really of. */
  tarjeta: KpiCardDefinition;
  /** The indicator as the table knows it today. */
  clave: string;
  rango: KpiDateRange;
  regla: Required<ReglaDiasHabiles>;
  diasHabiles: number;
  reto: RetoDeTarjeta | null;
}

export interface RetoDeTarjeta extends KpiDateRange {
  /** As it is computed. */
  clave: string;
  /** As it was chosen. */
  claveElegida: string;
  meta: number;
  regla: Required<ReglaDiasHabiles>;
  diasHabiles: number;
}

export interface SituacionDelPlan {
  hoy: Dia;
  ciclo: CommercialCycle;
  /** Absent on cards of the whole company. */
  usuario: UsuarioKpi | null;
  remuneracionRules: readonly ReglaRemuneracion[];
}

/** These rank the sellers of today, whatever period their card was given. */
const DE_HOY: ReadonlySet<string> = new Set<ClaveDeIndicador>([
  "ven_ventas_por_vendedor_hoy",
  "ven_ranking_diario",
]);

export function planDeTarjeta(
  original: KpiCardDefinition,
  claves: readonly string[],
  { hoy, ciclo, usuario, remuneracionRules }: SituacionDelPlan,
): PlanDeTarjeta {
  const clave = canonicalMetricKey(original.fieldKey);
  const conMeta = fuenteDeMeta(original, claves);
  const tarjeta = DE_HOY.has(clave) ? { ...conMeta, period: "TODAY" } : conMeta;
  const base = { tarjeta, clave, reto: retoDe(tarjeta, hoy) };
  if (tarjeta.isCommercialCycle) {
    const { startDate: start, endDate: end, includeSaturdays, excludedDates } = ciclo;
    const regla = { includeSaturdays, excludedDates };
    return { ...base, rango: { start, end }, regla, diasHabiles: countBusinessDays(start, end, regla) };
  }
  const propios = tarjeta.period === "CUSTOM";
  const rango = getPeriodDateRange(
    tarjeta.period,
    hoy,
    propios ? tarjeta.customStartDate : "",
    propios ? tarjeta.customEndDate : "",
  );
  const comun = resolveWorkingDayConfig(usuario, ciclo, remuneracionRules);
  // A day's goal is a share of the person's month, so his own days count, as they do for all that offers no choice of them.
  const eligeJornada = usaDiasHabiles(tarjeta) && !midePorDia(base);
  const sabados = eligeJornada ? tarjeta.includeSaturdays : undefined;
  const regla = { ...comun, includeSaturdays: sabados ?? comun.includeSaturdays };
  return { ...base, rango, regla, diasHabiles: countBusinessDays(rango.start, rango.end, regla) };
}

/** These are computed by working days, so their cards choose which days those are. */
const POR_DIAS_HABILES: ReadonlySet<string> = new Set<ClaveDeIndicador>([
  "ven_ventas_por_vendedor_hoy",
  "ven_ranking_diario",
  "sys_ciclo_comercial",
  "op_pedidos_proyectados",
  "wh_rotacion_inv",
  "log_dias_inventario",
  "log_productividad_hora",
]);

export function usaDiasHabiles({
  fieldKey,
  isChallenge,
  challengeFieldKey,
  subMetrics,
}: Pick<KpiCardDefinition, "fieldKey" | "isChallenge" | "challengeFieldKey" | "subMetrics">): boolean {
  if (fieldKey === "meta_diaria") return false;
  const claves = [fieldKey, isChallenge ? challengeFieldKey : "", ...subMetrics.map((una) => una.fieldKey)];
  return claves.some((clave) => POR_DIAS_HABILES.has(clave));
}

/** Cards from before there was a choice take their own goal, and the sellers' quotas where they have none. */
export function fuenteDeMeta(tarjeta: KpiCardDefinition, claves: readonly string[]): KpiCardDefinition {
  if (tarjeta.targetSource || !claves.some(targetKindOfMetric)) return tarjeta;
  return { ...tarjeta, targetSource: tarjeta.targetValue > 0 ? "MANUAL" : "INCENTIVES" };
}

function retoDe(tarjeta: KpiCardDefinition, hoy: Dia): RetoDeTarjeta | null {
  const claveElegida = tarjeta.challengeFieldKey || tarjeta.fieldKey;
  if (!tarjeta.isChallenge || tarjeta.challengeDeadline === "" || claveElegida === "") return null;
  const start = tarjeta.challengeStartDate || hoy;
  const end = tarjeta.challengeDeadline;
  const regla = {
    includeSaturdays: tarjeta.challengeIncludeSaturdays,
    excludedDates: tarjeta.challengeExcludedDates,
  };
  return {
    start,
    end,
    regla,
    claveElegida,
    meta: tarjeta.challengeTargetValue,
    clave: claveQueSeSuma(claveElegida),
    diasHabiles: countBusinessDays(start, end, regla),
  };
}

/** What stands under a card's title: its period, but for the sales of today, which count against a longer one. */
export function periodoDe({ clave, tarjeta }: PlanDeTarjeta): Pick<KpiCardDefinition, "period"> {
  return clave === "meta_diaria" ? { period: "TODAY" } : tarjeta;
}

const DE_VENTAS: ReadonlySet<string> = new Set<ClaveDeIndicador>([
  "meta_mensual",
  "ventas_totales",
  "meta_diaria",
  "cumplimiento_meta",
]);

/** Sales that are measured by the quotas of those who sell. */
export function midePorCuotas({ tarjeta, clave }: Pick<PlanDeTarjeta, "tarjeta" | "clave">): boolean {
  return DE_VENTAS.has(clave) && tarjeta.targetSource !== "MANUAL" && tarjeta.period !== "ALL_TIME";
}

/** Sales of a day: their goal is what the commercial cycle still lacks, spread over the days that are left. */
export function midePorDia(plan: Pick<PlanDeTarjeta, "tarjeta" | "clave">): boolean {
  return (
    midePorCuotas(plan) && (leerPeriodo(plan.tarjeta.period) === "TODAY" || plan.clave === "meta_diaria")
  );
}

/** Over several days the goal of a day is what was sold. */
export function claveQueSeSuma(clave: string): string {
  return canonicalMetricKey(clave) === "meta_diaria" ? "ventas_totales" : clave;
}

/** What the cards of a dashboard share of a context; each adds its own days and goal. */
export type DatosDeContexto = Omit<KpiMetricContext, keyof ReglaDiasHabiles | "startDate" | "endDate">;

/** With its controls on the card, a chart needs all days: its reader chooses among them. */
export function eligeDias({ tarjeta, clave }: Pick<PlanDeTarjeta, "tarjeta" | "clave">): boolean {
  return clave.startsWith("chart_") && tarjeta.chartControlsMode === "SHOW";
}

export function contextoDeTarjeta(
  plan: PlanDeTarjeta,
  ciclo: CommercialCycle,
  datos: DatosDeContexto,
): KpiMetricContext {
  const { tarjeta, rango, regla, diasHabiles } = plan;
  return {
    ...datos,
    ...(eligeDias(plan) && { chartAnalysis: true }),
    ...regla,
    startDate: rango.start,
    endDate: rango.end,
    workingDays: diasHabiles,
    targetValue: tarjeta.targetValue,
    ...(tarjeta.targetSource && { targetSource: tarjeta.targetSource }),
    targetMetricKey: tarjeta.fieldKey,
    kpiPeriod: tarjeta.period,
    kpiCustomStartDate: tarjeta.customStartDate,
    kpiCustomEndDate: tarjeta.customEndDate,
    commercialCycleStartDate: ciclo.startDate,
    commercialCycleEndDate: ciclo.endDate,
    challengeUseManualDates: tarjeta.challengeUseManualDates,
    challengeSelectedDates: tarjeta.challengeSelectedDates,
  };
}

/** The card's context over the days of a challenge. */
export function contextoDeReto(
  contexto: KpiMetricContext,
  reto: Pick<RetoDeTarjeta, "start" | "end" | "clave" | "meta" | "regla" | "diasHabiles">,
): KpiMetricContext {
  return {
    ...contexto,
    ...reto.regla,
    startDate: reto.start,
    endDate: reto.end,
    workingDays: reto.diasHabiles,
    targetValue: reto.meta,
    targetSource: "MANUAL",
    targetMetricKey: reto.clave,
    kpiPeriod: "CUSTOM",
    kpiCustomStartDate: reto.start,
    kpiCustomEndDate: reto.end,
    challengeUseManualDates: false,
    challengeSelectedDates: [],
  };
}
