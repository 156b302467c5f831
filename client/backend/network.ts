const waiting = new Set<() => void>();

/**
 * Calls back when the network may have returned: the device says so, the page is looked at again, or the server answers
 * after it didn't.
 */
export function onNetworkReturn(callback: () => void): () => void {
  waiting.add(callback);
  const forget = listenToPage(callback);
  return () => {
    waiting.delete(callback);
    forget();
  };
}

/** A server that was away for an update says so by answering: no device has lost its network. */
export function announceReturn(): void {
  for (const callback of [...waiting]) callback();
}

function listenToPage(callback: () => void): () => void {
  if (typeof window === "undefined") return () => undefined;
  const whenVisible = () => {
    if (document.visibilityState === "visible") callback();
  };
  window.addEventListener("online", callback);
  window.addEventListener("pageshow", callback);
  document.addEventListener("visibilitychange", whenVisible);
  return () => {
    window.removeEventListener("online", callback);
    window.removeEventListener("pageshow", callback);
    document.removeEventListener("visibilitychange", whenVisible);
  };
}

/** Waits, but no longer than until the network returns. */
export function delayUntilReturn(milliseconds: number): Promise<void> {
  return new Promise((resolve) => {
    const finish = () => {
      clearTimeout(timer);
      forget();
      resolve();
    };
    const timer = setTimeout(finish, milliseconds);
    const forget = onNetworkReturn(finish);
  });
}
