/** What to do when the device has no room for what should be stored on it. */

const FULL = ["QuotaExceededError", "NS_ERROR_DOM_QUOTA_REACHED"];

export function isStorageFull(error: unknown): boolean {
  return error instanceof Error && FULL.includes(error.name);
}

const LOOK_EVERY_MS = 60_000;
/** Less is what the browser itself gains by tidying up after a write that failed. */
const ENOUGH_BYTES = 5_000_000;

/**
 * Calls back once when somebody has made room. Browsers that don't say how much there is never call: then the next start
 * tries again. Answers how to stop waiting.
 */
export function onRoomAgain(callback: () => void): () => void {
  let before: number | null = null;
  const timer = setInterval(async () => {
    const now = await freeBytes();
    if (now === null) return;
    // The first look is the measure: the failed write has been tidied up by then.
    before = Math.min(before ?? now, now);
    if (now < before + ENOUGH_BYTES) return;
    clearInterval(timer);
    callback();
  }, LOOK_EVERY_MS);
  return () => clearInterval(timer);
}

async function freeBytes(): Promise<number | null> {
  const { quota, usage } = (await navigator.storage?.estimate?.().catch(() => undefined)) ?? {};
  return quota === undefined || usage === undefined ? null : quota - usage;
}
