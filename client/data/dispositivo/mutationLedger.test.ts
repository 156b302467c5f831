/*
 * Checks how confirmed writes of this device are laid over loaded records until the server's
 * events catch up. `write` records a local change, `server` delivers an event and `load` shows
 * what a page would then see. Each test starts with a freshly imported module, so nothing is left
 * in memory, but the in-memory database stays. That is why a test takes a collection that no other
 * has used.
 */
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import type { Coleccion } from "#domain/colecciones";
import { type Fields, Timestamp } from "#domain/documents";

type Ledger = typeof import("./mutationLedger");
let ledger: Ledger;

/** The same device after a reload, or in another tab. */
async function newPage(): Promise<Ledger> {
  // The next import evaluates the module anew, so it knows only what was stored in the database.
  vi.resetModules();
  return import("./mutationLedger");
}

beforeEach(async () => {
  ledger = await newPage();
});

const COLLECTIONS: Coleccion[] = [
  ...(["pedidos", "clientes", "productos", "ofertas", "rutas", "usuarios", "roles"] as const),
  ...(["pos_cajas", "clientes_visitas", "facturas_compra", "gastos_generales", "devoluciones"] as const),
];

/** Every test has a collection of its own. */
function prueba() {
  // Taken from the end and never put back. Each row of a `test.each` uses one up as well.
  const collection = COLLECTIONS.pop();
  if (!collection) throw new Error("There are more tests than collections.");
  return {
    collection,
    // `rest` comes last so that a test can turn the upsert into a removal.
    write: (data: object, versionMillis: number, rest = {}) =>
      ledger.recordLocalMutation({ collection, id: "P1", type: "upsert", data, versionMillis, ...rest }),
    // True when the ledger lets the event through, false when it holds it back.
    server: (data: Fields, versionMillis: number, type: "modified" | "removed" = "modified") =>
      ledger.acknowledgeServerChanges(collection, [{ id: "P1", data, type, versionMillis }]).length === 1,
    // Null stands for a load that didn't find the record. `since` is the version up to which the
    // load is already complete.
    load: async (data: Fields | null, since = 0, page = ledger) =>
      page.applyPendingMutations(collection, data ? [{ id: "P1", data }] : [], since),
  };
}

test("a confirmed write lies over every load until the server's own event has come, also after a reload", async () => {
  const { write, load, server } = prueba();
  await write({ estado: "EN RUTA", nada: undefined }, 1000);
  const copia = { estado: "PENDIENTE", total: 5 };
  expect(await load(copia)).toEqual([{ id: "P1", data: { estado: "EN RUTA", total: 5 } }]);
  const reloaded = await newPage();
  expect(await load(copia, 0, reloaded)).toEqual([{ id: "P1", data: { estado: "EN RUTA", total: 5 } }]);

  expect(server({ estado: "ENTREGADO" }, 1001)).toBe(true);
  // The event at 1001 is newer than a load complete up to 1000, so it replaces the whole record
  // and `total` goes. A load complete up to 1001 is left as it came.
  expect(await load(copia, 1000)).toEqual([{ id: "P1", data: { estado: "ENTREGADO" } }]);
  expect(await load(copia, 1001)).toEqual([{ id: "P1", data: copia }]);
});

// The write has version 1000. An older event passes only if it shows the written state; an equal
// version passes whatever it says. The same `id` and the same times are no proof that the event
// carries the write.
test.each<[string, Fields, number, boolean]>([
  ["an older, different state", { estado: "PENDIENTE" }, 900, false],
  ["an older event that carries the write", { estado: "EN RUTA", extra: 1 }, 900, true],
  ["a state as new as the write", { estado: "PENDIENTE" }, 1000, true],
  ["an event that has only times in common", { id: "P1", updatedAt: new Timestamp(1, 0) }, 900, false],
])("while a write waits for its event, %s", async (_name, data, version, accepted) => {
  const { write, server } = prueba();
  await write({ id: "P1", estado: "EN RUTA", updatedAt: new Timestamp(1, 0) }, 1000);
  expect(server(data, version)).toBe(accepted);
});

test("a removal waits for a removal", async () => {
  const { write, server, load } = prueba();
  await write({}, 1000, { type: "removed" });
  expect(await load({ estado: "X" })).toEqual([]);
  expect(server({ estado: "X" }, 900)).toBe(false);
  // Older than the write, yet accepted, because it is the removal that was waited for.
  expect(server({}, 900, "removed")).toBe(true);
});

test("an older write than the state in force is ignored, and listeners hear only of what counts", async () => {
  const { collection, write, server } = prueba();
  const heard: string[] = [];
  const stop = ledger.subscribeConfirmedMutations(collection, ({ data }) => heard.push(String(data.estado)));
  await write({ estado: "A" }, 500);
  server({ estado: "B" }, 1000);
  await write({ estado: "C" }, 800);
  // A version equal to the one in force still counts, while 800 came too late. The server's own
  // `B` isn't announced to these listeners.
  await write({ estado: "D" }, 1000);
  stop();
  await write({ estado: "E" }, 1100);
  expect(heard).toEqual(["A", "D"]);
});

test("of two tabs neither loses the other's writes", async () => {
  const { collection, load } = prueba();
  const other = await newPage();
  // Both pages have read the empty ledger before either writes, so a page that stored only what it
  // remembers would drop the other's entry.
  await Promise.all([ledger.readConfirmedMutations(collection), other.readConfirmedMutations(collection)]);
  const write = (page: Ledger, id: string) =>
    page.recordLocalMutation({ collection, id, type: "upsert", data: { id }, versionMillis: 10 });
  await Promise.all([write(ledger, "A"), write(other, "B")]);
  const ids = (await load(null, 0, await newPage())).map(({ id }) => id);
  expect(ids.sort()).toEqual(["A", "B"]);
});

test("the device keeps what it has written itself, for a week, and not what others write all day", async () => {
  const { collection, write } = prueba();
  ledger.acknowledgeServerChanges(collection, [
    { id: "DE OTROS", data: { n: 1 }, type: "modified", versionMillis: 1000 },
  ]);
  await write({ n: 1 }, 1000);
  const stored = async () =>
    (await (await newPage()).readConfirmedMutations(collection)).map(({ id, acknowledged }) => [
      id,
      acknowledged,
    ]);
  expect(await stored()).toEqual([["P1", false]]);
  ledger.acknowledgeServerChanges(collection, [
    { id: "P1", data: { n: 2 }, type: "modified", versionMillis: 2000 },
  ]);
  // Acknowledging isn't awaited, so the database may follow a little later.
  await expect.poll(() => stored()).toEqual([["P1", true]]);

  // Eight days on, the entry is gone. Its age can't be counted from its version: 2000 is long
  // past, and yet it was still there a moment ago.
  vi.spyOn(Date, "now").mockReturnValue(Date.now() + 8 * 86_400_000);
  expect(await stored()).toEqual([]);
  vi.restoreAllMocks();
});
