import type { Dia } from "../../tiempo";
import { grupoMayor, type Sumas } from "../sumas";
import type { SelectionFacts } from "./hechos";

/** What the sales by day tell of a selection. Days that brought nothing are no days with sales. */
export function hechosDeDias(ventasPorDia: Sumas): SelectionFacts {
  const conVentas = new Map(
    [...ventasPorDia].filter(([, ventas]) => ventas > 0).sort(([a], [b]) => (a < b ? -1 : 1)),
  );
  const dias: readonly Dia[] = [...conVentas.keys()];
  const mejor = grupoMayor(conVentas);
  return {
    firstDate: dias.at(0),
    lastDate: dias.at(-1),
    daysWithSales: dias.length,
    bestDay: mejor === undefined ? undefined : { date: mejor, amount: conVentas.get(mejor) ?? 0 },
  };
}
