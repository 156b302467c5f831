// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { conEntrada } from "#domain/configuracion/entradas";
import { LISTAS_DE_AJUSTES } from "#domain/configuracion/listas";
import { fake, resetFake } from "../../testing/fakeSession";
import { cambiarListaDeAjustes } from "./catalogosMaestros";

vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

// The fake's documents and recorded writes are shared by the module, and the test compares the
// whole list of writes.
beforeEach(resetFake);

test("an entry joins a list as it is stored, or what holds while the company has none", async () => {
  const nueva = { id: "n", nombre: "Norte" };
  const { rutas, remuneracion } = LISTAS_DE_AJUSTES;
  fake.documents.configuracion = { maestroRutas: { items: [{ id: "s", nombre: "Sur" }] } };
  await cambiarListaDeAjustes(rutas, (lista) => conEntrada(lista, null, nueva));
  // Nothing is stored for this list, so the change starts from its predefined entries, and these
  // are written along with the new one.
  await cambiarListaDeAjustes(remuneracion, (lista) =>
    conEntrada(lista, null, { id: "r", roleId: "cajero" }),
  );
  // Each change is a write of its own, under the field that its definition names: items for the
  // routes, rules for the pay.
  expect(fake.writes).toEqual([
    [{ path: "configuracion/maestroRutas", data: { items: [{ id: "s", nombre: "Sur" }, nueva] } }],
    [
      {
        path: "configuracion/remuneracionRules",
        data: { rules: [...remuneracion.predeterminada, { id: "r", roleId: "cajero" }] },
      },
    ],
  ]);
});
