import { isScriptOrStyle } from "./routes";

const EXPECTED_TYPES: Readonly<Record<string, RegExp>> = {
  ".js": /javascript|ecmascript/i,
  ".css": /text\/css/i,
};

/**
 * Some servers answer a missing file with the index page. Run or stored as a script, that page would break the
 * application for as long as the copy is kept.
 */
export function hasExpectedStaticContentType(path: string, response: Response): boolean {
  if (!response.ok || !isScriptOrStyle(path)) return true;
  const expected = EXPECTED_TYPES[path.slice(path.lastIndexOf(".")).toLowerCase()];
  return expected?.test(contentTypeOf(response)) ?? true;
}

export function contentTypeOf(response: Response): string {
  return response.headers.get("Content-Type") ?? "";
}

export function unexpectedStaticContentResponse(path: string, rejected: Response): Response {
  return new Response(`Recurso incompatible: ${path}`, {
    status: 502,
    headers: {
      "Cache-Control": "no-store",
      "Content-Type": "text/plain; charset=utf-8",
      "X-Talvo-Invalid-Asset-Type": contentTypeOf(rejected) || "unknown",
    },
  });
}

export function isCacheableResponse(response: Response): boolean {
  if (!response.ok || response.status === 206) return false;
  return !/no-store|private/i.test(response.headers.get("Cache-Control") ?? "");
}

export function offlineResponse(body: string | null = "Offline"): Response {
  return new Response(body, { status: 503 });
}
