// @vitest-environment happy-dom
import { fireEvent, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { FormularioVuelta } from "./FormularioVuelta";

vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

test("an exchange says what goes out when the same product isn't sold any more", () => {
  // Stands in for the order that receives the lines, so the test can see what the form hands over.
  const alAgregar = vi.fn();
  // Two units are left, so the one unit typed below is within the limit.
  const arroz = { clave: "a", sku: "ARROZ", nombre: "Arroz", presentacion: "", unidades: 2, precio: 3_000 };
  render(
    <FormularioVuelta
      tipo="cambio"
      productos={[arroz]}
      sustitutosDe={() => [{ sku: "ARROZ-2", nombre: "Arroz nuevo" }]}
      alAgregar={alAgregar}
    />,
  );
  // The selector for the outgoing product is drawn only once some units come back, so this has to
  // precede looking for it.
  fireEvent.change(screen.getByLabelText("Unidades de Arroz que vuelven"), { target: { value: "1" } });
  // Nothing has been chosen yet: the first substitute is shown as the proposal.
  expect(screen.getByRole("button", { name: "Producto que se entrega por Arroz" }).textContent).toContain(
    "Arroz nuevo",
  );
  fireEvent.change(screen.getByLabelText("Motivo *"), { target: { value: "Vencido" } });
  fireEvent.click(screen.getByRole("button", { name: "Agregar al pedido" }));
  // The untouched proposal is what goes out, in the same quantity as comes back.
  expect(alAgregar).toHaveBeenCalledWith([expect.objectContaining({ sku: "ARROZ-2", unidades: 1 })]);
});
