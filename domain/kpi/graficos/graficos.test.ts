/*
 * Checks the path of chart data from raw points to what is drawn: periods and grouping, totals and
 * filters, labels and amounts, colours, and the measures of bars, curves, rings and Paretos. A
 * fixed day stands for today, so no result depends on the clock. Small builders make the points,
 * and most tests compare only labels and values. Each test stands alone; the constants they share
 * are not changed.
 */
import { expect, test } from "vitest";
import { bucketSeriesByPeriod } from "./agrupacion";
import { claveDeGrafico, esGraficoDeDinero } from "./clavesDeGrafico";
import { barColor, type ColoresDeGrafico, chartContrastTextColor, withAlpha } from "./colores";
import { smoothCurvePath } from "./curva";
import {
  abbreviateCategoryLabel,
  monthLabelEsCo,
  pointKey,
  shortPeriodLabel,
  wrapLabelLines,
} from "./etiquetas";
import { type ContextoDeBarras, FRACCIONES_DE_REJILLA, medidasDeBarras } from "./medidasDeBarras";
import { type AjustesDeCurva, gradientCurveModel } from "./medidasDeCurva";
import { donutSegments, filasDeParetoElegidas, paretoModel, spotlightModel } from "./modelos";
import { getChartPeriodRange, resolveBreakdown } from "./periodosGrafico";
import {
  barrasDe,
  contarPuntos,
  filtrarPuntos,
  normalizeChartLimit,
  type PreparacionDeGrafico,
  prepararPuntos,
  puntosVisibles,
  totalesDeGrafico,
} from "./preparacion";
import type { ChartDataPoint, DetallePunto } from "./punto";
import { axisValueText, scoreOutOf100, shortMoneyLabel, valueText } from "./textosDeValor";
import { normalizeChartType } from "./tiposDeGrafico";

/** A Thursday. */
const hoy = "2026-02-12";

/**
 * Without a detail the list of details is empty, which also exercises the code that has to do
 * without one.
 */
function punto(label: string, numericValue: number, detalle?: DetallePunto): ChartDataPoint {
  return { label, numericValue, valueStr: String(numericValue), details: detalle ? [detalle] : [] };
}

/**
 * The point's own value is 0, so any other number in a result must have come from its dated
 * entries.
 */
function conSerie(entradas: DetallePunto[], resto: DetallePunto = {}): ChartDataPoint {
  return punto("Serie", 0, { ...resto, seriesByDate: entradas });
}

/**
 * The given fields are spread last and so replace the defaults, which are the running month up to
 * hoy and a card instead of the analysis.
 */
function preparacion(
  kpiField: string,
  periodo: Partial<PreparacionDeGrafico["periodo"]> = {},
  analisis = false,
) {
  return { clave: claveDeGrafico(kpiField), periodo: { period: "MONTH", hoy, ...periodo }, analisis };
}

const valores = (puntos: readonly ChartDataPoint[]) =>
  puntos.map(({ label, numericValue }) => [label, numericValue]);

// Each row holds the period, its custom days, the expected first and last day, and the grouping.
// An undefined start means the range is open at its beginning. The custom rows sit around a limit:
// 14 days, both ends counted, go by day, while 15 go by week. The last of them spans 94 days and
// goes by month.
test.each([
  ["MONTH", {}, "2026-02-01", "2026-02-12", "WEEK"],
  ["", {}, "2026-02-01", "2026-02-12", "WEEK"],
  ["WEEK", {}, "2026-02-09", "2026-02-12", "DAY"],
  ["LAST_WEEK", {}, "2026-02-02", "2026-02-08", "DAY"],
  ["LAST_MONTH", {}, "2026-01-01", "2026-01-31", "WEEK"],
  ["LAST_YEAR", {}, "2025-01-01", "2025-12-31", "MONTH"],
  ["ALL_TIME", {}, undefined, "2026-02-12", "MONTH"],
  ["CUSTOM", {}, undefined, "2026-02-12", "MONTH"],
  [
    "CUSTOM",
    { customStartDate: "2026-01-01", customEndDate: "2026-01-14" },
    "2026-01-01",
    "2026-01-14",
    "DAY",
  ],
  [
    "CUSTOM",
    { customStartDate: "2026-01-01", customEndDate: "2026-01-15" },
    "2026-01-01",
    "2026-01-15",
    "WEEK",
  ],
  [
    "CUSTOM",
    { customStartDate: "2026-01-01", customEndDate: "2026-04-04" },
    "2026-01-01",
    "2026-04-04",
    "MONTH",
  ],
  ["THIS_YEAR", {}, "2026-02-01", "2026-02-12", "DAY"],
])("the period %s %j runs from %s to %s, by %s", (period, dias, start, end, agrupacion) => {
  // For an open range only the end is expected, so a start day of any kind would make this fail.
  expect(getChartPeriodRange({ period, hoy, ...dias })).toEqual(start ? { start, end } : { end });
  expect(resolveBreakdown({ period, hoy, ...dias })).toBe(agrupacion);
});

test("the weeks of a month are cut at its first day and at today, and the empty ones are there", () => {
  // The entries of 100 must all be left out: one lies a day before the month, one a day after
  // today, and one has a number for a date. An amount written as text counts, and a time after the
  // day does no harm.
  const serie = conSerie([
    { date: "2026-02-01T15:00", amount: 10, units: 2 },
    { date: "2026-02-12", amount: "5" },
    { date: "2026-01-31", amount: 100 },
    { date: "2026-02-13", amount: 100 },
    { date: 3, amount: 100 },
  ]);
  const semanas = bucketSeriesByPeriod([serie], { period: "MONTH", hoy });
  expect(valores(semanas)).toEqual([
    ["Sem. 01/02–01/02", 10],
    ["Sem. 02/02–08/02", 0],
    ["Sem. 09/02–12/02", 5],
  ]);
  // The key of the group stays the Monday, 26 January, although the period cuts the week down to
  // Sunday, 1 February. The two must not be confused: groups are matched by date and labelled by
  // periodStart and periodEnd.
  expect(semanas[0]?.details[0]).toMatchObject({
    date: "2026-01-26",
    periodStart: "2026-02-01",
    periodEnd: "2026-02-01",
    unidadesVendidas: 2,
  });
});

test("an average weighs each entry by its records, and an empty group is 0", () => {
  // An entry without samples weighs 1, so the week gives (10 × 1 + 40 × 3) / 4 = 32.5, where a
  // plain average would give 25.
  const serie = conSerie([
    { date: "2026-02-02", amount: 10 },
    { date: "2026-02-03", amount: 40, samples: 3 },
  ]);
  const semanas = bucketSeriesByPeriod([serie], { period: "MONTH", aggregation: "average", hoy });
  expect(semanas.map(({ numericValue }) => numericValue)).toEqual([0, 32.5, 0]);
});

test("a chart over all time begins with its first entry and ends today", () => {
  const serie = conSerie([{ date: "2025-11-30", amount: 1 }]);
  const meses = bucketSeriesByPeriod([serie], { period: "ALL_TIME", hoy });
  // December and January have no entries and still appear, so the axis has no gaps.
  expect(meses.map(({ label }) => label)).toEqual(["nov 2025", "dic 2025", "ene 2026", "feb 2026"]);
  expect(bucketSeriesByPeriod([conSerie([])], { period: "ALL_TIME", hoy })).toEqual([]);
  // A range that ends before it starts gives no groups and doesn't throw.
  const alReves = { customStartDate: "2026-02-02", customEndDate: "2026-02-01" };
  expect(bucketSeriesByPeriod([serie], { period: "CUSTOM", ...alReves, hoy })).toEqual([]);
});

// Weeks within one month name it once, and weeks across two months name both. The weekday row must
// end in the day, 15, and not in the month that closes the label. Eight letters are the most a
// single word keeps.
test.each([
  ["Sem. 03/02–09/02", "03–09 FEB"],
  ["Sem. 27/01–02/02", "27 ENE–02 FEB"],
  ["Semana 12", "S12"],
  ["2025-03-07", "07/03"],
  ["Ene 2025", "ENE-25"],
  ["mié, 15/01", "MIÉ-15"],
  ["Barranquilla", "Barranqu..."],
  ["Total", "Total"],
])("the axis writes %j as %j", (label, corta) => {
  expect(shortPeriodLabel(label)).toBe(corta);
});

test("months are written out, and other words stay", () => {
  // A year of two digits is taken from 2000 on, so 24 becomes 2024. "12 unidades" stays because
  // its number comes before the word, and a full date keeps its day.
  expect(["ago-24", "feb 2026", "2025-03", "2025-03-07", "Total", "12 unidades"].map(monthLabelEsCo)).toEqual(
    ["Agosto de 2024", "Febrero de 2026", "Marzo de 2025", "7 de marzo de 2025", "Total", "12 unidades"],
  );
});

test("category labels are shortened or broken into lines", () => {
  // Six characters still fit, so "Bogotá" is left alone; the longer ones are cut by word or, with
  // a single word, after five letters.
  expect(["Norte Grande", "Barranquilla", "Bogotá"].map(abbreviateCategoryLabel)).toEqual([
    "NOR.GRA",
    "BARRA.",
    "Bogotá",
  ]);
  // "doble crema" has 11 characters, one more than the line allows, and is therefore broken.
  expect(wrapLabelLines("Queso campesino doble crema", 10)).toEqual(["Queso", "campesino", "doble", "crema"]);
  expect(wrapLabelLines("Electrodomésticos", 10)).toEqual(["Electrodom", "ésticos"]);
  // Even an empty text gives one line, so the caller has a first line to read.
  expect(wrapLabelLines("", 10)).toEqual([""]);
});

test("sellers are counted within the period, and units with them", () => {
  // Ana's own value, 900, covers both months; in February only the entry of 100 with its 4 units
  // may remain. Luis has no series to count from.
  const vendedores = [
    punto("Ana", 900, {
      seriesByDate: [
        { date: "2026-02-03", amount: 100, units: 4 },
        { date: "2026-01-03", amount: 800, units: 9 },
      ],
    }),
    punto("Luis", 50),
  ];
  const [ana, luis] = prepararPuntos(vendedores, preparacion("chart_vendedores_ranking"));
  expect(ana).toMatchObject({ numericValue: 100, details: [{ unidades: 4, units: 4 }] });
  // The comparison is by identity: a point without dated entries is handed on as the same object,
  // not as a copy.
  expect(luis).toBe(vendedores[1]);
  const siempre = prepararPuntos(vendedores, preparacion("chart_vendedores_ranking", { period: "ALL_TIME" }));
  expect(siempre[0]?.numericValue).toBe(900);
});

test("a metric that names its months shows those of the period, but no Tuesday is taken for a March", () => {
  // "Otros" names no month, so it can't be placed in time and stays in every period.
  const meses = [punto("Dic 25", 5), punto("Ene 26", 7), punto("Feb 26", 9), punto("Otros", 1)];
  const del = (period: string) =>
    prepararPuntos(meses, preparacion("chart_historico_ventas", { period })).map(({ label }) => label);
  expect(del("MONTH")).toEqual(["Feb 26", "Otros"]);
  expect(del("LAST_MONTH")).toEqual(["Ene 26", "Otros"]);
  expect(del("LAST_YEAR")).toEqual(["Dic 25", "Otros"]);
  expect(del("ALL_TIME")).toHaveLength(4);

  // A week is shown by day, and the short name of Tuesday, "mar", is also that of March. Read as a
  // month, the label would fall outside the period and the bar would vanish.
  const martes = conSerie([{ date: "2026-02-10", amount: 3 }]);
  expect(prepararPuntos([martes], preparacion("chart_historico_ventas", { period: "WEEK" }))).toHaveLength(1);
});

test("a client who bought on several days of a week is one client of that week", () => {
  // Client a is in both entries, so adding the amounts would give 3 where 2 is right. The second
  // entry has ids without names, and neither "unknown" nor the blank id may count.
  const serie = conSerie([
    {
      date: "2026-02-09",
      amount: 2,
      clients: [{ id: "a", name: "Ana " }, { id: "b" }],
      clientIds: ["a", "b"],
    },
    { date: "2026-02-11", amount: 1, clientIds: ["a", "unknown", ""] },
  ]);
  const preparado = preparacion("chart_clientes_activos");
  const semanas = prepararPuntos([serie], preparado);
  expect(valores(semanas)).toEqual([["Sem. 09/02–12/02", 2]]);
  // The total is counted from the clients as well; it is not a sum over the groups.
  expect(totalesDeGrafico([serie], semanas, semanas, preparado).headlineValue).toBe(2);
});

test("a day on which nobody audited doesn't lower the average", () => {
  // Weighed by audits the score is (90 × 3 + 50 × 1) / 4 = 80; the plain average of the two days
  // would be 70.
  const auditorias = conSerie([
    { date: "2026-02-02", amount: 90, samples: 3 },
    { date: "2026-02-09", amount: 50, samples: 1 },
  ]);
  // The headline must not change with the grouping. Both days are Mondays, so days and weeks give
  // two points each, and the month merges them into one of 80.
  for (const breakdown of ["DAY", "WEEK", "MONTH"] as const) {
    const preparado = preparacion("chart_pdv_presencia", { period: "ALL_TIME", breakdown });
    const puntos = prepararPuntos([auditorias], preparado);
    expect(totalesDeGrafico([auditorias], puntos, puntos, preparado).headlineValue).toBe(80);
    expect(valores(puntos).map(([, valor]) => valor)).toEqual(breakdown === "MONTH" ? [80] : [90, 50]);
  }
});

test("without an audit in the period there is no score, whatever was found before", () => {
  // The point carries 69 as its own value, but its only entry is from January. Falling back on
  // that value in February would show an old score as a current one.
  const aspecto = punto("Exhibición", 69, {
    seriesAggregation: "average",
    seriesByDate: [{ date: "2026-01-05", amount: 69, samples: 2 }],
  });
  const leer = (period: string, hallado = aspecto) => {
    const preparado = preparacion("chart_pdv_aspectos", { period });
    const contados = contarPuntos([hallado], preparado);
    const { headlineValue } = totalesDeGrafico([hallado], contados, contados, preparado);
    return [contados.length, headlineValue];
  };
  // The total is null and not 0, since 0 would read as a very bad score. The third case has no
  // series at all and ends the same way.
  expect([leer("MONTH"), leer("LAST_MONTH"), leer("MONTH", punto("Sin datos", 0))]).toEqual([
    [0, null],
    [1, 69],
    [0, null],
  ]);
});

test("what was only taken back is no bar, but lowers the total", () => {
  const vendido = (label: string, amount: number, date = "2026-02-03") =>
    punto(label, amount, { seriesByDate: [{ date, amount }] });
  // The total is 60 + 40 - 10 = 90, so it has to be taken from the counted points, before barrasDe
  // drops the negative one.
  const puntos = [vendido("Café", 60), vendido("Pan", 40), vendido("Sal", -10, "2026-02-04")];
  for (const analisis of [false, true]) {
    for (const breakdown of ["AUTO", "DAY"] as const) {
      const preparado = { ...preparacion("chart_productos_top", { breakdown }), analisis };
      const contados = contarPuntos(puntos, preparado);
      const barras = barrasDe(contados, preparado);
      // Grouped by day, the bars are no longer named after products, so the names are compared
      // only for AUTO.
      if (breakdown === "AUTO") expect(barras.map(({ label }) => label)).toEqual(["Café", "Pan"]);
      expect(totalesDeGrafico(puntos, contados, barras, preparado).headlineValue).toBe(90);
    }
  }
  const meses = preparacion("chart_historico_ventas", { breakdown: "DAY" });
  const dias = contarPuntos(puntos, meses);
  // Over time the sales of 3 February add up to 100 and make the one bar; the next day holds only
  // the -10.
  expect(valores(barrasDe(dias, meses))).toHaveLength(1);
  expect(totalesDeGrafico(puntos, dias, barrasDe(dias, meses), meses).headlineValue).toBe(90);
});

test("clients are grouped by how often they bought in the period", () => {
  // The range includes both ends. In February a bought 3 times and fits, b bought 4 times and is
  // above it, and c bought once, since his other order is from January. The stored 9 must give way
  // to 1.
  const grupo = punto("2 a 3", 9, {
    frequencyRange: [2, 3],
    orderDatesByClient: {
      a: ["2026-02-01", "2026-02-02", "2026-02-03"],
      b: ["2026-02-01", "2026-02-02", "2026-02-03", "2026-02-04"],
      c: ["2026-01-01", "2026-02-02"],
    },
  });
  expect(prepararPuntos([grupo], preparacion("chart_frecuencia_compra"))[0]?.numericValue).toBe(1);
});

/**
 * Deliberately out of order, so that first, last, largest and smallest are different points: C3,
 * C4, C8 and C1.
 */
const OCHO = [3, 8, 1, 6, 2, 7, 5, 4].map((valor) => punto(`C${valor}`, valor));

test("the filter keeps the largest or the smallest categories, and the order then sorts them", () => {
  const filtro = { categoryFilter: "topN", limitN: 3, sortOrder: "none", temporalWindow: 30 } as const;
  const elegidos = (cambios: object) =>
    filtrarPuntos(OCHO, false, { ...filtro, ...cambios }).map(({ numericValue }) => numericValue);
  // With "none" the chosen ones keep the order of the choice, the largest first, not the order
  // they had in the list.
  expect(elegidos({})).toEqual([8, 7, 6]);
  expect(elegidos({ sortOrder: "asc" })).toEqual([6, 7, 8]);
  expect(elegidos({ categoryFilter: "bottomN" })).toEqual([1, 2, 3]);
  expect(elegidos({ categoryFilter: "all" })).toHaveLength(8);
  // For periods the limit of 3 is ignored, and a window of 30 holds all eight, so the same array
  // comes back.
  expect(filtrarPuntos(OCHO, true, filtro)).toBe(OCHO);
});

test("the analysis shows the latest periods only, a card shows them all", () => {
  const semanal = { breakdown: "WEEK" };
  const vistos = (analisis: boolean) =>
    puntosVisibles(OCHO, preparacion("chart_productos_top", semanal, analisis), "bar", 5).length;
  // The limit of 5 applies in the analysis alone; the card receives it too and still shows all
  // eight.
  expect([vistos(true), vistos(false)]).toEqual([5, 8]);
});

test("limits are rounded up to those that can be chosen", () => {
  // 7 goes up to 10 and 31 up to 90, while 30 is kept. What is missing, zero or no number falls
  // back on 30.
  expect([undefined, 0, 7, 30, 31, "abc"].map(normalizeChartLimit)).toEqual([30, 30, 10, 30, 90, 90]);
});

test("a chart that can no longer be drawn as saved is a curve over time, else bars", () => {
  expect(normalizeChartType("LINE", "chart_historico_ventas")).toBe("gradientcurve");
  expect(normalizeChartType("TREEMAP", "chart_productos_top")).toBe("bar");
  expect(normalizeChartType("donut", "chart_historico_ventas")).toBe("donut");
  // An unknown type becomes bars even for a metric over time; the curve replaces only a known old
  // type.
  expect(normalizeChartType("nada", "chart_historico_ventas")).toBe("bar");
});

test("short amounts say thousands, millions and thousands of millions", () => {
  expect(axisValueText("cantidad", 12_499, false)).toBe("12k");
  expect(axisValueText("dinero", 12_499, false)).toBe("$12k");
  // From a thousand on, amounts are rounded: 12,499 loses its rest and 1.25 thousand millions
  // become 1.3. A missing amount gives a bare 0, without the currency sign that a real zero has.
  expect([1_250_000_000, 48_400_000, 12_499, 950, 0, undefined].map(shortMoneyLabel)).toEqual([
    "$1.3B",
    "$48.4M",
    "$12k",
    "$950",
    "$0",
    "0",
  ]);
  expect(valueText("dinero", -48_400_000, { corto: true })).toBe("- $48.4M");
  expect([87, 87.26].map(scoreOutOf100)).toEqual(["87/100", "87.3/100"]);
});

// The flag passed below is false, so the key alone decides. The first is found by
// "ranking_diario", and the third contains "ruta" but is excluded by name.
test.each([
  ["ven_ranking_diario", true],
  ["chart_productos_top", true],
  ["chart_rutas_visitas", false],
  ["chart_frecuencia_compra", false],
])("the values of %s are pesos: %s", (clave, enPesos) => {
  expect(esGraficoDeDinero(claveDeGrafico(clave), false)).toBe(enPesos);
});

const COLORES: ColoresDeGrafico = {
  baseColor: "#3b82f6",
  barColorMode: "auto",
  customBarColors: [],
  kpiField: "ventas",
  deCliente: false,
  maxVisibleValue: 10,
};

test("a bar takes its own colour, then that of the card's rule, then that of its value", () => {
  // One value goes through three scales: 25 million lies under the 30 million step for a company,
  // above every step for a client, and at 0.25 of the highest bar for a period.
  const de25 = punto("A", 25_000_000);
  expect(barColor(COLORES, de25)).toBe("#f97316");
  expect(barColor({ ...COLORES, deCliente: true }, de25)).toBe("#10b981");
  expect(barColor({ ...COLORES, bucketMax: 100_000_000 }, de25)).toBe("#94a3b8");
  const reglas = [
    { threshold: 1_000_000, color: "#ff0000" },
    { threshold: 5_000_000, color: "#00ff00" },
  ];
  const conReglas: ColoresDeGrafico = { ...COLORES, barColorMode: "custom", customBarColors: reglas };
  // 500,000 reaches neither threshold and takes the colour of the lowest one.
  expect([6e6, 2e6, 5e5].map((valor) => barColor(conReglas, punto("A", valor)))).toEqual([
    "#00ff00",
    "#ff0000",
    "#ff0000",
  ]);
  expect(barColor(conReglas, punto("A", 6e6, { color: "#12AB34" }))).toBe("#12AB34");
  // Five digits are no colour, so the point's own is passed over and the rule applies again.
  expect(barColor(conReglas, punto("A", 6e6, { color: "#12AB3" }))).toBe("#00ff00");
});

test("colours are made translucent, and texts on them can be read", () => {
  // Three digits are doubled first: #abc is read as #aabbcc, which is 170, 187 and 204.
  expect(withAlpha("#abc", 0.5)).toBe("rgba(170, 187, 204, 0.5)");
  expect(withAlpha("red", 0.5)).toBe("red");
  // The yellow has a brightness of about 0.84 and takes dark text; the green has about 0.34 and
  // takes white. The bound lies at 0.58.
  expect(["#F4EA29", "#0F766E"].map(chartContrastTextColor)).toEqual(["#172033", "#FFFFFF"]);
});

test("a curve through two points keeps its controls on the line between them", () => {
  const puntos = [
    { x: 0, y: 0 },
    { x: 100, y: 50 },
  ];
  // A missing outer neighbour is replaced by the point itself, so each control moves a tenth of
  // the way: 10 and 5 from the start, 90 and 45 before the end.
  expect(smoothCurvePath(puntos, { tension: 0.1 })).toBe("M 0 0 C 10 5 90 45 100 50");
  expect(smoothCurvePath(puntos, { tension: 0.1, baseline: 80 })).toMatch(/L 100 80 L 0 80 Z$/);
  expect(smoothCurvePath(puntos.slice(0, 1), { tension: 0.1 })).toBe("");
});

test("the rows of a Pareto keep their places under a filter, and what brought nothing has none", () => {
  // The three positive values add up to 100, so the cumulative shares can be read off directly:
  // 60, then 90, then 100.
  const puntos = [punto("B", 30), punto("Nada", 0), punto("A", 60), punto("C", 10), punto("Menos", -5)];
  const modelo = paretoModel(puntos, COLORES);
  expect(modelo.map(({ rank, punto: { label }, cumulative }) => [rank, label, cumulative])).toEqual([
    [1, "A", 60],
    [2, "B", 90],
    [3, "C", 100],
  ]);
  // The three smallest are Menos, Nada and C, but only C has a row in the model. It must keep
  // place 3 and not become the first of a shorter list.
  const elegidas = filasDeParetoElegidas(
    modelo,
    filtrarPuntos(puntos, false, {
      categoryFilter: "bottomN",
      limitN: 3,
      sortOrder: "none",
      temporalWindow: "all",
    }),
    { temporal: false, sortOrder: "none" },
  );
  expect(elegidas.map(({ rank }) => rank)).toEqual([3]);
});

test("a Pareto of periods lists them by value, whatever their order in time", () => {
  const puntos = [punto("Ene 26", 30), punto("Feb 26", 60), punto("Mar 26", 10)];
  const modelo = paretoModel(puntos, COLORES);
  // The points are passed in order of time and unfiltered, so any other order in the result comes
  // from the list itself.
  const lista = (sortOrder: "none" | "asc") =>
    filasDeParetoElegidas(modelo, puntos, { temporal: true, sortOrder }).map((fila) => fila.punto.label);
  expect(lista("none")).toEqual(["Feb 26", "Ene 26", "Mar 26"]);
  expect(lista("asc")).toEqual(["Mar 26", "Ene 26", "Feb 26"]);
});

test.each(["auto", "single", "gradient", "custom"] as const)(
  "the neighbours in a ring differ in colour, the last and the first too: %s",
  (barColorMode) => {
    // Equal values leave the position in the ring as the only thing that can tell the colours
    // apart.
    const iguales = Array.from({ length: 9 }, (_, i) => punto(`P${i}`, 10));
    const reglas = [{ threshold: 0, color: "#ef4444" }];
    const arcos = donutSegments(iguales, 90, { ...COLORES, barColorMode, customBarColors: reglas });
    const colores = arcos.map(({ color }) => color);
    // For the first arc the index is -1, which at() reads as the last one, so the ring is checked
    // where it closes. Comparing with an empty list shows the repeated colours when it fails.
    expect(colores.filter((color, i) => color === colores.at(i - 1))).toEqual([]);
  },
);

test("the summary speaks of the latest period, or of the first place, until another is chosen", () => {
  const actual = (temporal: boolean, elegido: ChartDataPoint | null) =>
    spotlightModel(OCHO, OCHO, { temporal, elegido }).actual?.label;
  // C4 is the last in time and C8 the largest; a chosen point takes precedence over either.
  expect([actual(true, null), actual(false, null), actual(true, punto("C6", 6))]).toEqual(["C4", "C8", "C6"]);
  expect(spotlightModel([], [], { temporal: true, elegido: null })).toMatchObject({ filas: [], maximo: 1 });
});

const BARRAS: ContextoDeBarras = {
  ancho: 800,
  maxVisibleValue: 1,
  isPdv: false,
  deCliente: false,
  temporal: false,
  analisis: false,
  category: "general",
  wrapCategoryLabels: false,
};

test("many bars share their width, and as many are named as there is room for", () => {
  const trece = Array.from({ length: 13 }, (_, i) => punto(`C${i}`, i));
  // A bar that isn't named still has its place in etiquetas, so the named ones are counted by
  // filtering.
  const nombradas = (ancho: number) =>
    medidasDeBarras(trece, { ...BARRAS, ancho }).etiquetas.filter((lineas) => lineas).length;
  expect(nombradas(800)).toBe(7);
  const largos = trece.map(({ numericValue }) => punto("Distribuidora Grande", numericValue));
  const enCelular = medidasDeBarras(largos, { ...BARRAS, ancho: 343 });
  // The first bar is skipped: the index of the next named one is then the distance between two
  // labels, measured in bars. Times the width of a slot, it must leave more than 5 units for each
  // of the 7 characters of "DIS.GRA".
  const conEtiqueta = enCelular.etiquetas.findIndex((lineas, i) => i > 0 && lineas);
  expect(conEtiqueta * enCelular.slotWidth).toBeGreaterThan("DIS.GRA".length * 5);
  // Without bars the measures are still those of a drawable frame.
  expect(medidasDeBarras([], BARRAS)).toMatchObject({ slotWidth: 705, svgHeight: 240, etiquetas: [] });
});

test("no two lines behind bars bear the same number, and those of counts are whole", () => {
  // Small maxima are the hard case for counts, since rounded lines could coincide there; the
  // larger ones cover the shortened forms, in thousands and millions.
  for (const maxVisibleValue of [1, 3, 7, 36, 90, 950, 1250, 2000, 3500, 9999, 41_000, 999_999, 4_000_000]) {
    const { valueAxisMax } = medidasDeBarras([punto("A", maxVisibleValue)], { ...BARRAS, maxVisibleValue });
    expect(valueAxisMax).toBeGreaterThan(maxVisibleValue);
    for (const unidad of ["dinero", "cantidad"] as const) {
      const lineas = FRACCIONES_DE_REJILLA.map((parte) => axisValueText(unidad, valueAxisMax * parte, false));
      // The second argument is only the message of a failure, which then lists the lines that were
      // written.
      expect(new Set(lineas).size, lineas.join(" ")).toBe(5);
    }
  }
  // A maximum of 1 needs an axis up to 4, or there wouldn't be enough whole numbers for five
  // different lines.
  expect(medidasDeBarras([punto("A", 1)], { ...BARRAS, maxVisibleValue: 1 }).valueAxisMax).toBe(4);
});

test("the long name of one of few bars is whole, or takes two lines where the chart asks for that", () => {
  const largo = punto("Distribuidora de alimentos y bebidas del Caribe colombiano y sus alrededores", 1);
  const medir = (wrapCategoryLabels: boolean) =>
    medidasDeBarras([largo, largo, largo, largo], { ...BARRAS, ancho: 343, wrapCategoryLabels });
  // Spaces are taken out before comparing, so the test holds wherever the name is broken, as long
  // as no letter is lost.
  const letras = (texto = "") => texto.replaceAll(" ", "");
  expect(letras(medir(false).etiquetas[0]?.join(""))).toBe(letras(largo.label));
  const { etiquetas, svgHeight } = medir(true);
  expect(etiquetas[0]).toHaveLength(2);
  // Two lines can't hold this name on so narrow a chart, so the second must show that something
  // was cut.
  expect(etiquetas[0]?.[1]).toMatch(/…$/);
  expect(svgHeight).toBe(251);
});

test("the lowest point of a curve stays above its base line, and equal values lie on one line", () => {
  const ajustes: AjustesDeCurva = {
    ancho: 800,
    ventana: "6",
    orden: "original",
    suavizado: "soft",
    analisis: false,
    temporal: true,
  };
  const curva = gradientCurveModel(OCHO, ajustes);
  // The window of 6 drops C3 and C8 from the beginning and keeps the rest in their order.
  expect(curva.filas.map(({ label }) => label)).toEqual(["C1", "C6", "C2", "C7", "C5", "C4"]);
  expect(curva.puntos.at(-1)?.x).toBe(800);
  // In a drawing y grows downwards, so the largest y belongs to the lowest point.
  expect(Math.max(...curva.puntos.map(({ y }) => y))).toBeLessThan(170);
  const iguales = gradientCurveModel([punto("A", 5), punto("B", 5)], ajustes).puntos;
  // Equal values have no spread to scale by; the heights must still be real numbers and the same
  // for both.
  expect(iguales.map(({ y }) => Math.round(y))).toEqual([58, 58]);
  expect(gradientCurveModel([], ajustes)).toMatchObject({ linea: "", puntos: [] });
});

test("two points with one name are told apart by what stands behind them", () => {
  // Label and value are the same here, so only vendorId can make the keys differ.
  expect(pointKey(punto("Ana", 1, { vendorId: "1" }))).not.toBe(pointKey(punto("Ana", 1, { vendorId: "2" })));
  expect(pointKey(null)).toBe("");
});
