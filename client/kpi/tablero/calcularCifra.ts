import type { KpiMetricContext, PedidoKpi } from "#domain/kpi/contexto";
import { canonicalMetricKey } from "#domain/kpi/indicadores";
import { getOperationalKpiValue } from "#domain/kpi/local/contadoresDeVendedor";
import type { KpiMetricValue } from "#domain/kpi/motor";
import type { KpiCardResult } from "#domain/kpi/resultadoDeTarjeta";
import { LOCAL_OPERATIONAL_KEYS } from "#domain/kpi/tablero/necesidades";
import { contextoDeReto, type PlanDeTarjeta } from "#domain/kpi/tablero/planDeTarjeta";
import { serverNow } from "../../data";
import type { OperationalKpiTotalsView } from "../local/useOperationalKpiTotals";
import { calculateKpiMetricSoon, kpiMetricEngine, prepararPedidosKpi } from "../motor";

/** All that a card shows, computed from the records on the device. */

export interface CalculoDeTarjeta {
  plan: PlanDeTarjeta;
  contexto: KpiMetricContext;
  firmaDeMeta: string | undefined;
  /** A seller's running counts, for the figures that they answer. */
  contadores: OperationalKpiTotalsView | null;
}

interface Peticion {
  clave: string;
  contexto: KpiMetricContext;
}

function peticionesDe({ plan, contexto }: CalculoDeTarjeta) {
  const { tarjeta, clave, reto } = plan;
  return {
    principal: { clave, contexto },
    reto: reto && { clave: reto.clave, contexto: contextoDeReto(contexto, reto) },
    secundarias: tarjeta.subMetrics.map(({ fieldKey }) => ({ clave: fieldKey, contexto })),
  };
}

/** Undefined where the running counts don't answer. */
function deContadores(
  { clave, contexto }: Peticion,
  contadores: OperationalKpiTotalsView | null,
): number | undefined {
  const canonica = canonicalMetricKey(clave);
  if (!contadores || !LOCAL_OPERATIONAL_KEYS.has(canonica)) return undefined;
  return getOperationalKpiValue(contadores, canonica, contexto.startDate ?? "", contexto.endDate ?? "");
}

function montar(
  { plan, firmaDeMeta }: CalculoDeTarjeta,
  value: KpiMetricValue,
  challengeValue: KpiMetricValue | undefined,
  secundarias: readonly KpiMetricValue[],
): KpiCardResult {
  return {
    value,
    ...(challengeValue !== undefined && { challengeValue }),
    subMetrics: plan.tarjeta.subMetrics.map((submetrica, lugar) => ({
      ...submetrica,
      value: secundarias[lugar] ?? 0,
    })),
    ...(firmaDeMeta !== undefined && { goalSignature: firmaDeMeta }),
    updatedAt: serverNow(),
  };
}

/** At once: only for figures that cost next to nothing. */
export function calcularAhora(calculo: CalculoDeTarjeta): KpiCardResult {
  const { principal, reto, secundarias } = peticionesDe(calculo);
  const valorDe = (peticion: Peticion) =>
    deContadores(peticion, calculo.contadores) ??
    kpiMetricEngine.calculate(peticion.clave, peticion.contexto);
  return montar(calculo, valorDe(principal), reto ? valorDe(reto) : undefined, secundarias.map(valorDe));
}

const preparados = new WeakMap<readonly PedidoKpi[], Promise<void>>();

function preparar(pedidos: readonly PedidoKpi[]): Promise<void> {
  const empezado = preparados.get(pedidos);
  if (empezado) return empezado;
  const trabajo = prepararPedidosKpi(pedidos);
  preparados.set(pedidos, trabajo);
  return trabajo;
}

/** In steps, so that the page goes on answering. */
export async function calcularCifra(calculo: CalculoDeTarjeta): Promise<KpiCardResult> {
  const { principal, reto, secundarias } = peticionesDe(calculo);
  const valorDe = async (peticion: Peticion) =>
    deContadores(peticion, calculo.contadores) ??
    (await calculateKpiMetricSoon(peticion.clave, peticion.contexto));
  await preparar(calculo.contexto.globalPeds ?? SIN_PEDIDOS);
  const valor = await valorDe(principal);
  const delReto = reto ? await valorDe(reto) : undefined;
  const deSecundarias: KpiMetricValue[] = [];
  for (const peticion of secundarias) deSecundarias.push(await valorDe(peticion));
  return montar(calculo, valor, delReto, deSecundarias);
}

const SIN_PEDIDOS: readonly PedidoKpi[] = [];
