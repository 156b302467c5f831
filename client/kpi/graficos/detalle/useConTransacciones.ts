/*
 * Resolves a point's references in a timer, and returns the plain point until the result is
 * stored.
 */
import { useEffect, useState } from "react";
import { resolveLazyDetail } from "#domain/kpi/calculo/graficos/detallesPerezosos";
import type { ChartDataPoint } from "#domain/kpi/graficos/punto";
import { conTransacciones, referenciasDePunto } from "#domain/kpi/graficos/seleccion";

/** A point with the transactions behind it. They are made when somebody asks, after the panel has been drawn. */
export function useConTransacciones(punto: ChartDataPoint): { punto: ChartDataPoint; cargando: boolean } {
  // Text compares by value, so an equal but newly built array doesn't restart the effect.
  const referencias = JSON.stringify(referenciasDePunto(punto));
  const [completo, setCompleto] = useState<{ de: ChartDataPoint; punto: ChartDataPoint } | null>(null);

  useEffect(() => {
    const pedidas: string[] = JSON.parse(referencias);
    if (pedidas.length === 0) return undefined;
    const turno = setTimeout(() => {
      setCompleto({ de: punto, punto: conTransacciones(punto, pedidas.flatMap(resolveLazyDetail)) });
    });
    // Cancels work still waiting when the point changes or the panel closes.
    return () => clearTimeout(turno);
  }, [punto, referencias]);

  // A result made for an earlier point is ignored.
  if (completo?.de === punto) return { punto: completo.punto, cargando: false };
  return { punto, cargando: referencias !== "[]" };
}
