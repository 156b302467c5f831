const waiting = new Set<() => void>();
const waitingForNetwork = new Set<() => void>();

/**
 * Calls back when the server answers after it didn't: one that was away for an update says so by that alone, for no device
 * has lost its network.
 */
export function onServerReturn(callback: () => void): () => void {
  waiting.add(callback);
  return () => {
    waiting.delete(callback);
  };
}

export function announceReturn(): void {
  for (const callback of [...waiting]) callback();
}

/** Calls back when the network may have returned: so, by what the device says, or because the page is looked at again. */
export function onNetworkReturn(callback: () => void): () => void {
  const forgetServer = onServerReturn(callback);
  const forgetPage = listenToPage(callback);
  waitingForNetwork.add(callback);
  return () => {
    waitingForNetwork.delete(callback);
    forgetServer();
    forgetPage();
  };
}

/** Somebody is told that he must wait for the server: whatever waits for the network tries at once. */
export function tryNetworkNow(): void {
  for (const callback of [...waitingForNetwork]) callback();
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
