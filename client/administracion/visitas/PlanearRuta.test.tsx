// @vitest-environment happy-dom
import { act, fireEvent, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { fusionarRemuneracionUsuarios } from "#domain/incentivos/remuneracion";
import { rutaSugerida } from "#domain/visitas/rutaSugerida";
import { fake } from "../../testing/fakeSession";
import { PlanearRuta } from "./PlanearRuta";

// Requests to the backend end up in fake.calls, where the last test reads what was sent.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));
// The stored route is empty and there at once, so the parts for adding clients show as soon as a
// seller is chosen, with no query to wait for.
vi.mock("./useRutaPlaneada", () => ({
  useRutaPlaneada: () => ({ guardada: { version: 0, clientes: [] }, falla: false }),
  useDiasPlaneados: () => [],
}));

const PERSONAS = fusionarRemuneracionUsuarios(
  [{ id: "vera", username: "vera", displayName: "Vera", roleId: "vendedor" }],
  [],
);
/**
 * All three share the route Norte, but C2 is inactive and P1 is a beneficiary of a supplier, which
 * leaves C1 as the one who can be sold to.
 */
const CLIENTES = [
  { id: "C1", codigo: "C1", nombre: "Tienda Sol", ruta: "Norte" },
  { id: "C2", codigo: "C2", nombre: "Tienda Cerrada", ruta: "Norte", activo: false },
  { id: "P1", codigo: "P1", nombre: "Molino", ruta: "Norte", tipo_contacto: "BENEFICIARIO_PROVEEDOR" },
];

// Covers two ways of adding several clients at once: the suggestions, which are worked out here
// from the whole list, and the choice of a route.
test.each<[string, () => void]>([
  [
    "the suggested ones",
    () => fireEvent.click(screen.getByRole("button", { name: "Agregar los sugeridos de hoy" })),
  ],
  [
    "those of a route",
    () => fireEvent.change(screen.getByLabelText("De una ruta"), { target: { value: "Norte" } }),
  ],
])("a seller is sent only to whom he can sell something: %s", (_, agregar) => {
  render(
    <PlanearRuta
      clientes={CLIENTES}
      adminUsers={PERSONAS}
      displayedRoute={rutaSugerida(CLIENTES, "2027-01-04")}
      sinPersonas={false}
      alCerrar={() => undefined}
    />,
  );
  // The buttons and fields for adding clients don't show until there is a seller.
  fireEvent.change(screen.getByLabelText(/^Vendedor/), { target: { value: "vera" } });
  agregar();
  // Each row of the route has its own Quitar button, so their labels tell exactly who got in.
  const quitables = screen.getAllByRole("button", { name: /^Quitar a/ });
  expect(quitables.map((boton) => boton.getAttribute("aria-label"))).toEqual(["Quitar a Tienda Sol"]);
});

test("of two sellers who are called alike the right one gets the route", () => {
  const otra = { id: "vera2", username: "vera.sur", displayName: "Vera", roleId: "vendedor" };
  render(
    <PlanearRuta
      clientes={CLIENTES}
      adminUsers={[...PERSONAS, ...fusionarRemuneracionUsuarios([otra], [])]}
      displayedRoute={[]}
      sinPersonas={false}
      alCerrar={() => undefined}
    />,
  );
  // The username in brackets tells the two apart on screen, and the value is the id, so the choice
  // doesn't rest on the name.
  expect(screen.getByRole<HTMLOptionElement>("option", { name: "Vera (vera.sur)" }).value).toBe("vera2");
});

test("a client who is deleted while his route is planned doesn't stop the others", async () => {
  const abrir = (clientes: typeof CLIENTES) => (
    <PlanearRuta
      clientes={clientes}
      adminUsers={PERSONAS}
      displayedRoute={[]}
      sinPersonas={false}
      alCerrar={() => undefined}
    />
  );
  // C3 is in the first list and not in the second. Choosing Norte puts it in the route with C1,
  // and rendering again with CLIENTES takes it away while the edit still holds its id.
  const borrado = { id: "C3", codigo: "C3", nombre: "Tienda Luna", ruta: "Norte" };
  const { rerender } = render(abrir([borrado, ...CLIENTES]));
  fireEvent.change(screen.getByLabelText(/^Vendedor/), { target: { value: "vera" } });
  fireEvent.change(screen.getByLabelText("De una ruta"), { target: { value: "Norte" } });
  rerender(abrir(CLIENTES));
  // The async act lets the promises started by the click settle before the request is read.
  await act(async () => fireEvent.click(screen.getByRole("button", { name: "Guardar ruta" })));
  expect(fake.calls.at(-1)?.request).toMatchObject({ clientes: ["C1"] });
});
