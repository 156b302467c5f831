// @vitest-environment happy-dom
import { fireEvent, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { normalizeRole } from "#domain/permisos/roles";
import { PermissionsProvider } from "../../auth";
import { subirImagenReducida } from "../../services/imagenReducida";
import { Empresa } from "./Empresa";

// Vitest moves these mocks above the imports, so the component already gets the fake session and
// an upload that the test controls.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));
vi.mock("../../services/imagenReducida", () => ({ subirImagenReducida: vi.fn() }));

/**
 * Holds the permission that the form asks for before it lets anybody edit.
 */
const JEFA = normalizeRole({ id: "jefa", permissions: ["ajustes:editar_empresa"] });

test("the company's data wait for a logo that is still on its way", async () => {
  // The upload's promise stays open until llegar is called, so the time between choosing the file
  // and its arrival can be looked at.
  let llegar: (direccion: string) => void = () => undefined;
  vi.mocked(subirImagenReducida).mockImplementation(() => new Promise((resolve) => (llegar = resolve)));
  const setAppSettings = vi.fn(async () => undefined);
  render(
    <PermissionsProvider roleId="jefa" roles={[JEFA]}>
      <Empresa setAppSettings={setAppSettings} alVolver={() => undefined} />
    </PermissionsProvider>,
  );
  // The name is changed first so that there is something to save. Otherwise the button would be
  // disabled for that reason, and the first expectation would prove nothing about the logo.
  fireEvent.change(await screen.findByLabelText(/^Nombre/), { target: { value: "La Ceiba" } });
  const archivo = new File(["x"], "logo.png", { type: "image/png" });
  fireEvent.change(screen.getByLabelText("Archivo del logo: En facturas y recibos"), {
    target: { files: [archivo] },
  });
  const guardar = screen.getByRole<HTMLButtonElement>("button", { name: "Guardar" });
  expect(guardar.disabled).toBe(true);
  llegar("/logo.webp");
  // The address reaches the form in a later render, so the button has to be polled.
  await expect.poll(() => guardar.disabled).toBe(false);
});
