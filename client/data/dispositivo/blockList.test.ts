/*
 * Checks what a list in blocks copies, and what other pages read back afterwards. Each `BlockList`
 * made here bypasses the shared map of `blockListAt`, so it stands for a tab with its own stamp
 * and its own known blocks. The tests share one in-memory database and therefore take separate
 * keys.
 */
import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";
import { writeCachedValue } from "./arrayCache";
import { BlockList } from "./blockList";

let lists = 0;
/** A list of its own for each test, and pages that open it. */
function device() {
  lists += 1;
  const key = `lista-${lists}`;
  return { key, page: () => new BlockList(key) };
}

const records = (from: number, to: number) =>
  Array.from({ length: to - from }, (_, index) => ({ n: from + index }));

/** How many records are copied into the database meanwhile. */
async function copied(work: () => Promise<unknown>): Promise<number> {
  // The spy still stores. Headers go through `put` too, but count as 0 because they aren't arrays.
  const put = vi.spyOn(IDBObjectStore.prototype, "put");
  await work();
  const sizes = put.mock.calls.map(([value]) => (Array.isArray(value) ? value.length : 0));
  put.mockRestore();
  return sizes.reduce((total, size) => total + size, 0);
}

test("one change copies a few hundred records, however long the list", async () => {
  const { page } = device();
  const first = page();
  const list = records(0, 1050);
  await first.write(list, 1);
  const changed = [{ n: -1 }, ...list.with(600, { n: 9999 })];
  // Blocks are cut from the end: 1051 records give five of 200 and a first one of 51. The new
  // record touches that one, the replaced record another: 251 copies.
  expect(await copied(() => first.write(changed, 2))).toBeLessThan(300);
  expect(await page().read()).toEqual({ list: changed, moment: 2 });

  const next = page();
  const found = (await next.read())?.list ?? [];
  // Reading creates new objects. Without adopting them no block would be recognised, and all 1050
  // records would be copied instead of 50.
  next.adopt(found);
  expect(await copied(() => next.write(found.slice(1), 3))).toBeLessThan(200);
  await next.write(records(0, 10), 4);
  await next.confirm(5);
  expect(await page().read()).toEqual({ list: records(0, 10), moment: 5 });
});

test("of two tabs each stores a whole list, and confirms only its own", async () => {
  const { page } = device();
  const [one, other] = [page(), page()];
  await one.write(records(0, 500), 1);
  await other.write(records(0, 700), 2);
  const shorter = records(0, 500);
  await one.confirm(9);
  expect(await page().read()).toMatchObject({ list: { length: 700 }, moment: 2 });
  // The stamp is the other tab's, so all three blocks are written and the fourth is deleted.
  await one.write(shorter, 3);
  expect(await page().read()).toEqual({ list: shorter, moment: 3 });
});

test("a write that fails in the middle leaves the list as it was; one of an earlier version is read too", async () => {
  const { key, page } = device();
  await writeCachedValue(key, records(0, 3));
  expect(await page().read()).toEqual({ list: records(0, 3), moment: undefined });
  const list = page();
  await list.write(records(0, 500), 1);
  await expect(list.write([...records(0, 400), () => "no copy"], 2)).rejects.toThrow();
  // The function lies in the last block written, so three blocks already put must be undone.
  await expect(list.write([() => "no copy", ...records(0, 600)], 2)).rejects.toThrow();
  expect(await page().read()).toEqual({ list: records(0, 500), moment: 1 });
});
