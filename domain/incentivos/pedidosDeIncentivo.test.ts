/*
 * Checks the day on which an order counts, whose order it is, and when two incentives share a
 * signature.
 */
import { expect, test } from "vitest";
import { Timestamp } from "../documents";
import { getIncentiveSignature } from "./firma";
import { incentiveOrderDay, isOrderOfSellerIds } from "./pedidosDeIncentivo";

/**
 * Still 5 March in a zone five hours behind UTC, so expecting the 6th pins the day to UTC.
 */
const NOCHE = Timestamp.fromMillis(Date.parse("2026-03-06T02:00:00Z"));

// A known origin's day wins over the order's own; an unknown origin falls back to it.
test.each([
  [{ pedidoOrigenId: " p1 ", fecha: "2026-03-20" }, "2026-02-01"],
  [{ pedidoOrigenId: "otro", fecha: "2026-03-20T10:00" }, "2026-03-20"],
  [{ fechaPedido: "2026-03-21" }, "2026-03-21"],
  [{ createdAt: NOCHE }, "2026-03-06"],
  [{}, ""],
])("%o counts on %o", (pedido, esperado) => {
  expect(incentiveOrderDay(pedido, new Map([["p1", { fecha: "2026-02-01" }]]))).toBe(esperado);
});

test("an order belongs to a seller however the id is written", () => {
  expect(isOrderOfSellerIds({ creadoPor: "josé" }, ["ANA", " JOSE "])).toBe(true);
  // An order without a seller belongs to nobody, even when the list holds an empty id.
  expect(isOrderOfSellerIds({}, [""])).toBe(false);
});

test("the order of fields changes no signature, their values do", () => {
  const base = { id: "i1", strategy: { a: 1, b: [{ x: 1, y: 2 }] } };
  const girada = { strategy: { b: [{ y: 2, x: 1 }], a: 1 }, id: "i1" };
  expect(getIncentiveSignature(base)).toBe(getIncentiveSignature(girada));
  expect(getIncentiveSignature(base)).not.toBe(getIncentiveSignature({ ...base, bonusAmount: 1 }));
});
