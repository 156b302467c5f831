/*
 * Pins the peso helpers with worked amounts: the roundings, sums in whole cents, the check on
 * amounts, the reading of stored ones, the net total of an order and the text for readers. The
 * tests are independent and share no state.
 */
import { expect, test } from "vitest";
import {
  cents,
  esImporte,
  formatCop,
  getNetOrderTotal,
  parseAmountValue,
  roundToCents,
  sumarPesos,
} from "./dinero";

test("the two roundings to cents part at a half that binary numbers can't hold", () => {
  // In binary 1.005 times 100 falls just below 100.5, so plain rounding gives 1; the epsilon that
  // `cents` adds first lifts it over the half, to 1.01.
  expect(cents(1.005)).toBe(1.01);
  expect(roundToCents(1.005)).toBe(1);
  expect(roundToCents(Number.NaN)).toBe(0);
});

test("sums don't drift", () => {
  expect(sumarPesos(Array(10).fill(0.1))).toBe(1);
});

test.each([
  [0, true],
  [1234.56, true],
  [9_999_999_999.99, true],
  [0.1 + 0.2, false],
  [10_000_000_000.01, false],
  [-1, false],
  [Number.NaN, false],
  ["100", false],
])("%o may stand as an amount: %o", (valor, esperado) => {
  expect(esImporte(valor)).toBe(esperado);
});

test("a negative amount passes where it may", () => {
  expect(esImporte(-5.25, { negativo: true })).toBe(true);
});

test.each([
  ["$ 1.234,5", 1234.5],
  ["1234.5", 1234.5],
  ["1.234.567,89", 1234567.89],
  ["mil", 0],
  [undefined, 0],
  [Number.POSITIVE_INFINITY, 0],
])("the stored amount %o reads as %o", (valor, esperado) => {
  expect(parseAmountValue(valor)).toBe(esperado);
});

// A 0 in the first field counts as present and hides the 500 after it, while null is passed over.
// Credit never takes a total below 0.
test.each([
  [{ total: "1.234,50", saldoFavorAplicado: 234.5 }, 1000],
  [{ total: 100, saldoFavorAplicado: 150 }, 0],
  [{ totalAntesSaldo: 0, total: 500 }, 0],
  [{ totalAntesSaldo: null, totalFinal: 80 }, 80],
  [{ total: -50, saldoFavorAplicado: 10 }, -50],
  [{}, 0],
])("the order %o costs %o", (pedido, esperado) => {
  expect(getNetOrderTotal(pedido)).toBe(esperado);
});

test.each([
  [-1500, "- $ 1.500"],
  [undefined, "$ 0"],
  [1500.7, "$ 1.501"],
])("%o pesos are written %o", (valor, esperado) => {
  // The currency format may put a no-break space after the sign, so it is made a plain one before
  // comparing.
  expect(formatCop(valor).replace(/\u00a0/g, " ")).toBe(esperado);
});
