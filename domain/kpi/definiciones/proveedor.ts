/*
 * Supplies a set of default expense cards for a provider's view and appends them to a company's
 * cards when none of those is flagged for that view. The two builders are function declarations,
 * so hoisting lets the constant above them call them while the module loads.
 */
import type { DefinicionKpi } from "./tarjeta";

/** What the company spends with one provider. These cards stand in his view until the company puts others there. */
const GASTOS_DE_PROVEEDOR: readonly DefinicionKpi[] = [
  cifra("prov_gastos_total", "Gastos del mes", "MONTH", "CURRENCY", "LuCircleDollarSign"),
  cifra("prov_variacion_periodo", "Frente al mes anterior", "MONTH", "PERCENTAGE", "trending"),
  cifra("prov_ultimo_gasto", "Último gasto", "ALL_TIME", "CURRENCY", "LuReceiptText"),
  cifra("prov_ultima_fecha", "Fecha del último gasto", "ALL_TIME", "STRING", "calendar"),
  grafico("prov_gastos_por_mes", "Gastos por mes"),
  grafico("prov_gastos_por_cuenta", "Gastos por cuenta"),
];

function cifra(fieldKey: string, label: string, period: string, type: string, iconKey: string) {
  const simple = { chartType: "NUMBER", simpleDataStyle: "BAR", cardIconColor: "#7c3aed", gridSpan: 1 };
  return { id: fieldKey, fieldKey, label, period, type, iconKey, ...simple, showInProviderView: true };
}

/**
 * Spreads the single-figure card first so that later keys win: gridSpan 2 replaces 1, while the
 * view flag and the icon colour stay.
 */
function grafico(fieldKey: string, label: string) {
  const barras = { isChart: true, chartDisplayType: "HORIZONTAL_BAR", barColorMode: "single" };
  return {
    ...cifra(fieldKey, label, "ALL_TIME", "CURRENCY", "LuChartNoAxesCombined"),
    ...barras,
    customBarColor: "#7c3aed",
    gridSpan: 2,
  };
}

/**
 * One card with a strict true is enough to get the given array itself back; otherwise a new array
 * is built and the input stays untouched.
 */
export function tarjetasDeProveedor(definiciones: readonly DefinicionKpi[]): readonly DefinicionKpi[] {
  return definiciones.some(({ showInProviderView }) => showInProviderView === true)
    ? definiciones
    : [...definiciones, ...GASTOS_DE_PROVEEDOR];
}
