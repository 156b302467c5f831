// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { actividadEnUso } from "./actividad";
import { devolucionesGuardadas, guardarDevoluciones } from "./devolucionesGuardadas";

// Importing the modules under test brings in the data layer, which gets the fake session here.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

/**
 * A source that has settled with nothing, unless the case says otherwise.
 */
const viva = (estado: { records?: { id: string }[]; loading?: boolean; error?: boolean }) => ({
  records: [],
  loading: false,
  error: false,
  ...estado,
});
const guardada = [{ id: "guardada" }];

// Columns: name of the case, live state, stored records, and what must be shown.
test.each([
  ["what came, also when nothing came", viva({}), guardada, viva({})],
  ["the stored ones while it loads", viva({ loading: true }), guardada, viva({ records: guardada })],
  [
    "the stored ones after a failure, which is told",
    viva({ error: true }),
    guardada,
    viva({ records: guardada, error: true }),
  ],
  [
    "its own last ones after a failure",
    viva({ records: [{ id: "x" }], error: true }),
    guardada,
    viva({ records: [{ id: "x" }], error: true }),
  ],
  ["that it loads, without any", viva({ loading: true }), undefined, viva({ loading: true })],
])("a source shows %s", (_caso, estado, registros, mostrada) => {
  expect(actividadEnUso(estado, registros)).toEqual(mostrada);
});

test("the returns of 300 clients are remembered; the one seen longest ago goes first", () => {
  // Fills the store to its limit, with times from 1000 for C0 to 1299 for C299.
  for (let i = 0; i < 300; i++) guardarDevoluciones(`C${i}`, { count: i, total: 1 }, 1000 + i);
  // Replaces the oldest entry instead of adding one: still 300, but C0 is now the newest and C1,
  // at 1001, the oldest.
  guardarDevoluciones("C0", { count: 9, total: 2 }, 5000);
  // The 301st entry pushes C1 out and leaves C2, at 1002.
  guardarDevoluciones("nuevo", { count: 1, total: 3 }, 6000);
  expect(devolucionesGuardadas("C0")).toEqual({ count: 9, total: 2 });
  expect(devolucionesGuardadas("C1")).toBeNull();
  expect(devolucionesGuardadas("C2")).not.toBeNull();
});
