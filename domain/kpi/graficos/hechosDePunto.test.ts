/*
 * Exercises the figures and names that a chart point gives for a period, through small points
 * built by hand. Most cases put one detail in a point, run it through `hechosDePunto` or
 * `segmentRows`, and compare only the fields that matter to the case. Points with a longer history
 * go through `puntoEnRango` first, because the facts are expected to speak of the charted days
 * alone. The last two tests cover audit milestones and the wording of a trend.
 */
import { expect, test } from "vitest";
import { formatCop } from "../../dinero";
import { hechosDeAuditoria, trendText } from "./auditorias";
import { hechosDePunto, segmentRows, topSegmentText } from "./hechosDePunto";
import type { RangoGrafico } from "./periodosGrafico";
import type { ChartDataPoint, DetallePunto } from "./punto";
import { puntoEnRango } from "./puntoEnRango";

const FEBRERO = { start: "2026-02-01", end: "2026-02-12" };

/**
 * The point's own value stays 0, so the figures expected of it have to come from the detail.
 */
function punto(detalle: DetallePunto): ChartDataPoint {
  return { label: "Punto", valueStr: "0", numericValue: 0, details: [detalle] };
}

/**
 * Base row that the cases spread and override. Rows share order "1" and client "a" unless a case
 * changes them, which is what the distinct counts depend on.
 */
const venta = { date: "2026-02-03", amount: 100, units: 2, orderId: "1", clientId: "a", clientName: "Ana" };

test("the facts of a point are those of its transactions in the period", () => {
  const transactions = [
    { ...venta, productName: "Queso", presentacion: "500 g", category: "Lácteos", zone: "Norte" },
    { ...venta, productName: "queso ", units: 1, clientName: "Luis", clientId: "b", category: "Lácteos" },
    { ...venta, productName: "Pan", orderId: "2", amount: 50, category: "Panadería" },
    { ...venta, date: "2026-01-31", amount: 10_000 },
  ];
  // Three rows fall in the period: 100 + 100 + 50 = 250 over orders "1" and "2", so the average
  // ticket is 125 and the quota of 500 is met by 50 per cent. The January row of 10,000 would show
  // in every sum if the filter were lost.
  const hechos = hechosDePunto(punto({ meta: 500, transactions }), "ventas", FEBRERO);
  expect(hechos).toMatchObject({
    numericValue: 250,
    pedidos: 2,
    clientesAtendidos: 2,
    ticketPromedio: 125,
    unidades: 5,
    cumplimiento: 50,
    topCliente: "Ana",
    topProducto: "Queso - 500 g",
    topCategoria: "Lácteos",
    topVendedor: "No asignado",
    zona: "Norte",
  });
  // "Queso" and "queso " join in one row of 200 under the spelling that came first.
  expect(hechos.productos.map(({ name, amount }) => [name, amount])).toEqual([
    ["Queso", 200],
    ["Pan", 50],
  ]);
});

test("of two clients who bought for as much, the one with more units comes first", () => {
  // Both rows carry client id "a" and amount 100; the ranking groups by name, so 5 units against 2
  // decide it.
  const transactions = [venta, { ...venta, clientName: "Luis", units: 5 }];
  expect(hechosDePunto(punto({ transactions }), "ventas", FEBRERO).topCliente).toBe("Luis");
});

test("a point without transactions shows what its metric says, one without any in the period shows none", () => {
  const propios = { topCliente: "Ana", pedidos: 3, ticketPromedio: 70 };
  expect(hechosDePunto(punto(propios), "ventas", FEBRERO)).toMatchObject(propios);
  // An array whose rows all lie outside the period still counts as having transactions: the
  // figures drop to 0, while the known client name survives.
  const deEnero = { ...propios, transactions: [{ ...venta, date: "2026-01-31" }] };
  expect(hechosDePunto(punto(deEnero), "ventas", FEBRERO)).toMatchObject({
    topCliente: "Ana",
    pedidos: 0,
    ticketPromedio: 0,
    topProducto: "N/A",
  });
});

test("of a longer history only what belongs to the days on the chart is told", () => {
  const seriesByDate = [
    { date: "2025-11-04", amount: 9000, units: 80 },
    { date: "2026-02-03", amount: 100, units: 2 },
  ];
  // Units are counted with the point's value already.
  const historia = { vendorId: "u1", pedidos: 219, topCliente: "Ana", meta: 500, unidadesVendidas: 2 };
  // The detail still holds the 9100 of the whole history and the point the 100 of the charted
  // days. The 20 per cent expected below is 100 of 500, so the point's value has to win.
  const tocado = { ...punto({ ...historia, numericValue: 9100, seriesByDate }), numericValue: 100 };
  const enFebrero = puntoEnRango(tocado, FEBRERO);
  expect(hechosDePunto(enFebrero, "vendedores", FEBRERO)).toMatchObject({
    numericValue: 100,
    pedidos: 0,
    unidades: 2,
    cumplimiento: 20,
    topCliente: "N/A",
  });
  const transactions = [
    { ...venta, segment: "Bar" },
    { ...venta, date: "2025-11-04", amount: 9000, segment: "Tienda" },
  ];
  // `segmentRows` takes no period, so the November sale has to be gone from the point before it is
  // called.
  const conVentas = puntoEnRango(punto({ ...historia, seriesByDate, transactions }), FEBRERO);
  expect(segmentRows(conVentas).map(({ name, amount }) => [name, amount])).toEqual([["Bar", 100]]);
  // `toBe` asks for the very same object: a range without a start leaves the point untouched.
  expect(puntoEnRango(tocado, { end: "2026-02-12" })).toBe(tocado);
  // Each month has its own quota, and several together none.
  const metas = { "2025-11": 900, "2026-02": 400 };
  const metaEn = (rango: RangoGrafico) =>
    hechosDePunto(puntoEnRango(punto({ ...historia, metas, seriesByDate }), rango), "vendedores", rango).meta;
  expect(metaEn(FEBRERO)).toBe(400);
  expect(metaEn({ start: "2025-11-01", end: "2025-11-30" })).toBe(900);
  expect(metaEn({ start: "2025-11-01", end: "2026-02-28" })).toBe(0);
});

test("segments are ranked from all transactions, else as the metric ranked them", () => {
  const transactions = [
    { ...venta, segment: "Tienda" },
    { ...venta, segment: " tienda", clientId: "b", zone: "Sur" },
    { ...venta, segment: "Bar", amount: 600 },
  ];
  // The two spellings of "Tienda" add up to 200 and "Bar" has 600, so the shares of the 800 are 25
  // and 75.
  const filas = segmentRows(punto({ transactions }));
  expect(filas.map(({ name, clients, percentage }) => [name, clients, percentage])).toEqual([
    ["Bar", 1, 75],
    ["Tienda", 2, 25],
  ]);
  expect(topSegmentText(punto({ transactions }), "vendedores", filas)).toBe(`Bar - ${formatCop(600)}`);
  // The same rows give no leading segment under `productos`; the category alone decides that.
  expect(topSegmentText(punto({ transactions }), "productos", filas)).toBe("N/A");
  expect(segmentRows(punto({ segmentRanking: [{ name: "Bar", amount: 5 }, { amount: 9 }] }))).toHaveLength(1);
});

test("an audited criterion moves from milestone to milestone", () => {
  // The scores 80, 84 and 79 give steps of 0, +4 and -5, the first having nothing before it to be
  // compared with.
  const hitos = [80, 84, 79].map((puntaje, i) => ({ fecha: `2026-02-0${i + 1}`, puntaje, auditorias: 1 }));
  const hechos = hechosDeAuditoria(punto({ hitos }), "chart_pdv_aspectos", FEBRERO);
  expect(hechos.hitos.map(({ delta, tendencia }) => [delta, tendencia])).toEqual([
    [0, "SE_MANTIENE"],
    [4, "CRECE"],
    [-5, "CAE"],
  ]);
  // The overall trend is that of the last step, -5, and not the -1 between the first score and the
  // last.
  expect(hechos).toMatchObject({
    auditorias: 3,
    tendencia: { tendencia: "CAE", delta: -5 },
    mejorHito: "2026-02-02",
    hitoCritico: "2026-02-03",
    mayorAvance: { delta: 4 },
    mayorCaida: { delta: -5 },
  });
});

// The word follows the trend that is passed in, not the sign of the number: 0.04 rounds to no
// change yet still reads "Crece".
test.each([
  ["CRECE", 0.04, "Crece · Sin cambio relevante"],
  ["CAE", -2.36, "Cae · -2.4 pts"],
  ["SE_MANTIENE", 1.26, "Se mantiene · +1.3 pts"],
] as const)("a trend %s of %d reads %j", (tendencia, delta, texto) => {
  expect(trendText(tendencia, delta)).toBe(texto);
});
