/*
 * Pins down how the foldings, the word search and the field lookups treat blanks, accents, null
 * and inherited names.
 */
import { expect, test } from "vitest";
import {
  codigoDeEstado,
  contienePalabras,
  palabrasDeBusqueda,
  plegar,
  plegarCodigo,
  plegarEstado,
  plegarPalabras,
  primerPresente,
  primerTexto,
} from "./texto";

// Null folds to empty and a number to its digits. In the last row the run ")-" becomes one blank,
// not two.
test.each([
  [plegar, "  Peñón ÁRBOL ", "penon arbol"],
  [plegar, null, ""],
  [plegar, 42, "42"],
  [plegarCodigo, " Devolución ", "DEVOLUCION"],
  [plegarEstado, " no_entregado ", "NO ENTREGADO"],
  [plegarEstado, "En   tránsito", "EN TRANSITO"],
  [codigoDeEstado, "no entregado", "NO_ENTREGADO"],
  [plegarPalabras, "Jefe (Logística)-2", "jefe logistica 2"],
])("%o folds %o to %o", (plegado, valor, esperado) => {
  expect(plegado(valor)).toBe(esperado);
});

test("a search wants every word, in any order and spelling", () => {
  const tienda = plegar("Tienda La Esquina de José");
  expect(contienePalabras(tienda, palabrasDeBusqueda(" jose  ESQUINA "))).toBe(true);
  expect(contienePalabras(tienda, palabrasDeBusqueda("jose centro"))).toBe(false);
  // A blank query splits into no words, and `every` over none is true.
  expect(contienePalabras(tienda, palabrasDeBusqueda("  "))).toBe(true);
});

test("the first field with something in it answers", () => {
  // "nombre" is skipped because it is blank once trimmed, and "constructor" because only own
  // fields are read. A 0 counts as present, null doesn't.
  const registro = { nombre: "  ", nombre_negocio: " Tienda ", total: 0, valor: null };
  expect(primerTexto(registro, ["falta", "nombre", "nombre_negocio"])).toBe("Tienda");
  expect(primerTexto(registro, ["constructor"])).toBe("");
  expect(primerPresente(registro, ["valor", "total"])).toBe(0);
});
