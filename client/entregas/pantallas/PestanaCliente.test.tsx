// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { fusionarRemuneracionUsuarios } from "#domain/incentivos/remuneracion";
import { normalizarUsuario } from "../../app/estado/registros";
import { PermissionsProvider } from "../../auth";
import { PanelContext } from "../panel/PanelContext";
import { crearPanel } from "../panel/panel";
import { PestanaCliente } from "./PestanaCliente";

// Vitest lifts both mocks above the imports, so the screen's modules are loaded with the
// replacements already in place.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));
vi.mock("../../clientes/useRutaAsignada", () => ({ useRutaAsignada: () => null }));

test("who corrects an address at the door leaves the client's seller his name", async () => {
  // The client names its seller twice, by name and by the id `vera`, which matches the user below.
  // The session belongs to `carlos`, so a seller field filled from whoever is signed in would read
  // Carlos and fail the test.
  const cliente = { id: "C1", codigo: "C1", nombre: "Rosa", vendedor: "Vera Luna", vendedor_id: "vera" };
  const vera = normalizarUsuario({ id: "vera", username: "vera.luna", displayName: "Vera Luna" });
  const panel = crearPanel({ clienteSeleccionado: "C1", clientesPorCodigo: new Map([["C1", cliente]]) });
  const quien = { id: "carlos", nombre: "Carlos", puedeRegistrar: true };
  render(
    <PermissionsProvider roleId="r" roles={[]}>
      <PanelContext value={{ panel, quien }}>
        <PestanaCliente
          session={{ user: "carlos", displayName: "Carlos", role: "entregador" }}
          clientes={[cliente]}
          adminUsers={fusionarRemuneracionUsuarios([vera], [])}
          onLogout={async () => undefined}
          formasDePago={[]}
          segmentos={[]}
          rutas={[]}
          listasDePrecios={[]}
          canales={[]}
        />
      </PanelContext>
    </PermissionsProvider>,
  );
  // The editor comes through a dynamic import and isn't there after the first render. findBy waits
  // for the field, where getBy would throw at once.
  expect(await screen.findByLabelText(/^Vendedor/)).toHaveProperty("value", "Vera Luna");
});
