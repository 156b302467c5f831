import type { Color } from "#domain/kpi/definiciones/tarjeta";
import { hexToRgb, withAlpha } from "#domain/kpi/graficos/colores";

const SOMBRAS: ReadonlyMap<string, Color> = new Map([
  ["#3b82f6", "#2563eb"],
  ["#f59e0b", "#d97706"],
  ["#10b981", "#059669"],
  ["#8b5cf6", "#7c3aed"],
  ["#ef4444", "#dc2626"],
]);

/** The fill of a progress bar: a little darker below. */
export function progressBarGradient(color: Color): string {
  return `linear-gradient(to bottom, ${color}, ${SOMBRAS.get(color.toLowerCase()) ?? withAlpha(color, 0.8)})`;
}

/** The text colour for a ground that the company chose. */
export function contrastTextColor(fondo: string): Color {
  const rgb = fondo.length === 7 ? hexToRgb(fondo) : null;
  if (!rgb) return "#172033";
  return (0.2126 * rgb.r + 0.7152 * rgb.g + 0.0722 * rgb.b) / 255 > 0.58 ? "#172033" : "#FFFFFF";
}
