import { GLOBAL_START } from "#domain/kpi/calendario/periodos";
import type { KpiMetricContext } from "#domain/kpi/contexto";
import { canonicalMetricKey, type KpiScopeType } from "#domain/kpi/indicadores";
import type { KpiMetricValue } from "#domain/kpi/motor";
import type { KpiCardResult } from "#domain/kpi/resultadoDeTarjeta";
import type { KpiValueRequest } from "#domain/kpi/resumenes/peticion";
import {
  conservaSuValor,
  type EdicionDeResumenes,
  EMPTY_CARD_RESULT,
} from "#domain/kpi/tablero/cifraMostrada";
import type { CoberturaDeResumenes } from "#domain/kpi/tablero/coberturaDeResumenes";
import { ALL_TIME_CHART_KEYS } from "#domain/kpi/tablero/necesidades";
import { contextoDeReto, type PlanDeTarjeta } from "#domain/kpi/tablero/planDeTarjeta";
import { serverNow } from "../../data";
import { calculateKpiMetricSoon } from "../motor";
import { requestMaterializedKpiValue } from "../resumenes";

/** A card's figures from the server's summaries; what these don't answer is computed here, where that can be done. */
export interface ConsultaDeResumenes {
  plan: PlanDeTarjeta;
  contexto: KpiMetricContext;
  firmaDeMeta: string | undefined;
  cobertura: CoberturaDeResumenes;
  ambito: KpiScopeType;
  ambitoId: string;
  edicion: EdicionDeResumenes;
  anterior: KpiCardResult | null;
  /** The records are there from which a figure can be computed. */
  datosListos: boolean;
}

export function peticionDeResumen(
  clave: string,
  contexto: KpiMetricContext,
  { ambito, ambitoId }: Pick<ConsultaDeResumenes, "ambito" | "ambitoId">,
): KpiValueRequest {
  const canonica = canonicalMetricKey(clave);
  const completo = ALL_TIME_CHART_KEYS.has(canonica);
  return {
    fieldKey: canonica,
    startDate: completo ? GLOBAL_START : (contexto.startDate ?? ""),
    endDate: completo ? contexto.hoy : (contexto.endDate ?? ""),
    scopeType: ambito,
    ...(ambitoId !== "" && { scopeId: ambitoId }),
    achievements: contexto.achievements ?? [],
    users: contexto.adminUsers ?? [],
    visits: contexto.globalVisits ?? [],
    clients: contexto.clientes ?? [],
    catalog: contexto.catalogo ?? [],
    user: contexto.userContext ?? null,
    targetValue: Number(contexto.targetValue ?? 0),
    ...(contexto.targetSource && { targetSource: contexto.targetSource }),
    ...(contexto.targetMetricKey && { targetMetricKey: contexto.targetMetricKey }),
    remuneracionRules: contexto.remuneracionRules ?? [],
    includeSaturdays: contexto.includeSaturdays ?? false,
    excludedDates: contexto.excludedDates ?? [],
  };
}

export async function pedirResumenes(consulta: ConsultaDeResumenes): Promise<KpiCardResult> {
  const { plan, contexto, cobertura, edicion, firmaDeMeta } = consulta;
  const anterior = consulta.anterior ?? EMPTY_CARD_RESULT;
  const { tarjeta, clave, reto } = plan;
  const conserva = conservaSuValor(consulta.anterior, firmaDeMeta, edicion);
  const alcance = { ambito: consulta.ambito, ambitoId: consulta.ambitoId };

  const pedir = (una: string, deUna: KpiMetricContext) =>
    requestMaterializedKpiValue(peticionDeResumen(una, deUna, alcance));
  const calcular = async (una: string, deUna: KpiMetricContext, siNo: KpiMetricValue) =>
    consulta.datosListos ? await calculateKpiMetricSoon(una, deUna) : siNo;
  const noVacia = (respuesta: KpiMetricValue, antes: KpiMetricValue) =>
    respuesta === 0 && conserva && Number(antes) > 0 ? antes : respuesta;

  const principal = async (): Promise<KpiMetricValue> => {
    if (!cobertura.principal) return calcular(clave, contexto, anterior.value);
    const respuesta = await pedir(clave, contexto);
    if (respuesta === null) throw new Error(`El resumen materializado de ${clave} aún no está disponible.`);
    return noVacia(respuesta, anterior.value);
  };
  const delReto = async (): Promise<KpiMetricValue | undefined> => {
    if (!reto) return undefined;
    const suyo = contextoDeReto(contexto, reto);
    const respuesta = cobertura.reto ? await pedir(reto.clave, suyo).catch(() => null) : null;
    return respuesta ?? (await calcular(reto.clave, suyo, anterior.challengeValue ?? 0));
  };
  const secundaria = async (fieldKey: string): Promise<KpiMetricValue> => {
    const antes = anterior.subMetrics.find((una) => una.fieldKey === fieldKey)?.value ?? 0;
    const respuesta = cobertura.responde(fieldKey) ? await pedir(fieldKey, contexto).catch(() => null) : null;
    return respuesta === null ? calcular(fieldKey, contexto, antes) : noVacia(respuesta, antes);
  };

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
