/**
 * Where the page leads back to: a place of this site, and never this page itself. With the site before it, for a path
 * may begin with two slashes, and would by itself name another site.
 */
export function returnAddress(asked: string | null, location: { origin: string }): string {
  const start = `${location.origin}/`;
  try {
    const { origin, pathname, search, hash } = new URL(asked || "/", start);
    if (origin !== location.origin || pathname === "/update-bridge.html") return start;
    return origin + pathname + search + hash;
  } catch {
    return start;
  }
}
