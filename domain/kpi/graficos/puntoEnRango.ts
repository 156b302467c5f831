import { esRegistro } from "../../registro";
import { toDateKey } from "../calendario/periodos";
import { isDayInRange, type RangoGrafico } from "./periodosGrafico";
import { type ChartDataPoint, type DetallePunto, IDS_DE_PUNTO, primerDetalle, registrosDe } from "./punto";

/** What a point is, in whatever days. */
const IDENTIDAD = [...IDS_DE_PUNTO, "routeName", "presentacion", "presentation", "unidad"];
/** Where they are counted by days, they are counted anew with the point's value. */
const UNIDADES = ["unidadesVendidas", "unidades", "units"];

/**
 * A touched point as far as its record holds for the days that the chart shows. Whoever chooses the days on the card
 * reads them out of a longer history, whose sums and leaders say nothing about them.
 */
export function puntoEnRango(punto: ChartDataPoint, rango: RangoGrafico): ChartDataPoint {
  const guardado = primerDetalle(punto);
  const detalle = conMetaDe(guardado, rango);
  const series = [...registrosDe(detalle, "seriesByDate")];
  const seriesByDate = series.filter(({ date }) => isDayInRange(toDateKey(date), rango));
  if (seriesByDate.length === series.length)
    return detalle === guardado ? punto : { ...punto, details: [detalle] };
  const { start = "", end } = rango;
  const conUnidades = series.some(({ units }) => units !== undefined);
  const campos = conUnidades ? [...IDENTIDAD, ...UNIDADES] : IDENTIDAD;
  const propio: { [campo: string]: unknown } = { seriesByDate, numericValue: punto.numericValue };
  for (const campo of campos) if (detalle[campo] !== undefined) propio[campo] = detalle[campo];
  // A quota is a month's.
  if (start.slice(0, 7) === end.slice(0, 7)) propio.meta = detalle.meta;
  if (Array.isArray(detalle.transactions)) propio.transactions = enDias(detalle, rango);
  return { ...punto, details: [propio] };
}

/** Whoever is measured by each month's own quota has that of the month which the chart shows. */
function conMetaDe(detalle: DetallePunto, { start = "", end }: RangoGrafico): DetallePunto {
  const { metas } = detalle;
  if (!esRegistro(metas)) return detalle;
  const mes = end.slice(0, 7);
  return { ...detalle, meta: start.slice(0, 7) === mes ? metas[mes] : 0 };
}

function enDias(detalle: DetallePunto, rango: RangoGrafico): readonly DetallePunto[] {
  return [...registrosDe(detalle, "transactions")].filter(({ date }) => isDayInRange(toDateKey(date), rango));
}
