import { aNumero } from "../../numero";
import { esRegistro } from "../../registro";
import { toDateKey } from "../calendario/periodos";
import { diaAlComienzo, isDayInRange, type RangoGrafico } from "./periodosGrafico";
import { type ChartDataPoint, type DetallePunto, listaDe, primerDetalle } from "./punto";

/** Which entries count. Made once for all points of a chart: they share their few days. */
export interface VentanaDeValores {
  clave: string;
  incluye: (fecha: unknown) => boolean;
}

/**
 * Over all time every entry counts, also one without a date; the analysis of a chart leaves out what it can't place
 * in time.
 */
export function ventanaDeValores(
  rango: RangoGrafico,
  { sinLimite, soloFechados }: { sinLimite: boolean; soloFechados: boolean },
): VentanaDeValores {
  const clave = [rango.start, rango.end, sinLimite, soloFechados].join("|");
  if (sinLimite && !soloFechados) return { clave, incluye: () => true };
  const dias = new Map<unknown, boolean>();
  const incluye = (fecha: unknown) => {
    const conocido = dias.get(fecha);
    if (conocido !== undefined) return conocido;
    const dentro = isDayInRange(soloFechados ? fecha : toDateKey(fecha), rango);
    dias.set(fecha, dentro);
    return dentro;
  };
  return { clave, incluye };
}

export interface CifrasDePunto {
  /** Absent where the point has no records of its own: it keeps the value that it came with. */
  valor?: number;
  /** Absent where its records count no units. */
  unidades?: number;
}

const SIN_CIFRAS: CifrasDePunto = {};
const calculadas = new WeakMap<DetallePunto, Map<string, CifrasDePunto>>();

/** What a category brought within the period. Remembered with its record: charts are drawn again with every filter. */
export function pointValueInPeriod(punto: ChartDataPoint, ventana: VentanaDeValores): CifrasDePunto {
  const detalle = punto.details[0];
  if (!detalle) return SIN_CIFRAS;
  const serie = listaDe(detalle, "seriesByDate");
  if (serie.length === 0 && !Array.isArray(detalle.transactions)) return SIN_CIFRAS;
  const conocidas = calculadas.get(detalle) ?? new Map<string, CifrasDePunto>();
  calculadas.set(detalle, conocidas);
  const anterior = conocidas.get(ventana.clave);
  if (anterior) return anterior;
  const { suma, ponderada, peso, unidades } = sumarEntradas(
    serie.length > 0 ? serie : listaDe(detalle, "transactions"),
    ventana,
  );
  const promediada = serie.length > 0 && detalle.seriesAggregation === "average";
  const cifras = { valor: promediada ? ponderada / Math.max(1, peso) : suma, unidades };
  conocidas.set(ventana.clave, cifras);
  return cifras;
}

function sumarEntradas(entradas: readonly unknown[], { incluye }: VentanaDeValores) {
  let suma = 0;
  let ponderada = 0;
  let peso = 0;
  let unidades: number | undefined;
  for (const entrada of entradas) {
    if (!esRegistro(entrada)) continue;
    if (entrada.units !== undefined) unidades ??= 0;
    if (!incluye(entrada.date)) continue;
    if (unidades !== undefined) unidades += aNumero(entrada.units);
    const importe = aNumero(entrada.amount);
    const muestras = pesoDe(entrada);
    suma += importe;
    ponderada += importe * muestras;
    peso += muestras;
  }
  return { suma, ponderada, peso, unidades };
}

/** How much an entry weighs in an average: the records it was made of. */
export function pesoDe(entrada: { [campo: string]: unknown }): number {
  return Math.max(1, aNumero(entrada.samples ?? entrada.count, 1));
}

/** How often each client ordered in the period. The points hold the days of those who belong there over all time. */
export function comprasEnPeriodo(puntos: readonly ChartDataPoint[], rango: RangoGrafico): number[] {
  return puntos
    .map((punto) => primerDetalle(punto).orderDatesByClient)
    .flatMap((porCliente) => (esRegistro(porCliente) ? Object.values(porCliente) : []))
    .map((dias) => (Array.isArray(dias) ? dias.filter((dia) => isDayInRange(dia, rango)).length : 0));
}

/** The clients whose number of orders lies in the group's range. Absent for a point without one. */
export function clientesConFrecuencia(punto: ChartDataPoint, compras: readonly number[]): number | undefined {
  const { orderDatesByClient, frequencyRange } = primerDetalle(punto);
  if (!esRegistro(orderDatesByClient) || !Array.isArray(frequencyRange)) return undefined;
  const minimo = aNumero(frequencyRange[0]);
  const maximo = aNumero(frequencyRange[1], Number.POSITIVE_INFINITY);
  return compras.filter((pedidos) => minimo <= pedidos && pedidos <= maximo).length;
}

/** Whether a point's series has an entry in the range. Without a series it counts, unless it only says "Sin datos". */
export function tieneEntradasEn(punto: ChartDataPoint, rango: RangoGrafico): boolean {
  const serie = listaDe(primerDetalle(punto), "seriesByDate");
  if (serie.length === 0) return punto.numericValue !== 0;
  return serie.some((entrada) => esRegistro(entrada) && isDayInRange(diaAlComienzo(entrada.date), rango));
}
