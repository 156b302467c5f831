import { aTexto } from "../../texto";
import type { Dia } from "../../tiempo";
import { GLOBAL_START } from "../calendario/periodos";
import { type ChartSelection, comienzoDePunto, IDS_DE_PUNTO } from "../graficos/punto";

/** What is behind a point. All is optional: each chart knows something else. */
export interface SelectionFacts {
  /** Pesos. */
  sales?: number;
  orders?: number;
  customers?: number;
  units?: number;
  /** Distinct products. */
  references?: number;
  /** The first and the last day with sales, how many there were, and the best of them. */
  firstDate?: Dia;
  lastDate?: Dia;
  daysWithSales?: number;
  bestDay?: { date: Dia; amount: number };
  routeNames?: readonly string[];
  rows?: readonly SelectionFactsRow[];
  listTitle?: string;
  /** A sentence for the reader, where something can't be told. */
  note?: string;
  /** Buyers of a seller. */
  effectiveCustomers?: number;
  delivered?: number;
  dispatched?: number;
  pending?: number;
  cancelled?: number;
  cancelledAmount?: number;
  returns?: number;
  perfect?: number;
  deliverySuccessPercent?: number;
  /** Scores of audits, 0 to 100. */
  score?: number;
  audits?: number;
  minimum?: number;
  maximum?: number;
  criteria?: readonly { name: string; score: number; samples?: number }[];
  visits?: number;
  customerAnalysis?: CustomerAnalysis;
  /** Percent of the period's total. */
  participation?: number;
  goal?: number;
  /** The sales that are measured against the goal, where they are others than the point's. */
  goalProgressSales?: number;
  leaders?: readonly { label: string; name: string; amount?: number; description?: string }[];
}

export interface SelectionFactsRow {
  id: string;
  name: string;
  amount: number;
  units?: number;
  orders?: number;
  lastDate?: Dia;
  description?: string;
}

/** Who bought, against the window of equal length before. */
export interface CustomerAnalysis {
  /** The point is one client. */
  individual: boolean;
  buyers: number;
  firstRecorded: number;
  returning: number;
  repeatBuyers: number;
  /** Percent of the sales that the five largest buyers made. */
  topFiveShare?: number;
  comparison?: {
    startDate: Dia;
    endDate: Dia;
    previousBuyers: number;
    retained: number;
    notRepeated: number;
    salesChange?: number;
    buyerChange?: number;
  };
}

export function estaEnSeleccion(dia: Dia, { startDate, endDate }: { startDate: Dia; endDate: Dia }): boolean {
  return dia !== "" && (startDate === GLOBAL_START || dia >= startDate) && dia <= endDate;
}

/** Points with one key have the same facts. */
export function selectionCacheKey({
  category,
  label,
  startDate,
  endDate,
  temporal,
  details,
}: ChartSelection): string {
  return JSON.stringify([
    category,
    label,
    startDate,
    endDate,
    temporal,
    ...IDS_DE_PUNTO.map((campo) => aTexto(details[campo])),
    comienzoDePunto(details),
    aTexto(details.periodEnd),
  ]);
}
