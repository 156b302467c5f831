import type { WriteFields } from "#domain/documents";

const VIEWS = {
  INICIO: "showInInicio",
  vendedor: "showInVendedorProfile",
  CHARTS: "showInChartsView",
} as const;

/** [view, indicator, label, kind of value, presentation, what else] */
type Row = readonly [view: keyof typeof VIEWS, string, string, string, string, WriteFields?];

const QUOTAS = { targetSource: "INCENTIVES" };
const CYCLE = { isCommercialCycle: true, includeSaturdays: true };

const ROWS: { readonly [id: string]: Row } = {
  "ventas-del-mes": ["INICIO", "ventas_totales", "Ventas del mes", "CURRENCY", "NUMBER", QUOTAS],
  "ciclo-comercial": ["INICIO", "sys_ciclo_comercial", "Ciclo comercial", "NUMBER", "NUMBER", CYCLE],
  "pedidos-del-mes": ["INICIO", "op_pedidos_total", "Pedidos del mes", "NUMBER", "NUMBER"],
  "visitas-del-mes": ["INICIO", "op_visitas_total", "Visitas del mes", "NUMBER", "NUMBER"],
  "mis-ventas": ["vendedor", "ventas_totales", "Mis ventas", "CURRENCY", "DONUT", QUOTAS],
  "mis-visitas": ["vendedor", "op_visitas_total", "Mis visitas", "NUMBER", "NUMBER"],
  "ventas-por-mes": [
    "CHARTS",
    "chart_historico_ventas",
    "Ventas por mes",
    "CURRENCY",
    "BAR",
    { period: "YEAR" },
  ],
  "mejores-productos": ["CHARTS", "chart_productos_top", "Productos más vendidos", "CURRENCY", "PARETO"],
};

/** What the dashboards of a new company show, until somebody arranges them: an empty one can't say that it is ready. */
export const FIRST_CARDS: Readonly<Record<string, WriteFields>> = Object.fromEntries(
  Object.entries(ROWS).map(([id, [view, fieldKey, label, type, presentation, more]], order) => {
    const isChart = view === "CHARTS";
    const card: WriteFields = {
      ...{ fieldKey, label, type, period: "MONTH", active: true, isChart, order, mobileOrder: order },
      ...(isChart
        ? { chartDisplayType: presentation, chartItemsLimit: 10, gridSpan: 6 }
        : { chartType: presentation, showIcon: true, gridSpan: 3 }),
      ...{ context: view === "vendedor" ? "VENDEDOR" : "GLOBAL", targetRole: "ALL", [VIEWS[view]]: true },
      ...{ viewPresentation: { [view]: { order, mobileOrder: order } }, ...more },
    };
    return [id, card];
  }),
);
