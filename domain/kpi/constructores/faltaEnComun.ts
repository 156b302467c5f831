import type { DefinicionKpi } from "../definiciones/tarjeta";
import { seEncuentra } from "../tablero/tarjetasDeVista";

/** Why neither a card nor a chart can be saved as it is; empty when it can. */
export function faltaEnComun(definicion: DefinicionKpi): string {
  const { fieldKey, period, customStartDate, customEndDate } = definicion;
  // Today's sales have no period to choose.
  if (period === "CUSTOM" && fieldKey !== "meta_diaria") {
    if (!customStartDate || !customEndDate) return "Faltan las fechas de inicio y fin del periodo";
    if (customStartDate > customEndDate) return "La fecha inicial del periodo es posterior a la final";
  }
  return seEncuentra(definicion) ? "" : "Falta marcar en «Visibilidad» dónde se verá la tarjeta";
}
