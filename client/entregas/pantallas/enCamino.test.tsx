// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { act, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { unManifiesto, unPedidoDeRuta } from "../panel/ejemplos";
import { PanelContext } from "../panel/PanelContext";
import { crearPanel } from "../panel/panel";
import { PantallaCobroEntrega } from "./PantallaCobroEntrega";

vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

test("what is on its way can't be changed at the door any more: it would be booked as it was sent", () => {
  // One panel lives through the whole test, so what is locked at one door is still known after a
  // visit to another.
  const panel = crearPanel();
  const quien = { id: "carlos", nombre: "Carlos", puedeRegistrar: true };
  const pedidos = ["a", "b", "c"].map((id) => unPedidoDeRuta(id));
  panel.despachar({ tipo: "manifiestosRecibidos", manifiestos: [unManifiesto()], confirmados: true });
  panel.despachar({ tipo: "pedidosRecibidos", pedidos, confirmados: true, momento: 1 });
  // Opens the charge of the order at that place before the markup is built, so the dispatch
  // happens outside React's rendering. The key makes each door a fresh mount.
  const puerta = (lugar: number) => {
    const pedido = panel.estado().pedidosRuta[lugar];
    if (pedido) panel.despachar({ tipo: "cobroAbierto", pedido });
    const { cobro } = panel.estado();
    return (
      <PanelContext value={{ panel, quien }}>
        {cobro && (
          <PantallaCobroEntrega
            key={lugar}
            cobro={cobro}
            cuentasRecaudo={{ cuentas: [], cargando: false, error: "", recargar: () => undefined }}
          />
        )}
      </PanelContext>
    );
  };
  // The lock sits on the fieldset around the quantity, so the field's own `disabled` wouldn't show
  // it. With no fieldset found, the comparison gives false.
  const cerrada = () =>
    screen.getByLabelText("Cantidad entregada de Arroz").closest("fieldset")?.disabled === true;
  const { rerender } = render(puerta(0));
  expect(cerrada()).toBe(false);
  // Only order `a` is sent. act lets React draw the change before the check.
  act(() => panel.despachar({ tipo: "envioIniciado", pedidoId: "a" }));
  expect(cerrada()).toBe(true);
  // The next client needn't wait for it.
  rerender(puerta(1));
  expect(cerrada()).toBe(false);
  // The screen was mounted anew, so the lock has to come from the panel's state.
  rerender(puerta(0));
  expect(cerrada()).toBe(true);
  // A failed sending opens the door again for changes.
  act(() => panel.despachar({ tipo: "envioFallido" }));
  expect(cerrada()).toBe(false);
});
