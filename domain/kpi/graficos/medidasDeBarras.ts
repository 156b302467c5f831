import type { ChartDetailCategory } from "../indicadores";
import { productLabelParts, wrapLabelLines } from "./etiquetas";
import type { ChartDataPoint } from "./punto";

/** The measures of the bar drawing, in units of its own: a box of 800, whose slots share 705. */

export const ANCHO_DE_BARRAS = 705;
export const IZQUIERDA = 70;
export const ARRIBA = 20;
export const ALTO_DE_BARRAS = 180;
export const LINEA_BASE = ARRIBA + ALTO_DE_BARRAS;
export const FRACCIONES_DE_REJILLA = [0, 0.25, 0.5, 0.75, 1] as const;
const ALTO_DE_LINEA = 11;

export interface MedidasDeBarras {
  valueAxisMax: number;
  slotWidth: number;
  barWidth: number;
  /** One label every so many slots. */
  labelStep: number;
  /** The lines under each bar; none where a short label does. */
  lineas: readonly (readonly string[])[] | null;
  svgHeight: number;
}

export interface ContextoDeBarras {
  maxVisibleValue: number;
  isPdv: boolean;
  /** One client's purchases: many thin bars. */
  deCliente: boolean;
  temporal: boolean;
  analisis: boolean;
  category: ChartDetailCategory;
  wrapCategoryLabels: boolean;
}

export function medidasDeBarras(
  visibles: readonly ChartDataPoint[],
  contexto: ContextoDeBarras,
): MedidasDeBarras {
  const cuantos = visibles.length;
  const slotWidth = ANCHO_DE_BARRAS / Math.max(1, cuantos);
  const lineas = contexto.temporal ? null : lineasDeEtiquetas(visibles, slotWidth, contexto);
  const masLineas = lineas?.reduce((mayor, { length }) => Math.max(mayor, length), 1) ?? 1;
  return {
    valueAxisMax: contexto.isPdv ? 100 : contexto.maxVisibleValue * 1.1,
    slotWidth,
    barWidth: Math.max(4, Math.min(contexto.deCliente ? 40 : 60, slotWidth * 0.4)),
    labelStep: cuantos <= 12 ? 1 : Math.ceil(cuantos / 12),
    lineas,
    svgHeight: 240 + ALTO_DE_LINEA * (masLineas - 1),
  };
}

function lineasDeEtiquetas(
  visibles: readonly ChartDataPoint[],
  slotWidth: number,
  { wrapCategoryLabels, analisis, category }: ContextoDeBarras,
): string[][] | null {
  if (wrapCategoryLabels) {
    const maximo = Math.max(7, Math.floor((slotWidth - 8) / 5.2));
    return visibles.map(({ label }) => enDosLineas(wrapLabelLines(label, maximo), maximo));
  }
  if (!analisis || category !== "productos" || visibles.length > 10) return null;
  const maximo = Math.max(10, Math.floor((slotWidth - 10) / 5.4));
  return visibles.map((punto) => wrapLabelLines(productLabelParts(punto).name, maximo));
}

function enDosLineas(lineas: string[], maximo: number): string[] {
  const [primera = "", ...otras] = lineas;
  if (otras.length < 2) return lineas;
  const resto = otras.join(" ");
  return [primera, resto.length > maximo ? `${resto.slice(0, Math.max(4, maximo - 1))}…` : resto];
}

/** The outline of a bar with round shoulders. */
export function roundedBarPath(x: number, y: number, ancho: number, alto: number, radio: number): string {
  if (alto < 2) return `M ${x} ${y + alto} V ${y} H ${x + ancho} V ${y + alto} Z`;
  const r = Math.min(radio, ancho / 2, alto / 2);
  return [
    `M ${x} ${y + alto} V ${y + r} Q ${x} ${y} ${x + r} ${y}`,
    `H ${x + ancho - r} Q ${x + ancho} ${y} ${x + ancho} ${y + r} V ${y + alto} Z`,
  ].join(" ");
}
