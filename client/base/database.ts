import { withLimits } from "./waiting";

export const OPENED_WITHIN_MS = 5000;

/**
 * The page's one connection to a database of the device. `open` is told how to forget it, for when the device has closed
 * it. Some phones never answer the first opening, and whatever waits for it would wait for ever: after the limit
 * everybody goes on without, until it answers all the same.
 */
export function heldDatabase<Database>(
  open: (forget: () => void) => Promise<Database>,
): () => Promise<Database> {
  let held: { opening: Promise<Database>; opened: boolean; until: number } | null = null;
  const start = () => {
    const forget = () => {
      if (held === started) held = null;
    };
    const started = { opening: open(forget), opened: false, until: performance.now() + OPENED_WITHIN_MS };
    started.opening.then(() => {
      started.opened = true;
    }, forget);
    return started;
  };
  return () => {
    held ??= start();
    const { opening, opened, until } = held;
    if (opened) return opening;
    const timeoutMs = Math.max(0, until - performance.now());
    return withLimits(opening, { timeoutMs, onTimeout: () => new Error("Error abriendo IndexedDB") });
  };
}

/** What failed may have written a part already. */
export function abortQuietly(transaction: { abort(): void }): void {
  try {
    transaction.abort();
  } catch {
    // It has ended already.
  }
}
