// @vitest-environment happy-dom
import { act, fireEvent, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { normalizeRole } from "#domain/permisos/roles";
import { PermissionsProvider } from "../../auth";
import { failure, fake } from "../../testing/fakeSession";
import { FormularioRol } from "./FormularioRol";

// Vitest lifts this above the imports, so the form and its services already load with the fake
// session in place of the real one.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

// Sends a role whose answer is lost, lets that role turn up in the list, changes it and sends it
// again. The second sending must reach the same role.
test("a role whose answer was lost is one role, as it was sent last", async () => {
  const jefa = normalizeRole({ id: "jefa", nombre: "Jefa", permissions: ["admin:full_access"] });
  const alCerrar = vi.fn();
  // Takes further roles, so that a rerender can play the list arriving from outside while the form
  // keeps its state.
  const formulario = (...otros: object[]) => (
    <PermissionsProvider roleId="jefa" roles={[jefa]}>
      <FormularioRol
        rol={null}
        roles={[jefa, ...otros.map(normalizeRole)]}
        personas={[]}
        alCerrar={alCerrar}
      />
    </PermissionsProvider>
  );
  const { rerender } = render(formulario());
  const escribir = (etiqueta: RegExp, value: string) =>
    fireEvent.change(screen.getByLabelText(etiqueta), { target: { value } });
  // Awaiting act lets the promises of the save settle before anything is expected.
  const crear = () => act(async () => fireEvent.click(screen.getByRole("button", { name: "Crear rol" })));
  escribir(/^Nombre/, "Preventa");
  escribir(/^Dónde trabaja/, "vendedor");
  fake.loseAnswer = failure("unavailable", "No hay conexión.");
  await crear();
  expect(screen.getByRole("alert").textContent).toBe("No hay conexión.");

  rerender(formulario({ id: "vendedor", nombre: "Preventa" }));
  fireEvent.click(screen.getByRole("switch", { name: "Ver Clientes" }));
  await crear();
  expect(alCerrar).toHaveBeenCalledOnce();
  // Compares the whole collection: a second role under another id would fail here, and so would
  // the first sending's permissions, which lacked clientes:ver.
  expect(fake.documents.roles).toEqual({
    vendedor: expect.objectContaining({ nombre: "Preventa", permissions: ["clientes:ver"] }),
  });
});
