// @vitest-environment happy-dom
import { act, renderHook } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import type { LocalStore } from "../feeds/localCollection";
import { useFacturasCompraLocales } from "./listas";
import { useSincronizacionHistorica } from "./useSincronizacionHistorica";

/**
 * Vitest lifts `vi.mock` above the imports, so what the mock writes to must be lifted as well.
 */
const feed = vi.hoisted(() => ({ store: null as LocalStore | null }));

vi.mock("../backendSession", () => import("../../testing/fakeSession"));
vi.mock("./copia", () => ({
  CopiaHistorica: class {
    reemplazar = async () => undefined;
  },
}));
vi.mock("../feeds/localCollection", () => ({
  // Keeps the store that the hook passes in, so the test itself can play the part of the feed.
  openLocalCollection: ({ store }: { store: LocalStore }) => {
    feed.store = store;
    return () => undefined;
  },
}));

test("no screen is told that a list is there before it can show it", async () => {
  // One entry for each render, so that even a passing "ready 0" is caught.
  const vistos: string[] = [];
  renderHook(() => {
    const facturas = useFacturasCompraLocales();
    const { estadosPorClave } = useSincronizacionHistorica({
      habilitada: true,
      identidadSesion: "ana",
      claves: ["facturasCompra"],
      // This publishes the list in a transition, which React may draw later than an ordinary state
      // change; a status set on its own could overtake it.
      aplicarDocumentos: async ({ facturasCompra = [] }) =>
        facturas.aplicarDocumentosFacturasCompra(facturasCompra),
      aplicarCambios: () => 0,
      obtenerInstantanea: () => ({ visitas: [], comentarios: [], facturasCompra: [] }),
    });
    vistos.push(`${estadosPorClave.facturasCompra} ${facturas.facturasCompra.length}`);
  });
  // Delivers one invoice, and `act` waits until the updates that follow are drawn.
  await act(async () => feed.store?.replace([{ id: "f1", data: {} }], 1));
  expect(vistos).not.toContain("ready 0");
  expect(vistos.at(-1)).toBe("ready 1");
});
