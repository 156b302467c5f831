/*
 * Pins down how stock is split between the main warehouse and the others, which products a
 * warehouse lists, and how weighed goods are told from counted ones.
 */
import { expect, test } from "vitest";
import { getWarehouseStock, isProductInWarehouse, productsInWarehouse, sePesa } from "./existencias";

/**
 * The others hold 3 + 2.1 = 5.1, which leaves 10 - 5.1 = 4.9 for the main warehouse.
 */
const producto = { stock_disponible: 10, stock_bodegas: { B1: 3, B2: 2.1 } };

test.each([
  ["principal", 4.9],
  ["B1", 3],
  ["B9", 0],
  ["CONSOLIDADO", 10],
])("the warehouse %s holds %d", (bodega, esperado) => {
  expect(getWarehouseStock(producto, bodega)).toBe(esperado);
});

// Without a list a product belongs to the main warehouse. Where the list leaves it out, a rest
// still puts it there: 4 in total with none elsewhere does, 4 with all 4 in B1 doesn't.
test.each([
  [{}, "principal", true],
  [{ bodegas_asignadas: ["B1"] }, "principal", false],
  [{ bodegas_asignadas: ["B1"], stock_disponible: 4 }, "principal", true],
  [{ bodegas_asignadas: ["B1"], stock_disponible: 4, stock_bodegas: { B1: 4 } }, "principal", false],
  [{ stock_bodegas: { B1: 0 } }, "B1", true],
  [{}, "B1", false],
])("%o is carried by %s: %o", (articulo, bodega, esperado) => {
  expect(isProductInWarehouse(articulo, bodega)).toBe(esperado);
});

test("a warehouse shows its own stock, and leaves records alone that show it already", () => {
  const soloPrincipal = { stock_disponible: 5 };
  expect(productsInWarehouse([producto, soloPrincipal], "principal")).toEqual([
    { ...producto, stock_disponible: 4.9 },
    soloPrincipal,
  ]);
  // `toBe` asks for the same object, so an unchanged product must not be copied.
  expect(productsInWarehouse([soloPrincipal], "principal")[0]).toBe(soloPrincipal);
});

test.each([
  ["cheese of which there are a kilo and a half", { stock_disponible: 1.5 }, true],
  ["cheese that lies in two warehouses", { stock_disponible: 10, stock_bodegas: { norte: 2.5 } }, true],
  ["cheese that hasn't come yet", { stock_disponible: 0, min_pedido: 0.2 }, true],
  ["eggs", { stock_disponible: 1_250, stock_bodegas: { norte: 30 }, min_pedido: 30 }, false],
  ["what says nothing", {}, false],
])("whether goods are weighed, by their quantities: %s", (_caso, producto, pesa) => {
  expect(sePesa(producto)).toBe(pesa);
});
