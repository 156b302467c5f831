/*
 * Checks that new data is merged into a product, and that cost and margin are worked out again for
 * all its price lists only when a price or the cost really differs.
 */
import { expect, test } from "vitest";
import { productoConDatos } from "./edicion";

const arroz = { sku: "ARROZ", nombre: "Arroz", costo: 1_000, precios: { General: 2_000 } };

test("a new price or cost shows its margin in every list", () => {
  // The margin is a share of the price, not of the cost: (2,500 − 1,000) / 2,500 is 60 percent.
  // The list keeps its existing spelling, General.
  expect(productoConDatos(arroz, { precios: { general: 2_500, Mayorista: 1_800 } }).precios).toEqual({
    General: { precio_base: 2_500, costo: 1_000, margen: 60 },
    Mayorista: { precio_base: 1_800, costo: 1_000, margen: 44.44 },
  });
  const enDos = { ...arroz, precios: { General: 2_000, Mayorista: 1_800 } };
  expect(Object.keys(productoConDatos(enDos, { precios: { Mayorista: 0 } }).precios)).toEqual(["General"]);
  expect(productoConDatos(arroz, { costo: 1_500 })).toMatchObject({
    costo: 1_500,
    precios: { General: { precio_base: 2_000, costo: 1_500, margen: 25 } },
  });
});

test("what says nothing new changes nothing, so that nobody needs a right for it", () => {
  const mismo = productoConDatos(arroz, {
    nombre: "Arroz Diana",
    categoria: undefined,
    costo: 1_000,
    precios: { GENERAL: 2_000, Mayorista: 0 },
  });
  // A 0 for a list without a price is no change, so General even stays a plain number.
  expect(mismo).toEqual({ ...arroz, nombre: "Arroz Diana" });
});
