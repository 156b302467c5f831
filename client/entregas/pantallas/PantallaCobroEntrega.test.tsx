// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { fireEvent, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { unManifiesto, unPedidoDeRuta } from "../panel/ejemplos";
import { PanelContext, useEstadoPanel } from "../panel/PanelContext";
import { crearPanel } from "../panel/panel";
import { PantallaCobroEntrega } from "./PantallaCobroEntrega";

// Hoisted above the imports, so the panel's modules load with the fake session.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

const CUENTAS = { cuentas: [], cargando: false, error: "", recargar: () => undefined };

/**
 * Subscribes to the cobro, so every dispatched change reaches the screen as a fresh prop. Until a
 * cobro is open it renders nothing.
 */
function Puerta() {
  const cobro = useEstadoPanel((estado) => estado.cobro);
  return cobro && <PantallaCobroEntrega cobro={cobro} cuentasRecaudo={CUENTAS} />;
}

// Three units at 8,900 make 26,700, more than the balance of 19,600, so there is nothing to tell.
// Two make 17,800, less than the balance, which then stays whole for another purchase, and the
// notice must appear.
test("a client who pays more for less hears where his credit balance is", () => {
  const panel = crearPanel();
  const items = [{ sku: "CAFE", nombre: "Café", precio: 8_900, unidades: 3, subtotal: 26_700 }];
  const pedido = unPedidoDeRuta("a", { items, saldoFavorAplicado: 19_600 });
  panel.despachar({
    tipo: "manifiestosRecibidos",
    manifiestos: [unManifiesto({ pedidosIds: ["a"] })],
    confirmados: true,
  });
  panel.despachar({ tipo: "pedidosRecibidos", pedidos: [pedido], confirmados: true, momento: 1 });
  // Read only after both the manifest that lists order "a" and the order itself were dispatched.
  const [enRuta] = panel.estado().pedidosRuta;
  if (enRuta) panel.despachar({ tipo: "cobroAbierto", pedido: enRuta });
  render(
    <PanelContext value={{ panel, quien: { id: "carlos", nombre: "Carlos", puedeRegistrar: true } }}>
      <Puerta />
    </PanelContext>,
  );
  const suSaldo = /^Su saldo a favor de .* le queda completo/;
  const recibe = (unidades: string) =>
    fireEvent.input(screen.getByLabelText("Cantidad entregada de Café"), { target: { value: unidades } });
  expect(screen.queryByText(suSaldo)).toBeNull();
  recibe("2");
  screen.getByText(suSaldo);
  // With nothing delivered there is nothing to pay, and a word about the unused balance would be
  // out of place.
  recibe("0");
  expect(screen.queryByText(suSaldo)).toBeNull();
});
