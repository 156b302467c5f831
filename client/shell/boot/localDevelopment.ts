/** A development server: no service worker may stand between it and the page. */
export function isLocalDevelopment({ hostname, port }: { hostname: string; port: string }): boolean {
  if (port === "3000" || ["localhost", "127.0.0.1", "0.0.0.0"].includes(hostname)) return true;
  return hostname.startsWith("192.168.") || hostname.startsWith("10.");
}

/** A worker left by an earlier build would answer with its old modules. */
export async function removeServiceWorkers(): Promise<void> {
  try {
    const registrations = (await navigator.serviceWorker?.getRegistrations()) ?? [];
    await Promise.all(registrations.map((registration) => registration.unregister()));
    const names = "caches" in window ? await caches.keys() : [];
    await Promise.all(names.map((name) => caches.delete(name)));
  } catch {
    // Nothing to remove, or the browser forbids it; the page works either way.
  }
}
