// @vitest-environment happy-dom
import { render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import DialogoVuelta from "./DialogoVuelta";

vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));
// The factory is lifted above the imports, yet it may use `venta`: the call sits in the inner
// function, which runs only on rendering.
vi.mock("../../clientes/usePedidosDeCliente", () => ({
  usePedidosDeCliente: () => ({
    resultado: { pedidos: [venta("FV-1", "C1"), venta("FV-2", "C-1")] },
    fallo: false,
  }),
}));

const venta = (facturaNum: string, clienteId: string) => ({
  id: facturaNum,
  facturaNum,
  clienteId,
  estado: "ENTREGADO",
  total: 3_000,
  items: [{ sku: "ARROZ", nombre: "Arroz", precio: 3_000, unidades: 1, subtotal: 3_000 }],
});

test("nobody gives back what a client with nearly the same code has bought", () => {
  render(
    <DialogoVuelta
      tipo="devolucion"
      clienteId="C1"
      pedidoId=""
      origenId=""
      lineas={[]}
      catalogo={[]}
      listaPrecios=""
      listasEnOrden={[]}
      alAgregar={vi.fn()}
      alCerrar={vi.fn()}
    />,
  );
  // The number stands in the subtitle because a sole remaining invoice is opened without being
  // chosen.
  expect(screen.getByText("Factura FV-1")).toBeTruthy();
  // The faked hook returns both clients' orders, so the dialog itself has to tell "C1" from "C-1".
  expect(screen.queryByText(/FV-2/)).toBeNull();
});
