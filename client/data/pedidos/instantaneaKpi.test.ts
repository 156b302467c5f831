/*
 * Reads order snapshots from an IndexedDB held in memory, at revisions that the tests move forward
 * with deltas. `at` names the generation and revision a view asks for, and `read` acquires the
 * result and releases it again. Finished results and running loads are kept in the module under
 * keys that contain the scope hash, generation and days, so the choice of days decides whether a
 * test meets an earlier result. Identity checks with `toBe` show what was shared or carried over
 * instead of read again.
 */
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import type { Fields } from "#domain/documents";
import type { LocalFirstOrders } from "./consultasCliente";
import type { LocalFirstScope } from "./contrato";
import { applyOrderDeltas } from "./deltas";
import { deltaOf, loadOrders, newCopy, type Orders } from "./ejemplos";
import {
  acquireLocalOrdersSnapshot,
  getLocalOrdersSnapshotDelta,
  type SnapshotOptions,
} from "./instantaneaKpi";
import { isRetriableLocalDbError, SupersededKpiQueryError, withLocalDbRetry } from "./reintento";

let scope: LocalFirstScope;
let scopeHash: string;

beforeEach(async () => {
  ({ scope, scopeHash } = await newCopy());
});

const load = (orders: Orders, sequence = 0, generationId = "g-1") =>
  loadOrders(scopeHash, generationId, orders, sequence);
const at = (revision: number, generationId = "g-1"): LocalFirstOrders => ({
  access: { scope, scopeHash, grantedGlobalAccess: true },
  generationId,
  revision,
});
const order = (fecha: string, total = 1): Fields => ({ fecha, total, items: [{ sku: "A", total }] });

async function read(handle: LocalFirstOrders, options?: SnapshotOptions) {
  const { promise, release } = acquireLocalOrdersSnapshot(handle, options);
  // Releases only after the outcome: if the last reader leaves earlier, the load is aborted.
  return promise.finally(release);
}

const MARCH = { dateFrom: "2026-03-01", dateTo: "2026-03-31" };

test("two views of the same days share one read, and hear of the headers first", async () => {
  await load({ A: order("2026-03-01"), B: order("2026-03-02"), C: order("2026-04-01") });
  const first = acquireLocalOrdersSnapshot(at(0), MARCH);
  const second = acquireLocalOrdersSnapshot(at(0), MARCH);
  expect(second.promise).toBe(first.promise);
  const heard: string[] = [];
  // Never called: releasing `first` removes its listeners before the headers arrive, while the
  // second reader keeps the shared load alive.
  first.onHeaders((headers) => heard.push(`headers ${headers.map(({ id }) => id)}`));
  second.promise.then(() => heard.push("orders"));
  first.release();
  const result = await second.promise;
  expect(heard).toEqual(["orders"]);
  expect(result.orders.map(({ id, items }) => [id, items.length])).toEqual([
    ["B", 1],
    ["A", 1],
  ]);
  expect(result.headers.map(({ id, items }) => [id, items.length])).toEqual([
    ["B", 0],
    ["A", 0],
  ]);
  expect(await read(at(0), MARCH)).toBe(result);
});

test("a load that everybody has left ends, and the next one begins anew", async () => {
  await load({ A: order("2026-03-01") });
  const left = acquireLocalOrdersSnapshot(at(0));
  left.release();
  // A second release must not count again, or one view could end a load that others still wait
  // for.
  left.release();
  await expect(left.promise).rejects.toThrow("Consulta cancelada.");
  expect((await read(at(0))).orders).toHaveLength(1);
});

test("the next revision comes from what changed, and equals what reading everything gives", async () => {
  await load({
    A: order("2026-03-01"),
    B: order("2026-03-02"),
    C: order("2026-03-03"),
    D: order("2026-04-01"),
  });
  const before = await read(at(0), MARCH);
  await applyOrderDeltas(scopeHash, "g-1", [
    deltaOf(1, "A", order("2026-04-02")),
    deltaOf(2, "D", order("2026-03-02", 5)),
    deltaOf(3, "C", null),
  ]);
  // Three revisions are a small enough gap to build on the March result. A, C and D are taken out,
  // D comes back with its new day, and A stays out because it is now in April. D precedes B: same
  // day, higher id first.
  const after = await read(at(3), MARCH);
  expect(after.orders.map(({ id, total }) => [id, total])).toEqual([
    ["D", 5],
    ["B", 1],
  ]);
  // An order that did not change is the same object: it was not read again.
  expect(after.orders[1]).toBe(before.orders[1]);
  // Another end date means another key without an earlier result, so everything is read. No order
  // falls on the 31st, hence the same content.
  const anew = await read(at(3), { ...MARCH, dateTo: "2026-03-30" });
  expect({ ...after, key: "" }).toEqual({ ...anew, key: "" });

  await applyOrderDeltas(scopeHash, "g-1", [deltaOf(4, "A", order("2026-04-03"))]);
  // A was outside March before and after, so the very same list is handed on.
  expect((await read(at(4), MARCH)).orders).toBe(after.orders);
});

test("an older question is superseded and not asked again, an earlier one waits for its revision", async () => {
  await load({ A: order("2026-03-01") });
  await applyOrderDeltas(scopeHash, "g-1", [deltaOf(1, "A", order("2026-03-02"))]);
  await expect(read(at(0))).rejects.toBeInstanceOf(SupersededKpiQueryError);
  // The device is still at revision 1. That fails as a retriable error, and a later attempt
  // succeeds once the delta below is stored.
  const early = read(at(2));
  await applyOrderDeltas(scopeHash, "g-1", [deltaOf(2, "A", order("2026-03-05"))]);
  expect((await early).orders[0]?.fecha).toBe("2026-03-05");
  await load({}, 2, "g-2");
  // The days matter here: the result for all days at revision 2 is already kept and would be
  // returned without looking at the device.
  await expect(read(at(2, "g-1"), MARCH)).rejects.toBeInstanceOf(SupersededKpiQueryError);
});

test("a consumer takes over what it misses, or everything", async () => {
  await load({ A: order("2026-03-01"), B: order("2026-03-01") });
  await applyOrderDeltas(scopeHash, "g-1", [deltaOf(1, "A", null), deltaOf(2, "C", order("2026-03-01"))]);
  const summary = async (generationId: string, revision: number) => {
    const { reset, upserts, deletedIds } = await getLocalOrdersSnapshotDelta(at(2), generationId, revision);
    return [reset, upserts.map(({ id }) => id), deletedIds];
  };
  expect(await summary("g-1", 2)).toEqual([false, [], []]);
  expect(await summary("g-1", 0)).toEqual([false, ["C"], ["A"]]);
  // A different generation has no common history to compare, so all orders come, with C before B
  // on the same day.
  expect(await summary("g-0", 2)).toEqual([true, ["C", "B"], []]);
});

test.each<[Error, boolean]>([
  [new Error("La revisión local de Pedidos cambió durante la exportación."), true],
  [new Error("Pedidos cambiaron durante la consulta local; reintentar."), true],
  [new Error("Otra pestaña bloquea la apertura de IndexedDB v2."), true],
  [new Error("Los encabezados locales de Pedidos aún no están disponibles para KPI."), true],
  [new DOMException("The database connection is closing.", "InvalidStateError"), true],
  [new Error("Rango de Pedidos locales inválido."), false],
  [new SupersededKpiQueryError(), false],
])("%s is worth another attempt: %s", (error, expected) => {
  expect(isRetriableLocalDbError(error)).toBe(expected);
});

test("four attempts are made, and none after a cancellation", async () => {
  const work = vi.fn(async () => {
    throw new Error("Pedidos cambiaron");
  });
  await expect(withLocalDbRetry(work)).rejects.toThrow("Pedidos cambiaron");
  expect(work).toHaveBeenCalledTimes(4);
  const controller = new AbortController();
  const attempt = withLocalDbRetry(work, controller.signal);
  // Four calls from the first run plus two from this one. The abort then prevents the third
  // attempt, and the cancellation replaces the work's own error.
  await expect.poll(() => work).toHaveBeenCalledTimes(6);
  controller.abort();
  await expect(attempt).rejects.toThrow("Consulta cancelada.");
  expect(work).toHaveBeenCalledTimes(6);
});
