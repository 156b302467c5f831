import type { KpiChartProps } from "./propiedades";

const ESCALAS: ReadonlyMap<string, number> = new Map([
  ["mini", 0.6],
  ["compact", 0.8],
  ["small", 0.8],
  ["pequeno", 0.8],
  ["pequeño", 0.8],
  ["large", 1.35],
  ["grande", 1.35],
  ["xlarge", 1.7],
  ["xl", 1.7],
]);

/** How large a card wants its drawing. */
export function escalaDeTamano(tamano = "normal"): number {
  return ESCALAS.get(tamano.trim().toLowerCase()) ?? 1;
}

/** How much a chart is enlarged by its card. On the narrowest cards a large drawing would not fit. */
export function escalaDeContenido({ chartSize, contentStyle }: KpiChartProps, ancho: number): number {
  const { zoom = 1 } = contentStyle ?? {};
  const tamano = escalaDeTamano(chartSize);
  return (zoom > 0 ? zoom : 1) * (ancho > 0 && ancho < 360 ? Math.min(1, tamano) : tamano);
}

/** Letters of a legend that fit beside a ring. */
export function letrasDeLeyenda(ancho: number): number {
  if (ancho >= 980) return 72;
  if (ancho >= 760) return 58;
  if (ancho >= 620) return 48;
  return ancho >= 480 ? 38 : 24;
}
