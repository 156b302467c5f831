// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { fireEvent, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { unManifiesto, unPedidoDeRuta } from "../panel/ejemplos";
import { PanelContext } from "../panel/PanelContext";
import { crearPanel } from "../panel/panel";
import { FilaProductoEntrega } from "./FilaProductoEntrega";

vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

// Both rows type the same "10,25". Of 12.5 sold, 10.25 is kept; of 12 sold, the line ends at 12,
// neither cut to 10 nor left at a fraction.
test.each([
  ["by weight, any part", 12.5, 10.25],
  ["by the piece, no part of one", 12, 12],
])("of what was sold %s may stay with the client", (_como, unidades, entregadas) => {
  const panel = crearPanel();
  const items = [{ sku: "QUESO", nombre: "Queso", precio: 20_000, unidades, subtotal: 20_000 * unidades }];
  panel.despachar({
    tipo: "manifiestosRecibidos",
    manifiestos: [unManifiesto({ pedidosIds: ["a"] })],
    confirmados: true,
  });
  panel.despachar({
    tipo: "pedidosRecibidos",
    pedidos: [unPedidoDeRuta("a", { items })],
    confirmados: true,
    momento: 1,
  });
  // The order is taken back from the panel, so the charge is opened with what the panel holds.
  const [pedido] = panel.estado().pedidosRuta;
  if (pedido) panel.despachar({ tipo: "cobroAbierto", pedido });
  const [linea] = panel.estado().cobro?.lineasEntrega ?? [];
  // The optional reads above give undefined when no charge was opened. Throwing stops the test
  // with a plain reason and narrows the type for the row.
  if (!linea) throw new Error("Nothing to deliver.");
  const quien = { id: "carlos", nombre: "Carlos", puedeRegistrar: true };
  // The component draws a table row, which needs a table and a body around it to be valid markup.
  render(
    <PanelContext value={{ panel, quien }}>
      <table>
        <tbody>
          <FilaProductoEntrega linea={linea} posicion={0} pedida={undefined} valor={0} />
        </tbody>
      </table>
    </PanelContext>,
  );
  const campo = screen.getByLabelText("Cantidad entregada de Queso");
  // The comma is the decimal mark, so the first row also shows that "10,25" is read as 10.25.
  fireEvent.input(campo, { target: { value: "10,25" } });
  expect(panel.estado().cobro?.lineasEntrega[0]?.cantidadEntregada).toBe(entregadas);
});
