/*
 * Checks the rules for saving a purchase: its balance and state, the stock that it moves, when two
 * invoices are the same, and when a save is refused because the stored invoice differs from what
 * the sender expected. The functions under test take plain objects and return values or throw, so
 * the cases share nothing but the constant purchase below and can run in any order.
 */
import { expect, test } from "vitest";
import {
  deltaPorSku,
  exigirCompraEsperada,
  mismaFactura,
  mismasLineas,
  movimientosDeCompra,
  pagoDeCompra,
  saldosDeCompra,
} from "./guardado";

/**
 * "A" and "a" fold to one SKU, so these three lines make two movements: 5 + 1.5 = 6.5 of A, and 2
 * of B.
 */
const compra = {
  mercanciaRecibida: true,
  lineas: [
    { sku: "A", cantidad: 5 },
    { sku: "a", cantidad: 1.5 },
    { sku: "B", cantidad: 2 },
  ],
};

// Totals are rounded to whole pesos before the state is derived, so 100.4 becomes 100. A total of
// 0 leaves nothing owed and counts as paid, while an annulled purchase stays annulled whatever it
// owes.
test.each([
  [{ total: 100.4 }, 0, { total: 100, saldoPendiente: 100, estado: "PENDIENTE" }],
  [{ total: 100 }, 40, { saldoPendiente: 60, estado: "PARCIAL" }],
  [{ total: 100 }, 100, { saldoPendiente: 0, estado: "PAGADO" }],
  [{ total: 0 }, 0, { estado: "PAGADO" }],
  [{ total: 100, estado: "anulado" }, 0, { estado: "ANULADO" }],
])("a purchase %o with %d paid stands at %o", (factura, pagado, esperado) => {
  expect(saldosDeCompra(factura, pagado)).toMatchObject(esperado);
});

test("who bought in cash owes nothing, though no payment is noted", () => {
  const factura = { total: 100, montoPagado: 0, saldoPendiente: 100, estado: "PENDIENTE" };
  const debe = { estado: "PENDIENTE", pagado: 0, debe: 100 };
  expect(pagoDeCompra({ ...factura, tipoPago: "CREDITO" })).toEqual(debe);
  expect(pagoDeCompra(factura)).toEqual(debe);
  const deContado = { ...factura, tipoPago: "CONTADO" };
  expect(pagoDeCompra(deContado)).toEqual({ estado: "PAGADO", pagado: 100, debe: 0 });
  // Being annulled goes before being bought in cash, so the stored state is shown.
  expect(pagoDeCompra({ ...deContado, estado: "ANULADO" }).estado).toBe("ANULADO");
});

test("a purchase can't cost less than what was paid for it", () => {
  expect(() => saldosDeCompra({ total: 99 }, 100)).toThrow("por debajo del valor ya pagado");
});

test("goods enter stock when they are received, and leave it again with the purchase", () => {
  const entrada = [
    { sku: "A", bodegaId: "principal", unidades: 6.5 },
    { sku: "B", bodegaId: "principal", unidades: 2 },
  ];
  expect(movimientosDeCompra({ ...compra, mercanciaRecibida: false }, compra)).toEqual(entrada);
  expect(movimientosDeCompra(compra, compra)).toEqual([]);
  const salida = entrada.map((movimiento) => ({ ...movimiento, unidades: -movimiento.unidades }));
  expect(movimientosDeCompra(compra, null)).toEqual(salida);
  // Annulling takes the goods out just as deleting does, because an annulled purchase counts as
  // having brought none.
  expect(movimientosDeCompra(compra, { ...compra, estado: "ANULADO" })).toEqual(salida);
});

test("another warehouse takes over all of it, and the company has as much as before", () => {
  const movimientos = movimientosDeCompra(compra, { ...compra, bodegaId: "B1" });
  // A and B each leave "principal" and enter B1, which makes four movements. By product, +6.5 and
  // -6.5 cancel out, and zeros are dropped from the result.
  expect(movimientos).toHaveLength(4);
  expect(deltaPorSku(movimientos)).toEqual({});
});

// The number must match in every case. Besides it, either the folded name or the contact's id is
// enough: the first row matches by name alone, the second by id alone.
test.each([
  [{ numeroFactura: "mt-1 ", proveedor: "MOLINO" }, true],
  [{ numeroFactura: "MT-1", proveedor: "Molino S.A.S.", proveedorContactoId: "P1" }, true],
  [{ numeroFactura: "MT-1", proveedor: "Otro", proveedorContactoId: "P2" }, false],
  [{ numeroFactura: "MT-2", proveedor: "Molino", proveedorContactoId: "P1" }, false],
])("an invoice that is entered twice is known by its number and provider: %o", (otra, esperado) => {
  const factura = { numeroFactura: "MT-1", proveedor: "Molino", proveedorContactoId: "P1" };
  expect(mismaFactura(factura, otra)).toBe(esperado);
});

test("old and new names of a line's fields say the same", () => {
  const vieja = [{ sku: "a", qty: 2, precio: 10 }];
  const nueva = [{ sku: "A", cantidad: 2, precioUnitario: 10, descuentoPorcentaje: 0, ivaPorcentaje: 19 }];
  expect(mismasLineas(vieja, nueva)).toBe(true);
  // A missing VAT is read as 19, so an explicit 0 is a real difference.
  expect(mismasLineas(vieja, [{ ...nueva[0], ivaPorcentaje: 0 }])).toBe(false);
});

test.each([
  [compra, { existe: false }],
  [null, { existe: true }],
  [compra, { lineas: [] }],
  [compra, { bodegaId: "B1" }],
])("a save that expects something else is refused", (guardada, esperada) => {
  expect(() => exigirCompraEsperada(guardada, esperada)).toThrow("La factura cambió en otro dispositivo.");
  // Total and warehouse are left out here, and what is left out isn't compared.
  expect(() => exigirCompraEsperada(compra, { existe: true, lineas: compra.lineas })).not.toThrow();
});
