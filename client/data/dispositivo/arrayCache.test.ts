/*
 * Runs the cache against an in-memory IndexedDB that stays the same through the file, so keys and
 * values outlive a test. A fresh import after a module reset acts as another tab: it has its own
 * write queue and connection, but shares the database.
 */
import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";
import {
  deleteCachedValue,
  readCachedArray,
  readCachedValue,
  updateCachedValue,
  writeCachedArray,
  writeCachedValue,
} from "./arrayCache";

test("the later write of a key wins, also after one that failed", async () => {
  const warn = vi.spyOn(console, "warn").mockReturnValue();
  const failing = writeCachedValue("k", () => "functions can't be stored");
  // Only the second promise is awaited, as the queue settles the first one before it.
  const [, last] = [writeCachedValue("k", 1), writeCachedValue("k", 2)];
  await Promise.all([failing, last]);
  expect(await readCachedValue("k")).toBe(2);
  expect(warn.mock.calls[0]?.[0]).toBe("[IndexedDBCache] No se pudo escribir k:");
  await expect(writeCachedValue("k", () => undefined, { strict: true })).rejects.toThrow();
});

test("only lists are lists", async () => {
  // What isn't a list is stored as an empty one here, while the plain write below stores it as it
  // is.
  await writeCachedArray("lista", { a: 1 });
  expect(await readCachedArray("lista")).toEqual([]);
  await writeCachedValue("lista", { a: 1 });
  expect(await readCachedArray("lista")).toBeUndefined();
  await deleteCachedValue("lista");
  expect(await readCachedValue("lista")).toBeUndefined();
});

test("two tabs that change one value lose neither change", async () => {
  vi.resetModules();
  const otherTab = await import("./arrayCache");
  const add = (item: string) => (stored: unknown) => [...(Array.isArray(stored) ? stored : []), item];
  // Each module has its own queue, so only the read and write within one transaction keep both
  // items.
  await Promise.all([updateCachedValue("dos", add("a")), otherTab.updateCachedValue("dos", add("b"))]);
  expect((await readCachedArray("dos"))?.sort()).toEqual(["a", "b"]);
});

test("a device without an object database reads nothing, and tells whoever asks", async () => {
  vi.resetModules();
  vi.stubGlobal("indexedDB", undefined);
  const { writeCachedValue: write, readCachedValue: read } = await import("./arrayCache");
  await expect(write("k", 1, { strict: true })).rejects.toThrow("IndexedDB no disponible");
  expect(await read("k")).toBeUndefined();
  vi.unstubAllGlobals();
  // The same module must open the database now, so a failed opening may not be remembered.
  await write("k", 3, { strict: true });
  expect(await read("k")).toBe(3);
});

test("a device whose database never answers goes on without it", async () => {
  vi.resetModules();
  vi.useFakeTimers();
  // The prototype lets `idb` take this for a real request, whose events never come.
  vi.stubGlobal("indexedDB", { open: () => Object.create(IDBOpenDBRequest.prototype, SILENT) });
  const { readCachedValue: read } = await import("./arrayCache");
  const reading = read("k");
  await vi.advanceTimersByTimeAsync(5000);
  expect(await reading).toBeUndefined();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const SILENT = {
  addEventListener: { value: () => undefined },
  removeEventListener: { value: () => undefined },
};
