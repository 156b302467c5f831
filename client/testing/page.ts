import { afterEach, vi } from "vitest";

/** Before each test file: nothing that one test has drawn, or done to the clock, is left to the next. */
afterEach(() => {
  vi.useRealTimers();
  // Those of the process, which outlive the last test of a file.
  vi.unstubAllEnvs();
});
if (typeof document !== "undefined") {
  const { cleanup, configure } = await import("@testing-library/react");
  // A busy machine may take its time.
  configure({ asyncUtilTimeout: 15_000 });
  afterEach(cleanup);
}
