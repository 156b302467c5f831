/*
 * Builds fixed sample points in the shape that charts and metrics take. Plain name and amount
 * rows, a generated daily series and product rows each become ChartDataPoint values, and
 * textoDeGrafico turns such points into lines of text.
 */
import type { ChartDataPoint } from "#domain/kpi/graficos/punto";
import { textoDePunto } from "#domain/kpi/textoDeResultado";
import { diaEnBogota, sumarDias } from "#domain/tiempo";

/** Figures that are hard to show well: long names, nothing, less than nothing, thousands of millions. */
export const VENDEDORES: readonly (readonly [nombre: string, venta: number])[] = [
  ["María Fernanda Villavicencio Castellanos de la Hoz", 1_248_400_000],
  ["Luis", 48_400_000],
  ["Distribuciones y Comercializadora El Gran Porvenir del Norte S.A.S.", 512_300_000],
  ["Ana Pérez", 0],
  ["José Ramón Ñáñez", 96_750_500],
  ["Devoluciones", -12_600_000],
  ["Barranquilla", 31_000_000],
  ["Ruta 7", 905_000],
];

export function puntosDe(filas: readonly (readonly [string, number])[]): ChartDataPoint[] {
  return filas.map(([label, numericValue]) => ({
    label,
    numericValue,
    valueStr: String(numericValue),
    details: [],
  }));
}

/** Sales of the last year, day by day. */
export function ventasDiarias(dias = 365): ChartDataPoint[] {
  // Day 0 is today in Bogotá and each step goes one day back, so the series runs from newest to
  // oldest. The two waves move amounts between 700,000 and 7,700,000, never below zero: today
  // gives 4,200,000 + 0 + 900,000 = 5,100,000, with 40 units.
  const hoy = diaEnBogota(Date.now());
  const seriesByDate = Array.from({ length: dias }, (_, i) => ({
    date: sumarDias(hoy, -i),
    amount: Math.round(4_200_000 + 2_600_000 * Math.sin(i / 23) + 900_000 * Math.cos(i * 2.4)),
    units: 40 + (i % 17),
  }));
  return [{ label: "Ventas", valueStr: "0", numericValue: 0, details: [{ seriesByDate }] }];
}

/**
 * The third column is in thousands: 4820 becomes 4,820,000 and also names the SKU, "SKU-4820", so
 * two rows with equal figures would share one.
 */
export const PRODUCTOS: ChartDataPoint[] = [
  ["Arroz Diana blanco premium", "Bolsa x 500 g", 4820, 1240],
  ["Aceite vegetal girasol", "Botella x 1000 ml", 3910, 610],
  ["Panela pulverizada orgánica con limón y jengibre", "Paca x 24", 2750, 320],
  ["Café", "", 1980, 95],
  ["Atún lomitos en agua", "Lata x 170 g", 1450, 870],
  ["Galletas", "Caja x 12", 330, 44],
].map(([label, presentacion, miles, unidades]) => ({
  label: String(label),
  valueStr: String(Number(miles) * 1000),
  numericValue: Number(miles) * 1000,
  details: [{ sku: `SKU-${miles}`, presentacion, unidades }],
}));

/** The points as the text that a metric answers with. */
export function textoDeGrafico(puntos: readonly ChartDataPoint[]): string {
  // Only the first detail is passed on; points from puntosDe have none and pass undefined.
  return puntos
    .map(({ label, numericValue, details }) => textoDePunto(label, numericValue, details[0]))
    .join("\n");
}
