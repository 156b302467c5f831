/*
 * Checks evaluateIncentiveProgress from whole orders to the final rows, and which incentives a
 * delivery person gets to see. The cases share one valid strategy incentive and change orders or
 * single fields around it. Together they fix how sales, returns, free units and combos add up, and
 * which goals are refused.
 */
import { expect, test } from "vitest";
import type { Pedido } from "../pedidos/pedido";
import { esIncentivoDeEntrega, type IncentiveRule } from "./incentivo";
import { evaluateIncentiveProgress } from "./progreso";

const estrategia = {
  userId: "ana",
  userAliases: ["Ana Ríos"],
  startDate: "2026-03-01",
  endDate: "2026-03-31",
  targets: [
    { sku: "a", units: 10, name: "Arroz" },
    { sku: "b", units: 5 },
  ],
};

/**
 * The period lies inside the strategy's March. At 90 percent, 9 of the 10 units of "a" are enough,
 * but "b" needs all 5, since 4.5 is rounded up.
 */
const incentivo: IncentiveRule = {
  id: "i1",
  metricType: "STRATEGY",
  assignedUserId: "ana",
  startDate: "2026-03-05",
  endDate: "2026-03-20",
  winningThreshold: 90,
  strategy: estrategia,
};

function venta(
  id: string,
  sku: string,
  unidades: number,
  cambios: Partial<Pedido> = {},
): Pedido & { id: string } {
  const items = [{ sku, precio: 100, unidades, subtotal: unidades * 100 }];
  return { id, estado: "ENTREGADO", fecha: "2026-03-10", vendedorId: "ana", items, ...cambios };
}

test("the threshold decides, returns count on the day of their sale", () => {
  // Order 3 is dated in April but takes 1 off on its origin's day, 10 March: 10 − 1 = 9. Order 2
  // matches through the alias, order 4 falls one day after the end and order 5 is another
  // seller's, so the sum is 9 + 5 = 14.
  const pedidos = [
    venta("1", "A", 10),
    venta("2", "b", 5, { vendedorId: "ANA RIOS" }),
    venta("3", "A", 1, { estado: "DEVOLUCION", fecha: "2026-04-02", pedidoOrigenId: "1" }),
    venta("4", "A", 99, { fecha: "2026-03-21" }),
    venta("5", "A", 99, { vendedorId: "luis" }),
  ];
  expect(evaluateIncentiveProgress(incentivo, pedidos)).toMatchObject({
    currentAmount: 14,
    target: 15,
    percent: 90,
    isWon: true,
    missing: 0,
    rows: [
      { sku: "A", name: "Arroz", actual: 9, revenue: 900 },
      { sku: "B", actual: 5 },
    ],
  });
});

test("an order that takes something old back sells what it sells today", () => {
  const vieja = venta("vieja", "A", 1, { fecha: "2025-12-20" });
  const item = { precio: 100, unidades: 10, subtotal: 1000 };
  // The returned unit belongs to a December sale outside the period, so it isn't taken off: 10 +
  // 10 = 20.
  const items = [
    { ...item, sku: "A" },
    { ...item, sku: "b" },
    { sku: "A", clase: "devolucion" as const, precio: 100, unidades: 1, subtotal: -100 },
  ];
  const pedidos = [vieja, venta("1", "A", 1, { pedidoOrigenId: "vieja", items })];
  expect(evaluateIncentiveProgress(incentivo, pedidos)).toMatchObject({ currentAmount: 20, isWon: true });
});

test("what came free takes nothing off when it comes back, and does so before what was paid for", () => {
  const paga = { sku: "A", precio: 100, unidades: 3, subtotal: 300 };
  const gratis = { ...paga, precio: 0, subtotal: 0, esBonificacion: true };
  const vuelven = (id: string, unidades: number) => {
    const linea = { sku: "A", clase: "devolucion" as const, precio: -50, unidades, subtotal: -50 * unidades };
    return venta(id, "A", 1, { pedidoOrigenId: "1", items: [linea] });
  };
  const logradas = (...vueltas: (Pedido & { id: string })[]) =>
    evaluateIncentiveProgress(incentivo, [venta("1", "A", 1, { items: [paga, gratis] }), ...vueltas]).rows[0]
      ?.actual;
  // Order 1 holds 3 paid and 3 free units. Bringing 2 back uses up free ones only; the next 4 take
  // the last free one and then the 3 paid ones, which leaves 0. That needs the free units to be
  // remembered from one return to the next.
  expect([logradas(), logradas(vuelven("2", 2)), logradas(vuelven("2", 2), vuelven("3", 4))]).toEqual([
    3, 3, 0,
  ]);
});

test("what was sold in a combo counts by its products", () => {
  // Three combos of two "A" and one "b" are 6 and 3 units. The 2,700 is split over 3 pieces, 1,800
  // to "A" and 900 to "b"; with order 1 that makes 4 + 6 = 10 units and 400 + 1,800 = 2,200.
  const combo = { sku: "COMBO-1", precio: 900, unidades: 3, subtotal: 2_700, oferta_aplicada_id: "1" };
  const componentes = [
    { sku: "A", qty: 2 },
    { sku: "b", cantidad: 1 },
  ];
  const pedidos = [venta("1", "A", 4), venta("2", "A", 1, { items: [{ ...combo, componentes }] })];
  expect(evaluateIncentiveProgress(incentivo, pedidos).rows).toMatchObject([
    { sku: "A", actual: 10, revenue: 2_200 },
    { sku: "B", actual: 3, revenue: 900 },
  ]);
});

test.each([
  ["somebody else's strategy", { assignedUserId: "luis" }, "no tiene una meta de Estrategia válida"],
  ["outside the strategy's period", { endDate: "2026-04-01" }, "no tiene una meta de Estrategia válida"],
  ["no threshold above 100", { winningThreshold: 101 }, "El porcentaje para ganar debe estar entre 0 y 100."],
  ["no threshold of 0", { winningThreshold: 0 }, "El porcentaje para ganar debe estar entre 0 y 100."],
  [
    "half a unit",
    { strategy: { ...estrategia, targets: [{ sku: "a", units: 0.5 }] } },
    "La meta vinculada contiene cantidades inválidas.",
  ],
])("refused: %s", (_caso, cambios, mensaje) => {
  // The order list is empty, so the refusal comes from the incentive alone.
  expect(() => evaluateIncentiveProgress({ ...incentivo, ...cambios }, [])).toThrow(mensaje);
});

test.each([
  [{}, true],
  [{ assignedUserId: " u1 " }, true],
  [{ assignedUserId: "u2" }, false],
  [{ endDate: undefined }, false],
  [{ startDate: "2026-03-11" }, false],
  [{ metricType: "SALES_VOLUME" as const }, false],
])("a delivery person sees %o: %s", (cambios, esperado) => {
  // An undefined end date in the changes replaces the base's, so this also covers an incentive
  // without an end.
  const regla = { ...incentivo, metricType: "PERFECT_ORDER" as const, assignedUserId: "ALL", ...cambios };
  expect(esIncentivoDeEntrega(regla, "u1", "2026-03-10")).toBe(esperado);
});
