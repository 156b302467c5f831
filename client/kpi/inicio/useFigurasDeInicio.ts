import { useEffect, useReducer, useState } from "react";
import { mesDe } from "#domain/kpi/calendario/periodos";
import { resolveKpiTarget, type TargetRequest, type UsuarioKpi } from "#domain/kpi/cuotas";
import { resumenDeInicio } from "#domain/kpi/definiciones/inicio";
import { isTruthyFlag, leerTarjeta } from "#domain/kpi/definiciones/lectura";
import type { DefinicionKpi } from "#domain/kpi/definiciones/tarjeta";
import { canonicalMetricKey } from "#domain/kpi/indicadores";
import { fuenteDeMeta } from "#domain/kpi/tablero/planDeTarjeta";
import { aTexto, enMinusculas } from "#domain/texto";
import type { Dia } from "#domain/tiempo";
import type { VisitaCliente } from "#domain/visitas/registros";
import type { LocalFirstOrders } from "../../data/pedidos";
import { useEsperaVencida } from "../../ui/useEsperaVencida";
import { loadInicioSummaryStats, peekInicioSummaryStats } from "../resumenes";
import { readCachedInicioStats } from "./cifrasGuardadas";
import type { InicioSummaryStats } from "./resumenDeInicio";
import { computeSellerSummary } from "./resumenDeVendedor";

const SIN_CIFRAS: InicioSummaryStats = {
  ventasMes: 0,
  countPedidos: 0,
  ventasHoy: 0,
  visitasMes: 0,
  cumplimiento: 0,
};

/** The monthly goal that the home view measures sales against: that of the company's own card of total sales. */
export function metaDeInicio(
  definiciones: readonly DefinicionKpi[],
  hoy: Dia,
  personas: Pick<TargetRequest, "remuneracionRules"> & { adminUsers: readonly UsuarioKpi[] },
): number {
  const deVentas = definiciones.filter((definicion) => {
    const { active, showInInicio, fieldKey, context, period } = definicion;
    return (
      active !== false &&
      isTruthyFlag(showInInicio) &&
      canonicalMetricKey(fieldKey) === "ventas_totales" &&
      (aTexto(context) || "GLOBAL") === "GLOBAL" &&
      (aTexto(period) || "MONTH") === "MONTH"
    );
  });
  const propias = deVentas.filter((definicion) => !resumenDeInicio(definicion));
  const elegida =
    propias.find(({ label }) => enMinusculas(label) === "ventas totales") ?? propias[0] ?? deVentas[0];
  if (!elegida) return 0;
  const { targetSource, targetValue } = fuenteDeMeta(leerTarjeta(elegida), ["ventas_totales"]);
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
  hasValue: boolean;
  error: boolean;
  reintentar: () => void;
}

/** The last figures that this page has counted itself, visits included. */
let contadas: { scopeHash: string; hoy: Dia; stats: InicioSummaryStats } | null = null;

/** Phones load the visits for the home view only: after that, its count serves the other dashboards too. */
export function figurasContadas(
  pedidos: LocalFirstOrders | null | undefined,
  hoy: Dia,
): InicioSummaryStats | null {
  return pedidos && contadas?.hoy === hoy && contadas.scopeHash === pedidos.access.scopeHash
    ? contadas.stats
    : null;
}

/** The four figures with which the home view opens. */
export function useFigurasDeInicio({
  activas,
  pedidos,
  hoy,
  visitas,
  estadoVisitas,
  metaMensual,
  edicion,
}: {
  activas: boolean;
  /** Absent: the server's summaries tell the figures. */
  pedidos: LocalFirstOrders | null | undefined;
  hoy: Dia;
  visitas: readonly VisitaCliente[];
  /** "ready" and "failed" are final. */
  estadoVisitas: string;
  metaMensual: number;
  /** Another text means new summaries. */
  edicion: string;
}): FigurasCalculadas {
  const enLocal = pedidos !== undefined;
  const [{ stats, ready, hasValue, error }, setFiguras] = useState(() => {
    const guardadas =
      figurasContadas(pedidos, hoy) ?? (enLocal ? readCachedInicioStats() : peekInicioSummaryStats());
    const stats = { ...SIN_CIFRAS, ...guardadas };
    return { stats, ready: guardadas !== null, hasValue: guardadas !== null, error: false };
  });
  const [intento, reintentar] = useReducer((veces: number) => veces + 1, 0);
  const visitasListas = estadoVisitas === "ready";
  const visitasFinales = visitasListas || estadoVisitas === "failed";

  // biome-ignore lint/correctness/useExhaustiveDependencies: another attempt, and new summaries, ask the same again
  useEffect(() => {
    if (!activas || pedidos === null) return;
    const control = new AbortController();
    const calcular = pedidos
      ? computeSellerSummary(pedidos, { visitas, visitasListas, metaMensual, hoy }, control.signal)
      : loadInicioSummaryStats().then((cifras) => ({ ...SIN_CIFRAS, ...cifras }));
    calcular.then(
      (nuevas) => {
        if (control.signal.aborted) return;
        if (pedidos && visitasListas) contadas = { scopeHash: pedidos.access.scopeHash, hoy, stats: nuevas };
        setFiguras((antes) => ({
          // Visits that are still on their way must not take away those that are known.
          stats: pedidos && !visitasListas ? { ...nuevas, visitasMes: antes.stats.visitasMes } : nuevas,
          ready: antes.ready || !pedidos || visitasFinales,
          hasValue: true,
          error: false,
        }));
      },
      (fallo: unknown) => {
        if (control.signal.aborted) return;
        const aviso = pedidos
          ? "[KPI] No fue posible leer los acumulados locales; se conserva el último valor."
          : "[KPI] No fue posible cargar las tarjetas de Inicio desde Storage:";
        console.warn(aviso, fallo);
        setFiguras((antes) => ({ ...antes, error: true, ready: true }));
      },
    );
    return () => control.abort();
  }, [activas, pedidos, hoy, visitas, visitasListas, visitasFinales, metaMensual, edicion, intento]);

  useEffect(() => {
    if (!activas || !error) return;
    const alVolver = () => document.visibilityState !== "hidden" && reintentar();
    document.addEventListener("visibilitychange", alVolver);
    window.addEventListener("online", reintentar);
    return () => {
      document.removeEventListener("visibilitychange", alVolver);
      window.removeEventListener("online", reintentar);
    };
  }, [activas, error]);

  const vencida = useEsperaVencida(activas && !ready && !error, intento);
  return { stats, ready: ready || vencida, hasValue, error: error || (vencida && !hasValue), reintentar };
}
