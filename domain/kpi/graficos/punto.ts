import { esRegistro } from "../../registro";
import { primerTexto } from "../../texto";
import type { ChartDetailCategory } from "../indicadores";

/** One point of a chart: a category, such as a seller, or a period. */
export interface ChartDataPoint {
  label: string;
  /** The value as it came. */
  valueStr: string;
  numericValue: number;
  /** "#rrggbb": stands over every rule for colours. */
  color?: string;
  /** What is known about the point. The first describes it; its fields differ with the metric. */
  details: readonly DetallePunto[];
}

export type DetallePunto = { readonly [campo: string]: unknown };

/** A point that was chosen, as the analysis of what lies behind it takes it. */
export interface ChartSelection {
  category: ChartDetailCategory;
  label: string;
  numericValue: number;
  /** `GLOBAL_START` for a window without a beginning. */
  startDate: string;
  endDate: string;
  /** The point is a period, not a category. */
  temporal: boolean;
  details: DetallePunto;
  /** The sum of all points, where shares of it make sense. */
  periodTotal?: number;
}

const SIN_DETALLE: DetallePunto = {};

export function primerDetalle(punto: ChartDataPoint): DetallePunto {
  return punto.details[0] ?? SIN_DETALLE;
}

/** By which a point is told from others of the same name. */
export const IDS_DE_PUNTO = ["vendorId", "clientId", "sku", "segmentId"];

/** The first day of a point, as its record writes it. */
export function comienzoDePunto(detalle: DetallePunto): string {
  return primerTexto(detalle, ["periodStart", "date", "fecha"]);
}

const SIN_ENTRADAS: readonly unknown[] = [];

/** Long lists of what a metric found: the dated series of a point, its transactions. They are never copied. */
export function listaDe(detalle: DetallePunto, campo: string): readonly unknown[] {
  const lista = detalle[campo];
  return Array.isArray(lista) ? lista : SIN_ENTRADAS;
}

export function* registrosDe(detalle: DetallePunto, campo: string): Generator<DetallePunto> {
  for (const elemento of listaDe(detalle, campo)) if (esRegistro(elemento)) yield elemento;
}
