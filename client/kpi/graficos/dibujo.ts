import type { ChartDataPoint } from "#domain/kpi/graficos/punto";
import type { AlElegir } from "./puntoElegible";
import type { Grafico } from "./useGrafico";

/** What every kind of chart is drawn from. */
export interface DibujoProps {
  grafico: Grafico;
  elegido: ChartDataPoint | null;
  alElegir: AlElegir;
  /** The pointer rests on a point: what lies behind it may be wanted soon. */
  alSenalar: AlElegir;
}
