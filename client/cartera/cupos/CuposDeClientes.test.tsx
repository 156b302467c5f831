// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { fireEvent, render, screen } from "@testing-library/react";
import { test, vi } from "vitest";
import { PermissionsProvider } from "../../auth";
import CarteraClientesTab from "../CarteraClientesTab";

// Vitest lifts this above the imports, so the tab already gets the fake session when it loads.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

// Both cases render an empty list of clients; only the flag for those still to come differs, and
// it alone decides the message.
test.each([
  ["haven't come yet", true, "Cargando los clientes…"],
  ["are none", false, "No hay clientes disponibles."],
])("clients who %s are told apart", async (_, clientes, dice) => {
  const permissions = ["contabilidad:ver_cartera"];
  const rol = { id: "contabilidad", nombre: "Contabilidad", expenseAccounts: [], permissions };
  render(
    <PermissionsProvider roleId="contabilidad" roles={[rol]}>
      <CarteraClientesTab clientes={[]} porLlegar={{ clientes }} />
    </PermissionsProvider>,
  );
  fireEvent.click(screen.getByRole("button", { name: "Clientes" }));
  // Waits for the text and rejects if it does not appear, so no further assertion is needed.
  await screen.findByText(dice);
});
