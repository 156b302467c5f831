import "./contract";

/**
 * Nothing that somebody has typed, and nothing that is on its way to the server, is lost to a new version: as long as
 * there is any, the page is marked as busy, and the update waits.
 */

const MARK_MS = 5000;
const RENEWED_EVERY_MS = 4000;

const holds = new Set<object>();
/** Forms and dialogs that somebody has typed in. Most of them don't know what would be lost with them. */
const typedIn = new Set<Element>();
let renewal: ReturnType<typeof setInterval> | undefined;

/** Keeps the session from being interrupted until the answer is called. */
export function holdSession(): () => void {
  const hold = {};
  holds.add(hold);
  mark();
  return () => void holds.delete(hold);
}

export async function holdSessionDuring<Result>(work: () => Promise<Result>): Promise<Result> {
  const release = holdSession();
  try {
    return await work();
  } finally {
    release();
  }
}

function mark(): void {
  if (typeof window === "undefined") return;
  for (const place of typedIn) if (!place.isConnected) typedIn.delete(place);
  if (holds.size + typedIn.size === 0) {
    clearInterval(renewal);
    renewal = undefined;
    return;
  }
  window.__TALVO_MARK_SESSION_BUSY__?.(MARK_MS);
  renewal ??= setInterval(mark, RENEWED_EVERY_MS);
}

/** Called once, with the page. */
export function followTypedForms(): void {
  window.addEventListener("input", ({ target }) => {
    const place = target instanceof Element ? target.closest("[role=dialog], dialog, form") : null;
    if (!place) return;
    typedIn.add(place);
    mark();
  });
  window.addEventListener("submit", ({ target }) => {
    if (target instanceof Element) typedIn.delete(target);
  });
  // A page out of sight has slow timers: its mark may have run out when it is seen again.
  document.addEventListener("visibilitychange", mark);
}
