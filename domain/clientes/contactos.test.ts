/*
 * Checks the search among contacts and the recognition of one that exists already, both on the
 * same two records, and the name a contact is shown by.
 */
import { expect, test } from "vitest";
import { buscarContactos, contactoRepetido, nombreContacto } from "./contactos";

const eva = { id: "1", codigo: "CONTACTO-52", nombre: "Eva Núñez", nit: "52-A", celular: "310" };
const sol = { id: "2", codigo: "P2", nombre: "Ana", nombre_negocio: "Sol S.A.S.", correo: "sol@example.com" };
const contactos = [eva, sol];

// Fields are joined with blanks in a fixed order. Eva has no business name, so two blanks part
// "nunez" from "52-a" and the query with one blank misses.
test.each([
  ["nunez", [eva]],
  ["NÚÑEZ 52", []],
  ["eva nunez", [eva]],
  ["nunez eva", []],
  ["sol@", [sol]],
  ["", contactos],
])("%s finds %o", (consulta, encontrados) => {
  expect(buscarContactos(contactos, consulta)).toEqual(encontrados);
});

test("six are enough", () => {
  expect(buscarContactos(Array(9).fill(eva), "eva")).toHaveLength(6);
});

test("a contact is known again by its identification or its code", () => {
  expect(contactoRepetido(contactos, { nit: "52-á", codigo: "X" })).toBe(eva);
  expect(contactoRepetido(contactos, { nit: "9", codigo: "p2" })).toBe(sol);
  // Many older records have no identification: they are not all the same one.
  expect(contactoRepetido(contactos, { nit: "", codigo: "X" })).toBeUndefined();
});

// Both carry the same text, but it identifies nobody, so only the codes are compared, and they
// differ.
test.each(["S/N", "0", "no aplica"])("two who are entered under the identification %s are two", (nit) => {
  expect(contactoRepetido([{ id: "1", codigo: "CONTACTO-1", nit }], { nit, codigo: "X" })).toBeUndefined();
});

test("a contact without a name is called so", () => {
  expect([sol, eva, {}].map(nombreContacto)).toEqual(["Sol S.A.S.", "Eva Núñez", "Contacto sin nombre"]);
});
