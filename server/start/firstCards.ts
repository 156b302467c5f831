import type { WriteFields } from "#domain/documents";

const VIEWS = {
  INICIO: "showInInicio",
  vendedor: "showInVendedorProfile",
  CHARTS: "showInChartsView",
} as const;

/** [view, indicator, label, look, kind of value, presentation, what else] */
type Row = readonly [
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
const ROWS: { readonly [id: string]: Row } = {
  "ventas-del-mes": ["INICIO", "ventas_totales", "Ventas del mes", ["LuCircleDollarSign", "#10b981", 2], "CURRENCY", "NUMBER", QUOTAS],
  "ciclo-comercial": ["INICIO", "sys_ciclo_comercial", "Ciclo comercial", ["calendar", "#6366f1", 2], "NUMBER", "NUMBER", CYCLE],
  "ticket-promedio": ["INICIO", "fin_ticket_promedio", "Ticket promedio", ["LuReceiptText", "#0ea5e9", 2], "CURRENCY", "NUMBER"],
  "pedidos-entregados": ["INICIO", "des_pedidos_entregados", "Pedidos entregados", ["truck", "#f97316", 2], "NUMBER", "NUMBER"],
  "mis-ventas": ["vendedor", "ventas_totales", "Mis ventas", ["LuCircleDollarSign", "#10b981", 2], "CURRENCY", "NUMBER", QUOTAS],
  "mis-visitas": ["vendedor", "op_visitas_total", "Mis visitas", ["pin", "#0ea5e9", 2], "NUMBER", "NUMBER"],
  "ventas-por-mes": ["CHARTS", "chart_historico_ventas", "Ventas por mes", ["LuChartNoAxesCombined", "#10b981", 4], "CURRENCY", "BAR", { period: "YEAR" }],
  "mejores-productos": ["CHARTS", "chart_productos_top", "Productos más vendidos", ["LuBoxes", "#6366f1", 4], "CURRENCY", "PARETO"],
};

/** The home view begins with its four summary cards. */
const SUMMARIES = 4;

/** What the dashboards of a new company show, until somebody arranges them: an empty one can't say that it is ready. */
export const FIRST_CARDS: Readonly<Record<string, WriteFields>> = Object.fromEntries(
  Object.entries(ROWS).map(([id, row], place) => {
    const [view, fieldKey, label, [iconKey, cardIconColor, gridSpan], type, presentation, more] = row;
    const isChart = view === "CHARTS";
    const order = SUMMARIES + place;
    const card: WriteFields = {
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
      ...(isChart
        ? { chartDisplayType: presentation, chartItemsLimit: 10, customBarColor: cardIconColor }
        : { chartType: presentation, simpleDataStyle: "BAR" }),
      context: view === "vendedor" ? "VENDEDOR" : "GLOBAL",
      targetRole: "ALL",
      [VIEWS[view]]: true,
      viewPresentation: { [view]: { order, mobileOrder: order } },
      ...more,
    };
    return [id, card];
  }),
);
