// @vitest-environment happy-dom
import { fireEvent, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import type { Fields } from "#domain/documents";
import { sumarDias } from "#domain/tiempo";
import type { BackendQuery } from "../../backend";
import { backendDb } from "../../testing/fakeSession";
import { ListaPedidos } from "./ListaPedidos";
import { usePedidosPorDespachar } from "./usePedidosPorDespachar";

// Vitest hoists this above the imports, so the modules under test load the fake session from the
// start.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

/**
 * The paging props of a list with nothing older to load.
 */
const COMPLETA = { hayMas: false, cargandoMas: false, alCargarMas: () => undefined };

test("whoever chooses all sends out what was invoiced, not what is on its way or was delivered already", () => {
  const pedido = (id: string, { enCamino = false, seEntrego = false } = {}) => {
    return {
      id,
      factura: id,
      cliente: id,
      clienteId: id,
      ciudad: "",
      fecha: "",
      total: 1,
      nota: "",
      enCamino,
      seEntrego,
    };
  };
  const alElegir = vi.fn();
  // A function of the selection, because the list holds none itself: alElegir is a bare mock that
  // changes nothing, so the test has to render again with the ids it wants marked.
  const lista = (elegidos: string[]) => (
    <ListaPedidos
      pedidos={[
        pedido("a"),
        pedido("con transportadora", { enCamino: true }),
        pedido("otra vez", { seEntrego: true }),
        pedido("b"),
      ]}
      {...COMPLETA}
      falla={false}
      sinAcceso={false}
      elegidos={elegidos}
      bloqueada={false}
      alElegir={alElegir}
      alReintentar={() => undefined}
    />
  );
  const { rerender } = render(lista([]));
  fireEvent.click(screen.getByRole("button", { name: "Elegir todos" }));
  expect(alElegir).toHaveBeenLastCalledWith(["a", "b"]);
  rerender(lista(["con transportadora", "a", "b"]));
  fireEvent.click(screen.getByRole("button", { name: "Quitar todos" }));
  expect(alElegir).toHaveBeenLastCalledWith([]);
});

/**
 * A hook needs a component to run in; this one joins the real hook to the real list, so that
 * paging and search are tested together.
 */
function Lista() {
  const { cargarMas, reintentar, ...lista } = usePedidosPorDespachar();
  const acciones = { alCargarMas: cargarMas, alReintentar: reintentar, alElegir: () => undefined };
  return <ListaPedidos {...lista} {...acciones} elegidos={[]} bloqueada={false} />;
}

test("whoever looks for an order that has waited for long finds it, however many came after it", async () => {
  // Built from old to new: index 0 is FV1000 of 2026-01-01, and index 500 is FV1500, the latest.
  const pedidos = Array.from({ length: 501 }, (_, i) => ({
    id: `P-${i}`,
    data: { facturaNum: `FV${1000 + i}`, estado: "FACTURADO", fecha: sumarDias("2026-01-01", i) },
  }));
  // Stands in for the backend's listener. A filter matches when its array holds the field's value,
  // a missing field counting as null; a filter whose value isn't an array matches nothing.
  const escuchar = (
    { collection, filters = [], limit }: BackendQuery,
    alLlegar: (hallados: object) => void,
  ) => {
    const hallados = (collection === "pedidos" ? pedidos : []).filter(({ data }: { data: Fields }) =>
      filters.every(({ field, value }) => Array.isArray(value) && value.includes(data[field] ?? null)),
    );
    // Reversing puts the newest first, so the limit cuts off the oldest. The microtask delivers
    // after listen has returned its unsubscribe function, as an answer from a server would.
    queueMicrotask(() => alLlegar({ documents: hallados.toReversed().slice(0, limit) }));
    return () => undefined;
  };
  vi.spyOn(backendDb, "listen").mockImplementation(escuchar as typeof backendDb.listen);
  render(<Lista />);
  await screen.findByRole("checkbox", { name: "Elegir FV1500" });
  fireEvent.change(screen.getByRole("searchbox"), { target: { value: "FV1000" } });
  // The search covers just what has been loaded, so the text must speak of the most recent orders
  // as long as older ones remain.
  screen.getByText("Ninguno de los pedidos más recientes coincide con la búsqueda.");
  fireEvent.click(screen.getByRole("button", { name: "Pedidos más antiguos" }));
  await screen.findByRole("checkbox", { name: "Elegir FV1000" });
  // Once the 501 have arrived nothing older is left to ask for, and the button has to go.
  expect(screen.queryByRole("button", { name: "Pedidos más antiguos" })).toBeNull();
});
