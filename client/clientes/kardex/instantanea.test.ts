/*
 * Runs the snapshot module against an in-memory IndexedDB and a fake session. The helpers fill the
 * device with confirmed orders and activity; the tests then move the clock, the user or the
 * revision and look at whether the snapshot still holds.
 */
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import { DIA_MS } from "#domain/tiempo";
import { scopedStorageKey } from "../../data";
import { replaceClientActivitySource } from "../../data/dispositivo/clientActivityStore";
import { confirmCheckpoint } from "../../data/pedidos/almacen";
import { loadOrders } from "../../data/pedidos/ejemplos";
import { backendAuth, backendProjectId, fake, resetFake } from "../../testing/fakeSession";
import { KARDEX_ACTIVITY_SOURCES, loadClientKardex, peekClientKardex, saveClientKardex } from "./instantanea";

// Vitest hoists this above the imports, so the module under test gets the fake session from the
// start.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

let scopeHash: string;
let tests = 0;

beforeEach(() => {
  resetFake();
  // Just Date is faked: the real timers must go on running, since the fake IndexedDB needs them to
  // finish its requests.
  vi.useFakeTimers({ toFake: ["Date"], now: Date.parse("2026-03-10T12:00:00Z") });
  tests += 1;
  // A new hash for each test, such as 63 zeros and a 1 for the first, keeps snapshots left in the
  // module's memory from being found by the next.
  scopeHash = tests.toString(16).padStart(64, "0");
});

const PEDIDOS = {
  P1: { clienteId: "C-1", fecha: "2026-03-01", total: 5000, items: [{ sku: "A", qty: 2 }] },
  P2: { clienteId: "C2", fecha: "2026-03-02", total: 9000, items: [] },
};

async function dispositivo({ revision = 7 } = {}) {
  await loadOrders(scopeHash, "g-1", PEDIDOS, revision);
  await confirmCheckpoint(scopeHash, "pedidos", "g-1", revision);
  await confirmarActividad("v1");
}

async function confirmarActividad(visita: string) {
  for (const { fuente, cacheKey } of KARDEX_ACTIVITY_SOURCES) {
    // Must be put together as leerActividad does it, or the checkpoints would not be found.
    const origen = [backendProjectId, backendAuth.currentUser?.uid, scopedStorageKey(cacheKey)].join(":");
    // The other three sources are confirmed as empty: without a checkpoint for all four there
    // would be no snapshot. The lower-case code shows that case doesn't matter.
    const registros = fuente === "visits" ? [{ id: visita, clienteCodigo: "c-1" }] : [];
    await replaceClientActivitySource(origen, registros, { confirmedAt: Date.now() });
  }
}

const visitas = async () => (await loadClientKardex(scopeHash, "C-1"))?.activity.visits.map(({ id }) => id);

test("a client's orders and visits are gathered, and found at once afterwards", async () => {
  await dispositivo();
  const instantanea = await loadClientKardex(scopeHash, "C-1", [" c-1", "C-1"]);
  expect(instantanea).toMatchObject({
    identifiers: ["C-1"],
    revision: 7,
    orders: [{ id: "P1", estado: "Facturado", items: [{ sku: "A" }] }],
    activity: { visits: [{ id: "v1" }], returns: [] },
  });
  // Identity, not equality: the very object from memory is expected. Both names given above come
  // down to C-1, as does c-1 here.
  expect(peekClientKardex(scopeHash, "C-1", null, ["c-1"])).toBe(instantanea);
  expect(peekClientKardex(scopeHash, "C-1", null, ["C-1", "900"])).toBeNull();
  fake.uid = "uid-2";
  expect(peekClientKardex(scopeHash, "C-1")).toBeNull();
});

test("two days later the visits are read again", async () => {
  await dispositivo();
  await loadClientKardex(scopeHash, "C-1");
  // One millisecond short of two days the stored visits still count, though v2 is already
  // confirmed. At exactly two days they no longer do.
  vi.setSystemTime(Date.now() + 2 * DIA_MS - 1);
  await confirmarActividad("v2");
  expect(await visitas()).toEqual(["v1"]);
  vi.setSystemTime(Date.now() + 1);
  expect(await visitas()).toEqual(["v2"]);
});

test.each([
  ["orders that no server has confirmed for a week", async () => vi.setSystemTime(Date.now() + 7 * DIA_MS)],
  ["nobody signed in", async () => Object.assign(fake, { uid: "" })],
])("%s are no history", async (_caso, cambiar) => {
  await dispositivo();
  await cambiar();
  expect(await loadClientKardex(scopeHash, "C-1")).toBeNull();
});

test("seven names are too many, and a scope is 64 small digits", async () => {
  await dispositivo();
  // Seven different names, one above the limit; duplicates would have been merged before counting.
  expect(await loadClientKardex(scopeHash, "C-1", ["1", "2", "3", "4", "5", "6", "7"])).toBeNull();
  expect(await loadClientKardex(scopeHash.slice(1), "C-1")).toBeNull();
});

test("what was worked out is kept for the present state of the orders only", async () => {
  await dispositivo();
  const instantanea = await loadClientKardex(scopeHash, "C-1");
  if (!instantanea) throw new Error("No hay instantánea.");
  const sugerencias = { suggestions: [{ sku: "B", nombre: "Café", cnt: 3 }], suggestionsRevision: 7 };
  // The checkpoint stands at 7, so a snapshot of revision 6 is dropped without touching memory.
  await saveClientKardex({ ...instantanea, ...sugerencias, revision: 6 });
  expect(peekClientKardex(scopeHash, "C-1")).toBe(instantanea);
  await saveClientKardex({ ...instantanea, ...sugerencias });
  expect(peekClientKardex(scopeHash, "C-1")).toMatchObject(sugerencias);
});
