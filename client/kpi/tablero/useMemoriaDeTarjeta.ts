/*
 * Recalls what a card answered earlier and stores its new answers, behind one interface for two
 * kinds of source. A local source keeps results through a persisted-card hook under a scope and a
 * key made from the signature; the other reads and writes saved results by the signature itself.
 * The caller can show the recalled result at once while a new one is worked out.
 */
import { useMemo } from "react";
import { GLOBAL_START } from "#domain/kpi/calendario/periodos";
import { type KpiCardResult, normalizeKpiCardKey } from "#domain/kpi/resultadoDeTarjeta";
import { type FichasDeContexto, idDeTarjeta, metricContractTag } from "#domain/kpi/tablero/firmaDeTarjeta";
import type { PlanDeTarjeta } from "#domain/kpi/tablero/planDeTarjeta";
import type { TarjetaDeTablero } from "#domain/kpi/tablero/tarjetasDeVista";
import { usePersistedKpiCard } from "../local/usePersistedKpiCard";
import type { FuenteDeTablero } from "./entorno";
import { findSimilarCardResult, readCardResult, writeCardResult } from "./resultadosGuardados";

/** What a card's source has answered before to the same question, about the same days. */
export interface MemoriaDeTarjeta {
  /**
   * For published sums this may answer a similar question rather than the very same signature, so
   * it is something to show meanwhile, not proof of a current figure.
   */
  recordado: KpiCardResult | null;
  /** The published sums' own last answer, which may still hold. */
  exacto: () => KpiCardResult | null;
  guardar: (resultado: KpiCardResult) => void;
}

export function useMemoriaDeTarjeta(
  { definicion, tarjeta }: TarjetaDeTablero,
  {
    indice,
    plan,
    firma,
    fichas,
  }: { indice: number; plan: PlanDeTarjeta; firma: string; fichas: FichasDeContexto },
  fuente: FuenteDeTablero,
): MemoriaDeTarjeta {
  const enLocal = fuente.tipo === "local";
  const clave = useMemo(() => (enLocal ? normalizeKpiCardKey(firma) : ""), [enLocal, firma]);
  // Hooks must run in the same order at every render, so this one is called for both kinds of
  // source, with a null scope when the source isn't local.
  const { result: delTelefono, persist } = usePersistedKpiCard(enLocal ? fuente.scopeHash : null, clave);
  const { start, end } = plan.rango;
  const deResumenes = useMemo(() => {
    if (enLocal) return null;
    const mismaPregunta = {
      cardId: idDeTarjeta(tarjeta, indice),
      fieldKey: tarjeta.fieldKey,
      fichas: Object.values(fichas).filter((ficha) => ficha !== ""),
      contrato: metricContractTag(definicion),
      desde: start,
      // What was sold until yesterday is still the answer to how much it ever was.
      ...(start !== GLOBAL_START && { hasta: end }),
    };
    // The same signature is tried first; a similar question serves when that finds nothing.
    return readCardResult(firma) ?? findSimilarCardResult(mismaPregunta);
  }, [enLocal, tarjeta, definicion, indice, fichas, firma, start, end]);
  // useRespuestaDeTarjeta has exacto and guardar among its effect's dependencies, so new functions
  // at every render would start its work over again.
  return useMemo(
    () =>
      enLocal
        ? {
            recordado: delTelefono,
            // Local orders offer no shortcut: a recalled result can be shown, but the answer is
            // still computed.
            exacto: () => null,
            guardar: (resultado) => {
              persist(resultado).catch((error: unknown) =>
                console.warn("[KPI] No fue posible guardar la tarjeta local:", error),
              );
            },
          }
        : {
            recordado: deResumenes,
            // Reads at the moment of the call, so it can find an answer that was saved after the
            // last render.
            exacto: () => readCardResult(firma),
            guardar: (resultado) => writeCardResult(firma, resultado),
          },
    [enLocal, delTelefono, persist, deResumenes, firma],
  );
}
