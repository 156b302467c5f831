/*
 * Follows a purchase line from its unit cost to the cost that the newest valid purchase states,
 * then to the margins and the warning built on it. Lines and invoices mix older and newer field
 * names, which must give the same results.
 */
import { expect, test } from "vitest";
import { avisoDeCosto, costosVigentes, normalizePurchaseLines, pricesWithCost } from "./costos";

// Without a rate VAT is 19: 1000 × 0.9 × 1.19 = 1071. A discount of 150 is capped at 100, so the
// cost is 0 and not negative.
test.each([
  [{ sku: "a", cantidad: 2, precioUnitario: 1000, descuentoPorcentaje: 10 }, 1071],
  [{ sku: "a", qty: 2, precio: 1000, ivaPorcentaje: 0 }, 1000],
  [{ sku: "a", unidades: 2, precio: 1000, descuento: 150 }, 0],
])("one unit of %o costs %d", (linea, esperado) => {
  expect(normalizePurchaseLines([linea])[0]?.unitCost).toBeCloseTo(esperado, 6);
});

test("the newest purchase in force tells the cost", () => {
  const lineas = (precio: number) => [{ sku: "A", cantidad: 1, precioUnitario: precio, ivaPorcentaje: 0 }];
  const updatedAt = { seconds: Date.parse("2026-03-05") / 1000, nanoseconds: 0 };
  // The last three are newer but tell nothing: one is void, one hasn't arrived and one has no
  // price. That leaves 5 March, where 120.005 rounds to 120.01.
  const facturas = [
    { fecha: "2026-03-01", mercanciaRecibida: true, lineas: lineas(100) },
    { updatedAt, mercanciaRecibida: "1", items: lineas(120.005) },
    { fecha: "2026-03-09", mercanciaRecibida: true, estado: "Anulado", lineas: lineas(900) },
    { fecha: "2026-03-10", mercanciaRecibida: false, lineas: lineas(800) },
    { fecha: "2026-03-11", mercanciaRecibida: true, lineas: lineas(0) },
  ];
  expect(costosVigentes(["a", "B"], facturas)).toEqual(
    new Map([["A", { costo: 120.01, desde: Date.parse("2026-03-05") }]]),
  );
});

test("what a supplier gives on top makes the rest cheaper, on whatever line it stands", () => {
  const regalo = { sku: "a", cantidad: 2, precioUnitario: 0 };
  const pagada = { sku: "A", cantidad: 10, precioUnitario: 1_200, ivaPorcentaje: 0 };
  // 10 × 1,200 paid over 12 units gives 1,000. Both orders are tried because the sum must not
  // depend on which line comes first.
  for (const lineas of [
    [regalo, pagada],
    [pagada, regalo],
  ]) {
    const compra = { mercanciaRecibida: true, fecha: "2026-03-01", lineas };
    expect(costosVigentes(["A"], [compra]).get("A")?.costo).toBe(1_000);
  }
});

test("each price list shows the cost and the margin it leaves", () => {
  // The margin is a share of the price: (90 - 150) / 90 is -66.67 %. A price of 0 gets 0, as
  // nothing can be divided by it.
  expect(
    pricesWithCost({ General: 200, Gratis: { precio_base: 0 }, Mayor: { precio_base: 90 } }, 150),
  ).toEqual({
    General: { precio_base: 200, costo: 150, margen: 25 },
    Gratis: { precio_base: 0, costo: 150, margen: 0 },
    Mayor: { precio_base: 90, costo: 150, margen: -66.67 },
  });
});

// The highest list, 6,200, is the limit: 5,200 × 1.19 = 6,188 stays below it, 52,000 × 1.19 =
// 61,880 doesn't.
test.each([
  [{ precioUnitario: 5_200, ivaPorcentaje: 19 }, false],
  [{ precioUnitario: 52_000, ivaPorcentaje: 19 }, true],
  [{ precioUnitario: 52_000, descuentoPorcentaje: 90 }, false],
])("a unit that would cost more than it sells for is told: %o", (linea, avisa) => {
  const producto = { precios: { Detal: { precio_base: 6_200 }, Mayorista: 5_900 } };
  const aviso = avisoDeCosto({ sku: "A", cantidad: 10, ...linea }, producto);
  expect(aviso.includes("se vende a $\u00a06.200")).toBe(avisa);
  // Without a selling price there is nothing to compare with, so even the dear line gives no
  // warning.
  expect(avisoDeCosto({ sku: "A", cantidad: 10, ...linea }, {})).toBe("");
});
