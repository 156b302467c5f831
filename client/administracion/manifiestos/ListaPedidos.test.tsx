// @vitest-environment happy-dom
import { fireEvent, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { ListaPedidos } from "./ListaPedidos";

test("whoever chooses all sends out what was invoiced, not what is on its way or was delivered already", () => {
  const pedido = (id: string, { enCamino = false, seEntrego = false } = {}) => {
    return { id, factura: id, cliente: id, ciudad: "", fecha: "", total: 1, nota: "", enCamino, seEntrego };
  };
  const alElegir = vi.fn();
  const lista = (elegidos: string[]) => (
    <ListaPedidos
      pedidos={[
        pedido("a"),
        pedido("con transportadora", { enCamino: true }),
        pedido("otra vez", { seEntrego: true }),
        pedido("b"),
      ]}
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
