/*
 * Checks how the next invoice number is chosen and read back from an invoice, and which messages a
 * changed numbering brings up.
 */
import { expect, test } from "vitest";
import {
  avisoDeNumeracion,
  numeracionActiva,
  numeroConPrefijo,
  preguntaDeNumeracion,
  tomarNumero,
} from "./numeracion";

const numeraciones = [
  { prefijo: "A", siguienteNum: 9, activa: false },
  { prefijo: "FV", siguienteNum: 12, activa: true },
];

// The higher of the stored number and `mayorUsado` + 1 wins: 12 against 1 gives FV12, 12 against
// 41 gives FV41.
test.each([
  [0, "FV12", 13],
  [40, "FV41", 42],
])("with %d as the highest number used, the next invoice is %s", (mayorUsado, factura, siguiente) => {
  // `tomarNumero` finds the entry to advance by identity, so it needs the very object from the
  // list; with a copy no `siguienteNum` would move.
  const tomado = tomarNumero(numeraciones, numeracionActiva(numeraciones), mayorUsado);
  expect(tomado.facturaNum).toBe(factura);
  expect(tomado.numeraciones).toEqual([numeraciones[0], { ...numeraciones[1], siguienteNum: siguiente }]);
});

test("without a numbering in use there is no invoice", () => {
  expect(() => numeracionActiva([{ prefijo: "A" }])).toThrow("No hay una numeración de facturación activa.");
});

// FVE12 leaves "E12" after FV, which isn't all digits, so it counts as 0.
test.each([
  ["FV12", "FV", 12],
  ["FVE12", "FV", 0],
  ["12", "", 12],
  ["FV", "FV", 0],
])("the number of %s under %s is %d", (factura, prefijo, esperado) => {
  expect(numeroConPrefijo(factura, prefijo)).toBe(esperado);
});

test("whoever raises the next number is asked first, and hears where another one stands", () => {
  const fv = (siguienteNum: number) => ({ prefijo: "FV", siguienteNum });
  expect(preguntaDeNumeracion(fv(19_090), fv(1909))).toContain("La próxima factura será FV19090");
  expect(preguntaDeNumeracion(fv(1909), fv(19_090))).toBe("");
  // Without an earlier numbering the threshold is 1, so starting at 1 asks nothing.
  expect(preguntaDeNumeracion(fv(1), null)).toBe("");
  const enUso = { ...fv(1909), activa: true };
  expect(preguntaDeNumeracion({ ...enUso, activa: false }, enUso)).toContain("toman otra numeración");
  expect(avisoDeNumeracion(fv(61), fv(61))).toBe("");
  expect(avisoDeNumeracion(fv(6), fv(61))).toContain("La próxima factura será FV61");
});
