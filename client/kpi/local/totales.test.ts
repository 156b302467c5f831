// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { renderHook, waitFor } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import type { VisitaCliente } from "#domain/visitas/registros";
import { recordVisitsChange } from "../../data";
import type { LocalFirstOrders } from "../../data/pedidos";
import { applyOrderDeltas } from "../../data/pedidos/deltas";
import { deltaOf, loadOrders, newCopy } from "../../data/pedidos/ejemplos";
import { computeSellerSummary } from "./resumenDeVendedor";
import { useDailySalesTotals } from "./useDailySalesTotals";
import { useKpiCardOrders } from "./useKpiCardOrders";
import { useTodayKey } from "./useTodayKey";
import { persistDashboardVisitTotals } from "./visitasPorMes";

vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

type Visita = VisitaCliente & { id: string };
const visita = (id: string, fecha: string): Visita => ({ id, fecha });

async function vendedorCon(pedidos: Parameters<typeof loadOrders>[2]) {
  const access = await newCopy();
  await loadOrders(access.scopeHash, "g-1", pedidos);
  return (revision: number): LocalFirstOrders => ({ access, generationId: "g-1", revision });
}

test("a seller's month adds up his sales, and his visits once they are all there", async () => {
  const en = await vendedorCon({
    A: { fecha: "2026-03-10", total: 100, estado: "FACTURADO" },
    B: { fecha: "2026-03-02", total: 50, estado: "FACTURADO" },
    C: { fecha: "2026-03-02", total: 9, estado: "ANULADO" },
    D: { fecha: "2026-02-28", total: 7, estado: "FACTURADO" },
  });
  const visitas = [visita("v1", "2026-03-03"), visita("v2", "2026-02-03")];
  const pregunta = { visitas, visitasListas: true, metaMensual: 300, hoy: "2026-03-10" };
  const cifras = { ventasMes: 150, countPedidos: 2, ventasHoy: 100, cumplimiento: 50 };
  expect(await computeSellerSummary(en(0), pregunta)).toEqual({ ...cifras, visitasMes: 3 });
  const sinVisitas = await computeSellerSummary(en(0), { ...pregunta, visitasListas: false, metaMensual: 0 });
  expect(sinVisitas).toEqual({ ...cifras, visitasMes: 2, cumplimiento: 0 });
});

test("a changed visit moves one count; without its history all are counted anew", async () => {
  const { scopeHash } = await newCopy();
  let lista: Visita[] = [visita("v1", "2026-03-03"), visita("v2", "2026-03-04"), visita("v3", "2026-02-04")];
  expect(await persistDashboardVisitTotals(scopeHash, lista)).toEqual({ "2026-03": 2, "2026-02": 1 });

  const cambiar = (siguiente: Visita[], id: string, value: Visita | null) => {
    recordVisitsChange(siguiente, lista, [{ id, value }]);
    lista = siguiente;
  };
  const anterior = lista;
  cambiar([lista[0] as Visita, lista[2] as Visita], "v2", null);
  const movida = visita("v3", "2026-03-09");
  cambiar([lista[0] as Visita, movida], "v3", movida);
  expect(await persistDashboardVisitTotals(scopeHash, lista)).toEqual({ "2026-03": 2 });
  // A question that was asked earlier arrives late: the newer count stays.
  expect(await persistDashboardVisitTotals(scopeHash, anterior)).toEqual({ "2026-03": 2 });
  expect(await persistDashboardVisitTotals(scopeHash, [movida])).toEqual({ "2026-03": 1 });
});

test("the day's totals follow the device's orders", async () => {
  const en = await vendedorCon({ A: { fecha: "2026-03-10", total: 100, estado: "FACTURADO" } });
  const { result, rerender } = renderHook(({ handle }) => useDailySalesTotals(handle), {
    initialProps: { handle: en(0) },
  });
  await waitFor(() => expect(result.current.days).toEqual({ "2026-03-10": { amount: 100, count: 1 } }));
  const { scopeHash } = en(0).access;
  await applyOrderDeltas(scopeHash, "g-1", [
    deltaOf(1, "B", { fecha: "2026-03-10", total: 5, estado: "FACTURADO" }),
  ]);
  rerender({ handle: en(1) });
  await waitFor(() => expect(result.current.days?.["2026-03-10"]).toEqual({ amount: 105, count: 2 }));
});

test("a card reads its own days, and only its seller's orders", async () => {
  const en = await vendedorCon({
    A: { fecha: "2026-03-10", total: 1, vendedorId: "u1", items: [{ sku: "X" }] },
    B: { fecha: "2026-03-11", total: 1, vendedorId: "u2", items: [] },
    C: { fecha: "2026-01-11", total: 1, vendedorId: "u1", items: [] },
  });
  const handle = en(0);
  const ventanas = [{ start: "2026-03-01", end: "2026-03-31" }];
  const pedir = (clave: string) => {
    const opciones = { enabled: true, active: true, claves: [clave], ventanas, ciclo: null };
    return renderHook(() => useKpiCardOrders(handle, { ...opciones, vendedor: { id: "u1", nombre: "" } }))
      .result;
  };
  const ventas = pedir("ventas_totales");
  await waitFor(() => expect(ventas.current.ready).toBe(true));
  expect(ventas.current.orders.map(({ id }) => id)).toEqual(["B", "A"]);
  expect(ventas.current.dataP.map(({ id, items }) => [id, items.length])).toEqual([["A", 0]]);
  expect(pedir("cli_canal").current).toMatchObject({ supported: false, ready: false, orders: [] });
});

test("the day changes on a page that stays open over midnight in Bogotá", () => {
  vi.useFakeTimers({ now: Date.parse("2026-03-10T23:59:30-05:00") });
  const { result, rerender } = renderHook(() => useTodayKey());
  expect(result.current).toBe("2026-03-10");
  vi.advanceTimersByTime(60_000);
  rerender();
  expect(result.current).toBe("2026-03-11");
  vi.setSystemTime(Date.parse("2026-03-14T08:00:00-05:00"));
  document.dispatchEvent(new Event("visibilitychange"));
  rerender();
  expect(result.current).toBe("2026-03-14");
  vi.useRealTimers();
});
