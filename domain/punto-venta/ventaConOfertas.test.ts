/*
 * Values a cart without offers and totals it, then counts units per SKU from hand-made lines that
 * never pass through the valuation.
 */
import { expect, test } from "vitest";
import type { LineaOferta } from "../ofertas/motor";
import { totalDeVenta, unidadesPorSku, valorarVenta } from "./ventaConOfertas";

/**
 * A fixed instant keeps the result independent of the clock.
 */
const vacia = {
  lineas: [],
  ofertasElegidas: [],
  ofertas: [],
  catalogo: [],
  unidadesDeCombo: {},
  cliente: { registrado: null, mostrador: null },
  ahora: Date.parse("2026-10-05T13:02:11Z"),
};

test("lines without offers cost what they say, to the cent", () => {
  const lineas = [
    { sku: "QUESO", nombre: "Queso", qty: 0.335, precio: 28_990, descuento: 0 },
    { sku: "PAN", nombre: "Pan", qty: 3, precio: 333.33, descuento: 12.5 },
  ];
  const venta = valorarVenta({ ...vacia, lineas });
  // 0.335 × 28,990 is 9,711.65; 3 × 333.33 less 12.5% is 874.99125, rounded to 874.99 before the
  // total adds it.
  expect(venta.lineas.map(({ subtotal }) => subtotal)).toEqual([9711.65, 874.99]);
  expect(totalDeVenta(venta.lineas)).toBe(10_586.64);
});

test("what lies in combos and what is given away leaves the warehouse too", () => {
  const linea = (campos: Partial<LineaOferta>): LineaOferta => ({
    sku: "A",
    precio: 1,
    unidades: 1,
    subtotal: 1,
    ...campos,
  });
  const componentes = [
    { sku: "A", qty: 2 },
    { sku: "B", qty: 1 },
  ];
  // Of A, 0.1 + 0.2 + 3 × 2 = 6.3 are sold, and the gift combo's 2 make 8.3. COMBO-1 gets no
  // entry, since only its components count.
  expect(
    unidadesPorSku([
      linea({ unidades: 0.1 }),
      linea({ unidades: 0.2 }),
      linea({ sku: "COMBO-1", unidades: 3, componentes }),
      linea({ sku: "C", unidades: 4, esBonificacion: true }),
      linea({ sku: "COMBO-1", unidades: 1, componentes, esBonificacion: true }),
    ]),
  ).toEqual([
    { sku: "A", todas: 8.3, vendidas: 6.3 },
    { sku: "B", todas: 4, vendidas: 3 },
    { sku: "C", todas: 4, vendidas: 0 },
  ]);
});
