// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { fireEvent, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { ContextoPedidos, NEWEST_ORDERS } from "../../data/pedidos";
import { loadOrders, newCopy } from "../../data/pedidos/ejemplos";
import { backendDb } from "../../testing/fakeSession";
import { ListaDePedidos } from "./ListaDePedidos";

// The factory imports the fake session lazily, because vi.mock is hoisted above the imports of
// this file.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

const pedido = (n: number) => ({
  id: `P${n}`,
  data: { facturaNum: `FV${n}`, clienteNombre: `Tienda ${n}`, estado: "FACTURADO", fecha: "2026-03-01" },
});

test("while the company's orders are on their way the newest are there, and the search says what it has looked at", async () => {
  // Answers at once with a full batch. The list takes exactly NEWEST_ORDERS documents as the sign
  // that there may be older ones; one fewer, and neither sentence about the last 50 would appear.
  vi.spyOn(backendDb, "listen").mockImplementation((_consulta, alCambiar) => {
    const documents = Array.from({ length: NEWEST_ORDERS }, (_, i) => pedido(i + 1));
    alCambiar({ documents, changes: [], fromCache: false, hasPendingWrites: false, completeUntil: 0 });
    return () => undefined;
  });
  const alAbrir = vi.fn();
  render(
    <ContextoPedidos value={{ estado: "en-camino", pedidos: null, reintentar: null }}>
      <ListaDePedidos clientes={[]} alAbrir={alAbrir} />
    </ContextoPedidos>,
  );
  fireEvent.click(await screen.findByRole("button", { name: "FV7 Tienda 7" }));
  // The stubbed documents carry no items, yet whoever opens an order gets an array.
  expect(alAbrir).toHaveBeenCalledWith(expect.objectContaining({ id: "P7", items: [] }));
  screen.getByText("Estos son los últimos 50. Los demás vienen en camino.");
  // The numbers run from FV1 to FV50, so FV99 matches no row although the batch itself is still
  // full.
  fireEvent.change(screen.getByRole("searchbox"), { target: { value: "FV99" } });
  await screen.findByText("No está entre los últimos 50 pedidos. Los demás vienen en camino.");
});

test("a page to which no orders come says so, and promises none", () => {
  // Keeps these two functions and drops the rest, `subtle` among them, as a browser does on a page
  // without a secure context.
  const { randomUUID, getRandomValues } = crypto;
  vi.stubGlobal("crypto", { randomUUID, getRandomValues });
  render(
    <ContextoPedidos value={{ estado: "en-camino", pedidos: null, reintentar: () => undefined }}>
      <ListaDePedidos clientes={[]} alAbrir={() => undefined} />
    </ContextoPedidos>,
  );
  screen.getByText(/^Esta página no es segura/);
  // The context does offer a retry here, but the list must hold it back when waiting can't help.
  expect(screen.queryByRole("button", { name: "Reintentar" })).toBeNull();
});

test("a search finds a client by the name that comes while it is open", async () => {
  const access = await newCopy();
  const vendido = { clienteId: "C1", clienteNombre: "La Espiga", facturaNum: "FV1", fecha: "2026-03-01" };
  // The generation and revision given here must match those in `pedidos` below, or the list would
  // look for another copy.
  await loadOrders(access.scopeHash, "g-1", { P1: { ...vendido, estado: "FACTURADO" } }, 1);
  const pedidos = { access, generationId: "g-1", revision: 1 };
  // Only `clientes` differs between renders. Copy, revision and filters stay as they are, so the
  // order can be found just because the new names set off another reading.
  const conClientes = (...nombres: string[]) => (
    <ContextoPedidos value={{ estado: "aqui", pedidos }}>
      <ListaDePedidos
        clientes={nombres.map((nombre) => ({ id: "C1", codigo: "C1", nombre }))}
        alAbrir={() => undefined}
      />
    </ContextoPedidos>
  );
  const { rerender } = render(conClientes());
  await screen.findByRole("button", { name: /FV1/ });
  fireEvent.change(screen.getByRole("searchbox"), { target: { value: "trigal" } });
  // Waits for the first search to end empty; the order itself only knows the name La Espiga.
  await screen.findByText("No hay pedidos con estos filtros.");
  // The order is now found through its clienteId C1, which the list of clients calls El Trigal.
  rerender(conClientes("El Trigal"));
  await screen.findByRole("button", { name: /FV1/ });
});

test("whoever comes back from an order finds the search that had led him to it", async () => {
  const access = await newCopy();
  const vendido = { clienteId: "C1", clienteNombre: "La Espiga", fecha: "2026-03-01" };
  const ordenes = {
    P1: { ...vendido, facturaNum: "FV1", estado: "PARCIAL" },
    P2: { ...vendido, facturaNum: "FV2", estado: "FACTURADO" },
  };
  await loadOrders(access.scopeHash, "g-1", ordenes, 1);
  const lista = () =>
    render(
      <ContextoPedidos value={{ estado: "aqui", pedidos: { access, generationId: "g-1", revision: 1 } }}>
        <ListaDePedidos revisa clientes={[]} alAbrir={() => undefined} />
      </ContextoPedidos>,
    );
  const elegido = () => screen.getByRole<HTMLSelectElement>("combobox", { name: "Estado" });
  const primera = lista();
  await screen.findByRole("button", { name: /FV2/ });
  fireEvent.change(elegido(), { target: { value: "POR REVISAR" } });
  // Waits until the filter has taken effect: FACTURADO drops out, PARCIAL stays among those to be
  // reviewed.
  await vi.waitFor(() => expect(screen.queryByRole("button", { name: /FV2/ })).toBeNull());
  // Opening an order is what keeps the search for the next time; unmounting alone doesn't.
  fireEvent.click(await screen.findByRole("button", { name: /FV1/ }));
  primera.unmount();

  const vuelta = lista();
  expect(elegido().value).toBe("POR REVISAR");
  vuelta.unmount();
  lista();
  // The kept search serves one return. The second list was left without opening an order, so the
  // third starts with all states.
  expect(elegido().value).toBe("");
});
