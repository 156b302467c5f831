/*
 * Checks the helpers for shared loads, task chains, time limits, block sorting, bounded maps,
 * listener calls and random UUIDs. Most tests build their own instance and assert on order or
 * counts, so a change in scheduling shows up as a wrong sequence. The chain test waits on real
 * timers, while the tests of limits and listeners install fake ones and move time themselves.
 */
import { expect, test, vi } from "vitest";
import { ordenarPorBloques } from "./blocks";
import { BoundedMap } from "./boundedMap";
import { Chain, KeyedChains } from "./chain";
import { InFlight } from "./inFlight";
import { notify } from "./notify";
import { provideRandomUuids } from "./randomUuids";
import { abortError, isAbortError, withLimits } from "./waiting";

test("callers of one key share the load, the next one after it loads again", async () => {
  const inFlight = new InFlight<number>();
  let loads = 0;
  const load = async () => ++loads;
  // Both calls are made before the load settles, so the second finds the first one's promise and
  // `loads` stops at 1.
  expect(await Promise.all([inFlight.share("a", load), inFlight.share("a", load)])).toEqual([1, 1]);
  expect(await inFlight.share("a", load)).toBe(2);
  // This load fails without touching `loads`; the next result is 3 only if the failed entry was
  // dropped as well.
  await expect(inFlight.share("a", () => Promise.reject(new Error("x")))).rejects.toThrow("x");
  expect(await inFlight.share("a", load)).toBe(3);
});

test("a chain goes on after a task that failed, in the order asked for", async () => {
  const chains = new KeyedChains();
  const seen: string[] = [];
  const step =
    (name: string, milliseconds: number, fails = false) =>
    async () => {
      await new Promise((resolve) => setTimeout(resolve, milliseconds));
      seen.push(name);
      if (fails) throw new Error(name);
    };
  // Run side by side, "second" would finish 10 ms earlier; the order in `seen` proves that it
  // waited.
  const first = chains.run("k", step("first", 10, true));
  const second = chains.run("k", step("second", 0));
  await expect(first).rejects.toThrow("first");
  await second;
  expect(seen).toEqual(["first", "second"]);

  const chain = new Chain();
  const failing = chain.run(async () => {
    throw new Error("x");
  });
  // The chain swallows the failure only for its own tail; the promise handed to the caller still
  // rejects and needs a handler.
  failing.catch(() => undefined);
  await chain.settled();
  expect(chain.idle).toBe(true);
});

test("work is given up when the time runs out or the caller cancels, whichever comes first", async () => {
  vi.useFakeTimers();
  const never = new Promise<never>(() => undefined);
  const controller = new AbortController();
  const onTimeout = () => new Error("late");
  // The expectation is attached before time moves, so the rejection already has a handler when the
  // timer fires.
  const late = expect(withLimits(never, { timeoutMs: 50, onTimeout })).rejects.toThrow("late");
  const cancelled = withLimits(never, {
    timeoutMs: 50,
    onTimeout,
    signal: controller.signal,
    onAbort: () => abortError("enough"),
  }).catch((error: unknown) => error);
  controller.abort();
  await vi.advanceTimersByTimeAsync(50);
  await late;
  expect(isAbortError(await cancelled)).toBe(true);
  expect(await withLimits(Promise.resolve(1), { timeoutMs: 50, onTimeout })).toBe(1);
});

test("sorting in blocks gives what a stable sort gives, for every length around a block", async () => {
  for (const length of [0, 1, 3, 4, 5, 8, 9, 31, 64, 100]) {
    // Keys run 0, 9, 8 down to 1 and repeat from the eleventh item; `index` then reveals whether
    // equal keys kept their order.
    const items = Array.from({ length }, (_, index) => ({ key: (index * 7919) % 10, index }));
    const byKey = (a: { key: number }, b: { key: number }) => a.key - b.key;
    expect(await ordenarPorBloques(items, byKey, 4)).toEqual([...items].sort(byKey));
  }
});

test("a bounded map drops what was stored longest ago, and keeps what is in use", () => {
  const map = new BoundedMap<string, number>(2);
  map.set("a", 1);
  map.set("b", 2);
  // Moves "a" behind "b", so storing "c" over the limit of 2 drops "b".
  map.touch("a");
  map.set("c", 3);
  expect([map.get("a"), map.get("b"), map.get("c")]).toEqual([1, undefined, 3]);
});

test("a listener that fails is reported, and keeps nobody else from hearing", () => {
  vi.useFakeTimers();
  const heard: string[] = [];
  const fail = () => {
    throw new Error("mine");
  };
  for (const listener of [fail, () => heard.push("other")]) notify(listener);
  expect(heard).toEqual(["other"]);
  // `notify` rethrows from a timer, which the fake clock holds until this call.
  expect(() => vi.runAllTimers()).toThrow("mine");
});

test("a page without a certificate has random UUIDs, too", () => {
  const { crypto: real } = globalThis;
  const page = { getRandomValues: real.getRandomValues.bind(real) } as Crypto;
  vi.stubGlobal("crypto", page);
  provideRandomUuids();
  const made = Array.from({ length: 200 }, () => page.randomUUID());
  expect(new Set(made).size).toBe(200);
  const form = /^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/;
  expect(made.filter((uuid) => !form.test(uuid))).toEqual([]);
});
