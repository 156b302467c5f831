/*
 * Turns a card's indicator, context and scope into the single request put to the published
 * figures. The key is made canonical first, because both the choice of days and the request rest
 * on it. Missing lists become empty ones, while optional fields without a value are left out.
 */
import { GLOBAL_START } from "../calendario/periodos";
import type { KpiMetricContext } from "../contexto";
import { canonicalMetricKey, type KpiScopeType } from "../indicadores";
import type { KpiValueRequest } from "../resumenes/peticion";
import { ALL_TIME_CHART_KEYS } from "./necesidades";

/** For whom a card asks; `ambitoId` is empty for the whole company. */
export interface AlcanceDeCifra {
  ambito: KpiScopeType;
  ambitoId: string;
}

/** The question that a card would compute on the device, as it is put to the published figures. */
export function peticionDeResumen(
  clave: string,
  contexto: KpiMetricContext,
  { ambito, ambitoId }: AlcanceDeCifra,
): KpiValueRequest {
  const canonica = canonicalMetricKey(clave);
  // Looked up by the canonical key, so an alias of a listed chart gets all days too: a context of
  // one week still asks from GLOBAL_START to `hoy`.
  const completo = ALL_TIME_CHART_KEYS.has(canonica);
  const { commercialCycleStartDate, commercialCycleEndDate } = contexto;
  // An absent start or end goes as an empty string and an absent goal as 0.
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
    ...(commercialCycleStartDate && { commercialCycleStartDate }),
    ...(commercialCycleEndDate && { commercialCycleEndDate }),
  };
}
