import { expect, test } from "vitest";
import type { LineaPedido } from "../pedidos/pedido";
import { anotarCorregidos, correccionesDeCompra, corregirCostos } from "./costosCorregidos";
import type { FacturaCompra } from "./facturaCompra";

/** A purchase of one product that says so since then. */
const compra = (precioUnitario: number, desde: number, mas: FacturaCompra = {}): FacturaCompra => ({
  mercanciaRecibida: true,
  lineas: [{ sku: "A", cantidad: 10, precioUnitario, ivaPorcentaje: 0 }],
  costosDesde: { A: desde },
  ...mas,
});

/** The same purchase, corrected one time after the other. */
function corregida(...dichos: [precio: number, desde: number][]): FacturaCompra {
  return dichos.reduce<FacturaCompra>((antes, [precio, desde]) => {
    const despues = compra(precio, desde);
    return { ...despues, costosCorregidos: anotarCorregidos(antes, despues) };
  }, {});
}

const linea = (costoContableSnapshot: number): LineaPedido => ({
  sku: "A",
  precio: 9,
  unidades: 1,
  subtotal: 9,
  costoContableSnapshot,
});

const costo = (guardado: number, vendida: number, factura: FacturaCompra, ...otras: FacturaCompra[]) =>
  corregirCostos([linea(guardado)], vendida, correccionesDeCompra(factura, otras))[0]?.costoContableSnapshot;

test("what was sold while a purchase told a wrong cost gets the right one, and nothing else does", () => {
  const factura = corregida([50, 100], [5, 200]);
  expect(costo(50, 150, factura)).toBe(5);
  expect(costo(50, 99, factura)).toBe(50);
  expect(costo(50, 201, factura)).toBe(50);
  expect(costo(49, 150, factura)).toBe(49);
});

test("another purchase that has spoken since is believed, also when it says the same", () => {
  const factura = corregida([50, 100], [5, 200]);
  expect(costo(50, 150, factura, compra(50, 140))).toBe(50);
  expect(costo(50, 130, factura, compra(50, 140))).toBe(5);
  expect(costo(50, 150, factura, compra(50, 90))).toBe(5);
});

test("a correction that was wrong itself is corrected, however far the orders had come", () => {
  const factura = corregida([50, 100], [60, 200], [5, 300]);
  expect(costo(60, 150, factura)).toBe(5);
  expect(costo(50, 150, factura)).toBe(5);
  expect(costo(60, 250, factura)).toBe(5);
  const deVuelta = corregida([50, 100], [5, 200], [50, 300]);
  expect(costo(50, 150, deVuelta)).toBe(50);
  expect(costo(5, 150, deVuelta)).toBe(50);
});

test("a product that the purchase doesn't tell of any more keeps what was said, until it does again", () => {
  const con = compra(50, 100);
  const sin = { ...con, lineas: [] };
  const anotada = { ...sin, costosCorregidos: anotarCorregidos(con, sin) };
  expect(costo(50, 150, anotada)).toBe(50);
  expect(
    costo(50, 150, { ...compra(5, 300), costosCorregidos: anotarCorregidos(anotada, compra(5, 300)) }),
  ).toBe(5);
});
