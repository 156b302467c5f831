import type { Dia } from "../../tiempo";
import type { KpiDateRange } from "../calendario/periodos";
import { hechosDeDias } from "../detalle/dias";
import type { SelectionFacts } from "../detalle/hechos";
import type { ChartSelection } from "../graficos/punto";
import type { Sumas } from "../sumas";
import type { ConsultasDeResumenes } from "./consultas";
import { estaEntre } from "./periodos";
import type { KpiValueRequest } from "./peticion";

/** A point of a chart, with all that its facts are worked out from. */
export interface Punto {
  contexto: KpiValueRequest;
  seleccion: ChartSelection;
  clave: string;
  scopeKey: string;
  /** The days that a goal is measured over. */
  meta: KpiDateRange;
  nombres: ReadonlyMap<string, string>;
  hoy: Dia;
  consultas: ConsultasDeResumenes;
}

export function diasConVentas(dias: Sumas, { startDate, endDate }: ChartSelection): SelectionFacts {
  const propios = new Map([...dias].filter(([dia]) => estaEntre(dia, startDate, endDate)));
  const hechos = hechosDeDias(propios);
  return hechos.daysWithSales ? hechos : {};
}
