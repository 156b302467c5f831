/*
 * Checks that damaged goods are added up by product from the lines of a delivery record, each
 * matched by its position with the order's line, and that a score of 0 leaves none.
 */
import { expect, test } from "vitest";
import { mercanciaAveriada } from "./averias";
import type { CausaNovedad, LineaEntrega } from "./registros";

const linea = (sku: string, cantidadEntregada: number, causaNovedad: CausaNovedad): LineaEntrega => {
  return {
    sku,
    nombre: `Un ${sku}`,
    presentacion: "",
    cantidadSolicitada: 4,
    cantidadEntregada,
    precio: 1,
    causaNovedad,
  };
};

test("damaged is what a client sent back for that, not an order that the rain brought back", () => {
  const items = [
    linea("a", 3, "AVERIA_RUTA"),
    linea("A", 2, "AVERIA_RUTA"),
    linea("B", 0, "CLIENTE_NO_PIDIO"),
    linea("COMBO", 3, "AVERIA_RUTA"),
  ];
  const combo = { sku: "COMBO", precio: 1, unidades: 4, subtotal: 4, componentes: [{ sku: "c", qty: 1 }] };
  const lineas = [...items.slice(0, 3).map(({ sku }) => ({ ...combo, sku, componentes: undefined })), combo];
  // Of 4 asked for, "a" lacks 1 and "A" lacks 2: one product, 3 units, under the first name. The
  // kit counts under its first component.
  expect(mercanciaAveriada({ items, npsScore: 4 }, lineas)).toEqual([
    { sku: "A", nombre: "Un a", unidades: 3 },
    { sku: "C", nombre: "Un COMBO", unidades: 1 },
  ]);
  expect(mercanciaAveriada({ items, npsScore: 0 }, lineas)).toEqual([]);
});
