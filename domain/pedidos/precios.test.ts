/*
 * Covers the way from a product's price lists to a line's amounts: the list gives a base price,
 * the packaging raises it, and the line's discount lowers the subtotal. Lines whose price is fixed
 * must pass through untouched.
 */
import { expect, test } from "vitest";
import type { LineaPedido } from "./pedido";
import { listPriceFor, packagingPrice, repriceOrderLine } from "./precios";

const CAJA = [{ nombre: "caja", incrementoPrecioPorcentaje: 10 }];

// A gift costs 0 before any increment is looked up, and "Caja" finds "caja" by its folded name.
// Without an increment the base comes back unrounded, so 1000.005 keeps its fraction.
test.each([
  [1000, "obsequio", CAJA, 0],
  [1000, "Caja", CAJA, 1100],
  [1000.005, "Caja", [], 1000.005],
])("%o in the packaging %o costs", (base, empaque, configuracion, esperado) => {
  expect(packagingPrice(base, empaque, configuracion)).toBe(esperado);
});

test.each([
  [-1, CAJA, "El precio del empaque no es válido."],
  [Number.NaN, CAJA, "El precio del empaque no es válido."],
  [
    1000,
    [{ nombre: "Caja", incrementoPrecioPorcentaje: -5 }],
    "El incremento del empaque debe ser un porcentaje válido mayor o igual a 0.",
  ],
  [
    1000,
    [{ nombre: "Caja", incrementoPrecioPorcentaje: "diez" }],
    "El incremento del empaque debe ser un porcentaje válido mayor o igual a 0.",
  ],
])("a price of %o with %o is refused", (base, configuracion, mensaje) => {
  expect(() => packagingPrice(base, "Caja", configuracion)).toThrow(mensaje);
});

const precios = { General: { precio_base: 100 }, LISTA_MAYORISTA: 80, Rota: -50 };

// "Lista Mayorista" matches by letters and digits alone. An unknown list falls back to the first
// price held, a negative price counts as 0, and a blank list name gives 0 without any fallback.
test.each([
  [" general ", 100],
  ["Lista Mayorista", 80],
  ["Desconocida", 100],
  ["rota", 0],
  ["", 0],
])("the price in the list %o is %o", (lista, esperado) => {
  expect(listPriceFor({ precios }, lista)).toBe(esperado);
});

// The order of the company's lists decides, not that of the product's keys, where "Aa" stands
// first both times.
test("a product without the client's list costs what the first list says, whatever its prices are called", () => {
  const producto = { precios: { Aa: 50, General: 100 } };
  expect(listPriceFor(producto, "Nueva", ["General", "Aa"])).toBe(100);
  expect(listPriceFor(producto, "Nueva", ["Aa", "General"])).toBe(50);
});

const linea = (campos: Partial<LineaPedido>): LineaPedido => ({
  sku: "A",
  precio: 1,
  unidades: 3,
  subtotal: 3,
  ...campos,
});

test("a line takes the price of the new list and keeps its discount", () => {
  expect(repriceOrderLine(linea({ descuento: 10 }), { precios }, "General")).toMatchObject({
    precio: 100,
    subtotal: 270,
    precio_unitario_final: 90,
  });
});

// `toBe` demands the very same object: a kit, a bonus line and a return are handed back, not
// copied.
test.each([
  linea({ componentes: [{ sku: "B" }] }),
  linea({ esBonificacion: true }),
  linea({ tag: "Devolución" }),
])("%o keeps its price", (fija) => {
  expect(repriceOrderLine(fija, { precios }, "General")).toBe(fija);
});

test("without its product a sale keeps its price, and a gift still costs nothing and forgets its offer", () => {
  const venta = linea({});
  expect(repriceOrderLine(venta, undefined, "General")).toBe(venta);
  // With no `tag_base` to restore, the offer's id makes the label "Base". The 50 came from the
  // offer, so no typed discount remains.
  const obsequio = linea({ empaque: "Obsequio", oferta_aplicada_id: "o1", tag: "2x1", descuento_oferta: 50 });
  expect(repriceOrderLine(obsequio, undefined, "General")).toEqual({
    sku: "A",
    unidades: 3,
    empaque: "Obsequio",
    precio: 0,
    subtotal: 0,
    precio_unitario_final: 0,
    descuento: 0,
    descuento_manual: 0,
    tag: "Base",
    bloqueado: false,
  });
});
