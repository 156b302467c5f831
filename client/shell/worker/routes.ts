import { API_PREFIX } from "#domain/protocol";

/** How the worker answers a request; null leaves it to the browser. */
export type Route =
  "networkOnly" | "appShell" | "cacheFirst" | "networkFirst" | "networkFirstWithTimeout" | null;

export interface AskedFor {
  url: string;
  method: string;
  /** `navigate` for a page. */
  mode: string;
}

/** Pages that stand alone. Answered with the application, they could not do what they are for. */
const OWN_PAGES = new Set([
  "/descargar-apps",
  "/update-bridge.html",
  "/gmail-oauth-bridge.html",
  "/ios-launch-check.html",
]);

/** The first rule that fits decides. */
export function routeFor({ url, method, mode }: AskedFor, origin: string): Route {
  const { protocol, hostname, pathname } = new URL(url);
  if (!protocol.startsWith("http") || method !== "GET") return null;
  // Answers about one person must never be kept for the next, and live queries last for hours.
  if (pathname.startsWith(`${API_PREFIX}/`) || pathname.includes("/__/auth/")) return null;
  if (hostname !== new URL(origin).hostname) return "networkFirstWithTimeout";
  if (OWN_PAGES.has(pathname) || pathname.startsWith("/downloads/")) return "networkOnly";
  if (mode === "navigate") return "appShell";
  if (isHashedBuildFile(pathname)) return "cacheFirst";
  if (isScriptOrStyle(pathname)) return "networkFirstWithTimeout";
  return /\.(png|jpe?g|gif|svg|ico|woff2?|ttf|eot)$/i.test(pathname) ? "cacheFirst" : "networkFirst";
}

export function isScriptOrStyle(path: string): boolean {
  return /\.(js|css)$/i.test(path);
}

/** What stands behind such a name never changes, so a copy is as good as the file. */
export function hasHashedName(path: string): boolean {
  return /-[\w-]{8,}\.\w+$/.test(path);
}

function isHashedBuildFile(path: string): boolean {
  if (path.startsWith("/assets/")) return hasHashedName(path);
  return /^\/static\/(js|css)\/.*\.[0-9a-f]{8,}\.(js|css)$/i.test(path);
}
