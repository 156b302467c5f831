import { extname } from "node:path";

/** How a path of the site is answered. */
export type Answer =
  | { kind: "index"; cacheControl: string }
  | { kind: "package" }
  | { kind: "file"; cacheControl: string; anyOrigin?: boolean };

const NEVER_STORED = new Set(["/version.json", "/asset-manifest.json"]);

/**
 * The rules for each path. A path without a file extension is a view of the application; a missing file is never
 * answered with the index page, or the installation of a new version takes that page for a script.
 */
export function answerFor(path: string, query: URLSearchParams): Answer {
  // No view lies among the built files, whatever the last segment looks like.
  if (/^\/assets\/./.test(path)) {
    return { kind: "file", cacheControl: "public, max-age=31536000, immutable" };
  }
  if (path === "/index.html" || extname(path) === "") {
    return { kind: "index", cacheControl: query.has("recovery") ? "no-store" : "no-cache" };
  }
  if (path.startsWith("/downloads/") && path.endsWith(".apk")) return { kind: "package" };
  // The phone application, which runs on an origin of its own, looks here for newer versions of itself.
  if (path === RELEASES) return { kind: "file", cacheControl: "no-store", anyOrigin: true };
  return { kind: "file", cacheControl: NEVER_STORED.has(path) ? "no-store" : "no-cache" };
}

export const RELEASES = "/downloads/android-updates.json";

const CONTENT_TYPES: Readonly<Record<string, string>> = {
  ".html": "text/html; charset=utf-8",
  ".js": "text/javascript",
  ".mjs": "text/javascript",
  ".css": "text/css",
  ".json": "application/json",
  ".map": "application/json",
  ".webmanifest": "application/manifest+json",
  ".txt": "text/plain; charset=utf-8",
  ".svg": "image/svg+xml",
  ".png": "image/png",
  ".jpg": "image/jpeg",
  ".jpeg": "image/jpeg",
  ".webp": "image/webp",
  ".gif": "image/gif",
  ".ico": "image/x-icon",
  ".woff2": "font/woff2",
  ".woff": "font/woff",
  ".ttf": "font/ttf",
  ".wasm": "application/wasm",
  ".pdf": "application/pdf",
  ".apk": "application/vnd.android.package-archive",
};

export function contentTypeOf(path: string): string {
  return CONTENT_TYPES[extname(path).toLowerCase()] ?? "application/octet-stream";
}
