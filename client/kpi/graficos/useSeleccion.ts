import { useState } from "react";
import { pointKey } from "#domain/kpi/graficos/etiquetas";
import type { ChartDataPoint } from "#domain/kpi/graficos/punto";
import { buildSelection } from "#domain/kpi/graficos/seleccion";
import type { Grafico } from "./useGrafico";

export interface Seleccion {
  /** The chosen point as it is drawn now; null once it is drawn no more. */
  elegido: ChartDataPoint | null;
  elegir: (punto: ChartDataPoint) => void;
  cerrar: () => void;
  /** The reader seems to want this point: its detail is fetched before the click. */
  preparar: (punto: ChartDataPoint) => void;
}

/** The choice is kept by what the point is, so that it follows new figures and ends with its period or filter. */
export function useSeleccion({
  visibles,
  preparados,
  preparacion,
  analisis,
  clave,
  props,
}: Grafico): Seleccion {
  const [claveElegida, setClaveElegida] = useState("");
  const { onLoadAnalysisDetail, showDetailPanel = true } = props;
  const elegido = claveElegida === "" ? null : visibles.find((punto) => pointKey(punto) === claveElegida);
  // A point that was filtered out doesn't open again by itself when the filter goes.
  if (claveElegida !== "" && !elegido) setClaveElegida("");

  return {
    elegido: elegido ?? null,
    elegir: (punto) => setClaveElegida(pointKey(punto)),
    cerrar: () => setClaveElegida(""),
    preparar: (punto) => {
      if (!analisis || !showDetailPanel || !onLoadAnalysisDetail || clave.category === "vendedores") return;
      onLoadAnalysisDetail(buildSelection(punto, preparados, preparacion)).catch((error: unknown) => {
        console.warn("[KPI detail preparation]", error);
      });
    },
  };
}
