/*
 * Keeps a fixed table of charts and turns it, when the module loads, into objects that a builder
 * can list. Both functions pass the asked key through `canonicalMetricKey` before they compare it,
 * so another accepted spelling of a key finds the same chart. The category of a key comes from the
 * catalog if the chart is listed, else from a word inside the key, else it is VENTAS.
 */
import { type ClaveDeIndicador, canonicalMetricKey } from "../indicadores";

/** The charts that the builder offers. */

export const CHART_CATEGORIES = {
  VENTAS: "Ventas",
  RANKINGS: "Equipo comercial",
  RUTAS: "Rutas",
  OPERACIONES: "Operaciones",
  CLIENTES: "Clientes",
  SEGMENTOS: "Segmentos",
  PRODUCTOS: "Productos",
  PDV: "Punto de Venta",
} as const;

/**
 * Derived from the object's keys, so the compiler checks the rows of the table and the word rules
 * against it when a category is added or removed.
 */
export type CategoriaOfrecida = keyof typeof CHART_CATEGORIES;

export interface GraficoOfrecido {
  categoria: CategoriaOfrecida;
  clave: ClaveDeIndicador;
  nombre: string;
  /** One point a period; else one a seller, client, product and so on. */
  temporal: boolean;
  clase: ClaseOfrecida;
}

export const CHART_DISPLAY_TYPES = {
  BAR: { nombre: "Barras", descripcion: "Comparación vertical" },
  HORIZONTAL_BAR: { nombre: "Barras H.", descripcion: "Comparación horizontal" },
  SIMPLE_LIST: { nombre: "Lista", descripcion: "Lista simple por valor" },
  PARETO: { nombre: "Pareto", descripcion: "Participación y acumulado" },
  GRADIENT_CURVE: { nombre: "Curva degradada", descripcion: "Tendencia suave e interactiva" },
  METRIC_SPOTLIGHT: { nombre: "Resumen dinámico", descripcion: "Cifras y evolución destacada" },
} as const;

export type ClaseOfrecida = keyof typeof CHART_DISPLAY_TYPES;

// biome-ignore format: a table
const TABLA: readonly (readonly [CategoriaOfrecida, ClaveDeIndicador, string, boolean, ClaseOfrecida])[] = [
  ["VENTAS", "chart_historico_ventas", "Ventas del periodo", true, "GRADIENT_CURVE"],
  ["RANKINGS", "chart_vendedores_ranking", "Ventas por vendedor", false, "HORIZONTAL_BAR"],
  ["RUTAS", "chart_rutas_comparativo", "Ventas por ruta", false, "HORIZONTAL_BAR"],
  ["RUTAS", "chart_rutas_visitas", "Visitas finalizadas por ruta", false, "HORIZONTAL_BAR"],
  ["OPERACIONES", "chart_historico_entregas", "Entregas del periodo", true, "BAR"],
  ["CLIENTES", "chart_clientes_activos", "Clientes compradores por periodo", true, "BAR"],
  ["CLIENTES", "chart_clientes_compras", "Compras por cliente", false, "HORIZONTAL_BAR"],
  ["CLIENTES", "chart_clientes_top", "Ventas por cliente", false, "HORIZONTAL_BAR"],
  ["CLIENTES", "chart_frecuencia_compra", "Frecuencia de compra", false, "BAR"],
  ["SEGMENTOS", "chart_segmentos", "Ventas por segmento", false, "HORIZONTAL_BAR"],
  ["PRODUCTOS", "chart_productos_top", "Ventas por producto", false, "SIMPLE_LIST"],
  ["PRODUCTOS", "chart_categorias_venta", "Ventas por categoría", false, "PARETO"],
  ["PDV", "chart_pdv_presencia", "Evolución del punto de venta", true, "GRADIENT_CURVE"],
  ["PDV", "chart_pdv_aspectos", "Aspectos del punto de venta", false, "HORIZONTAL_BAR"],
];

export const CHART_METRIC_CATALOG: readonly GraficoOfrecido[] = TABLA.map(
  ([categoria, clave, nombre, temporal, clase]) => ({ categoria, clave, nombre, temporal, clase }),
);

/**
 * Only the asked key is made canonical. A row must therefore hold its key in canonical form, or it
 * would not be found. An unlisted key gives undefined.
 */
export function findChartMetric(clave: unknown): GraficoOfrecido | undefined {
  const canonica = canonicalMetricKey(clave);
  return CHART_METRIC_CATALOG.find((grafico) => grafico.clave === canonica);
}

/**
 * The first match wins, so the order matters: a key with both `ruta` and `top` goes to RUTAS. The
 * patterns have no `g` flag, so `test` keeps no position between calls.
 */
const POR_PALABRA: readonly (readonly [RegExp, CategoriaOfrecida])[] = [
  [/pdv/, "PDV"],
  [/segment/, "SEGMENTOS"],
  [/ruta/, "RUTAS"],
  [/vendedor|top/, "RANKINGS"],
  [/entrega|devol|visita/, "OPERACIONES"],
  [/cliente|cli_|frecuencia|ticket/, "CLIENTES"],
  [/producto|categoria/, "PRODUCTOS"],
];

/** Charts of providers have no category here; null for them. */
export function chartCategoryOfKey(clave: unknown): CategoriaOfrecida | null {
  const canonica = canonicalMetricKey(clave);
  // This must come before the fallbacks, which would put such a key under VENTAS.
  if (canonica.startsWith("prov_")) return null;
  const porPalabra = POR_PALABRA.find(([palabra]) => palabra.test(canonica))?.[1];
  // The catalog goes before the words: `chart_clientes_top` contains `top`, which alone would mean
  // RANKINGS, but its row says CLIENTES.
  return findChartMetric(canonica)?.categoria ?? porPalabra ?? "VENTAS";
}
