/*
 * Runs the local store of orders against an IndexedDB in memory, which this import installs as a
 * global. The tests follow the life of a generation: it is opened as provisional, filled in
 * pieces, activated once count and checksum match, and then moved on by deltas that advance its
 * checkpoint. `loadOrders` brings one to the active state in a single call. All tests share one
 * database, so only the scope in each key keeps them apart.
 */
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import { DIA_MS } from "#domain/tiempo";
import {
  activateGeneration,
  confirmCheckpoint,
  discardProvisionalGeneration,
  importOrdersChunk,
  openProvisionalGeneration,
  purgeEarlierImports,
  purgeLocalScope,
  purgeOtherScopes,
  readActiveGeneration,
  readCheckpoint,
} from "./almacen";
import { forgetChangesUpTo, listOrderChanges } from "./cambios";
import { openLocalFirstDb } from "./conexion";
import { applyOrderDeltas } from "./deltas";
import { DIGEST, deltaOf, loadOrders, manifestOf, splitOrders } from "./ejemplos";
import { ALIASES, HEADERS, LINES } from "./esquema";
import { queryOrders, readOrderDetail } from "./lecturas";
import { indexRange } from "./rangos";
import type { OrderDelta } from "./registros";

let scopes = 0;
let scope = "";

/** Each test has a copy of its own in the one database, as users of one device have. */
beforeEach(() => {
  scopes += 1;
  // The number is padded to 64 characters, the length of the scopes that tests build by repeating
  // one digit. The two kinds can't collide.
  scope = String(scopes).padStart(64, "0");
});

async function allIds(generationId: string): Promise<string[]> {
  // The empty prefix covers the whole generation, and the limit is far above what any test loads.
  const range = indexRange(scope, generationId, []);
  const headers = await queryOrders(scope, generationId, { index: "by_date", range, limit: 100 });
  return headers.map(({ id }) => id);
}

test("a whole import takes the place of the one before, which stays until the copy is purged", async () => {
  await loadOrders(scope, "g-1", { A: { fecha: "2026-01-01" } }, 4);
  await loadOrders(scope, "g-2", { B: { fecha: "2026-01-01" }, C: { fecha: "2026-01-02" } }, 9);
  expect(await readActiveGeneration(scope, "pedidos")).toMatchObject({
    generationId: "g-2",
    status: "active",
  });
  const checkpoint = await readCheckpoint(scope, "pedidos");
  expect(checkpoint).toMatchObject({ generationId: "g-2", position: { streamId: "p-1", sequence: 9 } });
  // An import alone doesn't count as confirmed by the server: `confirmCheckpoint` sets this field.
  expect(checkpoint?.serverConfirmedAt).toBeUndefined();
  expect(await allIds("g-2")).toEqual(["B", "C"]);
  // Once replaced, a generation can no longer be queried: the read is refused instead of giving
  // old orders. Nor can its id be opened for another import.
  await expect(allIds("g-1")).rejects.toThrow("Transacción local cancelada.");
  await expect(openProvisionalGeneration(scope, manifestOf("g-1", 1, 4), HEADERS)).rejects.toThrow(
    "La generación existente no coincide con el manifest.",
  );

  const other = scope;
  // A second scope in the same database shows that the purge stays within the one it is given.
  scope = "f".repeat(64);
  await loadOrders(scope, "g-9", { D: { fecha: "2026-01-01" } });
  await purgeLocalScope(other);
  expect(await readActiveGeneration(other, "pedidos")).toBeNull();
  expect(await readCheckpoint(other, "pedidos")).toBeNull();
  expect(await allIds("g-9")).toEqual(["D"]);
});

test("a piece that does not hold together leaves nothing behind", async () => {
  // The manifest announces one order, which is what the activation below counts against.
  await openProvisionalGeneration(scope, manifestOf("g-1", 1), HEADERS);
  const { headers, lines } = splitOrders({ A: { items: [{ sku: "X" }] } });
  const refuse = async (
    headerList: typeof headers,
    lineList: typeof lines,
    message: string,
    generation = "g-1",
  ) => expect(importOrdersChunk(scope, generation, headerList, lineList)).rejects.toThrow(message);
  // Each refused piece breaks one rule: a header given twice, a line without its header, a blank
  // id, and a generation that was never opened.
  await refuse([...headers, ...headers], [], "Encabezado de Pedido duplicado en fragmento.");
  await refuse([], lines, "Línea de Pedido sin encabezado válido.");
  await refuse(
    headers.map((header) => ({ ...header, id: " " })),
    [],
    "Encabezado de Pedido sin ID.",
  );
  await refuse(headers, lines, "La generación no está abierta para importar.", "g-2");
  // The checksum is right here, so the count is what fails: none of the refused headers has been
  // stored.
  await expect(activateGeneration(scope, "pedidos", "g-1", DIGEST)).rejects.toThrow(
    "Conteo de generación no coincide.",
  );
  // The count is still wrong too, yet the checksum is what gets reported, so it is compared first.
  await expect(activateGeneration(scope, "pedidos", "g-1", "e".repeat(64))).rejects.toThrow(
    "Checksum de generación no coincide.",
  );

  // Opened again with the same manifest it goes on; with another one it is refused.
  await openProvisionalGeneration(scope, manifestOf("g-1", 1), HEADERS);
  await expect(openProvisionalGeneration(scope, manifestOf("g-1", 2), HEADERS)).rejects.toThrow(
    "La generación existente no coincide con el manifest.",
  );
  await importOrdersChunk(scope, "g-1", headers, lines);
  // Discarding frees the id, so the same one can be loaded again below. Once it is active, it
  // can't be discarded any more.
  await discardProvisionalGeneration(scope, "pedidos", "g-1");
  await expect(activateGeneration(scope, "pedidos", "g-1", DIGEST)).rejects.toThrow(
    "Generación provisional inexistente.",
  );
  await loadOrders(scope, "g-1", {});
  await expect(discardProvisionalGeneration(scope, "pedidos", "g-1")).rejects.toThrow(
    "La generación no tiene el estado requerido para descartarla.",
  );
});

test("only the checkpoint that the server was asked about is confirmed", async () => {
  await loadOrders(scope, "g-1", {}, 3);
  // The checkpoint stands at 3, so a confirmation for 2 is passed over without an error. An answer
  // about an earlier position says nothing about the present one.
  await confirmCheckpoint(scope, "pedidos", "g-1", 2);
  expect((await readCheckpoint(scope, "pedidos"))?.serverConfirmedAt).toBeUndefined();
  await confirmCheckpoint(scope, "pedidos", "g-1", 3);
  expect((await readCheckpoint(scope, "pedidos"))?.serverConfirmedAt).toBeDefined();
});

test("a batch that does not follow is refused whole", async () => {
  await loadOrders(scope, "g-1", { A: { total: 1 } });
  // On its own this delta is valid and would raise the total to 2. A total of 1 and a sequence of
  // 0 after each refusal therefore prove that the whole batch was undone.
  const good = deltaOf(1, "A", { total: 2 });
  // In turn: a jump from 1 to 3, a second position under an event id already used, another stream,
  // and an order id that differs from the order carried.
  const refused: [OrderDelta[], string][] = [
    [[good, deltaOf(3, "A", { total: 3 })], "Hueco o retroceso en el feed de Pedidos."],
    [[good, { ...deltaOf(2, "A", null), eventId: "p-1:1" }], "Evento duplicado con posición incompatible."],
    [[{ ...good, position: { streamId: "p-2", sequence: 1 } }], "Delta de otro stream."],
    [[{ ...good, orderId: "B" }], "Delta de Pedido inválido para IndexedDB."],
  ];
  for (const [batch, message] of refused) {
    await expect(applyOrderDeltas(scope, "g-1", batch)).rejects.toThrow(message);
    expect((await readCheckpoint(scope, "pedidos"))?.position.sequence).toBe(0);
    expect((await readOrderDetail(scope, "g-1", "A"))?.header.data.total).toBe(1);
  }
  await expect(applyOrderDeltas(scope, "g-0", [good])).rejects.toThrow(
    "Generación activa cambió durante el delta.",
  );
  await applyOrderDeltas(scope, "g-1", [good]);
  // The first delta has been applied before and is passed over. The second follows it and deletes
  // the order, so a batch may overlap with what is already here.
  await applyOrderDeltas(scope, "g-1", [good, deltaOf(2, "A", null)]);
  expect(await readOrderDetail(scope, "g-1", "A")).toBeNull();
});

test("changes are listed while the device knows all of them", async () => {
  await loadOrders(scope, "g-1", {}, 4);
  await applyOrderDeltas(scope, "g-1", [deltaOf(5, "A", {}), deltaOf(6, "B", {}), deltaOf(7, "A", null)]);
  // The lower end is exclusive: after 5 come B at 6 and A at 7, and from 7 to 7 there is nothing.
  expect(await listOrderChanges(scope, "g-1", 5, 7)).toEqual([
    { orderId: "B", operation: "upsert", sequence: 6 },
    { orderId: "A", operation: "delete", sequence: 7 },
  ]);
  expect(await listOrderChanges(scope, "g-1", 7, 7)).toEqual([]);
  // The import stood at 4, so the device never saw event 4 itself and can't tell all that came
  // after 3. Null means unknown, unlike the empty list.
  expect(await listOrderChanges(scope, "g-1", 3, 7)).toBeNull();
  expect(await listOrderChanges(scope, "g-1", 4, 6)).toBeNull();
  await loadOrders(scope, "g-2", {}, 7);
  // The new import has replaced g-1, so its changes can't be listed any more, even for a range
  // that worked before.
  expect(await listOrderChanges(scope, "g-1", 5, 7)).toBeNull();
  await expect(listOrderChanges(scope, "g-2", 8, 7)).rejects.toThrow("Rango de cambios locales");
});

test("a device that is never filled anew forgets which orders changed long ago", async () => {
  const start = 50_000;
  // The import stands at 49,998, so the deltas below carry on without a gap with 49,999, 50,000
  // and 50,001.
  await loadOrders(scope, "g-1", {}, start - 2);
  const stored = async () =>
    (await (await openLocalFirstDb()).getAllKeysFromIndex("sync_events_applied", "by_scope", scope)).length;
  await applyOrderDeltas(scope, "g-1", [deltaOf(start - 1, "A", {})]);
  await applyOrderDeltas(scope, "g-1", [deltaOf(start, "A", {}), deltaOf(start + 1, "B", {})]);
  expect(await stored()).toBe(3);
  await forgetChangesUpTo(scope, start - 1);
  expect(await stored()).toBe(2);
  // Event 49,999 is forgotten, but a list that starts after it needs only the two that are left.
  expect(await listOrderChanges(scope, "g-1", start - 1, start + 1)).toHaveLength(2);
});

test("the copies of others go when nobody has used them for a week, and all when there is no room", async () => {
  const [own, recent, old] = ["a", "b", "c"].map((digit) => digit.repeat(64)) as [string, string, string];
  // All three copies are written eight days in the past. Only Date is faked, so the timers that
  // the database may wait on keep running.
  vi.useFakeTimers({ now: Date.now() - 8 * DIA_MS, toFake: ["Date"] });
  for (const one of [own, recent, old]) await loadOrders(one, "g-1", { A: { fecha: "2026-01-01" } }, 4);
  vi.useRealTimers();
  // This confirmation carries today's date and so counts as recent use.
  await confirmCheckpoint(recent, "pedidos", "g-1", 4);
  const kept = async () =>
    (await Promise.all([own, recent, old].map((one) => readCheckpoint(one, "pedidos")))).map(Boolean);
  // The own copy is as old as the one that goes, but it is spared whatever its age. With a limit
  // of 0 the recent one goes as well.
  await purgeOtherScopes(own, 7 * DIA_MS);
  expect(await kept()).toEqual([true, true, false]);
  expect(await purgeOtherScopes(own, 0)).toBeGreaterThan(0);
  expect(await kept()).toEqual([true, false, false]);
  expect(await purgeOtherScopes(own, 0)).toBe(0);
});

test("what earlier imports have left goes, and one that isn't whole goes on", async () => {
  const order = { items: [{ sku: "X" }], clienteId: "C1" };
  const { headers, lines } = splitOrders({ A: order, B: order });
  // Begins an import dated some minutes back and brings in both orders, but leaves it provisional.
  const begin = async (generationId: string, minutesAgo: number) => {
    vi.useFakeTimers({ now: Date.now() - minutesAgo * 60_000, toFake: ["Date"] });
    await openProvisionalGeneration(scope, manifestOf(generationId, 2), HEADERS);
    vi.useRealTimers();
    await importOrdersChunk(scope, generationId, headers, lines, 0);
  };
  await begin("g-given-up-first", 30);
  vi.useFakeTimers({ now: Date.now() - 20 * 60_000, toFake: ["Date"] });
  await loadOrders(scope, "g-replaced", { A: order }, 4);
  await loadOrders(scope, "g-read", { A: order }, 9);
  vi.useRealTimers();
  // Two go: the import begun before the active one, and the generation that g-read has replaced.
  expect(await purgeEarlierImports(scope)).toBe(2);
  await begin("g-given-up", 10);
  await begin("g-latest", 1);
  // Of two unfinished imports only the latest may still go on, so the one begun ten minutes ago
  // goes.
  expect(await purgeEarlierImports(scope)).toBe(1);
  const db = await openLocalFirstDb();
  for (const store of ["sync_generations", HEADERS, LINES, ALIASES] as const) {
    // The generation id is the third part of the key in all four stores, so this also finds
    // headers, lines or aliases left behind without their generation.
    const left = (await db.getAllKeys(store)).filter((key) => key[0] === scope).map((key) => key[2]);
    expect([...new Set(left)], store).toEqual(["g-latest", "g-read"]);
  }
  expect(await allIds("g-read")).toEqual(["A"]);
  // The purges have left the unfinished import whole: both its orders are counted and it becomes
  // active. That replaces g-read, which is the one the next purge removes.
  await activateGeneration(scope, "pedidos", "g-latest", DIGEST);
  expect(await purgeEarlierImports(scope)).toBe(1);
  expect(await purgeEarlierImports(scope)).toBe(0);
  expect(await allIds("g-latest")).toEqual(["A", "B"]);
});
