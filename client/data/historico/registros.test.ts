/*
 * Checks how stored invoices, visits and comments of differing shapes are normalised, above all
 * which value stands in for a missing one and on which day a moment falls.
 */
import { expect, test } from "vitest";
import { type Fields, Timestamp } from "#domain/documents";
import { normalizarComentario, normalizarFacturaCompra, normalizarVisita } from "./registros";

/**
 * Still 21:00 on 4 March in Bogotá, so a day taken in UTC would show up as the 5th.
 */
const AHORA = Date.parse("2026-03-05T02:00:00Z");

test("a purchase invoice of any version says what was paid and what is owed", () => {
  const leer = (data: Parameters<typeof normalizarFacturaCompra>[0]["data"]) =>
    normalizarFacturaCompra({ id: "f", data }, AHORA);
  // Without a stored amount, the state PAGADO makes the whole total count as paid.
  expect(leer({ estado: "PAGADO", total: 100_000 })).toMatchObject({
    montoPagado: 100_000,
    saldoPendiente: 0,
  });
  // A total saved as text is still a number: 90,000 − 30,000 leaves 60,000.
  expect(leer({ total: "90000", montoPagado: 30_000 })).toMatchObject({
    total: 90_000,
    saldoPendiente: 60_000,
  });
  expect(leer({ condicionPago: "Crédito", items: [{ sku: "A" }], mercanciaRecibida: 1 })).toMatchObject({
    tipoPago: "CREDITO",
    lineas: [{ sku: "A" }],
    mercanciaRecibida: true,
    proveedor: "Sin Proveedor",
    fechaCreacion: "2026-03-04",
    creadoPor: "Sistema",
  });
  expect(leer({ tipoPago: "trueque" })).not.toHaveProperty("tipoPago");
});

test("a purchase that only an older system has dated keeps its day, from which its costs count", () => {
  const dia = (data: Fields) => normalizarFacturaCompra({ id: "f", data }, AHORA).fechaCreacion;
  expect(dia({ fecha: "2026-01-15" })).toBe("2026-01-15");
  // This moment is 02:40 UTC on 2 February, which is 21:40 on the 1st in Bogotá.
  expect(dia({ createdAt: new Timestamp(1_770_000_000, 0) })).toBe("2026-02-01");
});

test("visits and comments without a day take that of their creation", () => {
  const createdAt = new Timestamp(1_772_676_000, 0);
  expect(normalizarVisita({ id: "v", data: { createdAt } }).fecha).toBe("2026-03-04");
  expect(normalizarVisita({ id: "v", data: {} }).fecha).toBe("");
  expect(normalizarComentario({ id: "c", data: { createdAt } })).toMatchObject({
    fecha: "2026-03-05T02:00:00.000Z",
    usuario: "Sistema",
  });
  // Text that is no date is kept as written.
  expect(normalizarComentario({ id: "c", data: { fecha: "ayer" } }).fecha).toBe("ayer");
});
