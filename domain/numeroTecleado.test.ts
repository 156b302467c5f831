/*
 * Tables of examples for the rules by which typed numbers are read, regrouped, pasted and shown
 * again, with the place of the caret after regrouping.
 */
import { expect, test } from "vitest";
import {
  cursorTrasAgrupar,
  formatearCantidadEntrada,
  formatearImporteEntrada,
  normalizarImportePegado,
  parsearImporte,
} from "./numeroTecleado";

test.each([
  ["25000,5", "25.000,5", 25_000.5],
  [",5", "0,5", 0.5],
  ["-,5", "-0,5", -0.5],
  ["1234567", "1.234.567", 1_234_567],
  ["12,", "12,", 12],
  ["$ 50.000", "50.000", 50_000],
  ["-123456", "-123.456", -123_456],
  ["0,1234", "0,1234", 0.1234],
  ["", "", 0],
  ["$ ", "", 0],
])("«%s» is typed, «%s» is shown", (typed, text, value) => {
  expect(parsearImporte(typed)).toEqual({ text, value });
});

// A dot behind the comma, a second comma, no digit at all, and letters or signs out of place are
// each refused. The 400 nines already fail at the 99 digits that the pattern admits.
test.each(["12,3.4", "1,2,3", "-", ",", "abc", "1e5", "5-", "9".repeat(400)])(
  "«%s» is no amount",
  (typed) => {
    expect(parsearImporte(typed)).toBeUndefined();
  },
);

test("a text that is as long as a request may be is refused at once", () => {
  expect(parsearImporte("0".repeat(1_000_000))).toBeUndefined();
});

test.each([
  ["12345.50", "12345,50"],
  ["$ 12.345,50", "12.345,50"],
  ["1.500", "1.500"],
  ["2500", "2500"],
  ["1,234.56", undefined],
  ["12.34.5", undefined],
  ["", undefined],
])("«%s» is pasted", (pasted, expected) => {
  expect(normalizarImportePegado(pasted)).toBe(expected);
});

test("amounts have no decimals or at least two, quantities those that they have", () => {
  expect([25_000, 25_000.5, 0, Number.NaN].map((valor) => formatearImporteEntrada(valor, false))).toEqual([
    "25.000",
    "25.000,50",
    "0",
    "",
  ]);
  expect(formatearImporteEntrada(0, true)).toBe("");
  expect([1500, 1.5].map((valor) => formatearCantidadEntrada(valor, false))).toEqual(["1.500", "1,5"]);
});

// In «$1234» at 2 only the 1 is left before the caret once the sign is gone, so it lands at 1. In
// «,5» at 1 the added zero counts as well, which gives 2.
test.each([
  ["1234", 4, "1.234", 5],
  ["234", 0, "234", 0],
  [",5", 1, "0,5", 2],
  ["$1234", 2, "1.234", 1],
])("the caret in «%s» at %i stands in «%s» at %i", (typed, caret, grouped, expected) => {
  expect(cursorTrasAgrupar(typed, caret, grouped)).toBe(expected);
});
