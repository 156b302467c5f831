// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { renderHook, waitFor } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import type { Fields } from "#domain/documents";
import type { ConfirmedMutation, FeedRecord } from "../../data";
import type { ChangeRecord } from "../../data/feeds/changes";
import { writeCheckpoint } from "../../data/feeds/checkpoint";
import type { LocalFirstOrders } from "../../data/pedidos";
import { applyOrderDeltas } from "../../data/pedidos/deltas";
import { deltaOf, loadOrders, newCopy } from "../../data/pedidos/ejemplos";
import { useOperationalKpiTotals } from "./useOperationalKpiTotals";

const feed = vi.hoisted(() => ({
  visitas: [] as object[],
  listas: 0,
  alCambiar: (_cambios: object[], _hasta: number): void => {},
  alEscribir: (_cambio: object): void => {},
}));
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));
vi.mock("../../data", async (original) => ({
  ...(await original<typeof import("../../data")>()),
  subscribeClientVisits: (alRecibir: (visitas: FeedRecord[]) => void) => {
    feed.listas++;
    alRecibir(feed.visitas as FeedRecord[]);
    return () => undefined;
  },
  subscribeSyncEvents: (
    _claves: string[],
    alCambiar: (clave: string, cambios: ChangeRecord[], hasta: number) => void,
  ) => {
    feed.alCambiar = (cambios, hasta) => alCambiar("visitas", cambios as ChangeRecord[], hasta);
    return () => undefined;
  },
  subscribeConfirmedMutations: (_coleccion: string, alEscribir: (cambio: ConfirmedMutation) => void) => {
    feed.alEscribir = (cambio) => alEscribir(cambio as ConfirmedMutation);
    return () => undefined;
  },
}));

const HOY = "2026-03-10";
const sinVenta = (clienteCodigo: string, usuario = "Ana"): Fields => ({
  clienteCodigo,
  usuario,
  fecha: HOY,
  tipo: "NO VENTA",
});

beforeEach(() => {
  feed.listas = 0;
  feed.visitas = [
    { id: "v1", ...sinVenta("C1") },
    { id: "v2", ...sinVenta("C2", "luis") },
  ];
  writeCheckpoint("app_client_visits_checkpoint_v1", 2, Date.now());
});

test("a seller's counts follow his orders and visits, and are there at once the next time", async () => {
  const access = await newCopy();
  await loadOrders(access.scopeHash, "g-1", {
    A: { fecha: HOY, vendedorId: "u1", clienteId: "C1", estado: "FACTURADO" },
  });
  const en = (revision: number): LocalFirstOrders => ({ access, generationId: "g-1", revision });
  const { result, rerender, unmount } = renderHook(
    ({ handle }) => useOperationalKpiTotals(handle, "u1", "ana"),
    {
      initialProps: { handle: en(0) },
    },
  );
  const hoy = () => result.current.days?.[HOY];
  await waitFor(() => expect(hoy()).toEqual({ orders: 1, noSales: 1, sales: 1, visits: 1 }));
  expect(result.current.visits.map(({ id }) => id)).toEqual(["v1"]);

  await applyOrderDeltas(access.scopeHash, "g-1", [
    deltaOf(1, "B", { fecha: HOY, vendedorId: "u1", clienteId: "C3", estado: "FACTURADO" }),
  ]);
  rerender({ handle: en(1) });
  await waitFor(() => expect(hoy()).toMatchObject({ orders: 2, sales: 2, visits: 2 }));

  feed.alCambiar([{ id: "v3", type: "modified", data: sinVenta("C4"), versionMillis: 5 }], Date.now());
  await waitFor(() => expect(hoy()).toMatchObject({ noSales: 2, visits: 3 }));
  feed.alEscribir({ id: "v3", type: "upsert", merge: true, data: { usuario: "luis" } });
  await waitFor(() => expect(hoy()).toMatchObject({ noSales: 1, visits: 2 }));
  feed.alCambiar([{ id: "v1", type: "removed", data: {}, versionMillis: 6 }], Date.now());
  await waitFor(() => expect(hoy()).toEqual({ orders: 2, noSales: 0, sales: 2, visits: 2 }));
  expect(result.current.visits).toEqual([]);
  unmount();
  expect(feed.listas).toBe(1);
});

test("whose name is another's has counts of his own", async () => {
  const access = await newCopy();
  await loadOrders(access.scopeHash, "g-1", {});
  const handle: LocalFirstOrders = { access, generationId: "g-1", revision: 0 };
  const { result } = renderHook(() => useOperationalKpiTotals(handle, "u2", "Luis"));
  await waitFor(() => expect(result.current.days?.[HOY]).toMatchObject({ noSales: 1 }));
  const { result: nadie } = renderHook(() => useOperationalKpiTotals(null, "u2", "Luis"));
  expect(nadie.current).toMatchObject({ key: "", days: null, ready: false });
});
