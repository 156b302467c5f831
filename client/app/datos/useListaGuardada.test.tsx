// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { renderHook } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { leerArregloCacheado } from "../../data";
import { useListaGuardada } from "./useListaGuardada";

// Vitest lifts this call above the imports, so the data module already gets the fake session when
// it loads.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

type Empaque = { nombre: string };

/**
 * Reads the device's copy directly, past the hook, to check what was really kept.
 */
const guardada = () => leerArregloCacheado("empaques");

/** A start of the application: what the server answers, null for nothing yet, and what is shown. */
function empezar(respuesta: readonly Empaque[] | null) {
  const vistas: (readonly Empaque[])[] = [];
  const mostrar = (lista: readonly Empaque[]) => void vistas.push(lista);
  // Each call mounts a new hook with nothing in memory; only the stored copy links one start to
  // the next.
  const { rerender } = renderHook((llega) => useListaGuardada("empaques", llega, mostrar), {
    initialProps: respuesta,
  });
  return { vistas, responder: (lista: readonly Empaque[]) => rerender(lista) };
}

test("a list that the server has sent is there at the next start without a network, and an empty one empties it", async () => {
  const nuevo = empezar(null);
  // Nothing is expected to show, so polling would pass at once; the pause gives the read time to
  // finish.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(nuevo.vistas).toEqual([]);
  const caja = [{ nombre: "Caja" }];
  expect(empezar(caja).vistas).toEqual([caja]);
  await expect.poll(guardada).toEqual(caja);
  const sinRed = empezar(null);
  await expect.poll(() => sinRed.vistas).toEqual([caja]);
  sinRed.responder([]);
  expect(sinRed.vistas).toEqual([caja, []]);
  await expect.poll(guardada).toEqual([]);
  const otraVez = empezar(null);
  // A kept empty list is shown as one empty view, unlike the first start, which showed none.
  await expect.poll(() => otraVez.vistas).toEqual([[]]);
});
