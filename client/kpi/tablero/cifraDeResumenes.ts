/*
 * Builds a card's result from the server's summaries and fills the gaps on this device. The main
 * figure, the challenge and the secondary figures are requested together. Only the main one can
 * fail the card for lack of a summary; the others fall back to a local computation or, without the
 * records for it, to what the card showed before. The previous result also guards against a sudden
 * 0.
 */
import type { KpiMetricContext } from "#domain/kpi/contexto";
import type { KpiMetricValue } from "#domain/kpi/motor";
import type { KpiCardResult } from "#domain/kpi/resultadoDeTarjeta";
import {
  conservaSuValor,
  type EdicionDeResumenes,
  EMPTY_CARD_RESULT,
} from "#domain/kpi/tablero/cifraMostrada";
import type { CoberturaDeResumenes } from "#domain/kpi/tablero/coberturaDeResumenes";
import { type AlcanceDeCifra, peticionDeResumen } from "#domain/kpi/tablero/peticionDeResumen";
import { contextoDeReto, type PlanDeTarjeta } from "#domain/kpi/tablero/planDeTarjeta";
import { serverNow } from "../../data";
import { calculateKpiMetricSoon } from "../motor";
import { requestMaterializedKpiValue } from "../resumenes";

/** A card's figures from the server's summaries; what these don't answer is computed here, where that can be done. */
export interface ConsultaDeResumenes extends AlcanceDeCifra {
  plan: PlanDeTarjeta;
  contexto: KpiMetricContext;
  firmaDeMeta: string | undefined;
  cobertura: CoberturaDeResumenes;
  edicion: EdicionDeResumenes;
  /**
   * Null when the card has shown nothing yet; EMPTY_CARD_RESULT then supplies the earlier values.
   */
  anterior: KpiCardResult | null;
  /** The records are there from which a figure can be computed. */
  datosListos: boolean;
}

export async function pedirResumenes(consulta: ConsultaDeResumenes): Promise<KpiCardResult> {
  const { plan, contexto, cobertura, edicion, firmaDeMeta } = consulta;
  const anterior = consulta.anterior ?? EMPTY_CARD_RESULT;
  const { tarjeta, clave, reto } = plan;
  // Gets the previous result as it came, with its null, and not the empty one that replaces it
  // above.
  const conserva = conservaSuValor(consulta.anterior, firmaDeMeta, edicion);
  const alcance = { ambito: consulta.ambito, ambitoId: consulta.ambitoId };

  const pedir = (una: string, deUna: KpiMetricContext) =>
    requestMaterializedKpiValue(peticionDeResumen(una, deUna, alcance));
  // Without the records a computation would have nothing to go by, so the value passed as siNo is
  // returned.
  const calcular = async (una: string, deUna: KpiMetricContext, siNo: KpiMetricValue) =>
    consulta.datosListos ? await calculateKpiMetricSoon(una, deUna) : siNo;
  // Keeps an earlier positive figure when the summary says 0 and conserva holds. With 120 before,
  // an answer of 0 shows 120 and an answer of 90 shows 90; with 0 before, 0 stays 0.
  const noVacia = (respuesta: KpiMetricValue, antes: KpiMetricValue) =>
    respuesta === 0 && conserva && Number(antes) > 0 ? antes : respuesta;

  const principal = async (): Promise<KpiMetricValue> => {
    if (!cobertura.principal) return calcular(clave, contexto, anterior.value);
    const respuesta = await pedir(clave, contexto);
    // Thrown even if the records are there: a main figure that the summaries cover isn't computed
    // here instead.
    if (respuesta === null) throw new Error(`El resumen materializado de ${clave} aún no está disponible.`);
    return noVacia(respuesta, anterior.value);
  };
  const delReto = async (): Promise<KpiMetricValue | undefined> => {
    if (!reto) return undefined;
    const suyo = contextoDeReto(contexto, reto);
    // A failed request counts as no answer, so a challenge can't bring the card down with it.
    const respuesta = cobertura.reto ? await pedir(reto.clave, suyo).catch(() => null) : null;
    // Only null leads to the computation; an answered 0 is taken.
    return respuesta ?? (await calcular(reto.clave, suyo, anterior.challengeValue ?? 0));
  };
  const secundaria = async (fieldKey: string): Promise<KpiMetricValue> => {
    // Found by its key and not by its position, so it survives a card whose secondary figures were
    // reordered.
    const antes = anterior.subMetrics.find((una) => una.fieldKey === fieldKey)?.value ?? 0;
    const respuesta = cobertura.responde(fieldKey) ? await pedir(fieldKey, contexto).catch(() => null) : null;
    return respuesta === null ? calcular(fieldKey, contexto, antes) : noVacia(respuesta, antes);
  };

  // The secondary figures come last and in the order of the card, since valores is read by
  // position below.
  const [value, challengeValue, ...valores] = await Promise.all([
    principal(),
    delReto(),
    ...tarjeta.subMetrics.map(({ fieldKey }) => secundaria(fieldKey)),
  ]);
  return {
    value,
    ...(challengeValue !== undefined && { challengeValue }),
    subMetrics: tarjeta.subMetrics.map((submetrica, lugar) => ({
      ...submetrica,
      value: valores[lugar] ?? 0,
    })),
    ...(firmaDeMeta !== undefined && { goalSignature: firmaDeMeta }),
    updatedAt: serverNow(),
    materializedGeneration: edicion.generation,
    materializedRevision: edicion.revision,
  };
}
