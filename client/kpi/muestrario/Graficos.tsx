/*
 * Draws the chart component in each of its listed forms from the same sample figures, so that they
 * can be compared side by side. The list is gone through twice, first with sellers and then with
 * sales over time, where donut and Pareto are left out. Single examples follow for products, for
 * the controls and for the analysis view, the last with a loader that answers with made-up
 * details.
 */
import type { ReactNode } from "react";
import type { SelectionFacts } from "#domain/kpi/detalle/hechos";
import type { ChartSelection } from "#domain/kpi/graficos/punto";
import styles from "../../ui/muestrario/muestrario.module.css";
import { Muestra, Seccion } from "../../ui/muestrario/Seccion";
import { KpiChart } from "../graficos/KpiChart";
import type { KpiChartProps } from "../graficos/propiedades";
import { PRODUCTOS, puntosDe, VENDEDORES, ventasDiarias } from "./datosDeEjemplo";

/**
 * Computed once when the module loads, so each render hands the charts the same arrays.
 */
const vendedores = puntosDe(VENDEDORES);
const ventas = ventasDiarias();

/**
 * Title and chart type. The title is also the React key, so it must be unique, and one that begins
 * with "Resumen" gets fixed colours in `Ejemplo`. `as const` keeps the types as literals.
 */
const CLASES = [
  ["Barras", "BAR"],
  ["Filas horizontales", "HORIZONTAL_BAR"],
  ["Lista", "SIMPLE_LIST"],
  ["Pareto", "PARETO"],
  ["Dona", "DONUT"],
  ["Curva", "GRADIENT_CURVE"],
  ["Resumen", "METRIC_SPOTLIGHT"],
] as const;

export function Graficos() {
  return (
    <Seccion
      id="graficos"
      titulo="Gráficos"
      descripcion="Las mismas cifras en cada clase de gráfico: nombres largos, cero, menos que cero y miles de millones."
    >
      {CLASES.map(([titulo, initialChartType]) => (
        <Ejemplo key={titulo} titulo={titulo}>
          <KpiChart {...DE_VENDEDORES} initialChartType={initialChartType} showControls={false} />
        </Ejemplo>
      ))}
      {CLASES.filter(([, tipo]) => tipo !== "DONUT" && tipo !== "PARETO").map(
        ([titulo, initialChartType]) => (
          <Ejemplo key={titulo} titulo={`${titulo}, por tiempo`}>
            <KpiChart {...DE_VENTAS} initialChartType={initialChartType} showControls={false} />
          </Ejemplo>
        ),
      )}
      <Ejemplo titulo="Productos">
        <KpiChart
          dataPoints={PRODUCTOS}
          kpiField="chart_productos_top"
          initialChartType="HORIZONTAL_BAR"
          isMoney
          showControls={false}
        />
      </Ejemplo>
      <Muestra titulo="Con controles" amplia>
        <KpiChart {...DE_VENTAS} showControls />
      </Muestra>
      <Muestra titulo="En la vista de análisis" amplia>
        <KpiChart
          {...DE_VENTAS}
          analysisControlsAsButtons
          analysisHeader={<b>Ventas por mes</b>}
          onLoadAnalysisDetail={detalleDeEjemplo}
        />
      </Muestra>
    </Seccion>
  );
}

/**
 * Declared below `Graficos`, which works because the component reads it only when it renders; a
 * use at the top level further up would throw.
 */
const DE_VENDEDORES: KpiChartProps = {
  dataPoints: vendedores,
  kpiField: "chart_vendedores_ranking",
  dynamicTitle: "Ventas por vendedor",
  isMoney: true,
  baseColor: "#3b82f6",
};

/**
 * Spread first wherever it is used, so a property written after it wins, such as
 * `initialChartType`.
 */
const DE_VENTAS: KpiChartProps = {
  dataPoints: ventas,
  kpiField: "chart_historico_ventas",
  dynamicTitle: "Ventas",
  isMoney: true,
  initialPeriod: "ALL_TIME",
  baseColor: "#3b82f6",
  gradientCurveWindow: "all",
};

/**
 * Only `sales` follows the chosen point; the other figures are fixed. The rows therefore do not
 * add up to the totals: five rows of 120 units give 600, beside 9450.
 */
async function detalleDeEjemplo({ numericValue }: ChartSelection): Promise<SelectionFacts> {
  // The name doubles as the row's id, so the first five sellers need different names.
  const rows = VENDEDORES.slice(0, 5).map(([name, amount]) => ({
    id: name,
    name,
    amount,
    units: 120,
    orders: 14,
  }));
  const cifras = { sales: numericValue, orders: 412, customers: 208, units: 9450, references: 61 };
  const dias = { firstDate: "2026-03-02", lastDate: "2026-03-30", daysWithSales: 24 };
  return { ...cifras, ...dias, rows, listTitle: "Productos comprados" };
}

/**
 * The attribute must be absent, not false: React writes false on a `data-` attribute as the text
 * "false", which a selector for its mere presence would match. "Resumen, por tiempo" begins with
 * the same word and gets it as well.
 */
function Ejemplo({ titulo, children }: { titulo: string; children: ReactNode }) {
  return (
    <Muestra titulo={titulo}>
      {/* Companies choose the colours of their cards. */}
      <div className={styles.columna} data-colores-fijos={titulo.startsWith("Resumen") || undefined}>
        {children}
      </div>
    </Muestra>
  );
}
