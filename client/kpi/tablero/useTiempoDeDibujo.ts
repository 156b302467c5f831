import { useEffect, useRef } from "react";
import { hasDebugFlag, pageClock } from "../../data";

const MIDE = hasDebugFlag("kpi_perf_debug");

/** Writes to the console how long after a change of `contexto` the cards and their records were there. */
export function useTiempoDeDibujo(
  contexto: string,
  tarjetas: number,
  visitas: readonly unknown[] | undefined,
): void {
  const inicio = useRef({ contexto: "", desde: 0 });
  if (MIDE && inicio.current.contexto !== contexto) inicio.current = { contexto, desde: pageClock() };
  useEffect(() => {
    if (!MIDE) return;
    console.info("[KPI-Perf]", `Render KPI listo (${Math.round(pageClock() - inicio.current.desde)}ms)`, {
      tarjetas,
      visitasContexto: visitas?.length ?? 0,
    });
  }, [tarjetas, visitas]);
}
