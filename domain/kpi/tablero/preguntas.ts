import { sumarDias } from "../../tiempo";
import type { CommercialCycle } from "../calendario/cicloComercial";
import { countBusinessDays } from "../calendario/diasHabiles";
import type { KpiMetricContext } from "../contexto";
import { type ClaveDeIndicador, canonicalMetricKey } from "../indicadores";
import {
  claveQueSeSuma,
  contextoDeReto,
  midePorDia,
  type PlanDeTarjeta,
  type RetoDeTarjeta,
} from "./planDeTarjeta";

/** A figure over some days, for whoever answers it: the device, or the published sums. */
export interface Pregunta {
  clave: string;
  contexto: KpiMetricContext;
}

/** Goals that are told by the day: what is left of them spreads over the days that are left. */
export type MetaPorDia = "ciclo" | "reto" | "comercial";

/** All that a card has to know to show its figure, its challenge and its goals. */
export interface PreguntasDeTarjeta {
  valor: Pregunta;
  reto: Pregunta | null;
  secundarias: readonly Pregunta[];
  /** What had been reached of each goal when the day began. */
  antes: { readonly [Meta in MetaPorDia]?: Pregunta };
}

export function preguntasDeTarjeta(
  plan: PlanDeTarjeta,
  ciclo: CommercialCycle,
  contexto: KpiMetricContext,
): PreguntasDeTarjeta {
  const { tarjeta, clave, reto } = plan;
  const diaria = clave === "meta_diaria";
  const delReto = diaria && reto ? antesDelReto(reto, contexto) : undefined;
  const comercial = diaria && ciclo.challenge ? retoComercial(ciclo.challenge) : undefined;
  const delComercial = comercial && antesDelReto(comercial, contexto);
  return {
    valor: { clave, contexto },
    reto: reto && { clave: reto.clave, contexto: contextoDeReto(contexto, reto) },
    secundarias: tarjeta.subMetrics.map(({ fieldKey }) => ({ clave: fieldKey, contexto })),
    antes: {
      ...(midePorDia(plan) && { ciclo: antesDelCiclo(ciclo, contexto) }),
      ...(delReto && { reto: delReto }),
      ...(delComercial && { comercial: delComercial }),
    },
  };
}

export function todasLasPreguntas({ valor, reto, secundarias, antes }: PreguntasDeTarjeta): Pregunta[] {
  return [valor, ...(reto ? [reto] : []), ...secundarias, ...Object.values(antes)];
}

function antesDelCiclo({ startDate, endDate }: CommercialCycle, contexto: KpiMetricContext): Pregunta {
  const ayer = sumarDias(contexto.hoy, -1);
  const hasta = ayer < endDate ? ayer : endDate;
  return { clave: "ven_ventas_para_meta", contexto: entre(contexto, startDate, hasta) };
}

const CON_RETO_DIARIO: ReadonlySet<string> = new Set<ClaveDeIndicador>([
  "ventas_totales",
  "meta_mensual",
  "meta_diaria",
]);

/** Undefined for a challenge that isn't told by the day, and on its first one. */
function antesDelReto(reto: RetoDeTarjeta, contexto: KpiMetricContext): Pregunta | undefined {
  const { start, end, clave } = reto;
  const hasta = contexto.hoy > end ? end : sumarDias(contexto.hoy, -1);
  if (!seMidePorDia(reto) || hasta < start) return undefined;
  return { clave, contexto: entre(contextoDeReto(contexto, reto), start, hasta) };
}

export function seMidePorDia({ claveElegida, meta }: RetoDeTarjeta): boolean {
  return CON_RETO_DIARIO.has(canonicalMetricKey(claveElegida)) && meta > 0;
}

function entre(contexto: KpiMetricContext, startDate: string, endDate: string): KpiMetricContext {
  return {
    ...contexto,
    startDate,
    endDate,
    kpiPeriod: "CUSTOM",
    kpiCustomStartDate: startDate,
    kpiCustomEndDate: endDate,
  };
}

/** What the company wants to reach in its cycle besides its goals, measured as a card's own challenge is. */
export function retoComercial({
  startDate: start,
  endDate: end,
  includeSaturdays,
  excludedDates,
  fieldKey,
  targetValue,
}: NonNullable<CommercialCycle["challenge"]>): RetoDeTarjeta {
  const regla = { includeSaturdays, excludedDates };
  return {
    start,
    end,
    regla,
    claveElegida: fieldKey,
    clave: claveQueSeSuma(fieldKey),
    meta: targetValue,
    diasHabiles: countBusinessDays(start, end, regla),
  };
}
