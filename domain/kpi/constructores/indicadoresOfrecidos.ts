/*
 * Lists the figures that a card can show, grouped by area, and the forms in which a card can draw
 * them. The table becomes a catalog of objects when the module loads, and a map by key is built
 * from that catalog. Whoever knows the area should search the catalog by area and key together, as
 * `elegirIndicador` does. The map serves callers that have just a key, such as the choice of a
 * challenge's metric or the fallback for an empty title.
 */
import type { TipoValor } from "../definiciones/tarjeta";
import type { ClaveDeIndicador } from "../indicadores";

/** What an administrator can put on a card of figures, by the areas of the business. */

export interface IndicadorOfrecido {
  /**
   * The type admits CHALLENGE, but no row has it. That area takes its metric from the challenge
   * fields of the card, so a search of the catalog for it finds nothing.
   */
  area: AreaDeIndicadores;
  /**
   * Not unique by itself: `cli_total_facturas` stands under SALES and CLIENT, `inv_valor_total`
   * under LOGISTICS and OPERATIONAL. The pair of area and key is unique, and a new row should keep
   * it so.
   */
  clave: ClaveDeIndicador;
  /**
   * More than a caption. It becomes the card's label when the indicator is chosen, and
   * `guessMetricDomain` compares it with the label of a stored card to tell apart two rows with
   * the same key. After a renaming, a card that has the old label and no valid stored area falls
   * to the first row with its key.
   */
  nombre: string;
  /** The kind of value that a card of it shows. */
  tipo: TipoValor;
}

/** In the order of their tiles. */
export const AREAS_DE_INDICADORES = {
  SALES: "Ventas",
  LOGISTICS: "Logística",
  DELIVERY: "Despachos",
  TRADE: "Trade / Merc.",
  OPERATIONAL: "Operativo",
  CLIENT: "Cliente",
  PRODUCT: "Producto",
  CHALLENGE: "Modo reto",
} as const;

/**
 * Also the set of values that a stored `metricDomain` may have: `esArea` tests against the same
 * object, so a card stored with an area that is removed here gets its area guessed anew.
 */
export type AreaDeIndicadores = keyof typeof AREAS_DE_INDICADORES;

// biome-ignore format: a table
const TABLA: readonly (readonly [AreaDeIndicadores, ClaveDeIndicador, string, TipoValor])[] = [
  ["SALES", "ventas_totales", "Ventas Totales", "CURRENCY"],
  ["SALES", "meta_mensual", "Cumplimiento Meta", "CURRENCY"],
  ["SALES", "meta_asignada", "Meta Asignada (Global/Personal)", "CURRENCY"],
  ["SALES", "ven_brecha_meta", "Faltante para Meta", "CURRENCY"],
  ["SALES", "meta_diaria", "Ventas Diarias", "CURRENCY"],
  ["SALES", "cli_total_facturas", "Ventas con Factura (#)", "NUMBER"],
  ["SALES", "ven_conteo_no_ventas", "No Ventas (#)", "NUMBER"],
  ["SALES", "ven_ventas_por_vendedor_hoy", "Ventas por Vendedor (Hoy)", "STRING"],
  ["SALES", "ven_ranking_diario", "Ranking Diario (Detalle)", "STRING"],
  ["SALES", "ven_sueldo_proyectado", "Sueldo Proyectado", "CURRENCY"],
  ["SALES", "ven_sueldo_actual", "Sueldo Acumulado", "CURRENCY"],
  ["SALES", "ven_comisiones", "Comisiones Ganadas", "CURRENCY"],
  ["SALES", "inc_bonos_ganados", "Bonos Logrados", "CURRENCY"],
  ["SALES", "op_pedidos_proyectados", "Proyección Facturas", "NUMBER"],
  ["SALES", "fin_ticket_promedio", "Ticket Promedio", "CURRENCY"],
  ["SALES", "ven_top_vendedor", "Mejor Vendedor", "STRING"],
  ["SALES", "ven_top_zona", "Mejor Zona", "STRING"],
  ["SALES", "ven_top_ruta", "Mejor Ruta", "STRING"],
  ["SALES", "ven_conteo_anulaciones", "Conteo Anulaciones (#)", "NUMBER"],
  ["LOGISTICS", "log_pedidos_preparados", "Pedidos Preparados (Cant)", "NUMBER"],
  ["LOGISTICS", "log_total_bultos", "Total Piezas (Ud. Logísticas)", "NUMBER"],
  ["LOGISTICS", "log_productividad_hora", "Productividad (Piezas/Hora)", "NUMBER"],
  ["LOGISTICS", "inv_valor_total", "Valor Inventario", "CURRENCY"],
  ["LOGISTICS", "inv_stock_critico", "Items Stock Crítico", "NUMBER"],
  ["LOGISTICS", "inv_salud_inventario", "Precisión Inventario (%)", "PERCENTAGE"],
  ["LOGISTICS", "log_dias_inventario", "Días de Inventario", "NUMBER"],
  ["DELIVERY", "des_entrega_perfecta", "Entrega Perfecta %", "PERCENTAGE"],
  ["DELIVERY", "des_conteo_perfectas", "Entrega Perfecta #", "NUMBER"],
  ["DELIVERY", "des_total_pedidos_manifiesto", "Total Pedido en Manifiesto", "NUMBER"],
  ["DELIVERY", "des_parciales_count", "Parciales #", "NUMBER"],
  ["DELIVERY", "des_parciales_pct", "Parciales %", "PERCENTAGE"],
  ["DELIVERY", "des_reenvio_count", "Reenvío #", "NUMBER"],
  ["DELIVERY", "des_reenvio_pct", "Reenvío %", "PERCENTAGE"],
  ["DELIVERY", "des_tasa_rechazo", "Anulados %", "PERCENTAGE"],
  ["DELIVERY", "des_total_devoluciones", "Anulados #", "NUMBER"],
  ["DELIVERY", "des_valor_devoluciones", "Valor Anulados $", "CURRENCY"],
  ["TRADE", "mer_cumplimiento_ruta", "Cumplimiento Ruta (%)", "PERCENTAGE"],
  ["TRADE", "mer_tienda_perfecta", "Ejecución Perfecta (Punto de Venta)", "PERCENTAGE"],
  ["TRADE", "mer_disponibilidad_anaquel", "Disponibilidad Anaquel", "PERCENTAGE"],
  ["TRADE", "mer_efectividad_visita", "Visitas Efectivas", "NUMBER"],
  ["TRADE", "mer_total_visitas", "Total Visitas Realizadas", "NUMBER"],
  ["TRADE", "mer_fotos_tomadas", "Visitas con Foto de Evidencia", "NUMBER"],
  ["CLIENT", "ven_mejor_cliente", "Mejor Cliente ($ Compras)", "STRING"],
  ["CLIENT", "ven_peor_cliente", "Cliente Menos Compra ($)", "STRING"],
  ["CLIENT", "cli_compras_totales", "Compras Totales (Cliente)", "CURRENCY"],
  ["CLIENT", "cli_segmento", "Segmento (Ficha)", "STRING"],
  ["CLIENT", "cli_canal", "Canal (Ficha)", "STRING"],
  ["CLIENT", "ven_ultimo_feedback", "Último Feedback (Visita)", "STRING"],
  ["CLIENT", "cli_ultimo_comentario", "Último Comentario (Admin)", "STRING"],
  ["CLIENT", "cli_ultimo_estado_pedido", "Último Estado Pedido (Interacción)", "STRING"],
  ["CLIENT", "cli_ultima_interaccion", "Última Interacción (Cliente)", "STRING"],
  ["CLIENT", "cli_total_facturas", "Total Facturas (Contexto)", "NUMBER"],
  ["CLIENT", "cli_total_devoluciones", "Total Devoluciones (Contexto)", "NUMBER"],
  ["CLIENT", "op_visita_mercaderista", "Visitas Mercaderista", "NUMBER"],
  ["CLIENT", "op_ciclo_visita", "Ciclo de Visita (Días)", "NUMBER"],
  ["CLIENT", "ven_best_client_invoices", "Mejor Cliente: # Facturas", "NUMBER"],
  ["CLIENT", "ven_best_client_returns", "Mejor Cliente: # Devoluciones", "NUMBER"],
  ["CLIENT", "ven_best_client_ticket", "Mejor Cliente: Ticket Promedio", "CURRENCY"],
  ["CLIENT", "ven_best_client_freq", "Mejor Cliente: Frecuencia (Días)", "NUMBER"],
  ["CLIENT", "cli_datos_ubicacion", "Perfil Cliente + GPS", "STRING"],
  ["OPERATIONAL", "sys_ciclo_comercial", "Ciclo Comercial", "NUMBER"],
  ["OPERATIONAL", "op_visitas_total", "Total Visitas", "NUMBER"],
  ["OPERATIONAL", "op_pedidos_total", "Pedidos Totales", "NUMBER"],
  ["OPERATIONAL", "op_tasa_efectividad", "Tasa Efectividad (%)", "PERCENTAGE"],
  ["OPERATIONAL", "inv_valor_total", "Valor Inventario (Global)", "CURRENCY"],
  ["OPERATIONAL", "inv_low_stock", "Stock Crítico", "NUMBER"],
  ["PRODUCT", "prod_best_seller", "Producto Más Vendido (Nombre)", "STRING"],
  ["PRODUCT", "prod_worst_seller", "Producto Menos Vendido (Nombre)", "STRING"],
  ["PRODUCT", "prod_pareto_count", "Conteo Pareto (80% Venta)", "NUMBER"],
  ["PRODUCT", "prod_cobertura", "Cobertura Global (Promedio)", "NUMBER"],
  ["PRODUCT", "prod_sin_rotacion", "Items Sin Movimiento", "NUMBER"],
  ["PRODUCT", "prod_best_seller_qty", "Más Vendido: Unidades Totales", "NUMBER"],
  ["PRODUCT", "prod_best_seller_inv_count", "Más Vendido: # Facturas", "NUMBER"],
  ["PRODUCT", "prod_best_seller_cli_count", "Más Vendido: # Clientes", "NUMBER"],
  ["PRODUCT", "prod_best_seller_top_route", "Más Vendido: Mejor Ruta", "STRING"],
  ["PRODUCT", "prod_best_seller_top_client", "Más Vendido: Mejor Cliente", "STRING"],
];

/**
 * Keeps the order of the table, on which `guessMetricDomain` relies when it takes the first row
 * with a key. That order isn't the order of the tiles: the CLIENT rows stand before the
 * OPERATIONAL ones.
 */
export const KPI_METRIC_CATALOG: readonly IndicadorOfrecido[] = TABLA.map(([area, clave, nombre, tipo]) => ({
  area,
  clave,
  nombre,
  tipo,
}));

/**
 * A later entry replaces an earlier one with the same key, so the order of the rows decides the
 * answer: `inv_valor_total` gives "Valor Inventario (Global)" of OPERATIONAL, not the row of
 * LOGISTICS. Moving rows can change the names and value types that callers get.
 */
const POR_CLAVE: ReadonlyMap<string, IndicadorOfrecido> = new Map(
  KPI_METRIC_CATALOG.map((indicador) => [indicador.clave, indicador]),
);

/** Two indicators stand in two areas; by their key they are known as the later one. */
export function indicadorOfrecido(clave: string): IndicadorOfrecido | undefined {
  // The key is compared exactly, without trimming or a change of case. Callers need their own
  // fallback for undefined, as `elegirReto` has.
  return POR_CLAVE.get(clave);
}

/**
 * The keys are what a card stores as `chartType`. `abrirTarjeta` opens a card with any other value
 * as NUMBER, so removing a key here changes such a card once it is opened and saved.
 */
export const KPI_PRESENTATION_TYPES = {
  NUMBER: "Dato Simple",
  DONUT: "Circular Completo",
  SOLID_BAR: "Barra Sólida",
  LIQUID: "Líquido (Ola)",
  RADAR_HEX: "Radar Hexagonal",
  SEGMENT_RING: "Anillo Segmentado",
  DUAL_ARC: "Doble Arco",
} as const;

export type PresentacionOfrecida = keyof typeof KPI_PRESENTATION_TYPES;
