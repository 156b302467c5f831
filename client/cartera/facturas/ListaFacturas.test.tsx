// @vitest-environment happy-dom
import { fireEvent, render, screen } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import { PermissionsProvider } from "../../auth";
import { fake, resetFake } from "../../testing/fakeSession";
import CarteraClientesTab from "../CarteraClientesTab";

vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

// Drops the answers set by the test before.
beforeEach(resetFake);

test("a client who has no invoice in one state isn't said to owe nothing", async () => {
  // Apart from the credit history, every query gets empty lists, whatever state is asked for. The
  // two messages can therefore differ only by the state that is chosen.
  fake.answer = (name) =>
    name === "consultarHistorialCreditoCliente"
      ? { movimientos: [], siguiente: "", totalAbonos: 0, totalMovimientos: 0 }
      : { facturas: [], reportes: [], siguiente: "", cliente: null };
  const rol = {
    id: "contabilidad",
    nombre: "Contabilidad",
    expenseAccounts: [],
    permissions: ["contabilidad:ver_cartera"],
  };
  render(
    <PermissionsProvider roleId="contabilidad" roles={[rol]}>
      <CarteraClientesTab clientes={[{ id: "C1", codigo: "C1", nombre: "Ana" }]} clienteFijoId="C1" />
    </PermissionsProvider>,
  );
  await screen.findByText("No hay facturas con cupo reservado ni saldo pendiente para este cliente.");
  // The value has to be one of the options, as the list ignores others. With PAGADA chosen, an
  // empty result says nothing about debts, so the wording about a pending balance has to be gone.
  fireEvent.change(screen.getByLabelText("Estado de facturas de cartera"), { target: { value: "PAGADA" } });
  await screen.findByText("No hay facturas con este estado para este cliente.");
  expect(screen.queryByText(/ni saldo pendiente/)).toBeNull();
});
