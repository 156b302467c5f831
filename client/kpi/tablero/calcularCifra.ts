/*
 * Answers all the questions of a card at once and puts the answers together as its result. Each
 * question goes to one of three places: a seller's running counts, the computation on this device
 * or the published sums. No error is caught on the way, so a single question without an answer
 * rejects the whole card instead of showing it half filled.
 */
import type { PedidoKpi } from "#domain/kpi/contexto";
import { canonicalMetricKey } from "#domain/kpi/indicadores";
import { getOperationalKpiValue, LOCAL_OPERATIONAL_KEYS } from "#domain/kpi/local/contadoresDeVendedor";
import type { KpiMetricValue } from "#domain/kpi/motor";
import type { KpiCardResult } from "#domain/kpi/resultadoDeTarjeta";
import type { EdicionDeResumenes } from "#domain/kpi/tablero/cifraMostrada";
import type { CoberturaDeResumenes } from "#domain/kpi/tablero/coberturaDeResumenes";
import { type AlcanceDeCifra, peticionDeResumen } from "#domain/kpi/tablero/peticionDeResumen";
import type { PlanDeTarjeta } from "#domain/kpi/tablero/planDeTarjeta";
import type { Pregunta, PreguntasDeTarjeta } from "#domain/kpi/tablero/preguntas";
import { aNumero } from "#domain/numero";
import { serverNow } from "../../data";
import type { OperationalKpiTotalsView } from "../local/useOperationalKpiTotals";
import { calculateKpiMetricSoon, prepararPedidosKpi } from "../motor";
import { cifrasHasta, requestMaterializedKpiValue } from "../resumenes";

/** What a card asks, and whom. */
export interface ConsultaDeTarjeta {
  plan: PlanDeTarjeta;
  preguntas: PreguntasDeTarjeta;
  /**
   * When undefined, the result carries no goalSignature at all.
   */
  firmaDeMeta: string | undefined;
  /** What the published sums answer; everything else is computed here. */
  cobertura: CoberturaDeResumenes;
  alcance: AlcanceDeCifra;
  /**
   * Marks the result with its generation and revision, but only if the coverage uses the sums.
   */
  edicion: EdicionDeResumenes | null;
  /** A seller's running counts, on the card that goes by them. */
  contadores: OperationalKpiTotalsView | null;
}

/** All that a card shows, from one source. Fails when something of it can't be answered: then it isn't known. */
export async function calcularCifra(consulta: ConsultaDeTarjeta): Promise<KpiCardResult> {
  const { plan, preguntas, firmaDeMeta, cobertura, edicion } = consulta;
  // reto may be missing. Its answer is then null and the result gets no challengeValue, while a
  // challenge of 0 does get one.
  const { valor, reto, secundarias, antes } = preguntas;
  const responder = (pregunta: Pregunta) => responderA(pregunta, consulta);
  const [value, challengeValue, deSecundarias, alEmpezar] = await Promise.all([
    responder(valor),
    reto && responder(reto),
    Promise.all(secundarias.map(responder)),
    Promise.all(
      Object.entries(antes).map(async ([meta, pregunta]) => [meta, aNumero(await responder(pregunta))]),
    ),
  ]);
  // The secondary answers keep the order of plan.tarjeta.subMetrics, because they are matched by
  // position. The time is read only now, after all answers have arrived.
  return {
    value,
    ...(challengeValue !== null && { challengeValue }),
    subMetrics: plan.tarjeta.subMetrics.map((submetrica, lugar) => ({
      ...submetrica,
      value: deSecundarias[lugar] ?? 0,
    })),
    ...(alEmpezar.length > 0 && { antes: Object.fromEntries(alEmpezar) }),
    ...(firmaDeMeta !== undefined && { goalSignature: firmaDeMeta }),
    updatedAt: cobertura.usa ? cifrasHasta() : serverNow(),
    ...(cobertura.usa &&
      edicion && { materializedGeneration: edicion.generation, materializedRevision: edicion.revision }),
  };
}

async function responderA(
  { clave, contexto }: Pregunta,
  { cobertura, alcance, contadores }: ConsultaDeTarjeta,
): Promise<KpiMetricValue> {
  const canonica = canonicalMetricKey(clave);
  // The running counts come before the sums, even for a key that the sums could answer.
  if (contadores && LOCAL_OPERATIONAL_KEYS.has(canonica)) {
    return getOperationalKpiValue(contadores, canonica, contexto.startDate ?? "", contexto.endDate ?? "");
  }
  // The orders have to be prepared before the computation starts, so this waits for them.
  if (!cobertura.responde(clave)) {
    await preparar(contexto.globalPeds ?? SIN_PEDIDOS);
    return calculateKpiMetricSoon(clave, contexto);
  }
  // Null means that the sum isn't there yet. It becomes an error, as a 0 would look like a real
  // figure.
  const respuesta = await requestMaterializedKpiValue(peticionDeResumen(clave, contexto, alcance));
  if (respuesta === null) throw new Error(`El resumen materializado de ${clave} aún no está disponible.`);
  return respuesta;
}

/**
 * One shared list, so that contexts without orders find the same entry in preparados; a new []
 * each time would never be found there.
 */
const SIN_PEDIDOS: readonly PedidoKpi[] = [];
/**
 * Goes by the identity of the list, not its content. Questions that run together over the same
 * list share one preparation, and the entry can go when nobody holds the list any more.
 */
const preparados = new WeakMap<readonly PedidoKpi[], Promise<void>>();

function preparar(pedidos: readonly PedidoKpi[]): Promise<void> {
  const empezado = preparados.get(pedidos);
  if (empezado) return empezado;
  const trabajo = prepararPedidosKpi(pedidos);
  preparados.set(pedidos, trabajo);
  return trabajo;
}
