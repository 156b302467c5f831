/*
 * Pins down how order lines are classified, sorted for an invoice and reduced to SKUs. The gift
 * check builds on the line's class, so the first two tables cover connected rules.
 */
import { expect, test } from "vitest";
import { claseDeLinea, isGiftLine, orderInvoiceLinesWithIndex, skusOfOrderLines } from "./lineas";

// An empty `componentes` doesn't make a kit, so that line can still be a gift.
test.each([
  [{ empaque: "Bonificación" }, true],
  [{ empaque: "obsequio", tag: "Cambio · Entregar" }, false],
  [{ empaque: "obsequio", esBonificacion: true }, false],
  [{ empaque: "obsequio", componentes: [{ sku: "A" }] }, false],
  [{ empaque: "obsequio", componentes: [] }, true],
  [{ empaque: "UNIDAD" }, false],
])("%o is a gift: %o", (linea, esperado) => {
  expect(isGiftLine(linea)).toBe(esperado);
});

// A valid `clase` settles it before any label is read. Otherwise `tag_base` outranks `tag`, and
// `tag` is ignored once an offer id is set.
test.each([
  ["sold", {}, "venta"],
  ["sold, whatever its label says", { clase: "venta", tag: "Devolución" }, "venta"],
  ["an older return", { tag: "Devolucion · Vencido" }, "devolucion"],
  ["an older exchange", { tag: "Cámbio" }, "cambio"],
  ["an exchange of what was returned", { tag: "Cambio por devolución" }, "devolucion"],
  ["sold with an offer", { tag: "Remate sin devolución", oferta_aplicada_id: "o1" }, "venta"],
  ["returned, under the label of an offer", { tag: "Remate", tag_base: "Devolución" }, "devolucion"],
])("%s", (_caso, linea, clase) => {
  expect(claseDeLinea(linea)).toBe(clase);
});

test("an invoice lists sales before returns and exchanges, each as it was entered", () => {
  // D has no label and classes as a sale; only its subtotal of -1 moves it behind C.
  const lineas = [{ sku: "A" }, { sku: "B", tag: "Cámbio" }, { sku: "C" }, { sku: "D", subtotal: -1 }];
  expect(
    orderInvoiceLinesWithIndex(lineas).map(({ linea, indiceOriginal }) => [linea.sku, indiceOriginal]),
  ).toEqual([
    ["A", 0],
    ["C", 2],
    ["B", 1],
    ["D", 3],
  ]);
});

test("an exchange touches the product that comes back too", () => {
  expect(skusOfOrderLines([{ sku: " a " }, { sku: "B", cambioRecibido: { sku: "c" } }])).toEqual([
    "A",
    "B",
    "C",
  ]);
});
