// @vitest-environment happy-dom
import { fireEvent, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import type { PropsOficina } from "../../app/modulos";
import { CambiarEntregador } from "./CambiarEntregador";

// Vitest moves this above the imports, so the dialog loads with the fake session already in place.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

/**
 * He holds the route and is also the only one who may carry any, so the list is empty as soon as
 * he can't get it back.
 */
const CARLOS = {
  id: "carlos",
  displayName: "Carlos Ruiz",
  encargos: ["RUTAS"],
} as PropsOficina["adminUsers"][number];
const RUTA = { id: "ruta", estado: "EN_CURSO", entregadorId: "carlos", entregadorNombre: "Carlos Ruiz" };

test("a route isn't given back as not begun once its delivery person has been at a door", () => {
  const dialogo = (visitados: number) => (
    <CambiarEntregador ruta={RUTA} visitados={visitados} adminUsers={[CARLOS]} alCerrar={() => undefined} />
  );
  // The rerender keeps the dialog's state: "carlos" stays chosen while the visits go from 0 to 1,
  // and the choice must stop counting.
  const { rerender } = render(dialogo(0));
  fireEvent.change(screen.getByLabelText(/^Nuevo entregador/), { target: { value: "carlos" } });
  expect(screen.getByText(/^La ruta queda sin empezar/)).toBeTruthy();
  rerender(dialogo(1));
  expect(screen.getByText(/^La ruta se cierra con lo que Carlos Ruiz ya visitó/)).toBeTruthy();
  expect(screen.getByRole<HTMLButtonElement>("button", { name: "Cambiar" }).disabled).toBe(true);
  // An assertion by itself, as getByText throws when nothing matches.
  screen.getByText(/^Nadie más puede llevar rutas/);
});
