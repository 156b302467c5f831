// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { act, fireEvent, render, screen } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import { alertDialogRef } from "../../ui/notifier";
import { ponerBorrador, usePedidosEnCurso } from "./borradores";
import { noVentas } from "./noVentas";
import { PedidosEnCurso } from "./PedidosEnCurso";
import { PorEnviarSolo } from "./PorEnviarSolo";

// Vitest hoists this call above the imports, so the modules loaded there already get the fake
// session.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

/** What the person is asked; he always agrees. */
const preguntas: (string | undefined)[] = [];
// The list of questions is shared by the tests, so it is emptied first; otherwise a title asked in
// one test would show up in the next one's toEqual.
beforeEach(() => {
  preguntas.length = 0;
  const confirm = (_texto: string, alConfirmar?: () => void, _tipo?: string, titulo?: string) => {
    preguntas.push(titulo);
    // The answer is given within the same call, so whatever a confirmed question removes can be
    // checked right after the click.
    alConfirmar?.();
  };
  alertDialogRef.current = { show: vi.fn(), confirm };
});

/**
 * It has a line and no porEnviar, so PedidosEnCurso lists it; with enviado false as well,
 * descartar offers a button for it.
 */
const unBorrador = {
  clienteId: "C1",
  clienteNombre: "Tienda Ana",
  pedidoId: "",
  numEdiciones: 0,
  lineas: [{ sku: "ARZ", nombre: "Arroz", precio: 1000, unidades: 2, subtotal: 2000 }],
  comentario: "",
  pedidoOrigenId: "",
  recompensa: { fidelizacionCupon: "", fidelizacionRecompensa: null },
  creditoUsar: false,
  requestId: "r1",
  enviado: false,
  porEnviar: null,
  cerradoEn: 0,
  devuelto: "",
  guardadoEn: 0,
};

test("an order that was begun for the wrong client is given up at once, unless it may have arrived", () => {
  ponerBorrador("cliente:C1", unBorrador);
  // Only enviado matters here: the row is still listed, but descartar returns undefined for it.
  ponerBorrador("cliente:C2", {
    ...unBorrador,
    clienteId: "C2",
    clienteNombre: "Tienda Luis",
    requestId: "r2",
    enviado: true,
  });
  render(<PedidosEnCurso alAbrir={() => undefined} />);
  // Two rows are shown and one button: the order for C1 can be dropped, the one for C2 can't.
  expect(screen.getAllByRole("button", { name: /^Descartar/ })).toHaveLength(1);
  fireEvent.click(screen.getByRole("button", { name: "Descartar lo que empezaste para Tienda Ana" }));
  expect(preguntas).toEqual(["¿Descartar el pedido?"]);
  // With an empty pedidoId the key comes out as cliente:C1, and only that entry is taken from the
  // store.
  expect(Object.keys(usePedidosEnCurso.getState().borradores)).toEqual(["cliente:C2"]);
});

test("a visit without a sale that only this phone knows is taken back", () => {
  const cuando = { fecha: "2026-03-12", hora: "10:00" } as const;
  const noVenta = { clienteId: "C3", motivo: "Cerrado", comentario: "", requestId: "r3", ...cuando };
  noVentas.guardar({ ...noVenta, clienteNombre: "Tienda Eva" });
  // No clients are needed: the name in the row comes from the stored entry itself.
  render(<PorEnviarSolo clientes={[]} alAbrir={vi.fn()} alAbrirNuevo={vi.fn()} />);
  act(() => fireEvent.click(screen.getByRole("button", { name: "Quitar la no venta de Tienda Eva" })));
  expect(preguntas).toEqual(["¿Quitar la no venta?"]);
  expect(screen.queryByText("Tienda Eva")).toBeNull();
});
