/*
 * Checks what a seller is asked for and what he is paid: quotas by date, goals of a window,
 * commission, projected salary and challenges, and whose an order is. Each test spreads the shared
 * seller `ana` and the request `marzo` into variants of its own, and nothing changes them in
 * place, so the tests don't depend on their order. Dates are plain day strings and today is handed
 * over as `hoy`, so results don't hang on the clock.
 */
import { expect, test } from "vitest";
import type { IncentiveRule } from "../incentivos/incentivo";
import { GLOBAL_START } from "./calendario/periodos";
import { quotaAt, resolveKpiTarget, type TargetRequest } from "./cuotas";
import { esPedidoDePersona, personaConId } from "./lectura/personas";
import {
  activeQuotaChallenge,
  bonosEnCurso,
  comisionDe,
  commissionRateFor,
  pagoDe,
  rangeOverlap,
  sueldoProyectado,
} from "./pago";

const ana = {
  id: "u1",
  username: "ana",
  email: "ana@x.co",
  roleId: "vendedor",
  salesQuota: 5000,
  ordersQuota: 40,
};
const conHistoria = { ...ana, quotaHistory: [{ until: "2025-03-15", val: 4000 }] };
const marzo: TargetRequest = {
  hoy: "2025-03-20",
  startDate: "2025-03-01",
  endDate: "2025-03-31",
  adminUsers: [ana],
};

test("a quota held until the day on which it was changed", () => {
  // `until` is the first day of the new quota, not the last of the old one: 4000 holds through the
  // 14th, and the 15th already has 5000.
  expect([quotaAt(conHistoria, "2025-03-14"), quotaAt(conHistoria, "2025-03-15")]).toEqual([4000, 5000]);
  // A month's own goal goes before both the history and today's quota. February has none, so the
  // history's 4000 answers there.
  const conMeta = { ...conHistoria, monthlyGoals: { "2025-03": { salesQuota: 4500 } } };
  // Else a commission would ask for more than the goal that he reads.
  expect([quotaAt(conMeta, "2025-02-28"), quotaAt(conMeta, "2025-03-31")]).toEqual([4000, 4500]);
});

test("a window asks for the whole goal of every month that it touches", () => {
  const meta = (peticion: Partial<TargetRequest>) =>
    resolveKpiTarget("ventas_totales", { ...marzo, ...peticion });
  expect(meta({})).toBe(5000);
  // Months aren't cut to the window: February gives its 4000 from the history and March 5000,
  // together 9000. March counts with 5000 although 4000 still held on the window's last day, the
  // 5th.
  expect(meta({ adminUsers: [conHistoria], startDate: "2025-02-10", endDate: "2025-03-05" })).toBe(9000);
  // No history tells what the quota was in February.
  expect(meta({ startDate: "2025-02-10" })).toBe(5000);
  const desdeEnero = {
    ...ana,
    monthlyGoals: { "2025-01": { salesQuota: 100 }, "2025-02": { salesQuota: 200 } },
  };
  // With an open start the sum begins at the first month that has a goal: 100 + 200 + March's
  // quota of 5000.
  expect(meta({ adminUsers: [desdeEnero], startDate: GLOBAL_START })).toBe(5300);
});

test("the company's goal counts each active seller once", () => {
  // The second profile has the same username and e-mail, so it is the same person, and the third
  // is inactive. Counting profiles would give 10,000 or more.
  const adminUsers = [
    ana,
    { ...ana, id: "u9" },
    { ...ana, id: "u2", email: "", username: "", activo: false },
  ];
  expect(resolveKpiTarget("ventas_totales", { ...marzo, adminUsers })).toBe(5000);
  // A rule for the person beats the rule for his role, and ids are compared without regard to
  // case, so `U1` reaches `u1`.
  const reglas = [
    { roleId: "vendedor", salesQuota: 1 },
    { userId: "U1", salesQuota: 7000 },
  ];
  expect(resolveKpiTarget("ventas_totales", { ...marzo, remuneracionRules: reglas })).toBe(7000);
});

test("the company's goal for a month that is over stays, whoever leaves or comes today", () => {
  // 31,000 makes a day of March worth 1000. The history is inherited, so his quota in February is
  // 4000.
  const luis = { ...conHistoria, id: "u2", email: "", username: "luis", salesQuota: 31_000 };
  const meta = (mes: string, ...cambios: object[]) =>
    resolveKpiTarget("ventas_totales", {
      ...marzo,
      startDate: `2025-${mes}-01`,
      endDate: `2025-${mes}-28`,
      adminUsers: [conHistoria, ...cambios.map((cambio) => ({ ...luis, ...cambio }))],
    });
  // Two ways to stop selling on the same day, by leaving or by changing to deliveries. Both must
  // give the same goal.
  const seFue = { activo: false, inactivoDesde: "2025-03-20" };
  const entrega = {
    roleId: "entregador",
    etapasDeVenta: [{ desde: "", hasta: "2025-03-20", roleId: "vendedor" }],
  };
  expect(meta("02", {})).toBe(8000);
  for (const cambio of [seFue, entrega]) {
    // February stays 4000 + 4000. In March he is asked for the 20 days up to and including the
    // 20th: 31,000 × 20 / 31 = 20,000, beside the 5000 of the other.
    expect([meta("02", cambio), meta("03", cambio)], JSON.stringify(cambio)).toEqual([8000, 5000 + 20_000]);
  }
  // Who begins on 2 March adds nothing to February but his whole quota to March: 5000 + 31,000.
  // Only leaving divides a month.
  expect([meta("02", { createdAt: "2025-03-02" }), meta("03", { createdAt: "2025-03-02" })]).toEqual([
    4000, 36_000,
  ]);
  // He came back under a new profile: one person has one goal.
  expect(meta("03", seFue, { id: "u3", createdAt: "2025-03-21" })).toBe(36_000);
});

test("a goal that a card sets itself holds only for the kind of figure that it was set for", () => {
  const propia = { ...marzo, targetSource: "MANUAL", targetMetricKey: "ventas_totales", targetValue: 50 };
  // The daily goal is sales money as well, so it takes the 50. The count of orders is another kind
  // and falls back to the quota of 40 orders.
  expect(resolveKpiTarget("meta_diaria", propia)).toBe(50);
  expect(resolveKpiTarget("op_pedidos_total", propia)).toBe(40);
  // A negative goal for sales is raised to 0, while the stock figure below gets its -5 back
  // unchanged.
  expect(resolveKpiTarget("ventas_totales", { ...propia, targetValue: -5 })).toBe(0);
  expect(resolveKpiTarget("inv_stock_critico", { ...propia, targetValue: -5 })).toBe(-5);
});

test("the tier that sales reach sets the rate of all of them", () => {
  const tramos = [
    { minPercentage: 80, rate: 0.02 },
    { minPercentage: 100, rate: 0.03 },
  ];
  const pago = pagoDe({ ...ana, commissionTiers: tramos });
  const meta = 10_000_000;
  // 50 % reaches no tier and pays the base rate of 1 %. 85 % pays 2 % and 120 % pays 3 %, on the
  // whole amount and not just on the part above the tier.
  expect([5_000_000, 8_500_000, 12_000_000].map((ventas) => comisionDe(ventas, meta, pago))).toEqual([
    50_000, 170_000, 360_000,
  ]);
  // Without a quota there is no percentage to reach, so the base rate applies, not the highest
  // tier.
  expect(comisionDe(12_000_000, 0, pago)).toBe(120_000);
});

test("who has no pay of his own has the usual one, and a rate of 0 is a rate", () => {
  // A salary of 0 counts as not set, in contrast to the rate of 0 below, which must not be
  // replaced by the usual one.
  expect(pagoDe({ ...ana, baseSalary: 0 })).toMatchObject({ baseSalary: 1_300_000, baseRate: 0.01 });
  expect(pagoDe({ ...ana, salesCommissionRate: 0, manualBonus: 5, challengesBonus: 6 })).toMatchObject({
    baseRate: 0,
    fixedBonus: 11,
  });
  expect(pagoDe(undefined)).toMatchObject({ baseSalary: 1_300_000, baseRate: 0.01, fixedBonus: 0 });
});

test("a salary is projected on at least the quota", () => {
  const ventana = { start: "2025-03-01", end: "2025-03-31", hoy: "2025-03-11", bonos: 7 };
  const pago = { baseSalary: 100, baseRate: 0.1, tiers: [], fixedBonus: 1 };
  // 1000 sold in the ten days before the 11th become 3100 over 31 days, and 10 % of that is 310.
  // Below, the quota of 10,000 is more than 3100 and takes its place.
  expect(sueldoProyectado(1000, 0, pago, ventana)).toBeCloseTo(100 + 310 + 1 + 7);
  expect(sueldoProyectado(1000, 10_000, pago, ventana)).toBeCloseTo(100 + 1000 + 1 + 7);
});

const reto: IncentiveRule = {
  id: "i1",
  metricType: "SALES_VOLUME",
  category: "RETO",
  assignedUserId: "u1",
  startDate: "2025-03-10",
  endDate: "2025-04-15",
  targetValue: 20,
  rewardType: "MONEY",
  bonusAmount: 3,
};

test("a challenge that runs takes the quota's place, and its bonus may still be won", () => {
  expect(activeQuotaChallenge([reto], "u1", "2025-03-31")?.target).toBe(20);
  expect(activeQuotaChallenge([reto], "u2", "2025-03-31")).toBeNull();
  expect(activeQuotaChallenge([reto], "u1", "2025-03-09")).toBeNull();
  // Only a challenge about sales may replace the sales quota, otherwise a number of orders would
  // be read as money.
  expect(activeQuotaChallenge([{ ...reto, metricType: "ORDER_COUNT" }], "u1", "2025-03-31")).toBeNull();
  expect([bonosEnCurso([reto], "u1", "2025-03-10"), bonosEnCurso([reto], undefined, "2025-03-10")]).toEqual([
    3, 0,
  ]);
});

test("windows share the later start and the earlier end", () => {
  const entero = [GLOBAL_START, "2025-03-31"] as const;
  expect(rangeOverlap(...entero, "2025-03-10", "2025-04-15")).toEqual({
    start: "2025-03-10",
    end: "2025-03-31",
  });
  expect(rangeOverlap(...entero, "2025-04-01", "2025-04-15")).toBeNull();
  // An empty start isn't an open one: that is what `GLOBAL_START` is for. A range without a start
  // shares nothing.
  expect(rangeOverlap("2025-03-01", "2025-03-31", "", "2025-04-15")).toBeNull();
});

test("an order is somebody's by its seller's id; older ones by whatever they name him", () => {
  const esDeAna = (pedido: object) => esPedidoDePersona(pedido, personaConId("u1", [ana]));
  expect(esDeAna({ vendedorId: "u1" })).toBe(true);
  // Names are compared without case and accents.
  expect(esDeAna({ vendedorNombre: "ANÁ" })).toBe(true);
  // An id that is present decides alone, so the matching name doesn't help here.
  expect(esDeAna({ vendedorId: "u2", vendedorNombre: "ana" })).toBe(false);
  expect(esDeAna({})).toBe(false);
  // A person who is missing from the list of users still owns the orders with his id.
  expect(esPedidoDePersona({ vendedorId: "u9" }, personaConId("u9", [ana]))).toBe(true);
});

test("a tier that is reached exactly is paid, and not a cent before", () => {
  const tasa = (ventas: number, cuota: number, minPercentage: number) =>
    commissionRateFor(ventas, cuota, [{ minPercentage, rate: 0.03 }], 0.01);
  for (const cuota of [100, 2_100_000, 333_333.33]) {
    for (let tramo = 1; tramo <= 200; tramo++) {
      // The smallest amount in whole cents that reaches the tier, worked out in cents to avoid
      // binary fractions. Half of 333,333.33 is 16,666,666.5 cents, so 166,666.67 is due and
      // 166,666.66 isn't enough. A plain quotient could land just beside the threshold, hence so
      // many tiers and such an uneven quota.
      const justas = Math.ceil((Math.round(cuota * 100) * tramo) / 100) / 100;
      expect(tasa(justas, cuota, tramo), `${tramo} % of ${cuota}`).toBe(0.03);
      expect(tasa(justas - 0.01, cuota, tramo), `nearly ${tramo} % of ${cuota}`).toBe(0.01);
    }
  }
});
