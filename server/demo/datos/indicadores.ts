/*
 * Describes the dashboard cards as rows of a table, and one more card in an older shape with other
 * field names. A row starts with its view and goes on to indicator, look, kind of value,
 * presentation and period; what only some cards need goes into the optional last element. Two
 * shared fragments fill that element where cards have the same settings, and the goal of the
 * commercial cycle comes from META_DEL_MES, so it follows that constant. An indicator may stand
 * several times in one view, as ventas_totales does four times in VENTAS, so fieldKey alone
 * doesn't identify a row.
 */
import type { WriteFields } from "#domain/documents";
import { META_DEL_MES } from "./comercial";

/**
 * The values differ in case: "vendedor" is in small letters and the other three in capitals, so a
 * comparison must use them exactly as they stand. The rows of a view needn't be neighbours in the
 * table. INICIO has eight rows at the top and four more after CHARTS, so "inv_valor_total" is the
 * ninth card of INICIO although dozens of rows come between. A new row therefore takes its place
 * from the rows of its own view above it, not from its position in the whole table.
 */
type Vista = "INICIO" | "vendedor" | "VENTAS" | "CHARTS";
/**
 * Says what the value is, not how it is drawn; that is the presentation, two places further on in
 * the row. "NUMBER" occurs in both columns with different meanings: "ven_top_zona" has a value of
 * kind STRING and the presentation NUMBER. The compiler checks this column against the four words,
 * but presentation and period are plain strings, so a misspelt one there still compiles. The parts
 * under subMetrics have a kind of their own, as the NUMBER of orders under a CURRENCY card shows.
 */
type Tipo = "CURRENCY" | "NUMBER" | "PERCENTAGE" | "STRING";

/** [icon, colour, width in columns of the grid] */
type Aspecto = readonly [iconKey: string, cardIconColor: string, gridSpan: 1 | 2 | 3 | 4];

/** [view, indicator, label, look, kind of value, presentation, period, what else] */
export type FilaIndicador = readonly [
  vista: Vista,
  fieldKey: string,
  label: string,
  aspecto: Aspecto,
  type: Tipo,
  presentacion: string,
  period: string,
  mas?: WriteFields,
];

/**
 * Spread into two rows, the commercial cycle and "Mes de oro", which add their own title, field,
 * kind and target: META_DEL_MES for the first, 18,000,000 for the second. In a spread the later
 * key wins, so a row that must differ in one of these three settings has to name it after the
 * spread. Saturdays are set twice in the commercial cycle, by includeSaturdays for the card and by
 * challengeIncludeSaturdays from here for the challenge; changing one leaves the other as it was.
 */
const RETO = {
  isChallenge: true,
  challengeDisplayMode: "detailed",
  challengeIncludeSaturdays: true,
} as const;
/**
 * Cards with this source give no targetValue, while those with the source "MANUAL" have theirs
 * beside it, such as 140 orders a month or 35 a week. Two rows spread it among other settings, but
 * four use this very object as their last element. Those four share one reference, and "as const"
 * guards it only at compile time: code that wrote into the element of one row at run time would
 * change the other three too, so copy it before adding anything.
 */
const DE_CUOTAS = { targetSource: "INCENTIVES" } as const;

/** The cards of the dashboards, in the order of each view. */
// biome-ignore format: a table
export const INDICADORES: readonly FilaIndicador[] = [
  ["INICIO", "ventas_totales", "Ventas Totales", ["LuCircleDollarSign", "#047857", 2], "CURRENCY", "NUMBER", "MONTH", { context: "GLOBAL", ...DE_CUOTAS, subMetrics: [
    { id: "t1", label: "Pedidos", fieldKey: "op_pedidos_total", type: "NUMBER" },
    { id: "t2", label: "Ticket promedio", fieldKey: "fin_ticket_promedio", type: "CURRENCY" },
    { id: "t3", label: "Pedidos anulados", fieldKey: "ven_conteo_anulaciones", type: "NUMBER" }] }],
  ["INICIO", "sys_ciclo_comercial", "Ciclo comercial", ["calendar", "#4f46e5", 2], "NUMBER", "NUMBER", "MONTH", { isCommercialCycle: true, includeSaturdays: true, ...RETO, challengeTitle: "Cerrar el mes en meta", challengeFieldKey: "ventas_totales", challengeType: "CURRENCY", challengeTargetValue: META_DEL_MES }],
  ["INICIO", "meta_diaria", "Meta diaria", ["target", "#047857", 1], "CURRENCY", "SOLID_BAR", "DAY", DE_CUOTAS],
  ["INICIO", "op_pedidos_total", "Pedidos del mes", ["LuShoppingBag", "#4f46e5", 1], "NUMBER", "DONUT", "MONTH", { targetSource: "MANUAL", targetValue: 140 }],
  ["INICIO", "fin_ticket_promedio", "Ticket promedio", ["LuReceiptText", "#0369a1", 1], "CURRENCY", "NUMBER", "MONTH"],
  ["INICIO", "ven_top_zona", "Mejor zona", ["pin", "#0369a1", 1], "STRING", "NUMBER", "MONTH"],
  ["INICIO", "ven_top_ruta", "Mejor ruta", ["route", "#c2410c", 1], "STRING", "NUMBER", "MONTH"],
  ["INICIO", "ven_top_vendedor", "Mejor vendedor", ["trophy", "#b45309", 1], "STRING", "NUMBER", "MONTH"],

  ["vendedor", "ventas_totales", "Mis ventas", ["LuCircleDollarSign", "#047857", 1], "CURRENCY", "NUMBER", "MONTH", { context: "VENDEDOR", ...DE_CUOTAS, subMetrics: [
    { id: "s1", label: "Pedidos", fieldKey: "op_pedidos_total", type: "NUMBER" },
    { id: "s2", label: "Ticket", fieldKey: "fin_ticket_promedio", type: "CURRENCY" },
    { id: "s3", label: "Entregados", fieldKey: "des_pedidos_entregados", type: "NUMBER" }] }],
  ["vendedor", "op_visitas_total", "Visitas", ["pin", "#0369a1", 1], "NUMBER", "SEGMENT_RING", "MONTH", { targetSource: "MANUAL", targetValue: 80 }],
  ["vendedor", "op_tasa_efectividad", "Efectividad", ["LuPackageCheck", "#0369a1", 1], "PERCENTAGE", "LIQUID", "MONTH"],
  ["vendedor", "des_entrega_perfecta", "Entrega perfecta", ["truck", "#047857", 1], "PERCENTAGE", "DUAL_ARC", "MONTH"],
  ["vendedor", "ven_meta_asignada", "Mi cuota", ["target", "#047857", 1], "CURRENCY", "NUMBER", "MONTH", DE_CUOTAS],
  ["vendedor", "ven_brecha_meta", "Lo que falta", ["LuTrendingUp", "#c2410c", 1], "CURRENCY", "SOLID_BAR", "MONTH", DE_CUOTAS],
  ["vendedor", "ven_sueldo_actual", "Mi sueldo hasta hoy", ["LuBanknote", "#047857", 1], "CURRENCY", "NUMBER", "MONTH"],
  ["vendedor", "ven_comisiones", "Mis comisiones", ["LuHandCoins", "#047857", 1], "CURRENCY", "NUMBER", "MONTH"],
  ["vendedor", "inc_bonos_ganados", "Bonos ganados", ["gift", "#b45309", 2], "CURRENCY", "NUMBER", "MONTH", { targetRole: "VENDEDOR" }],
  ["vendedor", "ven_conteo_anulaciones", "Pedidos anulados", ["alert", "#c2410c", 2], "NUMBER", "NUMBER", "MONTH"],

  ["VENTAS", "ventas_totales", "Ventas de hoy", ["LuCircleDollarSign", "#047857", 1], "CURRENCY", "NUMBER", "DAY"],
  ["VENTAS", "ventas_totales", "Ventas del mes", ["LuCircleDollarSign", "#047857", 1], "CURRENCY", "DONUT", "MONTH", DE_CUOTAS],
  ["VENTAS", "ventas_totales", "Ventas de la semana", ["LuTrendingUp", "#047857", 1], "CURRENCY", "SOLID_BAR", "WEEK", { targetSource: "MANUAL", targetValue: 9_000_000 }],
  ["VENTAS", "op_tasa_efectividad", "Efectividad de visitas", ["pin", "#0369a1", 1], "PERCENTAGE", "LIQUID", "MONTH", { dynamicColorMode: "PERCENTAGE", dynamicColorRanges: [
    { id: "p0", min: 0, color: "#dc2626" }, { id: "p1", min: 60, color: "#b45309" }, { id: "p2", min: 85, color: "#047857" }] }],
  ["VENTAS", "des_puntualidad", "Entregas puntuales", ["clock", "#c2410c", 1], "PERCENTAGE", "RADAR_HEX", "MONTH"],
  ["VENTAS", "op_pedidos_total", "Pedidos de la semana", ["LuShoppingBag", "#4f46e5", 1], "NUMBER", "SEGMENT_RING", "WEEK", { targetSource: "MANUAL", targetValue: 35 }],
  ["VENTAS", "prod_cobertura", "Clientes por producto", ["LuBoxes", "#4f46e5", 1], "NUMBER", "NUMBER", "MONTH"],
  ["VENTAS", "ventas_totales", "Reto del mes", ["trophy", "#b45309", 1], "CURRENCY", "NUMBER", "MONTH", { ...RETO, challengePlacement: "PRIMARY", challengeTitle: "Mes de oro", challengeFieldKey: "ventas_totales", challengeType: "CURRENCY", challengeTargetValue: 18_000_000 }],

  ["CHARTS", "chart_historico_ventas", "Ventas por mes", ["LuTrendingUp", "#047857", 4], "CURRENCY", "BAR", "ALL_TIME"],
  ["CHARTS", "chart_vendedores_ranking", "Vendedores", ["LuUsersRound", "#4f46e5", 4], "CURRENCY", "HORIZONTAL_BAR", "MONTH"],
  ["CHARTS", "chart_rutas_comparativo", "Rutas", ["route", "#c2410c", 2], "CURRENCY", "SIMPLE_LIST", "MONTH"],
  ["CHARTS", "chart_rutas_visitas", "Visitas por ruta", ["pin", "#0369a1", 2], "NUMBER", "HORIZONTAL_BAR", "MONTH"],
  ["CHARTS", "chart_historico_entregas", "Entregas", ["truck", "#047857", 4], "NUMBER", "GRADIENT_CURVE", "ALL_TIME"],
  ["CHARTS", "chart_clientes_activos", "Clientes activos", ["LuUsersRound", "#0369a1", 2], "NUMBER", "GRADIENT_CURVE", "ALL_TIME"],
  ["CHARTS", "chart_clientes_compras", "Compras por cliente", ["LuShoppingCart", "#4f46e5", 2], "NUMBER", "SIMPLE_LIST", "MONTH"],
  ["CHARTS", "chart_clientes_top", "Mejores clientes", ["trophy", "#047857", 2], "CURRENCY", "HORIZONTAL_BAR", "MONTH"],
  ["CHARTS", "chart_frecuencia_compra", "Frecuencia de compra", ["calendar", "#0369a1", 2], "NUMBER", "BAR", "ALL_TIME"],
  ["CHARTS", "chart_segmentos", "Segmentos", ["LuStore", "#4f46e5", 4], "CURRENCY", "PARETO", "MONTH"],
  ["CHARTS", "chart_productos_top", "Productos más vendidos", ["LuBoxes", "#4f46e5", 2], "CURRENCY", "PARETO", "MONTH"],
  ["CHARTS", "chart_categorias_venta", "Categorías", ["LuChartNoAxesCombined", "#047857", 2], "CURRENCY", "METRIC_SPOTLIGHT", "MONTH"],
  ["CHARTS", "chart_pdv_presencia", "Presencia en el punto de venta", ["LuStore", "#0369a1", 2], "PERCENTAGE", "BAR", "ALL_TIME"],
  ["CHARTS", "chart_pdv_aspectos", "Aspectos auditados", ["clipboard", "#4f46e5", 2], "PERCENTAGE", "HORIZONTAL_BAR", "ALL_TIME", { hideOnMobile: true }],

  ["INICIO", "inv_valor_total", "Valor del inventario", ["LuWarehouse", "#0369a1", 1], "CURRENCY", "NUMBER", "MONTH", { active: false }],
  ["INICIO", "inv_stock_critico", "Productos por agotarse", ["alert", "#c2410c", 1], "NUMBER", "NUMBER", "MONTH", { specificUserIds: [] }],
  ["INICIO", "des_pedidos_entregados", "Pedidos entregados", ["truck", "#047857", 1], "NUMBER", "DONUT", "MONTH", { mobileConfig: { chartType: "NUMBER", label: "Entregados", appearanceOverrides: ["cardBgColor"], cardBgColor: "#f0fdf4" } }],
  ["INICIO", "ven_ranking_diario", "Ranking del día", ["trophy", "#b45309", 4], "STRING", "NUMBER", "TODAY", { targetRole: "VENDEDOR" }],
];

/** As cards were kept before they had a source for their goal. */
export const INDICADOR_ANTIGUO: WriteFields = {
  fieldKey: "ventas_totales",
  label: "Ventas del año",
  type: "CURRENCY",
  period: "YEAR",
  active: true,
  chartType: "SOLID_BAR",
  gridSpan: "50%",
  targetValue: 300_000_000,
  showInVentasView: true,
  order: 20,
  subMetricas: [{ k: "op_pedidos_total", l: "Pedidos", t: "NUMBER" }],
};
