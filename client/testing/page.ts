import { afterEach } from "vitest";

/** Before each test file: what one test has drawn is gone before the next, and a busy machine may take its time. */
if (typeof document !== "undefined") {
  const { cleanup, configure } = await import("@testing-library/react");
  configure({ asyncUtilTimeout: 15_000 });
  afterEach(cleanup);
}
