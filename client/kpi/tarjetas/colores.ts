import type { Color } from "#domain/kpi/definiciones/tarjeta";
import { withAlpha } from "#domain/kpi/graficos/colores";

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
