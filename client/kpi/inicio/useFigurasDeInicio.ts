/*
 * Provides the home view's figures and the goal they are measured against. The hook starts from
 * whatever summary can be peeked at, loads the published one, and derives the percentage, how
 * stale the figures are and whether waiting is over. Raising the attempt counter repeats the load,
 * be it by the caller or by the page's own events. metaDeInicio is a separate, pure step whose
 * result can be passed in as metaMensual.
 */
import { useEffect, useMemo, useReducer, useState } from "react";
import { mesDe } from "#domain/kpi/calendario/periodos";
import { resolveKpiTarget, type TargetRequest, type UsuarioKpi } from "#domain/kpi/cuotas";
import { INICIO_SUMMARY_DEFINITIONS, resumenDeInicio } from "#domain/kpi/definiciones/inicio";
import { isTruthyFlag, leerTarjeta } from "#domain/kpi/definiciones/lectura";
import type { DefinicionKpi } from "#domain/kpi/definiciones/tarjeta";
import { canonicalMetricKey } from "#domain/kpi/indicadores";
import { fuenteDeMeta } from "#domain/kpi/tablero/planDeTarjeta";
import { aTexto, enMinusculas } from "#domain/texto";
import { type Dia, diaEnBogota } from "#domain/tiempo";
import { useEsperaVencida } from "../../ui/useEsperaVencida";
import { loadInicioSummaryStats, peekInicioSummaryStats } from "../resumenes";
import type { InicioSummaryStats } from "./resumenDeInicio";

const SIN_CIFRAS = {
  ventasMes: 0,
  countPedidos: 0,
  ventasHoy: 0,
  visitasMes: 0,
};

/**
 * The monthly goal that the home view measures sales against: that of the company's own card of total sales, or else of the
 * summary that says them.
 */
export function metaDeInicio(
  definiciones: readonly DefinicionKpi[],
  hoy: Dia,
  personas: Pick<TargetRequest, "remuneracionRules"> & { adminUsers: readonly UsuarioKpi[] },
): number {
  // Nothing is known before the cards are here.
  if (definiciones.length === 0) return 0;
  // The company's definitions come before the built-in ones, so they win wherever the first match
  // is taken. A card without a period passes as monthly.
  const deVentas = [...definiciones, ...INICIO_SUMMARY_DEFINITIONS].filter((definicion) => {
    const { active, showInInicio, fieldKey, period } = definicion;
    return (
      active !== false &&
      isTruthyFlag(showInInicio) &&
      canonicalMetricKey(fieldKey) === "ventas_totales" &&
      (aTexto(period) || "MONTH") === "MONTH"
    );
  });
  const propias = deVentas.filter((definicion) => !resumenDeInicio(definicion));
  // In order: the own card labelled "ventas totales" in any case, the first own card, then the
  // first summary.
  const elegida =
    propias.find(({ label }) => enMinusculas(label) === "ventas totales") ?? propias[0] ?? deVentas[0];
  if (!elegida) return 0;
  const { targetSource, targetValue } = fuenteDeMeta(leerTarjeta(elegida), ["ventas_totales"]);
  // The goal is resolved for the whole month that contains hoy, not just up to that day.
  const { start: startDate, end: endDate } = mesDe(hoy);
  return resolveKpiTarget("ventas_totales", {
    hoy,
    startDate,
    endDate,
    targetValue,
    ...personas,
    ...(targetSource && { targetSource }),
  });
}

export interface FigurasCalculadas {
  stats: InicioSummaryStats;
  /** Everything that can be known is: nobody needs to wait any longer. */
  ready: boolean;
  /**
   * Tells real zeros from the zeros that fill in while nothing has been loaded.
   */
  hasValue: boolean;
  error: boolean;
  reintentar: () => void;
}

/** The four figures with which the home view opens, as published for the whole company. */
export function useFigurasDeInicio({
  activas,
  hoy,
  metaMensual,
  edicion,
}: {
  activas: boolean;
  hoy: Dia;
  metaMensual: number;
  /** Another text means new summaries. */
  edicion: string;
}): FigurasCalculadas {
  const [{ cifras, error }, setFiguras] = useState(() => ({
    cifras: peekInicioSummaryStats(),
    error: false,
  }));
  const [intento, reintentar] = useReducer((veces: number) => veces + 1, 0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another attempt, another day and new summaries ask the same again
  useEffect(() => {
    if (!activas) return;
    // Each run of the effect has its own flag, so an answer that arrives after cleanup changes
    // nothing.
    let vigente = true;
    loadInicioSummaryStats().then(
      (nuevas) => vigente && setFiguras({ cifras: nuevas, error: false }),
      (fallo: unknown) => {
        if (!vigente) return;
        console.warn("[KPI] No fue posible cargar las tarjetas de Inicio desde Storage:", fallo);
        // A failed load keeps the figures already shown and only marks the error.
        setFiguras((antes) => ({ ...antes, error: true }));
      },
    );
    return () => {
      vigente = false;
    };
  }, [activas, hoy, edicion, intento]);

  // Without figures the day counts as today, so nothing is called outdated before there is
  // anything to date.
  const conocidasHasta = cifras ? diaEnBogota(cifras.updatedAt) : hoy;
  // With hoy at 2025-03-12, figures of 2025-02-28 give "MES", those of 2025-03-11 give "HOY", and
  // those of the same day give undefined.
  const seIgnora = conocidasHasta < mesDe(hoy).start ? "MES" : conocidasHasta < hoy ? "HOY" : undefined;
  const faltan = error || seIgnora !== undefined;
  // Listens only while something is missing; once current figures arrive, the cleanup removes both
  // listeners.
  useEffect(() => {
    if (!activas || !faltan) return;
    // The event also fires when the page is hidden, and that must not start a load.
    const alVolver = () => document.visibilityState !== "hidden" && reintentar();
    document.addEventListener("visibilitychange", alVolver);
    window.addEventListener("online", reintentar);
    return () => {
      document.removeEventListener("visibilitychange", alVolver);
      window.removeEventListener("online", reintentar);
    };
  }, [activas, faltan]);

  // A wait that runs out ends the loading state, and counts as an error as long as there are no
  // figures.
  const vencida = useEsperaVencida(activas && !cifras && !error, intento);
  const stats = useMemo((): InicioSummaryStats => {
    const { ventasMes, countPedidos, ventasHoy, visitasMes } = cifras ?? SIN_CIFRAS;
    // Worked out here from the goal passed in, so a changed goal needs no new load: 450 sold of
    // 900 is 50.
    const cumplimiento = metaMensual > 0 ? (ventasMes / metaMensual) * 100 : 0;
    return { ventasMes, countPedidos, ventasHoy, visitasMes, cumplimiento, seIgnora };
  }, [cifras, metaMensual, seIgnora]);
  const hasValue = cifras !== null;
  return {
    stats,
    hasValue,
    ready: hasValue || error || vencida,
    error: error || (vencida && !hasValue),
    reintentar,
  };
}
