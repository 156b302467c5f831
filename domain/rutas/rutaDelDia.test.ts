/*
 * Checks which of a seller's routes is chosen for one day. Each row gives routes and the id
 * expected, undefined when none qualifies; the last test covers the repeat routes, which come back
 * as a sorted list.
 */
import { expect, test } from "vitest";
import { elegirRutaNormal, esRutaRepaso, type RutaVendedor, rutasRepasoDelDia } from "./rutaDelDia";

const DIA = "2026-03-10";
const ruta = (id: string, campos: RutaVendedor = {}) => ({ id, fecha: DIA, estado: "ACTIVA", ...campos });

// Kind weighs 2 and being at work 1, and the time of change decides between equal sums: an
// optimized active route has 3 against 1, so a later updatedAt can't outrank it.
test.each([
  [
    "the day it holds for, whatever day it was made",
    [ruta("a", { fecha: "2026-03-01", fecha_vigencia: `${DIA}T05:00` })],
    "a",
  ],
  ["no finished one of others", [ruta("a", { estado: "Histórica" })], undefined],
  [
    "a finished one that names the seller",
    [ruta("a", { estado: "COMPLETADA", _matchedByVendorId: true })],
    "a",
  ],
  [
    "the newer kind before the one changed last",
    [ruta("a", { updatedAt: 9 }), ruta("b", { _routeSource: "optimized" })],
    "b",
  ],
  [
    "the one at work before the one changed last",
    [ruta("a", { estado: "ASIGNADA", updatedAt: 9 }), ruta("b")],
    "b",
  ],
  ["the one changed last", [ruta("a", { updatedAt: 8 }), ruta("b", { updatedAt: 9 })], "b"],
  ["no route that only goes over clients again", [ruta("a", { tipoRuta: " repaso " })], undefined],
])("a seller's route is %s", (_caso, rutas, id) => {
  expect(elegirRutaNormal(rutas, DIA)?.id).toBe(id);
});

test("routes that go over clients again come all, in the same order", () => {
  // Both repeat routes are active and of equal rank, so c comes first by its updatedAt of 9; a has
  // no time.
  const rutas = [ruta("a", { es_repaso: true }), ruta("b"), ruta("c", { tipo_ruta: "REPASO", updatedAt: 9 })];
  expect(rutasRepasoDelDia(rutas, DIA).map(({ id }) => id)).toEqual(["c", "a"]);
  expect(esRutaRepaso({ routeType: "Normal" })).toBe(false);
});
