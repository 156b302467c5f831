/*
 * Pins down how each reader turns the same kinds of text into its own amounts, and how numbers are
 * shortened for display.
 */
import { expect, test } from "vitest";
import {
  formatCompactNumber,
  formatDecimalEsCo,
  parseAmountText,
  parseMoneyAmount,
  parseMoneyText,
  toMoneyNumber,
} from "./numeros";

// Only the first comma becomes a decimal point, so "1,2,3" turns into "1.2,3", which is no number
// and gives 0.
test.each([
  [toMoneyNumber, { "$ 1.234.567,50": 1234567.5, "12,5": 12.5, "1.5": 15, "1,2,3": 0, "15 mil": 0 }],
  [parseAmountText, { "1.250.000,5": 1250000.5, "1.5": 15, "15 mil": 15, nada: 0 }],
  [parseMoneyText, { "1.234": 1234, "1.23": 1.23, "1,5": 1.5, "1.234.567": 1234567, "1.234,5": 1234.5 }],
  [
    parseMoneyAmount,
    { "1.234.567,89": 1234567.89, "1,234.5": 1234.5, "12.500": 12500, "12,5": 12.5, "$ 3.000": 3000, "": 0 },
  ],
])("$name reads amounts as its figures always have", (leer, ejemplos) => {
  const leidos = Object.keys(ejemplos).map((texto) => [texto, leer(texto)]);
  expect(Object.fromEntries(leidos)).toEqual(ejemplos);
});

test("large numbers are shortened for an axis", () => {
  // The scale is chosen before rounding: 999,999 is below a million, so 999.999 rounds to "1000k".
  // Negative numbers reach no scale.
  expect([950, -5000, 999, 1000, 1500, 2e6, 999_999, 3.4e9, 1e12].map(formatCompactNumber)).toEqual([
    "950",
    "-5000",
    "999",
    "1k",
    "1.5k",
    "2M",
    "1000k",
    "3.4B",
    "1T",
  ]);
  expect(formatDecimalEsCo(1234.56)).toBe("1.234,6");
});
