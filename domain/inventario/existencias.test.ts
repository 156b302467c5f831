import { expect, test } from "vitest";
import { getWarehouseStock, isProductInWarehouse, productsInWarehouse } from "./existencias";

const producto = { stock_disponible: 10, stock_bodegas: { B1: 3, B2: 2.1 } };

test.each([
  ["principal", 4.9],
  ["B1", 3],
  ["B9", 0],
  ["CONSOLIDADO", 10],
])("the warehouse %s holds %d", (bodega, esperado) => {
  expect(getWarehouseStock(producto, bodega)).toBe(esperado);
});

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
  expect(productsInWarehouse([soloPrincipal], "principal")[0]).toBe(soloPrincipal);
});
