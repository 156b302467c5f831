/*
 * Looks for a card's figure in three places where it may already be: the device's stored cards,
 * the results of the home view and the remembered answers of the published sums. The first two are
 * looked up by keys made from `firma`, the third by the whole of it or by its parts. The three are
 * returned side by side, and the caller chooses among them.
 */
import { useMemo } from "react";
import type { KpiMetricContext } from "#domain/kpi/contexto";
import type { KpiScopeType } from "#domain/kpi/indicadores";
import { normalizeKpiCardKey } from "#domain/kpi/resultadoDeTarjeta";
import { conResumenConocido, type EdicionDeResumenes } from "#domain/kpi/tablero/cifraMostrada";
import type { CoberturaDeResumenes } from "#domain/kpi/tablero/coberturaDeResumenes";
import {
  claveDeInicio,
  type FichasDeContexto,
  idDeTarjeta,
  metricContractTag,
} from "#domain/kpi/tablero/firmaDeTarjeta";
import { peticionDeResumen } from "#domain/kpi/tablero/peticionDeResumen";
import type { PlanDeTarjeta } from "#domain/kpi/tablero/planDeTarjeta";
import type { TarjetaDeTablero } from "#domain/kpi/tablero/tarjetasDeVista";
import { usePersistedKpiCard } from "../local/usePersistedKpiCard";
import { peekMaterializedKpiValue } from "../resumenes";
import type { EntornoDeTablero } from "./entorno";
import { findSimilarCardResult, readCardResult } from "./resultadosGuardados";
import { useResultadoDeInicio } from "./useResultadoDeInicio";

/** What a card asks, wherever the answer is looked for. */
export interface PreguntaDeTarjeta {
  indice: number;
  plan: PlanDeTarjeta;
  contexto: KpiMetricContext;
  /** Everything that the figure depends on. */
  firma: string;
  /**
   * The card's goals as text; undefined for a card without a source of goals.
   */
  firmaDeMeta: string | undefined;
  cobertura: CoberturaDeResumenes;
  /**
   * Null for a device's own figures, and until the published edition is known.
   */
  edicion: EdicionDeResumenes | null;
  ambito: KpiScopeType;
  ambitoId: string;
}

/** What is known of a card's figure without computing anything: kept on the device, or seen a moment ago. */
export function useCifraConocida(
  pregunta: PreguntaDeTarjeta,
  { definicion, tarjeta }: TarjetaDeTablero,
  entorno: EntornoDeTablero,
  fichas: FichasDeContexto,
) {
  const { indice, plan, contexto, firma, firmaDeMeta, cobertura, edicion, ambito, ambitoId } = pregunta;
  const { hoy, fuente } = entorno;
  const local = fuente.tipo === "local" ? fuente : null;
  const porUsuario = entorno.contexto === "USER";
  // With a published source the hash is null and the key empty. The hook is called all the same,
  // because hooks must run in the same order on every drawing.
  const guardadaLocal = usePersistedKpiCard(
    local?.scopeHash ?? null,
    useMemo(() => (local ? normalizeKpiCardKey(firma) : ""), [local, firma]),
  );
  const deInicio = useResultadoDeInicio(
    entorno.enInicio && !porUsuario ? claveDeInicio(firma, plan.tarjeta.isCommercialCycle) : "",
  );
  // Only whether a figure is stored goes into the memo, so a newer stored one doesn't start the
  // search again.
  const guardada = guardadaLocal.result !== null;
  const recordado = useMemo(() => {
    // A new device's first own figures take the place of the published ones, not of nothing.
    if (local && guardada) return null;
    // Describes the card by its parts instead of its whole signature. The source's part is left
    // out on a device, because what is remembered here came from the published sums and would not
    // carry the local mark.
    const parecido = {
      cardId: idDeTarjeta(tarjeta, indice),
      fieldKey: tarjeta.fieldKey,
      fichas: [
        fichas.cliente,
        fichas.proveedor,
        fichas.usuario,
        fichas.ambito,
        local ? "" : fichas.fuente,
        fichas.rutas,
      ].filter((ficha) => ficha !== ""),
      contrato: metricContractTag(definicion),
    };
    // Adds today and the plan's range; `parecido` without them is the wider search, tried last.
    const deHoy = { ...parecido, dia: hoy, desde: plan.rango.start, hasta: plan.rango.end };
    // A device stops here: if nothing similar is found for today, older days aren't tried.
    if (local) return findSimilarCardResult(deHoy, porUsuario);
    const exacto = readCardResult(firma, porUsuario);
    // Without a network yesterday's figures serve; the card says of when they are.
    const conocido =
      exacto ?? findSimilarCardResult(deHoy, porUsuario) ?? findSimilarCardResult(parecido, porUsuario);
    // Without coverage of the main figure no published sum is looked up. Where it is, the look
    // happens inside the memo, so a sum that arrives later is seen only once a dependency changes.
    if (!cobertura.principal) return conocido;
    const peticion = peticionDeResumen(plan.clave, contexto, { ambito, ambitoId });
    // Such a card holds more than its main value, while the sum looked up is a single one, so the
    // merge has to be told.
    const esCompuesta = plan.tarjeta.subMetrics.length > 0 || plan.reto !== null;
    return conResumenConocido(conocido, peekMaterializedKpiValue(peticion), {
      firmaDeMeta,
      edicion,
      esCompuesta,
    });
  }, [
    local,
    guardada,
    tarjeta,
    indice,
    fichas,
    definicion,
    firma,
    porUsuario,
    hoy,
    plan,
    cobertura,
    contexto,
    ambito,
    ambitoId,
    firmaDeMeta,
    edicion,
  ]);

  return { guardadaLocal, deInicio, recordado };
}
