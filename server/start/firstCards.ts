/*
 * Turns a compact table of rows into the dashboard cards that a company starts with. When the
 * module loads, `FIRST_CARDS` passes each row of `ROWS` through `storedCard`, and firstRecords.ts
 * stores the results under the same ids unless the company already has cards. The order of the
 * rows is data: numbering starts at `SUMMARIES` and runs on across the views, so the first row
 * gets 4, "mis-ventas" 8 and "ventas-por-mes" 10. Inserting a row moves all those after it.
 */
import type { WriteFields } from "#domain/documents";

/**
 * The flag that shows a card in each view. The keys are stored too, under `viewPresentation`, and
 * `storedCard` compares "CHARTS" and "vendedor" literally, so renaming one changes both the
 * documents and those choices.
 */
const VIEWS = {
  INICIO: "showInInicio",
  vendedor: "showInVendedorProfile",
  VENTAS: "showInVentasView",
  CHARTS: "showInChartsView",
} as const;

/** [view, indicator, label, look, kind of value, presentation, what else] */
export type CardRow = readonly [
  view: keyof typeof VIEWS,
  fieldKey: string,
  label: string,
  look: readonly [iconKey: string, color: string, columns: 1 | 2 | 3 | 4],
  type: string,
  presentation: string,
  more?: WriteFields,
];

const QUOTAS = { targetSource: "INCENTIVES" };
const CYCLE = { isCommercialCycle: true, includeSaturdays: true };

// biome-ignore format: a table
const ROWS: { readonly [id: string]: CardRow } = {
  "productos-por-agotarse": ["INICIO", "inv_stock_critico", "Productos por agotarse", ["alert", "#b45309", 2], "NUMBER", "NUMBER"],
  "ciclo-comercial": ["INICIO", "sys_ciclo_comercial", "Ciclo comercial", ["calendar", "#4f46e5", 2], "NUMBER", "NUMBER", CYCLE],
  "ticket-promedio": ["INICIO", "fin_ticket_promedio", "Ticket promedio", ["LuReceiptText", "#0369a1", 2], "CURRENCY", "NUMBER"],
  "pedidos-entregados": ["INICIO", "des_pedidos_entregados", "Pedidos entregados", ["truck", "#c2410c", 2], "NUMBER", "NUMBER"],
  "mis-ventas": ["vendedor", "ventas_totales", "Mis ventas", ["LuCircleDollarSign", "#047857", 2], "CURRENCY", "NUMBER", QUOTAS],
  "mis-visitas": ["vendedor", "op_visitas_total", "Mis visitas", ["pin", "#0369a1", 2], "NUMBER", "NUMBER"],
  "ventas-por-mes": ["CHARTS", "chart_historico_ventas", "Ventas por mes", ["LuChartNoAxesCombined", "#047857", 4], "CURRENCY", "BAR", { period: "YEAR" }],
  "mejores-productos": ["CHARTS", "chart_productos_top", "Productos más vendidos", ["LuBoxes", "#4f46e5", 4], "CURRENCY", "PARETO"],
  "mejores-clientes": ["CHARTS", "chart_clientes_top", "Mejores clientes", ["trophy", "#b45309", 4], "CURRENCY", "HORIZONTAL_BAR"],
  "ventas-por-segmento": ["CHARTS", "chart_segmentos", "Ventas por segmento", ["LuStore", "#4f46e5", 4], "CURRENCY", "HORIZONTAL_BAR"],
  "ventas-por-vendedor": ["CHARTS", "chart_vendedores_ranking", "Ventas por vendedor", ["LuUsersRound", "#4f46e5", 4], "CURRENCY", "HORIZONTAL_BAR"],
  "ventas-por-ruta": ["CHARTS", "chart_rutas_comparativo", "Ventas por ruta", ["route", "#c2410c", 4], "CURRENCY", "HORIZONTAL_BAR"],
  "entregas-por-mes": ["CHARTS", "chart_historico_entregas", "Entregas por mes", ["truck", "#047857", 4], "NUMBER", "BAR", { period: "YEAR" }],
  "presencia-en-el-punto-de-venta": ["CHARTS", "chart_pdv_presencia", "Presencia en el punto de venta", ["LuStore", "#0369a1", 4], "PERCENTAGE", "BAR", { period: "YEAR" }],
};

/** The home view begins with its four summary cards. */
export const SUMMARIES = 4;

/** A card as the builder of the dashboards stores it. */
export function storedCard(
  [view, fieldKey, label, [iconKey, cardIconColor, gridSpan], type, presentation, more]: CardRow,
  order: number,
): WriteFields {
  // The view decides this, not the presentation: "BAR" of "ventas-por-mes" goes to
  // `chartDisplayType`, while "NUMBER" of "mis-visitas" goes to `chartType`.
  const isChart = view === "CHARTS";
  // `more` is spread last so that a row can replace a default: "ventas-por-mes" ends with the
  // period "YEAR" instead of "MONTH". Only the flag of the card's own view is written; the others
  // are absent, not false.
  return {
    fieldKey,
    label,
    type,
    period: "MONTH",
    active: true,
    isChart,
    order,
    mobileOrder: order,
    iconKey,
    cardIconColor,
    gridSpan,
    showIcon: true,
    valueFontWeight: "bold",
    cardBgColor: "#ffffff",
    targetTextColor: "#64748b",
    ...(isChart
      ? { chartDisplayType: presentation, chartItemsLimit: 10, customBarColor: cardIconColor }
      : { chartType: presentation, simpleDataStyle: "BAR" }),
    context: view === "vendedor" ? "VENDEDOR" : "GLOBAL",
    targetRole: "ALL",
    [VIEWS[view]]: true,
    viewPresentation: { [view]: { order, mobileOrder: order } },
    ...more,
  };
}

/** What the dashboards of a new company show, until somebody arranges them: an empty one can't say that it is ready. */
export const FIRST_CARDS: Readonly<Record<string, WriteFields>> = Object.fromEntries(
  Object.entries(ROWS).map(([id, row], place) => [id, storedCard(row, SUMMARIES + place)]),
);
