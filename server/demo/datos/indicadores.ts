import type { WriteFields } from "#domain/documents";

type Vista = "INICIO" | "vendedor" | "VENTAS" | "CHARTS";
type Tipo = "CURRENCY" | "NUMBER" | "PERCENTAGE" | "STRING";

/** [view, indicator, label, kind of value, presentation, period, what else] */
export type FilaIndicador = readonly [
  vista: Vista,
  fieldKey: string,
  label: string,
  type: Tipo,
  presentacion: string,
  period: string,
  mas?: WriteFields,
];

const RETO = {
  isChallenge: true,
  challengeDisplayMode: "detailed",
  challengeIncludeSaturdays: true,
} as const;
const DE_CUOTAS = { targetSource: "INCENTIVES" } as const;

/** The cards of the dashboards, in the order of each view. */
// biome-ignore format: a table
export const INDICADORES: readonly FilaIndicador[] = [
  ["INICIO", "ventas_totales", "Ventas Totales", "CURRENCY", "NUMBER", "MONTH", { context: "GLOBAL", ...DE_CUOTAS, iconKey: "default" }],
  ["INICIO", "sys_ciclo_comercial", "Ciclo comercial", "NUMBER", "NUMBER", "MONTH", { isCommercialCycle: true, includeSaturdays: true, ...RETO, challengeTitle: "Cerrar el mes en meta", challengeFieldKey: "ventas_totales", challengeType: "CURRENCY", challengeTargetValue: 36_000_000 }],
  ["INICIO", "meta_diaria", "Meta diaria", "CURRENCY", "SOLID_BAR", "DAY", DE_CUOTAS],
  ["INICIO", "op_pedidos_total", "Pedidos del mes", "NUMBER", "DONUT", "MONTH", { targetSource: "MANUAL", targetValue: 140 }],
  ["INICIO", "fin_ticket_promedio", "Ticket promedio", "CURRENCY", "NUMBER", "MONTH"],
  ["INICIO", "ven_top_zona", "Mejor zona", "STRING", "NUMBER", "MONTH"],
  ["INICIO", "ven_top_ruta", "Mejor ruta", "STRING", "NUMBER", "MONTH"],
  ["INICIO", "ven_top_vendedor", "Mejor vendedor", "STRING", "NUMBER", "MONTH"],

  ["vendedor", "ven_meta_asignada", "Mi cuota", "CURRENCY", "DONUT", "MONTH", DE_CUOTAS],
  ["vendedor", "ven_brecha_meta", "Lo que falta", "CURRENCY", "NUMBER", "MONTH", DE_CUOTAS],
  ["vendedor", "ven_sueldo_actual", "Mi sueldo hasta hoy", "CURRENCY", "NUMBER", "MONTH"],
  ["vendedor", "ven_comisiones", "Mis comisiones", "CURRENCY", "NUMBER", "MONTH"],
  ["vendedor", "inc_bonos_ganados", "Bonos ganados", "CURRENCY", "NUMBER", "MONTH"],
  ["vendedor", "op_visitas_total", "Visitas", "NUMBER", "SEGMENT_RING", "MONTH", { targetSource: "MANUAL", targetValue: 80 }],
  ["vendedor", "op_tasa_efectividad", "Efectividad", "PERCENTAGE", "LIQUID", "MONTH", { targetSource: "MANUAL", targetValue: 80 }],
  ["vendedor", "des_entrega_perfecta", "Entrega perfecta", "PERCENTAGE", "DUAL_ARC", "MONTH"],
  ["vendedor", "ven_conteo_anulaciones", "Pedidos anulados", "NUMBER", "NUMBER", "MONTH"],
  ["vendedor", "ventas_totales", "Mis ventas", "CURRENCY", "NUMBER", "MONTH", { context: "VENDEDOR", ...DE_CUOTAS, subMetrics: [
    { id: "s1", label: "Pedidos", fieldKey: "op_pedidos_total", type: "NUMBER" },
    { id: "s2", label: "Ticket", fieldKey: "fin_ticket_promedio", type: "CURRENCY" },
    { id: "s3", label: "Clientes", fieldKey: "cli_historico_activos", type: "NUMBER" }] }],

  ["VENTAS", "ventas_totales", "Ventas de hoy", "CURRENCY", "NUMBER", "TODAY"],
  ["VENTAS", "ventas_totales", "Ventas del mes", "CURRENCY", "DONUT", "MONTH", DE_CUOTAS],
  ["VENTAS", "ventas_totales", "Ventas de la semana", "CURRENCY", "SOLID_BAR", "WEEK", { targetSource: "MANUAL", targetValue: 9_000_000 }],
  ["VENTAS", "op_tasa_efectividad", "Efectividad de visitas", "PERCENTAGE", "LIQUID", "MONTH", { dynamicColorMode: "PERCENTAGE", dynamicColorRanges: [
    { id: "p0", min: 0, color: "#dc2626" }, { id: "p1", min: 60, color: "#f59e0b" }, { id: "p2", min: 85, color: "#16a34a" }] }],
  ["VENTAS", "des_puntualidad", "Entregas puntuales", "PERCENTAGE", "RADAR_HEX", "MONTH"],
  ["VENTAS", "op_pedidos_total", "Pedidos de la semana", "NUMBER", "SEGMENT_RING", "WEEK", { targetSource: "MANUAL", targetValue: 35 }],
  ["VENTAS", "prod_cobertura", "Cobertura del catálogo", "PERCENTAGE", "DUAL_ARC", "MONTH"],
  ["VENTAS", "ventas_totales", "Reto de la quincena", "CURRENCY", "NUMBER", "MONTH", { ...RETO, challengePlacement: "PRIMARY", challengeTitle: "Quincena de oro", challengeFieldKey: "ventas_totales", challengeType: "CURRENCY", challengeTargetValue: 18_000_000 }],

  ["CHARTS", "chart_historico_ventas", "Ventas por mes", "CURRENCY", "BAR", "YEAR"],
  ["CHARTS", "chart_vendedores_ranking", "Vendedores", "CURRENCY", "HORIZONTAL_BAR", "MONTH"],
  ["CHARTS", "chart_rutas_comparativo", "Rutas", "CURRENCY", "SIMPLE_LIST", "MONTH"],
  ["CHARTS", "chart_rutas_visitas", "Visitas por ruta", "NUMBER", "HORIZONTAL_BAR", "MONTH"],
  ["CHARTS", "chart_historico_entregas", "Entregas", "NUMBER", "GRADIENT_CURVE", "YEAR"],
  ["CHARTS", "chart_clientes_activos", "Clientes activos", "NUMBER", "GRADIENT_CURVE", "YEAR"],
  ["CHARTS", "chart_clientes_compras", "Compras por cliente", "NUMBER", "SIMPLE_LIST", "MONTH"],
  ["CHARTS", "chart_clientes_top", "Mejores clientes", "CURRENCY", "HORIZONTAL_BAR", "MONTH"],
  ["CHARTS", "chart_frecuencia_compra", "Frecuencia de compra", "NUMBER", "BAR", "YEAR"],
  ["CHARTS", "chart_segmentos", "Segmentos", "CURRENCY", "PARETO", "MONTH"],
  ["CHARTS", "chart_productos_top", "Productos más vendidos", "CURRENCY", "PARETO", "MONTH"],
  ["CHARTS", "chart_categorias_venta", "Categorías", "CURRENCY", "METRIC_SPOTLIGHT", "MONTH"],
  ["CHARTS", "chart_pdv_presencia", "Presencia en el punto de venta", "PERCENTAGE", "BAR", "MONTH"],
  ["CHARTS", "chart_pdv_aspectos", "Aspectos auditados", "PERCENTAGE", "HORIZONTAL_BAR", "MONTH", { hideOnMobile: true }],

  ["INICIO", "inv_valor_total", "Valor del inventario", "CURRENCY", "NUMBER", "MONTH", { active: false }],
  ["INICIO", "inv_stock_critico", "Productos por agotarse", "NUMBER", "NUMBER", "MONTH", { specificUserIds: [] }],
  ["INICIO", "ven_ranking_diario", "Ranking del día", "STRING", "NUMBER", "TODAY", { targetRole: "VENDEDOR" }],
  ["INICIO", "des_pedidos_entregados", "Pedidos entregados", "NUMBER", "DONUT", "MONTH", { mobileConfig: { chartType: "NUMBER", label: "Entregados", appearanceOverrides: ["cardBgColor"], cardBgColor: "#f0fdf4" } }],
];

/** As cards were kept before they had a source for their goal. */
export const INDICADOR_ANTIGUO: WriteFields = {
  ...{ fieldKey: "ventas_totales", label: "Ventas del año", type: "CURRENCY", period: "YEAR", active: true },
  ...{
    chartType: "THERMOMETER",
    gridSpan: "50%",
    targetValue: 300_000_000,
    showInVentasView: true,
    order: 20,
  },
  subMetricas: [{ k: "op_pedidos_total", l: "Pedidos", t: "NUMBER" }],
};
