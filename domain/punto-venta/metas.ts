/** What a goal of a register, or a challenge of an offer, counts. */
export const METRICAS_META = ["IMPORTE", "VENTAS", "UNIDADES"] as const;

export type MetricaMeta = (typeof METRICAS_META)[number];

export type MetaPos = { activo: boolean; metrica: MetricaMeta; meta: number };

export const META_INACTIVA: MetaPos = { activo: false, metrica: "IMPORTE", meta: 0 };

export const META_MAXIMA = 10_000_000_000;

/** The smallest goal that can be set, which is also the step between two goals: sales are counted whole. */
export const PASO_META: Readonly<Record<MetricaMeta, number>> = { VENTAS: 1, IMPORTE: 0.01, UNIDADES: 0.001 };

/** Whether a goal may be switched on. One that is off may hold anything. */
export function esMetaValida({ activo, metrica, meta }: MetaPos): boolean {
  if (!activo) return true;
  const paso = PASO_META[metrica];
  const pasos = meta / paso;
  return meta >= paso && meta <= META_MAXIMA && Math.abs(pasos - Math.round(pasos)) < 1e-3;
}

export const PERIODOS_META = ["DIARIO", "SEMANAL", "MENSUAL"] as const;

export type PeriodoMeta = (typeof PERIODOS_META)[number];

export const NOMBRES_META: Readonly<Record<PeriodoMeta, string>> = {
  DIARIO: "Meta diaria",
  SEMANAL: "Meta semanal",
  MENSUAL: "Meta mensual",
};

export type MetasCaja = Record<PeriodoMeta, MetaPos>;
