/*
 * Regroups the dated entries of many chart points into one point per day, week or month. Each
 * entry's date leads to its bucket, which accumulates sums, weights, units and references;
 * afterwards the missing buckets are added and the whole is sorted and written out as points. The
 * buckets live only for the duration of one call.
 */
import { aNumero } from "../../numero";
import { esRegistro } from "../../registro";
import { aTexto } from "../../texto";
import type { Dia } from "../../tiempo";
import { etiquetaDeCubeta } from "./etiquetas";
import {
  bucketStartKey,
  clavesDeCubetas,
  diaAlComienzo,
  diasDeCubeta,
  getChartPeriodRange,
  isDayInRange,
  type PeriodoGrafico,
  resolveBreakdown,
} from "./periodosGrafico";
import { type ChartDataPoint, type DetallePunto, listaDe, primerDetalle } from "./punto";
import { pesoDe } from "./valorEnPeriodo";

/**
 * Sum and weighted sum are both gathered, and the aggregation picks one only at the end.
 */
interface Cubeta {
  suma: number;
  ponderada: number;
  muestras: number;
  unidades: number;
  entradas: DetallePunto[];
  referencias: Set<string>;
}

/**
 * One point for each day, week or month of the period, the empty ones too, made of the dated series that the points
 * carry. A chart of a year may hold tens of thousands of entries, but few days: the group of a day is found once.
 */
export function bucketSeriesByPeriod(
  puntos: readonly ChartDataPoint[],
  { aggregation = "sum", ...periodo }: PeriodoGrafico & { aggregation?: "sum" | "average" },
): ChartDataPoint[] {
  const rango = getChartPeriodRange(periodo);
  const agrupacion = resolveBreakdown(periodo);
  const cubetas = new Map<Dia, Cubeta>();
  // Keyed by the date as it came, before parsing. null records a date outside the range, so that
  // it isn't parsed again; undefined means not seen yet.
  const dias = new Map<unknown, Cubeta | null>();
  let primero = rango.start ?? "";

  const cubetaDeFecha = (fecha: unknown) => {
    const conocido = dias.get(fecha);
    if (conocido !== undefined) return conocido;
    const dia = diaAlComienzo(fecha);
    const clave = isDayInRange(dia, rango) ? bucketStartKey(dia, agrupacion) : "";
    const cubeta = clave === "" ? null : cubetaDe(cubetas, clave);
    // When the period has no start, the earliest day found in range becomes the place where the
    // filling begins.
    if (cubeta && (primero === "" || dia < primero)) primero = dia;
    dias.set(fecha, cubeta);
    return cubeta;
  };

  for (const punto of puntos) {
    const detalle = primerDetalle(punto);
    const referencia = aTexto(detalle.lazyDetailRef).trim();
    for (const entrada of listaDe(detalle, "seriesByDate")) {
      if (!esRegistro(entrada)) continue;
      const cubeta = cubetaDeFecha(entrada.date);
      if (cubeta) sumarEntrada(cubeta, entrada, referencia);
    }
  }
  // This must come after the entries are read, since primero may still move until then. Existing
  // buckets are left as they are.
  for (const clave of clavesDeCubetas(primero, rango.end, agrupacion)) cubetaDe(cubetas, clave);

  return [...cubetas]
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .map(([clave, cubeta]): ChartDataPoint => {
      // The average is weighted: 80 with weight 1 and 90 with weight 3 give 350 / 4 = 87.5. An
      // empty bucket gives 0 rather than a division by zero.
      const promedio = cubeta.muestras > 0 ? cubeta.ponderada / cubeta.muestras : 0;
      const numericValue = aggregation === "average" ? promedio : cubeta.suma;
      const dias = diasDeCubeta(clave, agrupacion, rango);
      const detalle = {
        date: clave,
        periodStart: dias.start,
        periodEnd: dias.end,
        numericValue,
        // Many series tell no units: that isn't none.
        ...(cubeta.unidades !== 0 && { unidadesVendidas: cubeta.unidades }),
        seriesByDate: cubeta.entradas,
        lazyDetailRefs: [...cubeta.referencias],
      };
      const label = etiquetaDeCubeta(clave, agrupacion, rango);
      return { label, valueStr: String(numericValue), numericValue, details: [detalle] };
    });
}

function cubetaDe(cubetas: Map<Dia, Cubeta>, clave: Dia): Cubeta {
  const conocida = cubetas.get(clave);
  if (conocida) return conocida;
  const nueva = {
    suma: 0,
    ponderada: 0,
    muestras: 0,
    unidades: 0,
    entradas: [],
    referencias: new Set<string>(),
  };
  cubetas.set(clave, nueva);
  return nueva;
}

/**
 * The entry itself is kept, not a copy, and goes on into the seriesByDate of the new point. The
 * reference is that of the point it came from; the set keeps it once per bucket.
 */
function sumarEntrada(cubeta: Cubeta, entrada: DetallePunto, referencia: string): void {
  const importe = aNumero(entrada.amount);
  const muestras = pesoDe(entrada);
  cubeta.suma += importe;
  cubeta.ponderada += importe * muestras;
  cubeta.muestras += muestras;
  cubeta.unidades += aNumero(entrada.units);
  cubeta.entradas.push(entrada);
  if (referencia !== "") cubeta.referencias.add(referencia);
}
