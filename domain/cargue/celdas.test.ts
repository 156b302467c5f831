/*
 * Pins down how typed cells become money, quantities, codes and yes or no: text with one meaning
 * gives a value, other text throws.
 */
import { expect, test } from "vitest";
import { leerCantidad, leerCodigo, leerImporte, leerSiNo } from "./celdas";

test.each([
  ["50.000", 50_000],
  [" $ 50.000,50 ", 50_000.5],
  ["COP 1.234.567", 1_234_567],
  ["2500.5", 2_500.5],
  ["$ -", 0],
  // A price without its tax, as the spreadsheet has worked it out.
  ["8523,52941176471", 8_523.53],
  ["879,7550", 879.76],
])("%j is so much money", (celda, importe) => {
  expect(leerImporte(celda)).toBe(importe);
});

test.each(["50,000", "1,234,567", "50,000.00", "0.250", "1234.567", "-5", "10%", "gratis", "1,999"])(
  "%j could be another amount, or none",
  (celda) => {
    // toThrow looks for the cell inside the message, so the error has to quote what was typed.
    expect(() => leerImporte(celda)).toThrow(celda);
  },
);

test("whoever writes a weight with its grams is told how it can mean one thing only", () => {
  // Three digits after a comma may be thousands or decimals. For 12,250 the decimal reading can
  // drop its zero, but 12,255 can't lose a digit, so a fourth is added.
  expect(() => leerCantidad("12,250")).toThrow("puede ser 12.250 o 12,25.");
  expect(() => leerCantidad("12,255")).toThrow("puede ser 12.255 o 12,2550.");
  expect(["12.250", "12,25", "12,2550"].map(leerCantidad)).toEqual([12_250, 12.25, 12.255]);
});

test("goods are counted by weight too, codes keep their digits, and people say yes in many ways", () => {
  // No thousands begin with a lone zero, so this has one reading.
  expect(leerCantidad("0,250")).toBe(0.25);
  expect(() => leerCantidad("-3")).toThrow("no es una cantidad válida");
  expect(leerCodigo("00123")).toBe("00123");
  expect(() => leerCodigo("7,70988E+12")).toThrow("perdió sus cifras");
  expect(["Sí", "x", "ACTIVO", "no", "0"].map(leerSiNo)).toEqual([true, true, true, false, false]);
  expect(() => leerSiNo("tal vez")).toThrow("Escribe Sí o No");
});
