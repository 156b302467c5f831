// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { PERMISSION_CATALOG } from "#domain/permisos/catalogo";
import { permisoQueFalta } from "#domain/permisos/modulos";
import { holdsAny } from "#domain/permisos/permisos";
import { PERMISOS_SIN_PANTALLA } from "#domain/permisos/sinPantalla";
import { entradasVisibles } from "./pantallas";

// Vitest moves this call above the imports, so `pantallas` already loads with the fake session.
vi.mock("../data/backendSession", () => import("../testing/fakeSession"));

/**
 * Counts the entries that these rights open. The tests compare it with the count for no rights at
 * all, which needn't be zero.
 */
const abiertosCon = (...permissions: string[]) =>
  entradasVisibles((pedidos) => holdsAny({ permissions }, pedidos)).length;

test("tills are set up by whoever may also come to them", () => {
  const sinNada = abiertosCon();
  expect(abiertosCon("pos:administrar")).toBe(sinNada);
  expect(abiertosCon("pos:administrar", "pos:ver")).toBe(sinNada + 1);
});

test("every right opens a module of the office, alone or together with the one that its role form names", () => {
  const sinNada = abiertosCon();
  const perdidos = PERMISSION_CATALOG.map(({ id }) => id)
    // Everybody has "Notificaciones", where activities are; the till opens from the first screen.
    .filter((id) => !PERMISOS_SIN_PANTALLA.includes(id) && !/^(crm|pos):/.test(id))
    .filter((id) => {
      const falta = permisoQueFalta(id, [id]);
      // A right is lost if it opens nothing more by itself and nothing more together with the one
      // that `permisoQueFalta` names; an empty name means that there is no other to try.
      return abiertosCon(id) === sinNada && (falta === "" || abiertosCon(id, falta) === sinNada);
    });
  expect(perdidos).toEqual([]);
});
