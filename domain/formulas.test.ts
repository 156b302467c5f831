/*
 * Checks that texts bound for spreadsheet files are shielded from being computed or reshaped, and
 * that reading gives the original back. Two tables send each text through `sinFormula` or
 * `textoEnCelda` and then back through `comoSeEscribio`; the test between them takes a client
 * through the CSV export and the table reader.
 */
import { expect, test } from "vitest";
import { leerTabla } from "./cargue/tabla";
import { clientesEnCsv } from "./clientes/archivoClientes";
import { comoSeEscribio, sinFormula, textoEnCelda } from "./formulas";

// A text such as "'=1" gets a second apostrophe, because reading strips exactly one: "''=1"
// becomes "'=1" again. "'Donde Ana'" has no formula sign after its apostrophe, so it passes both
// ways unchanged.
test.each([
  ['=HYPERLINK("http://a.co")', true],
  ["@SUM(1)", true],
  ["\t=1+1", true],
  ["+1+cmd|' /C calc'!A0", true],
  ["-2+3", true],
  ["'=1", true],
  ["+57 300 123 4567", false],
  ["-", false],
  ["-12", false],
  ["'Donde Ana'", false],
  ["Tienda = Ahorro", false],
  ["", false],
])("%j is a formula to a spreadsheet: %s", (texto, esFormula) => {
  const escrito = sinFormula(texto);
  expect(escrito).toBe(esFormula ? `'${texto}` : texto);
  expect(comoSeEscribio(escrito)).toBe(texto);
});

test("a client whose name is a formula comes out of the file as he went in", () => {
  const cliente = { codigo: "C1", nombre: '=HYPERLINK("http://a.co")', celular: "+57 300 123 4567" };
  const archivo = clientesEnCsv([cliente]);
  // CSV doubles the quotes inside a quoted cell; the apostrophe stands within the outer quotes, as
  // part of the value.
  expect(archivo).toContain('"\'=HYPERLINK(""http://a.co"")"');
  const { titulos, filas } = leerTabla(archivo);
  const celda = (titulo: string) => filas[0]?.celdas[titulos.indexOf(titulo)];
  expect([celda("nombre"), celda("celular")]).toEqual([cliente.nombre, cliente.celular]);
});

// "900123456-7" stays as it is because the date pattern allows at most four digits before a
// separator; "12-5" fits it and becomes ="12-5".
test.each([
  ["00123", true],
  ["7709812345678", true],
  ["7E12", true],
  ["12-5", true],
  ["1.20", true],
  ["MAR-5", true],
  ["0", false],
  ["12345", false],
  ["ARROZ-500", false],
  ["PANELA-5", false],
  ["900123456-7", false],
  ["", false],
])("the code %j would be another one after a spreadsheet has saved it: %s", (codigo, cambia) => {
  const escrito = textoEnCelda(codigo);
  expect(escrito).toBe(cambia ? `="${codigo}"` : codigo);
  expect(comoSeEscribio(escrito)).toBe(codigo);
});
