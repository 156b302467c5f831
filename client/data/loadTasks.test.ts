// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { enqueueLoadTask, prioritizeLoadTask } from "./loadTasks";
import type { StartupMetric } from "./metrics/startupMetrics";

// Retries wait on setTimeout, so each test gets fake timers, and the metrics list starts empty
// because the second test compares it whole. The tasks outlive a test in the module's map, so
// every test needs keys of its own.
beforeEach(() => {
  vi.useFakeTimers();
  window.__TALVO_STARTUP_METRICS__ = [];
});

/** Holds the queue until it is let go, so that what waits behind it can be ordered. */
function holdQueue(key: string) {
  // An idle queue calls `run` before enqueueLoadTask returns, so `letGo` already holds the
  // resolver when the caller gets its function.
  let letGo: () => void = () => undefined;
  void enqueueLoadTask(key, key, 0, () => new Promise<void>((resolve) => (letGo = resolve)));
  return () => letGo();
}

test("waiting tasks run one at a time by priority, then in the order they came; a screen's own goes first", async () => {
  const letGo = holdQueue("order:hold");
  const seen: string[] = [];
  const run = (name: string) => async () => {
    seen.push(name);
  };
  prioritizeLoadTask("order:F");
  void enqueueLoadTask("order:A", "A", 30, run("A"));
  void enqueueLoadTask("order:B", "B", 20, run("B"));
  void enqueueLoadTask("order:C", "C", 20, run("C"));
  void enqueueLoadTask("order:D", "D", 40, run("D"));
  // A waiting key keeps its first `run` and the lowest priority offered: min(40, 5) is 5, and the
  // later 50 changes nothing. F was asked for early and gets -1 instead of 60.
  void enqueueLoadTask("order:D", "D", 5, run("never"));
  void enqueueLoadTask("order:D", "D", 50, run("never"));
  void enqueueLoadTask("order:F", "F", 60, run("F"));
  letGo();
  await vi.advanceTimersByTimeAsync(0);
  expect(seen).toEqual(["F", "D", "B", "C", "A"]);
});

test("a load that fails is tried three times in all, and tells what became of it", async () => {
  let runs = 0;
  const result = enqueueLoadTask("retry:ok", "Clientes", 10, async () => {
    runs += 1;
    return runs < 3 ? false : "listo";
  });
  await vi.advanceTimersByTimeAsync(1199);
  expect(runs).toBe(1);
  await vi.advanceTimersByTimeAsync(1 + 2400);
  expect(await result).toBe("listo");
  expect(window.__TALVO_STARTUP_METRICS__?.map(({ status }: StartupMetric) => status)).toEqual([
    "failed",
    "failed",
    "ready",
  ]);

  // The expectation is awaited later, since the third and last false only comes after 1200 + 2400
  // = 3600 ms.
  const lost = expect(enqueueLoadTask("retry:no", "Clientes", 10, async () => false)).rejects.toThrow(
    "Clientes terminó sin completar el recurso.",
  );
  await vi.advanceTimersByTimeAsync(3600);
  await lost;
});
