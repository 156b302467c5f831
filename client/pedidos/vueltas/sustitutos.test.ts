/*
 * Checks which products are proposed in exchange for one that comes back, in what order, and that
 * a long list is not cut short.
 */
import { expect, test } from "vitest";
import { sustitutosDe } from "./sustitutos";

test("any product of the kind that isn't worth more may go out for another, however many there are", () => {
  const producto = (sku: string, precio: number, resto = {}) => {
    const precios = { General: { precio_base: precio } };
    return { sku, nombre: sku, categoria: "Granos", activo: true, precios, ...resto };
  };
  // Numbers from 1000 to 1499 have equal length, so sorting by name keeps the order in which they
  // are made.
  const baratos = Array.from({ length: 500 }, (_, i) => producto(`Frijol ${1000 + i}`, 900));
  const catalogo = [
    producto("Zaragoza", 1000),
    ...baratos,
    producto("Lenteja", 1001),
    producto("Jabón", 500, { categoria: "Aseo" }),
    producto("Garbanzo", 500, { activo: false }),
    producto("Quinua", 0),
  ];
  // Its price of 1000 equals the list price, so Lenteja at 1001 is just too dear.
  const vuelve = { clave: "z", sku: "Zaragoza", nombre: "", presentacion: "", unidades: 1, precio: 1000 };
  const listas = { listaPrecios: "General", listasEnOrden: ["General"] };
  const porSku = new Map(catalogo.map((uno) => [uno.sku, uno]));
  const posibles = sustitutosDe(vuelve, listas, porSku).map(({ sku }) => sku);
  // Zaragoza leads although its name sorts last, because the product itself goes before the sorted
  // others.
  expect(posibles).toEqual(["Zaragoza", ...baratos.map(({ sku }) => sku)]);
});
