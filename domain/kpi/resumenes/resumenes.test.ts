/*
 * Checks the published figures end to end: a fake source with a few round numbers goes into
 * ConsultasDeResumenes, and the tests compare the texts, numbers and chart details that come out.
 * consultasCon builds new queries over that source for each call, so no test sees what another has
 * loaded, and a test can replace single methods of it. The day is fixed and passed in. The period
 * keys, the request keys and the promise cache are tested directly, without the source.
 */
import { expect, test } from "vitest";
import { formatCop } from "../../dinero";
import { GLOBAL_START } from "../calendario/periodos";
import type { ChartSelection } from "../graficos/punto";
import { TtlPromiseCache, VALIDEZ_MS } from "./cacheDePromesas";
import { materializedRequestKey, normalizeKpiValueRequest } from "./claveDePeticion";
import { ConsultasDeResumenes } from "./consultas";
import { materializedChartDetail } from "./detalle";
import type { FuenteDeResumenes, Series } from "./fuente";
import { summaryPeriodKeys } from "./periodos";
import type { KpiValueRequest } from "./peticion";
import type { KpiSummary } from "./registros";
import { resolveMaterializedKpiValue } from "./valores";

const HOY = "2026-03-10";
const MARZO = { startDate: "2026-03-01", endDate: "2026-03-31", scopeType: "GLOBAL" } as const;

const SIN_VENTAS: Series = {};
const EN_MARZO: Series = { Norte: [20260310, 10, 1] };
/**
 * Two days of one seller, four orders for 400,000 and two for 200,000. They needn't agree with the
 * company's 200,000 of March below: a seller's ranking reads this series, the totals read the
 * summaries.
 */
const DE_ANA: Series = { u1: [20260302, 400_000, 4, 20260310, 200_000, 2] };
/**
 * Sur leads February by 90 to 85, yet Norte wins February and March together with 85 + 10 = 95. A
 * ranking that compared months instead of sums would show up here.
 */
const EN_FEBRERO: Series = { Sur: [20260205, 90, 1], Norte: [20260206, 85, 1] };

/** A company that sold 600,000 in February and 200,000 today. */
function consultasCon(cambios: Partial<FuenteDeResumenes> = {}) {
  const periodo = (periodKey: string, salesTotal: number, orderCount: number): KpiSummary => ({
    scopeKey: "GLOBAL",
    periodKey,
    salesTotal,
    orderCount,
    activeClientOrderCount: orderCount,
    approvedSalesTotal: salesTotal,
  });
  // The fakes ignore the scope they are asked for, so a seller gets the same summaries as the
  // company.
  const fuente: FuenteDeResumenes = {
    resumenes: async () => [
      periodo("ALL", 800_000, 8),
      periodo("2026-02", 600_000, 6),
      periodo("2026-02-05", 600_000, 6),
      periodo("2026-03", 200_000, 2),
      periodo(HOY, 200_000, 2),
    ],
    meses: async () => ["2026-02", "2026-03"],
    contactos: async () => ({
      conVenta: { "u1||c1": [20260303, 20260310], "u1||c2": [20260303] },
      sinVenta: { "u1||c3": [20260303] },
    }),
    productos: async (_ambito, mes) => ({
      series:
        mes === "2026-03"
          ? { A: [20260310, 50, 5, 1], B: [20260310, 30, 3, 1], C: [20260310, 20, 2, 1] }
          : SIN_VENTAS,
      nombres: { A: "Arroz" },
    }),
    dimensiones: async (mes) => ({
      series: {
        VENDOR: mes === "2026-03" ? DE_ANA : SIN_VENTAS,
        GOAL: mes === "2026-03" ? DE_ANA : SIN_VENTAS,
        ZONE: mes === "2026-03" ? EN_MARZO : EN_FEBRERO,
      },
      vendedores: { u1: "Ana" },
    }),
    compradores: async (_ambito, mes) =>
      mes === "2026-03" ? { C1: [20260310, 150_000, 1], C2: [20260310, 50_000, 5] } : SIN_VENTAS,
    compradoresDe: async () => ({ C1: [[HOY, 48, 5, 1]] }),
    clientes: async () => [{ id: "C1", codigo: "C1", nombre: "Tienda Uno" }],
    catalogo: async () => [],
    usuarios: async () => [],
    ...cambios,
  };
  return new ConsultasDeResumenes(fuente, () => 0);
}

const pedir = (fieldKey: string, mas: Partial<KpiValueRequest> = {}) =>
  resolveMaterializedKpiValue({ ...MARZO, fieldKey, ...mas }, consultasCon(), HOY);

test("a window is made of as few periods as it can be", () => {
  // 17 days of January, February as one key and 10 days of March make 28.
  expect(summaryPeriodKeys("2025-01-15", "2025-03-10")).toHaveLength(28);
  expect(summaryPeriodKeys("2025-01-15", "2025-03-10")).toContain("2025-02");
  expect(summaryPeriodKeys("2025-02-01", "2025-02-28")).toEqual(["2025-02"]);
  // Without its 28th day February is no whole month, so it falls apart into days.
  expect(summaryPeriodKeys("2025-02-01", "2025-02-27")).toHaveLength(27);
  expect(summaryPeriodKeys(HOY, HOY)).toEqual([HOY]);
  expect(summaryPeriodKeys("2025-03-02", "2025-03-01")).toEqual([]);
  // The start alone decides here, before the end is looked at, so even an end that is no day is
  // accepted.
  expect(summaryPeriodKeys(GLOBAL_START, "?")).toEqual(["ALL"]);
  // The list is cut at 500 keys: 30 days of January 2000, then 470 months.
  expect(summaryPeriodKeys("2000-01-02", "9999-12-31")).toHaveLength(500);
});

test("a window that begins long before the first sale holds all of them", async () => {
  // From 1975-06-10 the 500 keys would be 21 days and 479 months and end in May 2015, before the
  // first sale. The expected sums therefore can't come from such a cut list.
  for (const startDate of ["1975-06-10", "0206-01-01", GLOBAL_START]) {
    const hasta = (endDate: string) => pedir("ventas_totales", { startDate, endDate });
    expect([await hasta(HOY), await hasta("2026-02-28"), await hasta("2026-01-31")], startDate).toEqual([
      800_000, 600_000, 0,
    ]);
  }
});

test("figures of the published summaries", async () => {
  // The key is matched whatever its case, and the whole of March is one point. C1 leads with
  // 150,000 against 50,000 and is shown by its client name.
  expect(await pedir("CHART_VENTAS_DIARIO")).toMatch(/^Mar 2026::200000::\{.*"topCliente":"Tienda Uno"/);
  // A and B bring 50 + 30 of the 100 pesos, so two products make up 80 percent.
  expect(await pedir("prod_pareto_count")).toBe(2);
  // The catalogue is empty, so the name comes from the piece of the month itself.
  expect(await pedir("prod_best_seller")).toBe(`Arroz\n${formatCop(50)}`);
  expect(await pedir("ven_top_zona")).toBe(`Norte\n${formatCop(10)}`);
  expect(await pedir("ven_top_zona", { startDate: "2026-02-01" })).toBe(`Norte\n${formatCop(95)}`);
  expect(await pedir("ven_ventas_por_vendedor_hoy")).toBe("Ana::200000::PCT::0");
  // C1 bought once and C2 five times. Bands without buyers are still listed, with 0.
  const frecuencia = String(await pedir("chart_frecuencia_compra")).split("\n");
  expect(frecuencia.map((linea) => linea.split("::").slice(0, 2).join(" "))).toEqual([
    "1 compra 1",
    "2-3 compras 0",
    "4-6 compras 1",
    "7-10 compras 0",
    "+10 compras 0",
  ]);
  for (const [clave, mas] of [
    ["chart_segmentos", { scopeType: "VENDOR", scopeId: "u1" }],
    ["ventas_totales", { scopeType: "CLIENT", scopeId: " " }],
    ["inv_valor_total", {}],
  ] as const) {
    // Null hands the question back to the device, which an empty text or a 0 would not do.
    expect(await pedir(clave, mas)).toBeNull();
  }
});

test("months tell their sales also where it can't be known who bought most", async () => {
  // Only the buyers fail to load. The sales come from the summaries, so the chart must still
  // answer, with N/A as the best client.
  const sinRed = consultasCon({ compradores: () => Promise.reject(new Error("Sin red")) });
  const peticion = { ...MARZO, fieldKey: "chart_historico_ventas" };
  const meses = await resolveMaterializedKpiValue(peticion, sinRed, HOY);
  expect(meses).toMatch(/^Mar 2026::200000::\{.*"topCliente":"N\/A"/);
});

test("a visit that only the device knows counts, one that was published doesn't count twice", async () => {
  // U1 at C3 on this day is already published as u1||c3, in lower case. C4 is new, and C5 lies
  // outside March.
  const visita = { fecha: "2026-03-03", tipo: "NO VENTA", usuario: "U1" };
  const visits = [
    { ...visita, clienteCodigo: "C3" },
    { ...visita, clienteCodigo: "C4" },
    { ...visita, clienteCodigo: "C5", fecha: "2026-04-01" },
  ];
  // A contact counts once a day: three with a sale and one without are published, and C4 makes
  // five. Three of five is the 60 percent below.
  expect(await pedir("op_visitas_total", { visits })).toBe(5);
  expect(await pedir("op_tasa_efectividad", { visits })).toBe(60);
});

test("pay and goals are measured by the quota, the challenge and the tiers of a seller", async () => {
  const user = {
    id: "u1",
    roleId: "vendedor",
    salesQuota: 220_000,
    salesCommissionRate: 0.01,
    commissionTiers: [
      { minPercentage: 80, rate: 0.02 },
      { minPercentage: 100, rate: 0.03 },
    ],
  };
  // 200,000 of 220,000 is about 91 percent, which reaches the tier of 80 but not that of 100: 2
  // percent of 200,000 is 4000.
  expect(await pedir("ven_comisiones", { user })).toBe(4000);
  expect(await pedir("ven_brecha_meta", { user })).toBe(20_000);
  // 1,000,000 less the 400,000 sold before, over the three working days that are left: today's share is reached.
  const meta = { user: null, users: [{ ...user, salesQuota: 1_000_000 }], endDate: "2026-03-12" };
  expect(await pedir("ven_ranking_diario", meta)).toBe(`1. Ana (${formatCop(200_000)}) ::PCT::100`);

  const bono = {
    ...({ id: "b", metricType: "SALES_VOLUME", assignedUserId: "ALL", rewardType: "MONEY" } as const),
    targetValue: 700_000,
    bonusAmount: 50_000,
  };
  // All time brought 800,000, more than the 700,000 asked. March alone brought 200,000, and a
  // bonus without dates doesn't count what was sold before the window.
  expect(await pedir("inc_bonos_ganados", { achievements: [bono], startDate: GLOBAL_START })).toBe(50_000);
  expect(await pedir("inc_bonos_ganados", { achievements: [bono] })).toBe(0);
  expect(
    await pedir("inc_bonos_ganados", { achievements: [{ ...bono, metricType: "STRATEGY" }] }),
  ).toBeNull();
});

const PUNTO: ChartSelection = {
  category: "ventas",
  label: "10 Mar",
  numericValue: 1,
  startDate: HOY,
  endDate: HOY,
  temporal: true,
  details: {},
};

test("what is behind a point of a chart", async () => {
  const detalle = (punto: Partial<ChartSelection>, contexto: Partial<KpiValueRequest> = {}) =>
    materializedChartDetail(
      { ...MARZO, fieldKey: "chart_historico_ventas", ...contexto },
      { ...PUNTO, ...punto },
      consultasCon(),
      HOY,
    );
  // The day's record gives sales and orders, the two buyers give the customers, and the products
  // give 5 + 3 + 2 units.
  expect(await detalle({}, { targetSource: "MANUAL", targetValue: 900 })).toMatchObject({
    sales: 200_000,
    orders: 2,
    customers: 2,
    goal: 900,
    goalProgressSales: 200_000,
    units: 10,
    bestDay: { date: HOY, amount: 200_000 },
    leaders: [{ name: "C1" }, { name: "Arroz" }, { name: "Ana" }],
  });
  expect((await detalle({ startDate: GLOBAL_START })).note).toContain("Histórico total");

  // The lower-case SKU must find product A. Its only known buyer accounts for 48 of the 50 pesos,
  // which the note has to tell.
  const producto = { category: "productos", temporal: false, details: { sku: "a" } } as const;
  expect(await detalle(producto)).toMatchObject({
    sales: 50,
    customers: 1,
    note: expect.stringMatching("no cubre"),
  });
  const compras = { category: "clientes", temporal: false, label: "4-6 compras" } as const;
  // Only C2, with five orders, falls into this band.
  const frecuentes = await detalle(compras, { fieldKey: "chart_frecuencia_compra" });
  expect(frecuentes).toMatchObject({ orders: 5, rows: [{ id: "C2" }] });
  expect(frecuentes.bestDay).toBeUndefined();
  for (const [punto, mensaje] of [
    [{ category: "vendedores", temporal: false, label: "Nadie" }, "Falta la identidad del vendedor"],
    [{ category: "productos", temporal: false }, "Falta el SKU"],
  ] as const) {
    // A point that doesn't say whom or what it means fails with a message instead of showing empty
    // facts.
    await expect(detalle(punto)).rejects.toThrow(mensaje);
  }
});

test("requests differ only by what their figure reads", () => {
  const clave = (fieldKey: string, mas: Partial<KpiValueRequest>) =>
    materializedRequestKey(normalizeKpiValueRequest({ ...MARZO, fieldKey, ...mas }, HOY), 1);
  const visits = [{ id: "v", fecha: HOY }];
  // Sales don't read visits, so passing them must not lead to a second load of the same answer.
  expect(clave("ventas_totales", { visits })).toBe(clave("VENTAS_TOTALES", {}));
  expect(clave("op_visitas_total", { visits })).not.toBe(clave("op_visitas_total", {}));
  expect(clave("meta_diaria", {})).toBe(clave("meta_diaria", { startDate: "2020-01-01" }));
});

test("an answer is kept for six hours, and none of before a clearing comes back", async () => {
  let ahora = 0;
  const cache = new TtlPromiseCache<number>(() => ahora, 2);
  let cargas = 0;
  // Each load returns its own number, so a value tells which load it came from.
  const cargar = async () => ++cargas;
  // Two callers at the same time share one load.
  expect(await Promise.all([cache.get("a", cargar), cache.get("a", cargar)])).toEqual([1, 1]);
  ahora = VALIDEZ_MS;
  expect(cache.peek("a")).toBeNull();
  // The load is still running when the cache is cleared: its caller gets the 2, but the cache
  // doesn't keep it.
  const anterior = cache.get("a", cargar);
  cache.clear();
  expect(await anterior).toBe(2);
  expect(cache.peek("a")).toBeNull();
  for (const clave of ["a", "b", "a", "c"]) await cache.get(clave, cargar);
  // With room for two, c pushes out a, though a was read after b was loaded: reading an entry
  // doesn't prolong its stay.
  expect([cache.peek("a"), cache.peek("b"), cache.peek("c")]).toEqual([null, 4, 5]);
});
