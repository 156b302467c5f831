import { afterAll, expect } from "vitest";

type Ends = { stop(): unknown } | { close(): unknown } | { cerrar(): unknown };

/** No hook's limit covers what a file opens before its first test. */
const LIMIT_MS = 180_000;

/** What all tests of a file share: open from here on, and ended after the last of them, latest first. */
export async function forThisFile<T extends Ends>(open: () => T | Promise<T>): Promise<T>;
export async function forThisFile<T>(open: () => T | Promise<T>, end: (opened: T) => unknown): Promise<T>;
export async function forThisFile<T>(open: () => T | Promise<T>, end = endItself): Promise<T> {
  const { testPath } = expect.getState();
  let limit: NodeJS.Timeout | undefined;
  const never = new Promise<never>((_resolve, reject) => {
    limit = setTimeout(() => reject(new Error(`${testPath} waits in vain for ${open}`)), LIMIT_MS);
  });
  const opened = await Promise.race([open(), never]).finally(() => clearTimeout(limit));
  afterAll(() => end(opened));
  return opened;
}

function endItself(opened: unknown): unknown {
  const it = opened as { stop?(): unknown; close?(): unknown; cerrar?(): unknown };
  return it.stop ? it.stop() : it.close ? it.close() : it.cerrar?.();
}
