// @vitest-environment happy-dom
import { renderHook } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import { alertDialogRef } from "../../ui/notifier";
import { EntregasDeAntes } from "../EntregasDeAntes";
import { leerCobrosGuardados, useCobrosGuardados } from "./cobrosGuardados";
import { unManifiesto, unPedidoDeRuta } from "./ejemplos";
import { crearPanel, type Panel } from "./panel";

// Vitest hoists this above the imports, so the modules that ask for the session get the fake one
// from the start.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

// The tests share one delivery person's storage, so records left over by one would turn up in the
// next.
beforeEach(() => localStorage.clear());

/** A window of the driver's phone, with the route open. */
function abrirVentana(): Panel {
  // What is saved is read only at this moment: two windows opened before anything is entered both
  // start empty and learn nothing of each other.
  const panel = crearPanel({ apartados: leerCobrosGuardados("carlos") });
  renderHook(() => useCobrosGuardados(panel, "carlos"));
  panel.despachar({ tipo: "manifiestosRecibidos", manifiestos: [unManifiesto()], confirmados: true });
  const pedidos = ["a", "b", "c"].map((id) => unPedidoDeRuta(id));
  panel.despachar({ tipo: "pedidosRecibidos", pedidos, confirmados: true, momento: 1 });
  return panel;
}

function anotar(panel: Panel, pedidoId: string): void {
  // The order has to be in the panel's list already, so the route and its orders are dispatched
  // first. The payment is toggled because `cobrosSinFinalizar` passes over a checkout that isn't
  // begun.
  const pedido = panel.estado().pedidosRuta.find(({ id }) => id === pedidoId);
  if (pedido) panel.despachar({ tipo: "cobroAbierto", pedido });
  panel.despachar({ tipo: "pagoAlternado", medio: "efectivo" });
}

const guardados = () => leerCobrosGuardados("carlos").map(({ pedidoEnEntrega: { id } }) => id);

test("of two windows neither takes away what was entered in the other", () => {
  const [una, otra] = [abrirVentana(), abrirVentana()];
  anotar(una, "a");
  anotar(otra, "b");
  // The second window finds "a" on the device, not among its own, and writes it back before "b".
  expect(guardados()).toEqual(["a", "b"]);
  // "a" is in this window's state before the change and not after it, so `guardar` drops it; "b"
  // is foreign to this window and stays.
  una.despachar({ tipo: "cobroResuelto", pedidoId: "a" });
  expect(guardados()).toEqual(["b"]);
});

test("a delivery that was half entered before an update goes on with what there is since", () => {
  anotar(abrirVentana(), "a");
  const clave =
    Object.keys(localStorage).find((nombre) => nombre.endsWith("entregas_sin_finalizar_v1")) ?? "";
  // Cuts one field out of the saved text, which leaves a record with fewer fields than `Cobro` has
  // now.
  const deAntes = (localStorage.getItem(clave) ?? "").replace(/"transferenciaIngresada":0,/, "");
  localStorage.setItem(clave, deAntes);
  expect(leerCobrosGuardados("carlos")).toMatchObject([
    { pagoEfectivoActivo: true, transferenciaIngresada: 0 },
  ]);
});

test("who no longer delivers is told of the money that he has taken, until the office knows of it", () => {
  anotar(abrirVentana(), "a");
  vi.useFakeTimers();
  const preguntas: string[] = [];
  const abrirOficina = (confirmar: boolean) => {
    const confirm = (texto: string, alConfirmar?: () => void) => {
      preguntas.push(texto);
      if (confirmar) alConfirmar?.();
    };
    alertDialogRef.current = { show: vi.fn(), confirm };
    const { unmount } = renderHook(() => EntregasDeAntes({ entregadorId: "carlos" }));
    vi.advanceTimersByTime(5000);
    unmount();
  };
  // Declined, the entry stays and is asked about again; confirmed, it is forgotten, so the third
  // opening asks nothing: two questions in three openings.
  for (const confirmar of [false, true, false]) abrirOficina(confirmar);
  vi.useRealTimers();
  expect(preguntas).toHaveLength(2);
  expect(preguntas[0]).toMatch(/Si recibiste \$ [\d.]+, avísale a la oficina/);
  expect(guardados()).toEqual([]);
});

test("who enters what the phone has no room for hears of it once", () => {
  const dichos: string[] = [];
  const callar = () => undefined;
  alertDialogRef.current = { show: (texto) => void dichos.push(texto), add: callar, confirm: callar };
  const panel = abrirVentana();
  const almacen = localStorage;
  const setItem = () => {
    throw new DOMException("Full.", "QuotaExceededError");
  };
  // Reading still reaches the real storage, so `guardar` reads back something other than what it
  // tried to write and answers false.
  vi.stubGlobal("localStorage", { getItem: (clave: string) => almacen.getItem(clave), setItem });
  anotar(panel, "a");
  panel.despachar({ tipo: "cobroCambiado", cambio: { efectivoIngresado: 20_000 } });
  expect(dichos).toEqual([expect.stringContaining("no tiene espacio para guardar lo que anotas")]);
  vi.unstubAllGlobals();
  // With room again, the whole entry is written anew, so what failed before isn't lost.
  panel.despachar({ tipo: "cobroCambiado", cambio: { efectivoIngresado: 50_000 } });
  expect(guardados()).toEqual(["a"]);
});
