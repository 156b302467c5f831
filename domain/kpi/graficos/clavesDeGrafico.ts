/*
 * Derives from the key of a metric how its chart is treated: as periods or categories, summed or
 * averaged, in pesos or not, and with which Spanish words. claveDeGrafico does the lookups once,
 * and its result is what most of the other functions take. The key sets are written in lower case,
 * so the key is lowered before it is looked up, and the functions that receive the result compare
 * it as it stands. Everything here is a constant table or a pure function.
 */
import { type ChartDetailCategory, type ClaveDeIndicador, getChartMetricCategory } from "../indicadores";
import type { Agrupacion } from "./periodosGrafico";

/** What the metric of a chart says about its points: whether they are periods, how they add up, what they are called. */

const TEMPORALES: ReadonlySet<string> = new Set<ClaveDeIndicador>([
  "chart_historico_ventas",
  "chart_historico_gastos",
  "chart_ventas_diario",
  "chart_ventas_semanal",
  "chart_ventas_mensual",
  "chart_historico_entregas",
  "chart_entregas_tendencia",
  "chart_historico_clientes",
  "chart_clientes_activos",
  "chart_pdv_presencia",
]);

/**
 * No key stands both here and in TEMPORALES. The inner Set is typed by ClaveDeIndicador, so a
 * misspelt key fails to compile, while the outer type lets any string be looked up.
 */
const CATEGORICAS: ReadonlySet<string> = new Set<ClaveDeIndicador>([
  "chart_vendedores_ranking",
  "chart_historico_vendedores",
  "chart_rutas_comparativo",
  "chart_rutas_visitas",
  "chart_segmentos",
  "chart_clientes_segmentos",
  "chart_productos_top",
  "chart_historico_productos",
  "chart_productos_top_mes",
  "chart_categorias_venta",
  "chart_clientes_top",
  "chart_clientes_compras",
]);

/**
 * Spread into the two sets below and read by isClientHistory, so that the three agree on which
 * charts count clients.
 */
const DE_CLIENTES_ACTIVOS = ["chart_historico_clientes", "chart_clientes_activos"] as const;

/**
 * Adding up scores would give a meaningless total, and adding up daily clients would count one
 * client several times.
 */
const PROMEDIADAS: ReadonlySet<string> = new Set<ClaveDeIndicador>([
  "chart_pdv_presencia",
  "chart_pdv_aspectos",
  ...DE_CLIENTES_ACTIVOS,
]);

/**
 * These are consulted before the words below and overrule them. A key without any of those words
 * still belongs here, because the caller may pass isMoney as true.
 */
const SIN_DINERO: ReadonlySet<string> = new Set<ClaveDeIndicador>([
  ...DE_CLIENTES_ACTIVOS,
  "chart_clientes_compras",
  "chart_frecuencia_compra",
  "chart_historico_entregas",
  "chart_entregas_tendencia",
  "chart_devoluciones_historico",
  "chart_cumplimiento_historico",
  "chart_pdv_presencia",
  "chart_pdv_aspectos",
  "chart_rutas_visitas",
]);

/**
 * Parts of keys, matched anywhere within them: "segment" is found in chart_segmentos and in
 * chart_clientes_segmentos.
 */
const PALABRAS_DE_DINERO = [
  "venta",
  "producto",
  "segment",
  "vendedor",
  "ruta",
  "clientes_top",
  "categorias_venta",
  "ranking_diario",
];

export interface ClaveDeGrafico {
  /**
   * In lower case, whatever the caller passed; chartDescription, textosDe and esGraficoDeDinero
   * rely on that.
   */
  kpiField: string;
  category: ChartDetailCategory;
  /** Audits of points of sale: scores out of 100. */
  isPdv: boolean;
  /**
   * Decided by the word "historico" in the key and independent of the two sets:
   * chart_historico_vendedores is historic and categorical at once.
   */
  isHistoricKey: boolean;
  isTemporalKey: boolean;
  /** Categories that carry dated series, so that they can also be shown over time. */
  isCategoricalKey: boolean;
  /** Temporal or categorical: period and grouping can be chosen. */
  isKeyedChart: boolean;
  /**
   * Wider than isCategoricalKey: chart_pdv_aspectos stands in neither set, yet it begins with
   * "chart_" and so can be filtered.
   */
  categoryFilterApplies: boolean;
  isClientHistory: boolean;
  aggregation: "sum" | "average";
}

export function claveDeGrafico(kpiField: string): ClaveDeGrafico {
  const clave = kpiField.toLowerCase();
  const category = getChartMetricCategory(kpiField);
  const isTemporalKey = TEMPORALES.has(clave);
  const isCategoricalKey = CATEGORICAS.has(clave);
  return {
    kpiField: clave,
    category,
    isPdv: category === "pdv",
    isHistoricKey: clave.includes("historico"),
    isTemporalKey,
    isCategoricalKey,
    isKeyedChart: isTemporalKey || isCategoricalKey,
    categoryFilterApplies: clave.startsWith("chart_") && !isTemporalKey,
    isClientHistory: DE_CLIENTES_ACTIVOS.some((una) => una === clave),
    aggregation: PROMEDIADAS.has(clave) ? "average" : "sum",
  };
}

export function esClaveTemporal(kpiField: string): boolean {
  return TEMPORALES.has(kpiField.toLowerCase());
}

export function esGraficoDeDinero({ kpiField }: ClaveDeGrafico, isMoney: boolean): boolean {
  // The exclusion has to come first: chart_rutas_visitas contains "ruta" and would otherwise pass
  // for money, though it counts visits.
  if (SIN_DINERO.has(kpiField)) return false;
  return isMoney || PALABRAS_DE_DINERO.some((palabra) => kpiField.includes(palabra));
}

const DESCRIPCIONES: ReadonlyMap<string, string> = new Map<ClaveDeIndicador, string>([
  ["chart_historico_ventas", ""],
  ["chart_vendedores_ranking", "Valor vendido por cada vendedor."],
  ["chart_rutas_comparativo", "Valor vendido por cada ruta."],
  ["chart_rutas_visitas", "Visitas finalizadas registradas por ruta."],
  ["chart_historico_entregas", "Pedidos entregados o despachados en cada periodo."],
  ["chart_historico_clientes", "Clientes únicos con compras válidas en cada periodo."],
  ["chart_clientes_activos", "Clientes únicos con compras válidas en cada periodo."],
  ["chart_clientes_compras", "Cantidad de pedidos válidos realizados por cada cliente."],
  ["chart_clientes_top", "Valor comprado por cada cliente."],
  ["chart_frecuencia_compra", "Clientes agrupados por cantidad de compras."],
  ["chart_segmentos", "Valor vendido por segmento de clientes."],
  ["chart_productos_top", "Valor vendido por producto."],
  ["chart_categorias_venta", "Valor vendido por categoría de producto."],
  ["chart_pdv_presencia", "Puntaje promedio de las auditorías de punto de venta."],
  ["chart_pdv_aspectos", "Puntaje promedio de cada criterio de auditoría."],
]);

/** One sentence on what a chart shows; none where its title says it all. */
export function chartDescription({ kpiField }: ClaveDeGrafico, titulo: string): string {
  // With ?? an entry of the map is used whatever text it holds, and only a key without an entry
  // gets the general sentence. The title "Gastos" would give "Resultado del indicador Gastos."
  return DESCRIPCIONES.get(kpiField) ?? `Resultado del indicador ${titulo}.`;
}

export interface TextosAnalizados {
  analizados: string;
  mejor: string;
}

const POR_AGRUPACION: { readonly [Clave in Agrupacion]: TextosAnalizados } = {
  DAY: { analizados: "Días analizados", mejor: "Mejor día" },
  WEEK: { analizados: "Semanas analizadas", mejor: "Mejor semana" },
  MONTH: { analizados: "Meses analizados", mejor: "Mejor mes" },
};

/**
 * The mapped type demands an entry for each category, so a new one in ChartDetailCategory doesn't
 * compile until its words are added here.
 */
const POR_CATEGORIA: {
  readonly [Categoria in ChartDetailCategory]: TextosAnalizados & { singular: string; plural: string };
} = {
  productos: textos("Productos analizados", "Mejor producto", "producto", "productos"),
  vendedores: textos("Vendedores analizados", "Mejor vendedor", "vendedor", "vendedores"),
  rutas: textos("Rutas analizadas", "Mejor ruta", "registro", "registros"),
  clientes: textos("Clientes analizados", "Mejor cliente", "cliente", "clientes"),
  segmentos: textos("Segmentos analizados", "Mejor segmento", "segmento", "segmentos"),
  entregas: textos("Entregas analizadas", "Mejor entrega", "entrega", "entregas"),
  pdv: textos("Puntos analizados", "Mejor punto de venta", "punto de venta", "puntos de venta"),
  ventas: textos("Resultados analizados", "Mejor resultado", "registro", "registros"),
  general: textos("Elementos analizados", "Mejor resultado", "registro", "registros"),
};

/**
 * It has to stay a function declaration: those are hoisted, and the table above calls it while the
 * module loads. An arrow function in a const would throw there.
 */
function textos(analizados: string, mejor: string, singular: string, plural: string) {
  return { analizados, mejor, singular, plural };
}

/** These stand among the charts of products. */
const DE_CATEGORIAS = textos("Categorías analizadas", "Mejor categoría", "categoría", "categorías");

function textosDe({ category, kpiField }: ClaveDeGrafico) {
  // The key is asked before the category, since the category alone would give the words for
  // products.
  return kpiField === "chart_categorias_venta" ? DE_CATEGORIAS : POR_CATEGORIA[category];
}

export function analyzedLabels(clave: ClaveDeGrafico, agrupacion: Agrupacion | null): TextosAnalizados {
  // Once points are grouped by time they are days, weeks or months, whatever the metric is about;
  // null means they are still categories.
  return agrupacion ? POR_AGRUPACION[agrupacion] : textosDe(clave);
}

/** "3 productos", "1 periodo". Sellers month by month are periods. */
export function itemNoun(clave: ClaveDeGrafico, cantidad: number, temporal: boolean): string {
  // chart_historico_vendedores with 2 points gives "periodos" even where temporal is false. A
  // count of 0 takes the plural, here and below.
  if (temporal || clave.isHistoricKey) return cantidad === 1 ? "periodo" : "periodos";
  const { singular, plural } = textosDe(clave);
  return cantidad === 1 ? singular : plural;
}
