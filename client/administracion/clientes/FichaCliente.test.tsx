// @vitest-environment happy-dom
import { act, render, screen } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import { cambiar } from "../../app/estado/raiz";
import { PermissionsProvider } from "../../auth";
import { abrirOficina } from "../../testing/oficina";
import FichaCliente from "./FichaCliente";

// Vitest hoists these mocks above the imports, so FichaCliente already gets the replacements when
// it loads.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));
// A bare input takes the place of the editor: its textbox role is how the first test sees whether
// a form is on screen.
vi.mock("../../clientes/editor/ClientesView", () => ({ ClientesView: () => <input /> }));

// With void the hook returns undefined; Vitest would run a returned function as cleanup.
beforeEach(() => void abrirOficina());
const cliente = (codigo: string) => ({ id: codigo, codigo, nombre: `Tienda ${codigo}` });
const permissions = ["clientes:editar", "pedidos:ver"];
const OFICINA = { id: "oficina", nombre: "Oficina", expenseAccounts: [], permissions };

test("a client whom somebody else deletes doesn't leave an empty form for a new one", () => {
  cambiar("bases", { clientes: [cliente("C1"), cliente("C2")] });
  cambiar("vistas", { vistaAdministrativa: "CLIENTES_EDIT", clienteSeleccionadoId: "C1" });
  render(
    <PermissionsProvider roleId="oficina" roles={[OFICINA]}>
      <FichaCliente />
    </PermissionsProvider>,
  );
  screen.getByRole("textbox");
  // C2 stays in the list on purpose. With no clients at all the screen would say that it is still
  // loading, not that the client is gone.
  act(() => cambiar("bases", { clientes: [cliente("C2")] }));
  screen.getByText("Este cliente ya no existe.");
  expect(screen.queryByRole("textbox")).toBeNull();
});

// The last row has the same contact type as the second, but its two invoices make him somebody who
// was a client, so the button returns.
test.each([
  ["a client", {}, 1],
  ["a provider", { tipo_contacto: "BENEFICIARIO_PROVEEDOR" }, 0],
  ["a provider who bought here once", { tipo_contacto: "BENEFICIARIO_PROVEEDOR", numeroFacturas: 2 }, 1],
])("the record of %s leads to the invoices that he has", (_quien, campos, cuantos) => {
  cambiar("bases", { clientes: [{ ...cliente("C1"), ...campos }] });
  cambiar("vistas", { vistaAdministrativa: "CLIENTES_EDIT", clienteSeleccionadoId: "C1" });
  render(
    <PermissionsProvider roleId="oficina" roles={[OFICINA]}>
      <FichaCliente />
    </PermissionsProvider>,
  );
  // queryAllByRole gives an empty array where getAllByRole would throw, so zero buttons can be
  // expected too.
  expect(screen.queryAllByRole("button", { name: "Facturas" })).toHaveLength(cuantos);
});
