/*
 * Checks the two ways of using a credit balance: an order, which takes the promised amount or
 * throws, and an invoice on the screen, which takes what is in play or 0. The cases sit at the
 * limits, one peso or one unit short of enough.
 */
import { expect, test } from "vitest";
import { restarImporte, saldoFavorAAplicar, saldoFavorEnFactura } from "./saldoFavor";

const pedido = { saldoFavorUsar: true, saldoFavorMaximo: 50_000, totalAntesSaldo: 80_000 };

// The second case needs both parts: 20,000 still free and 30,000 already applied just reach the
// promised 50,000.
test.each([
  [pedido, { disponible: 50_000 }, 50_000],
  [pedido, { disponible: 20_000, yaAplicado: 30_000 }, 50_000],
  [{ ...pedido, saldoFavorUsar: false }, { disponible: 0 }, 0],
  [{ ...pedido, saldoFavorMaximo: 0 }, { disponible: 0 }, 0],
])("%o with %o uses %d", (pedidoHecho, saldo, esperado) => {
  expect(saldoFavorAAplicar(pedidoHecho, saldo)).toBe(esperado);
});

// Either limit refuses alone: 49,999 is less than the promise, and an order of 40,000 can't take
// in 50,000 although the client has 90,000.
test.each([
  [pedido, 49_999],
  [{ ...pedido, totalAntesSaldo: 40_000 }, 90_000],
])("a balance that doesn't go in whole refuses the order", (pedidoHecho, disponible) => {
  expect(() => saldoFavorAAplicar(pedidoHecho, { disponible })).toThrow(
    "El saldo a favor del cliente cambió.",
  );
});

/**
 * With a choice, 10,000 + 20,000 = 30,000 is in play; without one, just the 20,000 that the order
 * holds.
 */
const guardada = { total: 50_000, saldoCliente: 10_000, registrado: 20_000, esNueva: false };

test.each([
  [
    "a new invoice uses it whole",
    { total: 80_000, saldoCliente: 80_000, registrado: 0, esNueva: true },
    80_000,
  ],
  ["or not at all", { total: 50_000, saldoCliente: 80_000, registrado: 0, esNueva: true }, 0],
  ["a saved one keeps what it holds", guardada, 20_000],
  ["until somebody chooses more", { ...guardada, eleccion: true }, 30_000],
  ["which has to fit", { ...guardada, total: 29_999, eleccion: true }, 0],
  ["or nothing", { ...guardada, eleccion: false }, 0],
  ["an amount that is none uses nothing", { ...guardada, saldoCliente: Number.NaN }, 0],
])("credit balance on an invoice: %s", (_titulo, factura, aplicado) => {
  expect(saldoFavorEnFactura(factura).aplicado).toBe(aplicado);
});

test("what is left to pay is never below 0", () => {
  // Plain subtraction gives 0.19999999999999998 for the second pair, so this also holds the
  // rounding to cents.
  expect([restarImporte(100, 100.001), restarImporte(0.3, 0.1)]).toEqual([0, 0.2]);
});
