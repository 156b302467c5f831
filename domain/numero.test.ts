/*
 * Pins down how sePesa tells weighed goods from counted ones: one fraction in the stock, in a
 * warehouse or in the minimum order is enough, and a record without quantities counts as not
 * weighed.
 */
import { expect, test } from "vitest";
import { sePesa } from "./numero";

test.each([
  ["cheese of which there are a kilo and a half", { stock_disponible: 1.5 }, true],
  ["cheese that lies in two warehouses", { stock_disponible: 10, stock_bodegas: { norte: 2.5 } }, true],
  ["cheese that hasn't come yet", { stock_disponible: 0, min_pedido: 0.2 }, true],
  ["eggs", { stock_disponible: 1_250, stock_bodegas: { norte: 30 }, min_pedido: 30 }, false],
  ["what says nothing", {}, false],
])("whether goods are weighed, by their quantities: %s", (_caso, producto, pesa) => {
  expect(sePesa(producto)).toBe(pesa);
});
