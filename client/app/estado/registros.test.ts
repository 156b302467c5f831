/*
 * Checks that clients and products get text for codes and names that are numbers or missing.
 */
import { expect, test } from "vitest";
import { completarCliente, completarProducto } from "./registros";

test("a record from an old list, whose names are numbers or missing, can be searched and sorted", () => {
  const cliente = completarCliente({ id: "33", codigo: 33, nombre: 12, nombre_negocio: 7 });
  expect(cliente).toMatchObject({ codigo: "33", nombre: "12", nombre_negocio: "7" });
  expect(completarCliente({ id: "h" })).toEqual({ id: "h", codigo: "h", nombre: "Sin Nombre" });
  // The default name replaces only undefined, so null becomes empty text, not "Producto sin
  // nombre".
  expect(completarProducto({ id: "9", sku: 9, nombre: null })).toMatchObject({ sku: "9", nombre: "" });
});
