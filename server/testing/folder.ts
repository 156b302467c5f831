import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";

/** For `node --import`: a server that a test starts stops with it, also when a signal has ended the test. */
export const END_WITH_PARENT = new URL("endWithParent.mjs", import.meta.url).href;

/** The process that leads the run loads this before it starts the others, which get it from there. */
process.env.TEST_RUN ??= String(process.pid);

/** How all folders of this run begin: by it they are found when a signal has ended it. */
export const OF_THIS_RUN = join(tmpdir(), `talvo-test-${process.env.TEST_RUN}-`);

/** A folder for one test alone. */
export function makeFolder(name: string): Promise<string> {
  return mkdtemp(`${OF_THIS_RUN}${name}-`);
}

/** Whatever a test has started may still be ending, and until then write into its folder. */
export function removeFolder(folder: string): Promise<void> {
  return rm(folder, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 });
}
