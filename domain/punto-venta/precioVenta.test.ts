/*
 * Looks prices up the way a sale does: a reference and the known lists become a set of folded
 * keys, and the product's prices are searched with it.
 */
import { expect, test } from "vitest";
import { clavesDePrecio, precioEnLista } from "./precioVenta";

/**
 * The accent matters: the row with " mayoristas " finds 900 only if folding drops it along with
 * the outer spaces.
 */
const listas = [
  { id: "general", nombre: "Lista general" },
  { id: "may", nombre: "Mayorístas" },
];

test.each([
  ["by the list's id", "may", { may: { precio_base: 900 } }, 900],
  ["by its name, however it is spelled", "may", { " mayoristas ": { precio_base: 900 } }, 900],
  ["for a client whose record names the list", "MAYORISTAS", { may: { precio_base: 900 } }, 900],
  ["under a text that names no list", "Convenio 2019", { "convenio 2019": { precio_base: 700 } }, 700],
  ["as a bare number", "general", { general: 1200 }, 1200],
  ["never of another list", "may", { general: { precio_base: 1000 } }, 0],
  ["never without a list", "", { "": { precio_base: 1000 } }, 0],
])("a product's price is found %s", (_caso, referencia, precios, esperado) => {
  expect(precioEnLista({ precios }, clavesDePrecio(referencia, listas))).toBe(esperado);
});
