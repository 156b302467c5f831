import type { IncentiveRule } from "../../incentivos/incentivo";
import { aTexto } from "../../texto";
import { type Dia, esDia } from "../../tiempo";
import { GLOBAL_START, getPeriodDateRange } from "../calendario/periodos";
import { cardFieldKeys } from "../definiciones/claves";
import { isCommercialCycleKpi, leerTarjeta } from "../definiciones/lectura";
import type { DefinicionKpi } from "../definiciones/tarjeta";
import {
  canonicalMetricKey,
  getMetricDataSources,
  isSnapshotMetric,
  isSnapshotMetricForScope,
  type KpiScopeType,
  type MetricDataSource,
  metricNeedsOrders,
  targetKindOfMetric,
} from "../indicadores";
import { sePagaPorRegistros } from "../pago";

/** Which records a card needs before its figure can be computed on the device. */

/** Charts whose reader chooses the period himself: they always get all days. */
export const ALL_TIME_CHART_KEYS: ReadonlySet<string> = new Set([
  "chart_historico_ventas",
  "chart_historico_clientes",
  "chart_clientes_activos",
  "chart_historico_entregas",
  "chart_entregas_tendencia",
  "chart_pdv_presencia",
  "chart_historico_vendedores",
  "chart_vendedores_ranking",
  "chart_rutas_comparativo",
  "chart_historico_productos",
  "chart_categorias_venta",
  "chart_segmentos",
  "chart_clientes_segmentos",
]);

export const INVENTORY_KEYS: ReadonlySet<string> = new Set([
  "inv_valor_total",
  "inv_stock_critico",
  "inv_low_stock",
  "inv_salud_inventario",
]);

export const ROUTE_VISIT_KEYS: ReadonlySet<string> = new Set([
  "mer_cumplimiento_ruta",
  "chart_rutas_visitas",
  "op_visitas_total",
  "ven_conteo_no_ventas",
  "ven_no_ventas",
  "op_tasa_efectividad",
]);

/** A seller's running counts on the device answer these. */
export const LOCAL_OPERATIONAL_KEYS: ReadonlySet<string> = new Set([
  "op_visitas_total",
  "ven_conteo_no_ventas",
  "ven_no_ventas",
  "op_tasa_efectividad",
  "op_pedidos_total",
]);

const CON_ZONAS: ReadonlySet<string> = new Set([
  "ven_top_zona",
  "chart_vendedores_ranking",
  "chart_historico_vendedores",
  "chart_historico_ventas",
  "chart_segmentos",
  "chart_clientes_segmentos",
  "chart_historico_productos",
  "chart_productos_top",
  "chart_entregas_tendencia",
  "chart_historico_entregas",
]);

const CON_MANIFIESTOS: ReadonlySet<string> = new Set([
  "des_pedidos_entregados",
  "des_total_pedidos_manifiesto",
  "des_entrega_perfecta",
  "des_conteo_perfectas",
  "des_reenvio_count",
  "des_reenvio_pct",
  "des_parciales_count",
  "des_parciales_pct",
  "des_parciales_valor",
  "des_bultos_promedio",
  "des_puntualidad",
  "des_conteo_puntuales",
]);

/** Orders without their lines are enough for these. */
const SOLO_CABECERAS: ReadonlySet<string> = new Set([
  "ventas_totales",
  "pedidos_totales",
  "fin_ticket_promedio",
  "ven_conteo_anulaciones",
  "meta_mensual",
]);

export function tieneClave(
  definicion: DefinicionKpi,
  claves: ReadonlySet<string> | ((clave: string) => boolean),
): boolean {
  const esta = typeof claves === "function" ? claves : (clave: string) => claves.has(clave);
  return cardFieldKeys(definicion).some(esta);
}

export const necesitaZonas = (definicion: DefinicionKpi) => tieneClave(definicion, CON_ZONAS);
export const necesitaManifiestos = (definicion: DefinicionKpi) => tieneClave(definicion, CON_MANIFIESTOS);
export const necesitaAuditorias = (definicion: DefinicionKpi) =>
  tieneClave(definicion, (clave) => clave.startsWith("chart_pdv_") || clave === "cal_audit_pdv");
export const cardNeedsOrders = (definicion: DefinicionKpi) => tieneClave(definicion, metricNeedsOrders);

/** Bonuses for units of some products, and for visits, are counted from records that no summary holds. */
export function respondeElResumen(
  clave: string,
  ambito: KpiScopeType,
  incentivos: readonly IncentiveRule[],
): boolean {
  return (
    isSnapshotMetricForScope(clave, ambito) && !(esDeBonos(clave) && incentivos.some(sePagaPorRegistros))
  );
}

function esDeBonos(clave: string): boolean {
  return canonicalMetricKey(clave) === "inc_bonos_ganados";
}

/**
 * What the summaries answer needs no records, but for the figures that they know only roughly: a day's goal goes by
 * the sales of the days before, and the best zone by where each client is.
 */
const TAMBIEN_PEDIDOS: ReadonlySet<string> = new Set(["meta_diaria", "ven_top_zona"]);

export function cardDataSources(
  definicion: DefinicionKpi,
  ambito: KpiScopeType,
  conResumenes = true,
  incentivos: readonly IncentiveRule[] = [],
): MetricDataSource[] {
  const fuentes = cardFieldKeys(definicion).flatMap((clave) => {
    const sinResumen =
      isSnapshotMetric(clave) && !(conResumenes && respondeElResumen(clave, ambito, incentivos));
    const pagaVisitas = incentivos.some(({ metricType }) => metricType === "VISITS_COUNT");
    return [
      ...getMetricDataSources(clave),
      ...(sinResumen && esDeBonos(clave) && pagaVisitas ? (["visitas"] as const) : []),
      ...(sinResumen || TAMBIEN_PEDIDOS.has(canonicalMetricKey(clave)) ? (["pedidos"] as const) : []),
    ];
  });
  // What is left of a challenge is told by the day: the summaries know whole windows.
  if (definicion.isChallenge === true) fuentes.push("pedidos");
  return [...new Set(fuentes)].sort();
}

/** Whether a figure counts visits, where no summary answers it. */
export function cuentaVisitas(clave: string): boolean {
  return ROUTE_VISIT_KEYS.has(clave) || getMetricDataSources(clave).includes("visitas");
}

/** Whether the orders' headers answer all of the card. */
export function isHeaderOnlyCard(definicion: DefinicionKpi): boolean {
  const claves = cardFieldKeys(definicion).map(canonicalMetricKey);
  const { targetSource, targetValue } = leerTarjeta(definicion);
  if (isCommercialCycleKpi(definicion) || definicion.isChallenge === true) return false;
  if (targetSource === "INCENTIVES") return false;
  const metaDeCuotas = !targetSource && claves.some(targetKindOfMetric) && targetValue <= 0;
  return !metaDeCuotas && claves.every((clave) => SOLO_CABECERAS.has(clave));
}

/** Only stock, which needs no orders. */
export function esSoloInventario(definicion: DefinicionKpi): boolean {
  const claves = cardFieldKeys(definicion);
  const conMeta = !["", "MANUAL"].includes(aTexto(definicion.targetSource));
  if (isCommercialCycleKpi(definicion) || definicion.isChallenge === true || conMeta) return false;
  return claves.length > 0 && claves.every((clave) => INVENTORY_KEYS.has(clave));
}

export interface ConsultaDePedidos {
  headersOnly?: true;
  dateFrom?: Dia;
  dateTo?: Dia;
}

/** The least that a dashboard reads of the device's orders: no lines, and no days that no card shows. */
export function headerOnlyOrderQuery(tarjetas: readonly DefinicionKpi[], hoy: Dia): ConsultaDePedidos {
  if (tarjetas.length === 0 || !tarjetas.every(isHeaderOnlyCard)) return {};
  const rangos = tarjetas.map(leerTarjeta).map(({ period, customStartDate, customEndDate }) => {
    return getPeriodDateRange(period, hoy, customStartDate, customEndDate);
  });
  const dias = rangos.flatMap(({ start, end }) => [start, end]);
  if (dias.includes(GLOBAL_START) || !dias.every(esDia)) return { headersOnly: true };
  dias.sort();
  return { headersOnly: true, dateFrom: dias.at(0) ?? hoy, dateTo: dias.at(-1) ?? hoy };
}
