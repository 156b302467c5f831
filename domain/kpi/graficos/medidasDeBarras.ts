/*
 * Turns the visible points and the card's width into the numbers a bar drawing needs: slots, bar
 * width, axis top, label lines and height. The margins come first, because the slot width they
 * leave decides how labels wrap and how many are dropped; the tallest label block then sets the
 * height. Nothing is kept between calls, and a separate helper builds the path of a single bar.
 */
import { primerTexto } from "../../texto";
import type { ChartDetailCategory } from "../indicadores";
import { abbreviateCategoryLabel, productLabelParts, shortPeriodLabel, wrapLabelLines } from "./etiquetas";
import { type ChartDataPoint, primerDetalle } from "./punto";

/**
 * The measures of the bar drawing. It is as wide as its card, in pixels, so that its texts have one size on a phone
 * and on a wide screen; a card that hasn't been measured yet counts as 800 wide.
 */

export const ANCHO_SIN_MEDIR = 800;
export const ANCHO_ESTRECHO = 520;
const ARRIBA = 20;
export const ALTO_DE_BARRAS = 180;
export const LINEA_BASE = ARRIBA + ALTO_DE_BARRAS;
export const FRACCIONES_DE_REJILLA = [0, 0.25, 0.5, 0.75, 1] as const;
export const ALTO_DE_LINEA = 11;
const ETIQUETAS_A_LO_SUMO = 12;

export interface MedidasDeBarras {
  valueAxisMax: number;
  /** Where the slots begin and end. */
  izquierda: number;
  derecha: number;
  slotWidth: number;
  /**
   * Two fifths of the slot, but at least 4 and at most 60, or 40 for one client: a slot of 70.5
   * gives 28.2.
   */
  barWidth: number;
  /** The lines under each bar; null under the bars that go without. */
  etiquetas: readonly (readonly string[] | null)[];
  svgHeight: number;
}

export interface ContextoDeBarras {
  ancho: number;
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
  const { ancho, isPdv, deCliente, maxVisibleValue } = contexto;
  const estrecho = ancho < ANCHO_ESTRECHO;
  const izquierda = estrecho ? 50 : 70;
  const derecha = ancho - (estrecho ? 8 : 25);
  // The floor of 1 avoids dividing by zero without points. Ten points at 800 wide get (775 - 70) /
  // 10 = 70.5 each.
  const slotWidth = (derecha - izquierda) / Math.max(1, visibles.length);
  const etiquetas = etiquetasDeBarras(visibles, slotWidth, contexto);
  // A bar without a label counts as one line, so the height never falls below 240; three lines
  // make it 262.
  const masLineas = etiquetas.reduce((mayor, lineas) => Math.max(mayor, lineas?.length ?? 1), 1);
  return {
    valueAxisMax: isPdv ? 100 : 4 * pasoDeEje(maxVisibleValue * 1.1),
    izquierda,
    derecha,
    slotWidth,
    barWidth: Math.max(4, Math.min(deCliente ? 40 : 60, slotWidth * 0.4)),
    etiquetas,
    svgHeight: 240 + ALTO_DE_LINEA * (masLineas - 1),
  };
}

/** From one line to the next. They are labelled in whole units or thousands: no two may bear the same number. */
function pasoDeEje(hasta: number): number {
  const paso = hasta / 4;
  if (paso < 10) return Math.ceil(paso);
  // Once the third mark reaches 1000, smaller steps could round to the same thousand: a maximum of
  // 1400 gives 385, raised to 1000, so the axis ends at 4000.
  return 3 * paso >= 1000 ? Math.max(paso, 1000) : paso;
}

function etiquetasDeBarras(
  visibles: readonly ChartDataPoint[],
  slotWidth: number,
  contexto: ContextoDeBarras,
): (string[] | null)[] {
  const enLineas = contexto.temporal ? null : repartirEnLineas(visibles, slotWidth, contexto);
  const textos = enLineas ?? visibles.map((punto) => [etiquetaCorta(punto, visibles.length, contexto)]);
  if (contexto.category === "segmentos") return textos;
  const masLarga = textos.flat().reduce((mayor, { length }) => Math.max(mayor, length), 0);
  // Wrapped labels were already cut to their slot. A single line is estimated by its length: 12
  // characters in a slot of 40 need 83.6, so every third bar is labelled.
  const caben = enLineas ? 1 : Math.ceil((masLarga * 6.3 + 8) / slotWidth);
  const paso = Math.max(Math.ceil(visibles.length / ETIQUETAS_A_LO_SUMO), caben);
  return textos.map((lineas, indice) => (indice % paso === 0 ? lineas : null));
}

function repartirEnLineas(
  visibles: readonly ChartDataPoint[],
  slotWidth: number,
  { wrapCategoryLabels, analisis, category }: ContextoDeBarras,
): string[][] | null {
  const cortas = visibles.length >= 6 && !wrapCategoryLabels;
  // Tested before the short form is chosen, so six to ten products still get their wrapped names.
  if (analisis && category === "productos" && visibles.length <= 10) {
    const maximo = Math.max(10, Math.floor((slotWidth - 10) / 5.4));
    return visibles.map((punto) => wrapLabelLines(productLabelParts(punto).name, maximo));
  }
  if (cortas) return null;
  const maximo = Math.max(7, Math.floor((slotWidth - 8) / 5.2));
  return visibles.map(({ label }) => {
    const lineas = wrapLabelLines(label, maximo);
    return wrapCategoryLabels ? enDosLineas(lineas, maximo) : lineas;
  });
}

function enDosLineas(lineas: string[], maximo: number): string[] {
  const [primera = "", ...otras] = lineas;
  if (otras.length < 2) return lineas;
  const resto = otras.join(" ");
  // Everything after the first line is joined and cut: with a limit of 10, "de la Costa Norte"
  // becomes "de la Cos…".
  return [primera, resto.length > maximo ? `${resto.slice(0, Math.max(4, maximo - 1)).trimEnd()}…` : resto];
}

function etiquetaCorta(punto: ChartDataPoint, cuantas: number, contexto: ContextoDeBarras): string {
  const { temporal, analisis, category } = contexto;
  if (temporal) return sinSemana(shortPeriodLabel(punto.label));
  const sku = analisis && category === "productos" ? primerTexto(primerDetalle(punto), ["sku"]) : "";
  // An empty sku falls through to the label.
  return sku || sinSemana(cuantas >= 6 ? abbreviateCategoryLabel(punto.label) : punto.label);
}

function sinSemana(label: string): string {
  return label.replace(/^Semana /, "S");
}

/** The outline of a bar with round shoulders. */
export function roundedBarPath(x: number, y: number, ancho: number, alto: number, radio: number): string {
  if (alto < 2) return `M ${x} ${y + alto} V ${y} H ${x + ancho} V ${y + alto} Z`;
  // Capped at half of each side so the two corners can't overlap: a bar 60 wide and 6 high gets at
  // most 3.
  const r = Math.min(radio, ancho / 2, alto / 2);
  return [
    `M ${x} ${y + alto} V ${y + r} Q ${x} ${y} ${x + r} ${y}`,
    `H ${x + ancho - r} Q ${x + ancho} ${y} ${x + ancho} ${y + r} V ${y + alto} Z`,
  ].join(" ");
}
