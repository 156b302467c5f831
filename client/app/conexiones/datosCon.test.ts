// @vitest-environment happy-dom
import { act, renderHook } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import { cambiar, reiniciarRaiz } from "../estado/raiz";
import { useOficina } from "./propsAdministracion";
import { useVendedor } from "./propsVendedor";

// Vitest hoists this above the imports, so the modules under test already get the fake session
// when they load.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

beforeEach(reiniciarRaiz);

test("a screen is drawn again for what it takes, and for nothing else", () => {
  // Gets one entry each time the hook runs, so its length counts the draws and its text shows what
  // each one saw.
  const dibujos: string[] = [];
  renderHook(() => {
    const { selected, adminUsers } = useOficina("selected", "adminUsers");
    dibujos.push(`${selected?.nombre ?? "nadie"}, ${adminUsers.length} personas`);
  });

  const ana = { id: "1", codigo: "C1", nombre: "Ana" };
  act(() => cambiar("bases", { clientes: [ana] }));
  act(() => cambiar("bases", { ofertas: [{ id: "oferta" }] }));
  act(() => cambiar("historia", { visitas: [], comentarios: [] }));
  act(() => cambiar("editorPedido", { visitaComentario: "una letra" }));
  act(() => cambiar("menu", { abierto: true }));
  // The new client list does reach the root, but nobody is selected and the people are the same,
  // so the first draw remains the only one.
  expect(dibujos).toEqual(["nadie, 0 personas"]);

  act(() => cambiar("vistas", { clienteSeleccionadoId: "C1" }));
  // The list is new but holds the same `ana` object, so `selected` keeps its identity. A copy of
  // her with equal fields would count as a change and add a third entry.
  act(() => cambiar("bases", { clientes: [ana, { id: "2", codigo: "C2", nombre: "Luz" }] }));
  expect(dibujos).toEqual(["nadie, 0 personas", "Ana, 0 personas"]);
});

test("the seller's header stays the same object while nothing of it changes", () => {
  const { result } = renderHook(() => useVendedor("dashboardIdentity", "clientes"));
  const alEmpezar = result.current.dashboardIdentity;
  act(() => cambiar("bases", { clientes: [{ id: "1", codigo: "C1", nombre: "Ana" }] }));
  // Proves that the hook did answer anew; otherwise the identity compared below would be the same
  // for lack of a second draw.
  expect(result.current.clientes).toHaveLength(1);
  expect(result.current.dashboardIdentity).toBe(alEmpezar);
});
