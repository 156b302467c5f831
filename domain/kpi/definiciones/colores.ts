import { esRegistro } from "../../registro";
import { aTexto } from "../../texto";
import type { ChartBarColorRule, Color, KpiColorRange, ModoColor } from "./tarjeta";

/** The colours of a card's value and of a chart's bars, as administrators set them. */

/** Three or six hexadecimal digits as six; absent for whatever is no colour. */
export function leerColor(valor: unknown): Color | undefined {
  const texto = aTexto(valor).trim();
  if (/^#[0-9a-f]{6}$/i.test(texto)) return texto;
  return /^#[0-9a-f]{3}$/i.test(texto) ? texto.replace(/[0-9a-f]/gi, "$&$&") : undefined;
}

export function normalizeDynamicColorMode(modo: unknown): ModoColor {
  const codigo = aTexto(modo).toUpperCase();
  return codigo === "PERCENTAGE" || codigo === "VALUE" ? codigo : "FIXED";
}

/** The valid ranges, the lowest first. Older records call the bound `threshold`. */
export function normalizeDynamicColorRanges(lista: unknown): KpiColorRange[] {
  if (!Array.isArray(lista)) return [];
  return lista
    .filter(esRegistro)
    .flatMap((rango) => {
      const min = Number(rango.min ?? rango.threshold ?? 0);
      const color = leerColor(rango.color);
      if (!Number.isFinite(min) || !color) return [];
      return [{ ...(typeof rango.id === "string" && { id: rango.id }), min, color }];
    })
    .sort((a, b) => a.min - b.min);
}

/** Of two ranges with one bound the later one counts. */
export function pickDynamicColor(valor: number, rangos: readonly KpiColorRange[], siNinguno: Color): Color {
  if (!Number.isFinite(valor)) return siNinguno;
  return rangos.findLast(({ min }) => min <= valor)?.color ?? siNinguno;
}

export function leerReglasDeBarras(lista: unknown, siFalta: Color): ChartBarColorRule[] {
  if (!Array.isArray(lista)) return [];
  return lista.filter(esRegistro).map(({ threshold, color }) => ({
    threshold: Number(threshold) || 0,
    color: leerColor(color) ?? siFalta,
  }));
}

/** What the builder proposes for a card that has no valid ranges of its own. */
export const RANGOS_INICIALES: { readonly [Modo in ModoColor]: readonly KpiColorRange[] } = {
  get FIXED() {
    return this.PERCENTAGE;
  },
  PERCENTAGE: [
    { id: "pct-0", min: 0, color: "#ef4444" },
    { id: "pct-40", min: 40, color: "#eab308" },
    { id: "pct-60", min: 60, color: "#f97316" },
    { id: "pct-80", min: 80, color: "#4ade80" },
    { id: "pct-100", min: 100, color: "#16a34a" },
  ],
  VALUE: [
    { id: "val-0", min: 0, color: "#ef4444" },
    { id: "val-100k", min: 100_000, color: "#f59e0b" },
    { id: "val-500k", min: 500_000, color: "#3b82f6" },
    { id: "val-1000k", min: 1_000_000, color: "#10b981" },
  ],
};

export const REGLAS_DE_BARRAS_INICIALES: readonly ChartBarColorRule[] = [
  { threshold: 0, color: "#ef4444" },
  { threshold: 30_000, color: "#f59e0b" },
  { threshold: 60_000, color: "#3b82f6" },
  { threshold: 100_000, color: "#10b981" },
];

export const CHART_COLOR_PRESETS = {
  green: "#10b981",
  blue: "#3b82f6",
  purple: "#8b5cf6",
  orange: "#f59e0b",
  red: "#ef4444",
  teal: "#14b8a6",
  pink: "#ec4899",
  slate: "#64748b",
} as const satisfies { [preset: string]: Color };

export function colorPrincipal({
  chartColorPreset,
  customChartColor,
}: {
  chartColorPreset?: unknown;
  customChartColor?: unknown;
}): Color {
  if (chartColorPreset === "custom") return leerColor(customChartColor) ?? CHART_COLOR_PRESETS.blue;
  const presets = new Map<unknown, Color>(Object.entries(CHART_COLOR_PRESETS));
  return presets.get(chartColorPreset) ?? CHART_COLOR_PRESETS.blue;
}
