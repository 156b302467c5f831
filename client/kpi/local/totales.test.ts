// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { renderHook, waitFor } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import type { ConsultaDePedidos } from "#domain/kpi/tablero/necesidades";
import type { LocalFirstOrders } from "../../data/pedidos";
import { applyOrderDeltas } from "../../data/pedidos/deltas";
import { deltaOf, loadOrders, newCopy } from "../../data/pedidos/ejemplos";
import { useDailySalesTotals } from "./useDailySalesTotals";
import { useKpiCardOrders } from "./useKpiCardOrders";

vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

/**
 * Loads the orders into a new copy and returns a maker of handles. These differ only in their
 * revision, so a test can announce a change while copy and generation stay the same.
 */
async function vendedorCon(pedidos: Parameters<typeof loadOrders>[2]) {
  const access = await newCopy();
  await loadOrders(access.scopeHash, "g-1", pedidos);
  return (revision: number): LocalFirstOrders => ({ access, generationId: "g-1", revision });
}

test("the day's totals follow the device's orders", async () => {
  const en = await vendedorCon({ A: { fecha: "2026-03-10", total: 100, estado: "FACTURADO" } });
  const { result, rerender } = renderHook(({ handle }) => useDailySalesTotals(handle), {
    initialProps: { handle: en(0) },
  });
  await waitFor(() => expect(result.current.days).toEqual({ "2026-03-10": { amount: 100, count: 1 } }));
  const { scopeHash } = en(0).access;
  // Changes the device only. The hook hears of it through the next handle, not from the database.
  await applyOrderDeltas(scopeHash, "g-1", [
    deltaOf(1, "B", { fecha: "2026-03-10", total: 5, estado: "FACTURADO" }),
  ]);
  // Revision 1 is not that of the totals kept from the first read, so the effect reads again; 100
  // stays visible until then.
  rerender({ handle: en(1) });
  // 100 + 5 over two orders.
  await waitFor(() => expect(result.current.days?.["2026-03-10"]).toEqual({ amount: 105, count: 2 }));
});

test("a card reads its own days, and only its seller's orders", async () => {
  const en = await vendedorCon({
    A: { fecha: "2026-03-10", total: 1, vendedorId: "u1", items: [{ sku: "X" }] },
    B: { fecha: "2026-03-11", total: 1, vendedorId: "u2", items: [] },
    C: { fecha: "2026-01-11", total: 1, vendedorId: "u1", items: [] },
  });
  const handle = en(0);
  const pedir = (consulta: ConsultaDePedidos | null) =>
    renderHook(() => useKpiCardOrders(handle, { consulta, vendedor: { id: "u1", nombre: "" } })).result;
  const marzo = pedir({ dateFrom: "2026-03-01", dateTo: "2026-03-31", headersOnly: true });
  await waitFor(() => expect(marzo.current.ready).toBe(true));
  // C lies outside March. `orders` holds both sellers, the later date first; the seller's filter
  // touches only `dataP`.
  expect(marzo.current.orders.map(({ id }) => id)).toEqual(["B", "A"]);
  // A was loaded with one item, but `headersOnly` leaves it with none.
  expect(marzo.current.dataP.map(({ id, items }) => [id, items.length])).toEqual([["A", 0]]);
  // Without a query the hook passes on no handle, although one is at hand.
  expect(pedir(null).current).toMatchObject({ ready: false, orders: [] });
});
