/*
 * Drives shared sources by hand under fake timers, to pin down when one is started, kept, stopped
 * and started again. `source` builds a descriptor whose `start` records a run, and the test calls
 * that run's callbacks itself; `listen` subscribes and collects what arrives. The number of
 * recorded runs is thus the number of starts.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { endIdleSources, type SharedSourceDescriptor, subscribeSharedSource } from "./sharedSource";

beforeEach(() => {
  vi.useFakeTimers();
});

let lastKey = 0;
function source(options: Partial<SharedSourceDescriptor<number>> = {}) {
  // The module's map of sources outlives a test, so a repeated key could join a source kept from
  // an earlier one.
  lastKey += 1;
  const runs: {
    emit: (value: number) => void;
    fail: (error: unknown) => void;
    showCopy: (value: number) => void;
    stopped: boolean;
  }[] = [];
  const descriptor: SharedSourceDescriptor<number> = {
    key: `source-${lastKey}`,
    initialData: 0,
    emitInitialData: false,
    start: (emit, fail, showCopy) => {
      const run = { emit, fail, showCopy, stopped: false };
      runs.push(run);
      return () => {
        run.stopped = true;
      };
    },
    ...options,
  };
  const listen = (onError?: (error: unknown) => void) => {
    const seen: number[] = [];
    return { seen, stop: subscribeSharedSource(descriptor, (value) => seen.push(value), onError) };
  };
  return { runs, listen };
}

test("screens share one running source, and a newcomer gets the last value at once", () => {
  const { runs, listen } = source();
  const first = listen();
  runs[0]?.emit(5);
  const second = listen();
  runs[0]?.emit(6);
  expect([first.seen, second.seen, runs.length]).toEqual([[5, 6], [5, 6], 1]);
});

// The default keep-alive is 60,000 ms. At 59,000 its timer is still pending and the newcomer
// cancels it; at 60,000 the source is released and its key forgotten, so subscribing starts a
// second run.
test.each([
  [59_000, 1],
  [60_000, 2],
])("a screen that comes back after %i ms finds %i start", (away, starts) => {
  const { runs, listen } = source();
  const first = listen();
  first.stop();
  first.stop();
  vi.advanceTimersByTime(away);
  listen();
  expect(runs).toHaveLength(starts);
});

test("when the session ends, what is kept for the next screen ends with it", () => {
  const { runs, listen } = source();
  const { stop } = listen();
  endIdleSources();
  expect(runs[0]?.stopped).toBe(false);
  stop();
  endIdleSources();
  expect(runs[0]?.stopped).toBe(true);
});

test("without keep-alive the source ends with its last subscriber; initial data is a value unless said otherwise", () => {
  const { runs, listen } = source({ keepAliveMs: 0, emitInitialData: true, initialData: 7 });
  const { seen, stop } = listen();
  expect(seen).toEqual([7]);
  stop();
  expect(runs[0]?.stopped).toBe(true);
});

test("a failing source starts again after growing delays, which a value resets, while somebody listens", () => {
  const { runs, listen } = source();
  const errors: unknown[] = [];
  const { stop } = listen((error) => errors.push(error));
  // The pause doubles from 1000 to 16,000; the next would be 32,000 and is held at 30,000. Seven
  // rounds after the first start make 8 runs.
  for (const wait of [1000, 2000, 4000, 8000, 16_000, 30_000, 30_000]) {
    const count = runs.length;
    runs.at(-1)?.fail("x");
    vi.advanceTimersByTime(wait - 1);
    expect(runs).toHaveLength(count);
    vi.advanceTimersByTime(1);
    expect(runs).toHaveLength(count + 1);
  }
  runs.at(-1)?.emit(1);
  runs.at(-1)?.fail("x");
  vi.advanceTimersByTime(1000);
  expect(runs).toHaveLength(9);
  expect(errors).toHaveLength(8);

  stop();
  // The run is still kept alive, so its failure is taken in, but with no subscriber left no new
  // start is planned.
  runs.at(-1)?.fail("x");
  vi.advanceTimersByTime(120_000);
  expect(runs).toHaveLength(9);
});

test("a source that shows the device's copy at each start, and then fails, starts again after growing delays", () => {
  const { runs, listen } = source();
  const { seen } = listen();
  // A copy leaves the retry count alone, so the starts fall at 0, 1, 3, 7, 15 and 31 seconds, and
  // a seventh would come at 61. What the test reports between them comes from a run already halted
  // and is dropped.
  for (let second = 0; second < 60; second += 1) {
    runs.at(-1)?.showCopy(runs.length);
    runs.at(-1)?.fail("x");
    vi.advanceTimersByTime(1000);
  }
  expect(runs).toHaveLength(6);
  expect(seen.at(-1)).toBe(6);
});

test("a source that can't begin counts as failed; a stable key is required", () => {
  let starts = 0;
  const { listen } = source({
    // Throwing here takes the same path as a reported failure: the listener hears of it, and a
    // second start follows after 1000 ms.
    start: () => {
      starts += 1;
      throw new Error("no");
    },
  });
  const errors: unknown[] = [];
  const { stop } = listen((error) => errors.push(error));
  vi.advanceTimersByTime(1000);
  expect([starts, errors.length]).toEqual([2, 2]);
  stop();
  expect(() => source({ key: "  " }).listen()).toThrow("La fuente compartida requiere una llave estable.");
});
