/** Where the page leads back to: a place of this site, and never this page itself. */
export function returnAddress(asked: string | null, location: { origin: string }): string {
  try {
    const { origin, pathname, search, hash } = new URL(asked || "/", location.origin);
    if (origin !== location.origin || pathname === "/update-bridge.html") return "/";
    return pathname + search + hash;
  } catch {
    return "/";
  }
}
