import { clampNumber } from "../../numero";
import { aTexto } from "../../texto";
import { CHART_COLOR_PRESETS } from "../definiciones/colores";
import type { ChartBarColorRule, Color, ModoColorBarras } from "../definiciones/tarjeta";
import { type ChartDataPoint, primerDetalle } from "./punto";

/** The colours of bars, rows and arcs, as the card wants them or by what the value amounts to. */

interface Rgb {
  r: number;
  g: number;
  b: number;
}

function hexToRgb(color: string): Rgb | null {
  const cifras = color.replace("#", "").trim();
  const seis = cifras.length === 3 ? cifras.replace(/./g, "$&$&") : cifras;
  if (!/^[0-9a-f]{6}$/i.test(seis)) return null;
  const numero = Number.parseInt(seis, 16);
  return { r: numero >> 16, g: (numero >> 8) & 255, b: numero & 255 };
}

/** What is no colour is given back as it is. */
export function withAlpha(color: string, alpha: number): string {
  const rgb = hexToRgb(color);
  return rgb ? `rgba(${rgb.r}, ${rgb.g}, ${rgb.b}, ${clampNumber(alpha, 0, 1)})` : color;
}

function mixColors(desde: string, hasta: string, parte: number): string {
  const a = hexToRgb(desde);
  const b = hexToRgb(hasta);
  if (!a || !b) return desde;
  const t = clampNumber(parte, 0, 1);
  const canales = (["r", "g", "b"] as const).map((canal) => Math.round(a[canal] + (b[canal] - a[canal]) * t));
  return `#${canales.map((canal) => canal.toString(16).padStart(2, "0")).join("")}`;
}

function lightenColor(color: string, parte: number): string {
  return mixColors(color, "#ffffff", parte);
}

export function darkenColor(color: string, parte: number): string {
  return mixColors(color, "#000000", parte);
}

/** A text colour that can be read on a ground. */
export function chartContrastTextColor(fondo: string): Color {
  const rgb = hexToRgb(fondo);
  if (!rgb) return "#0F172A";
  return (0.299 * rgb.r + 0.587 * rgb.g + 0.114 * rgb.b) / 255 > 0.58 ? "#172033" : "#FFFFFF";
}

export interface ColoresDeGrafico {
  baseColor: Color;
  barColorMode: ModoColorBarras;
  customBarColor?: Color | undefined;
  customBarColors: readonly ChartBarColorRule[];
  kpiField: string;
  deCliente: boolean;
  /** The highest bar where the bars are periods; absent for categories. */
  bucketMax?: number | undefined;
  maxVisibleValue: number;
}

/** Each step holds up to its bound; the last colour is for everything above. */
type Escala = { readonly hasta: readonly [limite: number, color: Color][]; readonly encima: Color };

const DE_PERIODO: Escala = {
  hasta: [
    [0.3, "#94a3b8"],
    [0.55, "#38bdf8"],
    [0.85, "#3b82f6"],
  ],
  encima: "#10b981",
};

const COMPRA_DE_CLIENTE = [
  [30_000, "#ef4444"],
  [60_000, "#3b82f6"],
  [150_000, "#86efac"],
] as const satisfies Escala["hasta"];

const HISTORIA_DE_COMPRAS: Escala = { hasta: [...COMPRA_DE_CLIENTE], encima: "#15803d" };
const DE_CLIENTE: Escala = { hasta: [...COMPRA_DE_CLIENTE], encima: "#10b981" };

const DE_EMPRESA: Escala = {
  hasta: [
    [20_000_000, "#ef4444"],
    [30_000_000, "#f97316"],
    [40_000_000, "#3b82f6"],
    [50_000_000, "#86efac"],
  ],
  encima: "#10b981",
};

function colorDeEscala({ hasta, encima }: Escala, valor: number): Color {
  return hasta.find(([limite]) => valor < limite)?.[1] ?? encima;
}

export function barColor(colores: ColoresDeGrafico, punto: ChartDataPoint): Color {
  const { barColorMode, customBarColor, customBarColors, baseColor } = colores;
  const valor = punto.numericValue;
  const propio = colorPropio(punto);
  if (propio) return propio;
  if (barColorMode === "single" && customBarColor) return customBarColor;
  if (barColorMode === "gradient") {
    return mixColors(
      lightenColor(baseColor, 0.42),
      darkenColor(baseColor, 0.24),
      valor / colores.maxVisibleValue,
    );
  }
  if (barColorMode === "custom" && customBarColors.length > 0) return colorDeReglas(customBarColors, valor);
  if (colores.bucketMax !== undefined) return colorDeEscala(DE_PERIODO, valor / colores.bucketMax);
  if (colores.kpiField === "cli_historico_compras") return colorDeEscala(HISTORIA_DE_COMPRAS, valor);
  return colorDeEscala(colores.deCliente ? DE_CLIENTE : DE_EMPRESA, valor);
}

/** The colour of the highest threshold that is reached, else of the lowest. */
function colorDeReglas(reglas: readonly ChartBarColorRule[], valor: number): Color {
  const ordenadas = reglas.toSorted((a, b) => b.threshold - a.threshold);
  return (ordenadas.find(({ threshold }) => threshold <= valor) ?? ordenadas.at(-1))?.color ?? "#3b82f6";
}

function colorPropio(punto: ChartDataPoint): Color | undefined {
  const color = aTexto(punto.color || primerDetalle(punto).color).trim();
  return /^#[0-9a-f]{6}$/i.test(color) ? color : undefined;
}

/** Beginning with the card's own colour, arcs take these in turn. */
const DE_ARCOS: readonly Color[] = Object.values(CHART_COLOR_PRESETS);

/** An arc of a donut: neighbours must differ, also where all bars share one colour. */
export function seriesColor(
  colores: ColoresDeGrafico,
  punto: ChartDataPoint,
  { indice, cuantos }: { indice: number; cuantos: number },
): Color {
  const { barColorMode, customBarColor, customBarColors, baseColor } = colores;
  const propio = colorPropio(punto);
  if (propio) return propio;
  const matiz = (color: string) =>
    mixColors(darkenColor(color, 0.22), lightenColor(color, 0.36), indice / Math.max(1, cuantos - 1));
  if (barColorMode === "single") return matiz(customBarColor ?? baseColor);
  if (barColorMode === "gradient") return matiz(baseColor);
  if (barColorMode === "custom" && customBarColors.length > 0) {
    return matiz(colorDeReglas(customBarColors, punto.numericValue));
  }
  const otros = DE_ARCOS.filter((color) => color !== baseColor.toLowerCase());
  const turno = indice % (otros.length + 1);
  // The last arc stands beside the first one too.
  const repite = turno === 0 && indice > 0 && indice === cuantos - 1;
  return turno === 0 && !repite ? baseColor : (otros[repite ? 0 : turno - 1] ?? baseColor);
}
