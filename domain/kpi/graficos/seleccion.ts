import { aTexto, primerTexto } from "../../texto";
import { esDia } from "../../tiempo";
import { GLOBAL_START } from "../calendario/periodos";
import type { ChartDetailCategory } from "../indicadores";
import { diaAlComienzo, getChartPeriodRange } from "./periodosGrafico";
import { esVistaTemporal, type PreparacionDeGrafico, sumarValores } from "./preparacion";
import {
  type ChartDataPoint,
  type ChartSelection,
  comienzoDePunto,
  type DetallePunto,
  listaDe,
  primerDetalle,
  registrosDe,
} from "./punto";

/** Of these a share of the period's total is told. */
const CON_TOTAL: ReadonlySet<ChartDetailCategory> = new Set([
  "ventas",
  "productos",
  "segmentos",
  "vendedores",
  "rutas",
]);

/** A chosen point as a question: which records lie behind it. A point over time asks for its own days only. */
export function buildSelection(
  punto: ChartDataPoint,
  preparados: readonly ChartDataPoint[],
  preparacion: PreparacionDeGrafico,
): ChartSelection {
  const { clave, periodo } = preparacion;
  const { start = GLOBAL_START, end } = getChartPeriodRange(periodo);
  const temporal = esVistaTemporal(preparacion);
  const propios = primerDetalle(punto);
  const details =
    clave.kpiField === "chart_rutas_visitas" ? { ...propios, visitas: punto.numericValue } : propios;
  const dias = temporal ? diasDePunto(details) : { start: "", end: "" };
  return {
    category: clave.category,
    label: punto.label,
    numericValue: punto.numericValue,
    startDate: esDia(dias.start) && (start === GLOBAL_START || start < dias.start) ? dias.start : start,
    endDate: esDia(dias.end) && dias.end < end ? dias.end : end,
    temporal,
    details,
    ...(CON_TOTAL.has(clave.category) && { periodTotal: sumarValores(preparados) }),
  };
}

function diasDePunto(detalle: DetallePunto): { start: string; end: string } {
  const dias = [...registrosDe(detalle, "seriesByDate")].map(({ date }) => diaAlComienzo(date)).sort();
  return {
    start: primerTexto(detalle, ["periodStart", "fecha"]) || (dias[0] ?? ""),
    end: primerTexto(detalle, ["periodEnd", "fecha"]) || (dias.at(-1) ?? ""),
  };
}

/** Where the transactions of a point can be fetched; none when it has them already. */
export function referenciasDePunto(punto: ChartDataPoint): string[] {
  const detalle = primerDetalle(punto);
  if (Array.isArray(detalle.transactions)) return [];
  const referencias = [detalle.lazyDetailRef, ...listaDe(detalle, "lazyDetailRefs")].map((referencia) =>
    aTexto(referencia).trim(),
  );
  return [...new Set(referencias)].filter((referencia) => referencia !== "");
}

/** The point with its transactions: of those that were fetched, the ones of its own days. */
export function conTransacciones(punto: ChartDataPoint, filas: readonly DetallePunto[]): ChartDataPoint {
  const detalle = primerDetalle(punto);
  const desde = diaAlComienzo(comienzoDePunto(detalle));
  const hasta = diaAlComienzo(primerTexto(detalle, ["periodEnd", "date", "fecha"]));
  const acotada = desde !== "" && hasta !== "";
  const transactions = filas.filter((fila) => {
    const dia = aTexto(fila.date).slice(0, 10);
    return !acotada || (desde <= dia && dia <= hasta);
  });
  return { ...punto, details: [{ ...detalle, transactions }] };
}
