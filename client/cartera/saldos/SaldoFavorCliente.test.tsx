// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { cleanup, fireEvent, render, screen } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import { PermissionsProvider } from "../../auth";
import { failure, fake, resetFake } from "../../testing/fakeSession";
import CarteraClientesTab from "../CarteraClientesTab";

// Vitest lifts this call above the imports, so the tab already loads with the fake session.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

// Requests kept in the browser outlive a render; without clearing them one test would find the
// pending request of another.
beforeEach(() => {
  resetFake();
  localStorage.clear();
});
const CLIENTE = { id: "C1", codigo: "C1", nombre: "Ana", saldoFavorDisponible: 0 };

function abrir(cliente = CLIENTE): void {
  // Grants registering only, without `contabilidad:ver_cartera`.
  const permissions = ["contabilidad:registrar_saldos_favor"];
  const rol = { id: "saldos", nombre: "Saldos", expenseAccounts: [], permissions };
  render(
    <PermissionsProvider roleId="saldos" roles={[rol]}>
      <CarteraClientesTab clientes={[cliente]} clienteFijoId={cliente.id} />
    </PermissionsProvider>,
  );
}
/**
 * Submits the form directly, without passing through its button.
 */
const enviar = () => fireEvent.submit(screen.getByRole("form", { name: "Saldo a favor" }));
/**
 * Leaves out the history queries, which go through the same fake.
 */
const enviados = () =>
  fake.calls.filter(({ name }) => name === "registrarSaldoFavorCliente").map(({ request }) => request);

test("a balance whose answer was lost is asked for again after a reload, and not registered twice", async () => {
  let perdida = true;
  fake.answer = (name) => {
    // Any other call is taken for the history and gets an empty last page.
    if (name !== "registrarSaldoFavorCliente") return { disponible: 0, movimientos: [], siguiente: "" };
    // An unavailable server leaves the outcome open, so the request stays kept instead of being
    // dropped as refused.
    if (perdida) throw failure("functions/unavailable", "Sin conexión.");
    return { disponible: 50_000, clienteActualizado: { id: "C1" }, repetido: true };
  };
  abrir();
  fireEvent.change(screen.getByLabelText(/Anticipo/), { target: { value: "50.000" } });
  enviar();
  // The missing reason stops this first attempt before anything is sent, so it doesn't count among
  // the calls below.
  await screen.findByText("Completa Anticipo y selecciona un motivo.");
  fireEvent.change(screen.getByLabelText(/Motivo/), { target: { value: "ANTICIPO" } });
  enviar();
  await screen.findByText("Sin conexión. Reintenta para comprobarlo sin duplicarlo.");

  // Unmounting loses the component's state but not the browser's storage, as a reload would.
  cleanup();
  abrir();
  await screen.findByText(/Hay un registro pendiente de confirmar/);
  // Nothing has been typed since: the amount comes from the kept request.
  expect(screen.getByLabelText(/Anticipo/)).toHaveProperty("value", "50.000");
  perdida = false;
  enviar();
  await screen.findByText("El saldo ya estaba registrado; no se duplicó.");
  const [primero, segundo, ...mas] = enviados();
  expect(primero).toMatchObject({ clienteId: "C1", anticipo: 50_000, motivo: "Anticipo recibido" });
  // Equality covers the whole request, requestId included, and the empty rest proves there was no
  // third call.
  expect([segundo, mas]).toEqual([primero, []]);
});

test("what a return left to a client's credit is corrected in its invoice, and the list says in which", async () => {
  const devuelto = { id: "m1", anticipo: 15_400.5, motivo: "Compensación comercial", createdAt: "" };
  const entregado = { ...devuelto, id: "m2", anticipo: 20_000 };
  // Only the first movement names an order and a source document; the second is an ordinary one.
  const movimientos = [{ ...devuelto, pedidoId: "P7", documentoOrigen: "FV-7" }, entregado];
  fake.answer = () => ({ disponible: 35_400.5, movimientos, siguiente: "" });
  abrir({ ...CLIENTE, id: "C2" });
  await screen.findByText("Se corrige en la factura FV-7");
  // Two movements but one button: the one born of an invoice can't be voided here.
  expect(screen.getAllByRole("button", { name: "Anular" }).length).toBe(1);
});
