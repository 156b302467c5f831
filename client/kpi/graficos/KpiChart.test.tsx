// @vitest-environment happy-dom
import { fireEvent, render, screen, within } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import type { ChartDataPoint } from "#domain/kpi/graficos/punto";
import { KpiChart } from "./KpiChart";
import type { CargadorDeDetalle, KpiChartProps } from "./propiedades";

/**
 * Values rise with the number in the name, from 0 to 7000, so an expected order can be read off
 * the names. Cliente 0 is worth nothing on purpose.
 */
const clientes: ChartDataPoint[] = Array.from({ length: 8 }, (_, i) => ({
  label: `Cliente ${i}`,
  valueStr: "",
  numericValue: i * 1000,
  details: [],
}));

const COMPRAS: KpiChartProps = { dataPoints: clientes, kpiField: "chart_frecuencia_compra" };

/**
 * The colon after the number picks out the bars, whose accessible name goes on with their value.
 * `getAllByRole` throws when there are none, so an empty drawing fails here and not in a
 * comparison.
 */
const barras = () => screen.getAllByRole("button", { name: /^Cliente \d: / }).map(nombre);
/**
 * Nine letters are exactly "Cliente " and one digit, which holds while there are no more than ten
 * clients.
 */
const nombre = (boton: HTMLElement) => boton.getAttribute("aria-label")?.slice(0, 9);
const pulsar = (texto: string) => fireEvent.click(screen.getByRole("button", { name: texto }));

test("the controls filter and sort what is drawn, and the reset takes all of it back", () => {
  render(<KpiChart {...COMPRAS} initialLimitN={5} />);
  expect(barras()).toEqual(["Cliente 7", "Cliente 6", "Cliente 5", "Cliente 4", "Cliente 3"]);
  // The order turns round within the five that the limit has let through: Cliente 3 comes first,
  // not Cliente 1. Limiting therefore goes before ordering.
  pulsar("Orden");
  expect(barras()[0]).toBe("Cliente 3");
  // The five lowest are clients 0 to 4, and Cliente 0 is worth 0, so four bars are left. The
  // ascending order from the step before still holds.
  pulsar("Bot");
  // A bar of nothing isn't drawn.
  expect(barras()).toEqual(["Cliente 1", "Cliente 2", "Cliente 3", "Cliente 4"]);
  pulsar("Reiniciar filtros");
  expect(barras()[0]).toBe("Cliente 7");
});

test("bars of nothing have no axis, and a score of 0 keeps its scale", () => {
  // Both points of this test are worth 0. What sets the second apart is a score field and a record
  // with one sample: there 0 is a result, and the scale with its 75 must be drawn.
  const vacio = { label: "Ene 27", valueStr: "", numericValue: 0, details: [] };
  const { rerender } = render(<KpiChart dataPoints={[vacio]} kpiField="chart_historico_ventas" isMoney />);
  screen.getByText("Sin datos en el periodo.");
  expect(screen.queryByText("$1")).toBeNull();
  const auditado = { ...vacio, details: [{ seriesByDate: [{ date: "2026-01-05", amount: 0, samples: 1 }] }] };
  rerender(<KpiChart dataPoints={[auditado]} kpiField="chart_pdv_presencia" initialChartType="BAR" />);
  screen.getByText("75");
});

test("a touched bar opens its detail, which closes when the bar is filtered out and stays closed", () => {
  render(<KpiChart {...COMPRAS} />);
  // Opened with the Enter key instead of a click, so that the keyboard's way in is tried as well.
  fireEvent.keyDown(screen.getByRole("button", { name: /^Cliente 7/ }), { key: "Enter" });
  screen.getByText("Detalle");
  pulsar("Bot");
  // Cliente 7 has the highest value and can't be among the five lowest, so its bar goes and the
  // detail has to go with it.
  pulsar("Mostrar 5 resultados");
  expect(screen.queryByText("Detalle")).toBeNull();
  // Brings the bar back. The detail must not return with it, which it would if the choice were
  // only hidden and not dropped.
  pulsar("Todo");
  expect(screen.queryByText("Detalle")).toBeNull();
});

test("the detail of a bar tells what is known of it, and nothing else", () => {
  // "N/A" stands for a client that isn't known and must not get a card of its own. The whole list
  // is compared, so a card too many fails just as a missing one does.
  const detalle = { pedidos: 3, topCliente: "N/A", topProducto: "Café" };
  const punto = { label: "Ene 26", valueStr: "", numericValue: 90_000, details: [detalle] };
  render(<KpiChart dataPoints={[punto]} kpiField="chart_historico_ventas" initialPeriod="ALL_TIME" />);
  fireEvent.click(screen.getByRole("button", { name: /^Ene 26/ }));
  const fichas = [...document.querySelectorAll(".kpi-detail-cards > li")].map(
    ({ textContent }) => textContent,
  );
  expect(fichas).toEqual(["Facturas3", "Top ProductoCafé"]);
});

test.each([
  ["chart_clientes_activos", "Clientes Atendidos", "Compra Promedio"],
  ["chart_historico_entregas", "Entregados", "Valor Entregado"],
])("a number of clients or deliveries isn't taken for money: %s", (kpiField, conocida, dinero) => {
  // The same 14 is given as the plain value and as both counts, so a chart that read the plain
  // value as money would show the money card.
  const detalle = { numericValue: 14, clientesAtendidos: 14, pedidosEntregados: 14 };
  const punto = { label: "Ene 26", valueStr: "", numericValue: 14, details: [detalle] };
  render(
    <KpiChart dataPoints={[punto]} kpiField={kpiField} initialPeriod="ALL_TIME" initialChartType="BAR" />,
  );
  fireEvent.click(screen.getByRole("button", { name: /^Ene 26/ }));
  screen.getByText(conocida);
  expect(screen.queryByText(dinero)).toBeNull();
});

test.each([
  ["chart_clientes_top", "Valor Total$ 1.400"],
  ["chart_clientes_compras", "Facturas1.400"],
  ["chart_frecuencia_compra", "Total Clientes1.400"],
  ["chart_rutas_visitas", "Visitas finalizadas1.400"],
  ["chart_rutas_comparativo", "Valor Total$ 1.400"],
])("the detail of a bar of %s begins with %s", (kpiField, titular) => {
  // Without details the headline can come only from the point's own value, and the chart's field
  // alone decides its name and whether it is money.
  const punto = { label: "Centro", valueStr: "", numericValue: 1400, details: [] };
  render(<KpiChart dataPoints={[punto]} kpiField={kpiField} />);
  fireEvent.click(screen.getByRole("button", { name: /^Centro/ }));
  const dicho = document.querySelector(".kpi-detail-headline")?.textContent;
  // Number formatting may put a non-breaking space after the currency sign; `\s` matches it too,
  // so the expected text can be written with a plain one.
  expect(dicho?.replace(/\s/g, " ")).toBe(titular);
});

test("of a month with audits it says how many there were, and no trend that nobody has worked out", () => {
  // Each day carries a trend of its own, "CAE". Grouped by month the two days become one bar, to
  // which neither day's trend applies.
  const dia = (date: string, samples: number) => ({
    label: date,
    valueStr: "",
    numericValue: 80,
    details: [{ tendencia: "CAE", seriesByDate: [{ date, amount: 80, samples }] }],
  });
  render(
    <KpiChart
      dataPoints={[dia("2026-01-05", 2), dia("2026-01-09", 1)]}
      kpiField="chart_pdv_presencia"
      chartBreakdown="MONTH"
      initialChartType="BAR"
    />,
  );
  fireEvent.click(screen.getByRole("button", { name: /^ene 2026/ }));
  // The samples are added up, 2 + 1 = 3; counting days would give 2.
  expect(screen.getByText("Auditorias").closest("li")?.textContent).toBe("Auditorias3");
  expect(screen.queryByText("Tendencia")).toBeNull();
});

test("what the reader chose ends when the card asks for something else", () => {
  const { rerender } = render(<KpiChart {...COMPRAS} />);
  pulsar("Lista");
  screen.getByText("Participación");
  // A new style object is a change of props but not a request for another chart, so the list the
  // reader chose has to survive it.
  rerender(<KpiChart {...COMPRAS} contentStyle={{ color: "red" }} />);
  screen.getByText("Participación");
  // A different initial type is such a request: the choice is dropped and the Pareto chart
  // appears, with its cumulative share up to 100%.
  rerender(<KpiChart {...COMPRAS} initialChartType="PARETO" />);
  screen.getByText(/100\.0% acumulado/);
});

test("the card hears which period its reader has chosen, and when he goes back", () => {
  const mostrado = vi.fn();
  render(
    <KpiChart {...COMPRAS} kpiField="chart_clientes_top" initialPeriod="MONTH" onPeriodShown={mostrado} />,
  );
  fireEvent.change(screen.getByLabelText("Periodo de análisis"), { target: { value: "LAST_YEAR" } });
  pulsar("Reiniciar filtros");
  // The first MONTH is reported without any press, when the chart is first drawn. The list is
  // compared whole, so reporting a period twice in a row would fail too.
  expect(mostrado.mock.calls.map(([{ period }]) => period)).toEqual(["MONTH", "LAST_YEAR", "MONTH"]);
});

test.each(["BAR", "HORIZONTAL_BAR", "SIMPLE_LIST", "PARETO", "DONUT", "GRADIENT_CURVE", "METRIC_SPOTLIGHT"])(
  "%s draws nothing, one point, and two of one name below zero",
  (initialChartType) => {
    // React reports repeated keys through `console.error`, which is how the two points of one name
    // would show up. The spy watches all three drawings.
    const quejas = vi.spyOn(console, "error");
    const menos = { label: "Menos", valueStr: "", numericValue: -5, details: [] };
    // Three edges in turn: no points, where a maximum or an average has nothing to work on; a
    // single one, where there is no gap between points; and two equal negatives, where shares and
    // lengths can go wrong.
    for (const dataPoints of [[], clientes.slice(1, 2), [menos, menos]]) {
      const { container, unmount } = render(
        <KpiChart {...COMPRAS} dataPoints={dataPoints} initialChartType={initialChartType} />,
      );
      // A division by 0 or a missing value rarely throws; it ends up as text in a width or a path,
      // so the markup itself is searched.
      expect(container.innerHTML).not.toMatch(/NaN|Infinity|undefined/);
      unmount();
    }
    expect(quejas).not.toHaveBeenCalled();
  },
);

test("a client who buys every month is one client of the period", () => {
  // The same client in three months: adding up the bars would give 3, while the total has to count
  // distinct ids and give 1.
  const mes = (date: string) => ({
    label: date.slice(0, 7),
    valueStr: "",
    numericValue: 1,
    details: [{ seriesByDate: [{ date, amount: 1, clientIds: ["C1"] }] }],
  });
  render(
    <KpiChart
      dataPoints={["2025-01-10", "2025-02-10", "2025-03-10"].map(mes)}
      kpiField="chart_clientes_activos"
      initialPeriod="ALL_TIME"
      initialChartType="SIMPLE_LIST"
    />,
  );
  expect(document.querySelector(".kpi-standalone-total")?.textContent).toBe("Total Periodo1");
});

test("a summary names the best by his whole name, and calls categories and months what they are", () => {
  const punto = { label: "Aseo del hogar", valueStr: "", numericValue: 5, details: [] };
  const mostrar = (kpiField: string, chartBreakdown: "AUTO" | "MONTH") =>
    render(
      <KpiChart
        dataPoints={[punto]}
        kpiField={kpiField}
        chartBreakdown={chartBreakdown}
        initialChartType="METRIC_SPOTLIGHT"
      />,
    );
  const { unmount } = mostrar("chart_categorias_venta", "AUTO");
  screen.getByText("Categorías analizadas");
  expect(screen.getByTitle("Aseo del hogar").textContent).toBe("Aseo del hogar");
  // Takes the first summary out of the page, so that the next query can find only what the second
  // one draws.
  unmount();
  mostrar("chart_vendedores_ranking", "MONTH");
  screen.getByText("Meses analizados");
});

test("the analysis shows at once what the chart knows, and the records when they come or are asked for again", async () => {
  vi.spyOn(console, "warn").mockReturnValue();
  const cargar = vi.fn<CargadorDeDetalle>();
  // The first load fails and any later one succeeds, so the text of the error and the way out
  // through "Reintentar" are tried in one go.
  cargar.mockRejectedValueOnce(new Error("Sin red")).mockResolvedValue({ sales: 7777, orders: 3 });
  render(<KpiChart {...COMPRAS} analysisControlsAsButtons onLoadAnalysisDetail={cargar} />);
  fireEvent.click(screen.getByRole("button", { name: /^Cliente 7/ }));
  // Found before any record has arrived: the region must be there at once. The later searches stay
  // inside it, so a text elsewhere on the page can't satisfy them.
  const detalle = screen.getByRole("region", { name: "Detalle de Cliente 7" });
  await within(detalle).findByText("Sin red");
  pulsar("Reintentar");
  await within(detalle).findByText(/7\.777/);
  // Once on opening and once on retrying; a further call would mean that rendering by itself asks
  // for the records again.
  expect(cargar).toHaveBeenCalledTimes(2);
});
