/*
 * Follows cards and charts through their builders: a stored definition is opened into an editable
 * object, changed by functions that return a new one, checked for what is still missing and closed
 * into the definition that gets saved. The tests chain these steps, because each takes the result
 * of the one before. The shared bases are spread into new objects, so a test can override single
 * fields without affecting the others.
 */
import { expect, test } from "vitest";
import { leerTarjeta } from "../definiciones/lectura";
import type { DefinicionKpi } from "../definiciones/tarjeta";
import { cifrasDeEjemplo } from "./ejemplos";
import {
  cerrarGrafico,
  elegirClase,
  elegirColor,
  elegirMetrica,
  faltaEnGrafico,
  normalizeChartConfig,
} from "./graficoEnEdicion";
import { findChartMetric } from "./graficosOfrecidos";
import {
  abrirTarjeta,
  cerrarTarjeta,
  elegirArea,
  elegirIndicador,
  elegirReto,
  faltaEnTarjeta,
  guessMetricDomain,
  type TarjetaEnEdicion,
} from "./tarjetaEnEdicion";

const NUEVA = { targetRole: "ALL", context: "VENDEDOR" };

function abrir(kpi: DefinicionKpi = NUEVA): TarjetaEnEdicion {
  return abrirTarjeta(kpi, "VENTAS");
}

// The second and third rows share a key and differ only in the label, which is what moves the card
// from SALES to CLIENT. The fourth and fifth show that a stored domain, in any case, and a primary
// challenge each outweigh what the key suggests.
test.each<[DefinicionKpi, string]>([
  [{}, "SALES"],
  [{ fieldKey: "cli_total_facturas", label: "Total Facturas (Contexto)" }, "CLIENT"],
  [{ fieldKey: "cli_total_facturas", label: "Facturas" }, "SALES"],
  [{ fieldKey: "ventas_totales", metricDomain: "trade" }, "TRADE"],
  [{ fieldKey: "ventas_totales", challengePlacement: "PRIMARY" }, "CHALLENGE"],
  [{ fieldKey: "prod_desconocido" }, "PRODUCT"],
])("%j opens in the area %s", (kpi, area) => {
  expect(guessMetricDomain(kpi)).toBe(area);
});

test("a new card is of pesos, measured by the sellers' goals, and belongs to the view that it was opened from", () => {
  const guardada = cerrarTarjeta(elegirIndicador(abrir(), "ventas_totales"));
  expect(guardada).toMatchObject({
    fieldKey: "ventas_totales",
    label: "Ventas Totales",
    type: "CURRENCY",
    targetSource: "INCENTIVES",
    showInVentasView: true,
    showInInicio: false,
    targetRole: "ALL",
    chartType: "NUMBER",
  });
  // A card leaves its builder without an id when it had none, whereas a chart is given one on
  // closing.
  expect(guardada).not.toHaveProperty("id");
  expect(abrir().type).toBe("CURRENCY");
});

test("a card is shown with the progress that it will have", () => {
  // With a goal of 1000 the example sells 62 %, that is 620, so the gap is 380. The gap is itself
  // derived from the goal, so it is shown with target 0 and not measured against the goal again.
  const ejemplo = (clave: string) => cifrasDeEjemplo(elegirIndicador(abrir(), clave), "2026-03-10", 1000);
  expect(ejemplo("ventas_totales")).toMatchObject({ val: 620, target: 1000 });
  expect(ejemplo("ven_brecha_meta")).toMatchObject({ val: 380, target: 0 });
});

test("what a card was saved with is still there after it was opened and saved again", () => {
  const anterior = {
    id: "a",
    fieldKey: "op_pedidos_total",
    label: "Pedidos",
    type: "NUMBER",
    targetValue: 1500,
    period: "CUSTOM",
    customStartDate: "2026-01-01",
    customEndDate: "2026-01-31",
    gridSpan: 2,
    subMetricas: [{ k: "ventas_totales", l: "Ventas" }],
  };
  // The stored card names no source for its target, yet its own value of 1500 makes it MANUAL. The
  // secondary figures come in under the short keys `k` and `l` and leave under the full ones, with
  // NUMBER as their type.
  expect(cerrarTarjeta(abrir(anterior))).toMatchObject({
    id: "a",
    targetValue: 1500,
    targetSource: "MANUAL",
    gridSpan: 2,
    customEndDate: "2026-01-31",
    subMetrics: [{ fieldKey: "ventas_totales", label: "Ventas", type: "NUMBER" }],
  });
  // Custom dates survive only with the CUSTOM period; under another one they are emptied on
  // saving, so they can't replace the days of the month later.
  const delMes = cerrarTarjeta({ ...abrir(anterior), period: "MONTH" });
  expect(delMes).toMatchObject({ customStartDate: "", customEndDate: "" });
});

test("leaving the challenge ends it, but one beside the figure survives another area", () => {
  // A primary challenge is the card's main figure, so leaving its area also clears the indicator.
  // In the second case the challenge has no primary placement: changing the area keeps both it and
  // the label that was typed.
  const principal = elegirArea(abrir(), "CHALLENGE");
  expect(principal).toMatchObject({ isChallenge: true, challengePlacement: "PRIMARY" });
  expect(elegirArea(principal, "SALES")).toMatchObject({ isChallenge: false, fieldKey: "" });
  const alLado = { ...abrir(), isChallenge: true, label: "Mía" };
  expect(elegirArea(alLado, "LOGISTICS")).toMatchObject({ isChallenge: true, label: "Mía" });
});

test("only the card that holds the company's cycle stays it when its challenge comes first", () => {
  // Both runs choose the cycle and then put a challenge in first place, which replaces the
  // indicator. They differ only in the card that was opened, so the flag has to come from the
  // stored card and not from the choices made on the way.
  const conRetoPrimero = (kpi?: DefinicionKpi) => {
    const ciclo = elegirIndicador(elegirArea(abrir(kpi), "OPERATIONAL"), "sys_ciclo_comercial");
    return cerrarTarjeta(elegirReto(elegirArea(ciclo, "CHALLENGE"), "ventas_totales"));
  };
  expect(conRetoPrimero().isCommercialCycle).toBe(false);
  expect(conRetoPrimero({ id: "c", fieldKey: "sys_ciclo_comercial" }).isCommercialCycle).toBe(true);
});

const RETO = {
  fieldKey: "ventas_totales",
  label: "Reto",
  isChallenge: true,
  challengeFieldKey: "ventas_totales",
  challengeTargetValue: 0,
  challengeStartDate: "2026-03-16",
  challengeDeadline: "2026-03-29",
};

// Each row spoils one field of a challenge that is otherwise complete. A target of 0 counts as
// given and only null is missing; a blank label is no obstacle; and the deadline of the 15th fails
// because the challenge starts on the 16th.
test.each<[Partial<TarjetaEnEdicion>, string]>([
  [{ fieldKey: "" }, "Seleccione una métrica principal"],
  [{ challengeFieldKey: "" }, "Seleccione la métrica del Reto"],
  [{ challengeTargetValue: null }, "Asigne una meta para el Reto"],
  [{ challengeDeadline: "" }, "Seleccione las fechas de inicio y fin del Reto"],
  [{ challengeDeadline: "2026-03-15" }, "La fecha inicial del Reto no puede ser posterior a la fecha final"],
  [{ label: " " }, ""],
  [{ visible: {} }, "Falta marcar en «Visibilidad» dónde se verá la tarjeta"],
  [{ period: "CUSTOM", customEndDate: "2026-03-15" }, "Faltan las fechas de inicio y fin del periodo"],
  [{}, ""],
])("a challenge with %j says %j", (cambios, falta) => {
  expect(faltaEnTarjeta({ ...abrir(), ...RETO, ...cambios })).toBe(falta);
});

test("a challenge is saved with its working days, without the holiday among them", () => {
  const dias = (challengeIncludeSaturdays: boolean) =>
    cerrarTarjeta({ ...abrir(), ...RETO, challengeIncludeSaturdays }).challengeTotalDays;
  // The 16th is a Monday and the 29th a Sunday: ten weekdays less one holiday are 9, and the two
  // Saturdays make 11.
  expect([dias(false), dias(true)]).toEqual([9, 11]);
});

test("an old chart opens as what can be drawn, counts and widths as those that can be chosen", () => {
  const abierto = (grafico: DefinicionKpi) =>
    normalizeChartConfig({ fieldKey: "chart_productos_top", ...grafico });
  // DONUT is on the list of withdrawn kinds and becomes BAR at once. PIE isn't on it but isn't
  // offered either, so it gives way to the kind of this indicator, a simple list. A missing kind
  // starts as BAR.
  expect(
    ["DONUT", "PIE", undefined].map((chartDisplayType) => abierto({ chartDisplayType }).chartDisplayType),
  ).toEqual(["BAR", "SIMPLE_LIST", "BAR"]);
  // Counts go up to the next step on offer: 7 becomes 10, and 200 stops at 90. A negative one gets
  // the smallest step, 0 stays as "all", and what is no number gets 30.
  const limites = [7, 200, -3, 0, undefined, "x"];
  expect(limites.map((chartItemsLimit) => abierto({ chartItemsLimit }).chartItemsLimit)).toEqual([
    10, 90, 5, 0, 30, 30,
  ]);
  const anchos = ["full", "50%", "3%", 60, 0, 4.5, "abc"];
  // Widths arrive as words, percentages or numbers and end as one to four columns; 4.5 and
  // unreadable text fall back to one.
  expect(anchos.map((gridSpan) => abierto({ gridSpan }).gridSpan)).toEqual([4, 2, 3, 3, 1, 1, 1]);
  expect(abierto({ fieldKey: "chart_ventas_diario" }).fieldKey).toBe("chart_historico_ventas");
});

test("a chart takes the name of its indicator until somebody gives it one", () => {
  const [ventas, rutas] = ["chart_historico_ventas", "chart_rutas_comparativo"].map(findChartMetric);
  if (!ventas || !rutas) throw new Error("Both are offered.");
  const nuevo = elegirMetrica(normalizeChartConfig(), ventas);
  // The label still equals the name of the previous indicator, so it follows the new one. The
  // weekly breakdown returns to AUTO because routes aren't a series over time.
  expect(elegirMetrica({ ...nuevo, chartBreakdown: "WEEK" }, rutas)).toMatchObject({
    label: "Ventas por ruta",
    chartBreakdown: "AUTO",
  });
  expect(elegirMetrica({ ...nuevo, label: "Mi gráfico" }, rutas).label).toBe("Mi gráfico");
  // A new chart is visible in the charts view by default, so that flag must be turned off to leave
  // it nowhere. Hiding it on both kinds of screen has the same effect.
  const enNinguna = { ...nuevo, showInChartsView: false };
  const oculto = { ...nuevo, hideOnMobile: true, hideOnDesktop: true };
  const faltas = [normalizeChartConfig(), { ...nuevo, label: "" }, enNinguna, oculto, nuevo];
  expect(faltas.map(faltaEnGrafico)).toEqual([
    "Selecciona una métrica para el chart",
    "Ingresa un título para el chart",
    "Falta marcar en «Visibilidad» dónde se verá la tarjeta",
    "Falta marcar en «Visibilidad» dónde se verá la tarjeta",
    "",
  ]);
});

test("the summary brings its yellow to a card without a colour, and a Pareto keeps its own", () => {
  const azul = normalizeChartConfig();
  expect(elegirClase(azul, "METRIC_SPOTLIGHT")).toMatchObject({
    customChartColor: "#F4EA29",
    customBarColor: "#F4EA29",
    barColorMode: "single",
  });
  // Choosing a colour switches the preset to "custom" and the bars from "auto" to "single"; that
  // is how the summary later recognises a card that has a colour and leaves it alone.
  const rojo = elegirColor(azul, "#ff0000");
  expect(rojo.barColorMode).toBe("single");
  // Cards on which a colour was chosen before didn't say so.
  expect(leerTarjeta({ ...cerrarGrafico(rojo, 0), barColorMode: "auto" }).barColorMode).toBe("single");
  expect(elegirClase(rojo, "METRIC_SPOTLIGHT")).toMatchObject({ customBarColor: "#ff0000" });
  const pareto = elegirClase(azul, "PARETO");
  expect(elegirColor(pareto, "#ff0000").customBarColor).toBe(azul.customBarColor);
});

test("a chart is saved with its rules for colours from the highest down, and a new one with an id of its own", () => {
  // The rules have no readable colour, so each takes the colour of the bars, and the unknown mode
  // "otro" is saved as "auto".
  const customBarColors = [0, 100_000, 30_000].map((threshold) => ({ threshold, color: "" }));
  const grafico = { ...normalizeChartConfig(), customBarColors, barColorMode: "otro" };
  expect(cerrarGrafico(grafico, 1700)).toMatchObject({
    id: "chart_1700",
    isChart: true,
    type: "STRING",
    barColorMode: "auto",
    customBarColors: [100_000, 30_000, 0].map((threshold) => ({ threshold, color: "#3b82f6" })),
  });
});
