// @vitest-environment happy-dom
import { act, render, screen } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import { cambiar, reiniciarRaiz } from "../estado/raiz";
import { pantallaDeOficina } from "./propsAdministracion";
import { pantallaDeVendedor } from "./propsVendedor";

// Takes effect before the imports above, so no module under test loads the real session.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

beforeEach(reiniciarRaiz);

test("a screen is drawn again for what it takes, and for nothing else", () => {
  const dibujos: string[] = [];
  // Made once, outside any drawing: a component made anew at each draw would be mounted again
  // instead of updated.
  const Pantalla = pantallaDeOficina(
    ({ selected, adminUsers }) => {
      // Noted while drawing, so each entry stands for one draw and a needless one shows as a
      // repeated text.
      dibujos.push(`${selected?.nombre ?? "nadie"}, ${adminUsers.length} personas`);
      return null;
    },
    "selected",
    "adminUsers",
  );
  render(<Pantalla />);

  const ana = { id: "1", codigo: "C1", nombre: "Ana" };
  act(() => cambiar("bases", { clientes: [ana] }));
  act(() => cambiar("bases", { ofertas: [{ id: "oferta" }] }));
  act(() => cambiar("historia", { visitas: [], comentarios: [] }));
  act(() => cambiar("editorPedido", { visitaComentario: "una letra" }));
  act(() => cambiar("menu", { abierto: true }));
  // Five changes of the root, one of them to the clients, leave the two named properties as they
  // were, hence a single entry.
  expect(dibujos).toEqual(["nadie, 0 personas"]);

  act(() => cambiar("vistas", { clienteSeleccionadoId: "C1" }));
  // Luz is added beside the same `ana` object, so the selected client is still identical and
  // nothing is drawn.
  act(() => cambiar("bases", { clientes: [ana, { id: "2", codigo: "C2", nombre: "Luz" }] }));
  expect(dibujos).toEqual(["nadie, 0 personas", "Ana, 0 personas"]);
});

test("the seller's header stays the same object while nothing of it changes", () => {
  // A set of objects goes by identity: a header built anew with equal contents would make its size
  // 2.
  const identidades = new Set<object>();
  const Pantalla = pantallaDeVendedor(
    ({ dashboardIdentity, clientes }) => {
      identidades.add(dashboardIdentity);
      return <p>{clientes.length} clientes</p>;
    },
    "dashboardIdentity",
    "clientes",
  );
  render(<Pantalla />);
  act(() => cambiar("bases", { clientes: [{ id: "1", codigo: "C1", nombre: "Ana" }] }));
  // Shows that the screen was drawn again with the new list, without which the single identity
  // below would prove nothing.
  expect(screen.getByText("1 clientes")).toBeDefined();
  expect(identidades.size).toBe(1);
});
