import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";

/** A folder for one test alone. */
export function makeFolder(name: string): Promise<string> {
  return mkdtemp(join(tmpdir(), `talvo-${name}-`));
}

/** Whatever a test has started may still be ending, and until then write into its folder. */
export function removeFolder(folder: string): Promise<void> {
  return rm(folder, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 });
}
