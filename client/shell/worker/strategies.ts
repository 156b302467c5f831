import type { BuildCaches } from "./buildCaches";
import {
  contentTypeOf,
  hasExpectedStaticContentType,
  isCacheableResponse,
  offlineResponse,
  unexpectedStaticContentResponse,
} from "./responses";

const NETWORK_TIMEOUT_MS = 3000;
const OFFLINE_URL = "/offline.html";
const INDEX_URL = "/index.html";

/** Lets work go on after the answer; the browser may otherwise end the worker. */
export type GoOn = (work: Promise<unknown>) => void;

export async function networkOnly(request: Request): Promise<Response> {
  return fetch(request).catch(() => offlineResponse());
}

export async function cacheFirst(request: Request, caches: BuildCaches): Promise<Response> {
  const path = new URL(request.url).pathname;
  const copy = await caches.find(request);
  if (copy && hasExpectedStaticContentType(path, copy)) return copy;
  if (copy) await caches.forget(request);
  try {
    return await guarded(request, await fetch(request), caches);
  } catch {
    return offlineResponse();
  }
}

export async function networkFirst(request: Request, caches: BuildCaches, goOn: GoOn): Promise<Response> {
  try {
    const response = await fetch(request);
    if (isCacheableResponse(response)) goOn(caches.keep(request, response.clone()));
    return response;
  } catch {
    return (await caches.find(request)) ?? offlineResponse();
  }
}

export async function networkFirstWithTimeout(request: Request, caches: BuildCaches): Promise<Response> {
  const path = new URL(request.url).pathname;
  try {
    return await guarded(request, await fetchWithin(NETWORK_TIMEOUT_MS, request), caches);
  } catch {
    const copy = await caches.find(request);
    if (copy && hasExpectedStaticContentType(path, copy)) return copy;
    if (copy) await caches.forget(request);
  }
  try {
    return await guarded(request, await fetch(request), caches);
  } catch {
    return offlineResponse(null);
  }
}

/** Only the answer itself has to come in time: a large picture may take as long as it needs. */
async function fetchWithin(milliseconds: number, request: Request): Promise<Response> {
  const controller = new AbortController();
  const timer = setTimeout(() => controller.abort(), milliseconds);
  try {
    return await fetch(request, { signal: controller.signal });
  } finally {
    clearTimeout(timer);
  }
}

/** Keeps a copy of what may be kept. What isn't what its name says reaches nobody, and takes its copies with it. */
async function guarded(request: Request, response: Response, caches: BuildCaches): Promise<Response> {
  const path = new URL(request.url).pathname;
  if (!hasExpectedStaticContentType(path, response)) {
    await caches.forget(request);
    return unexpectedStaticContentResponse(path, response);
  }
  if (isCacheableResponse(response)) await caches.keep(request, response.clone());
  return response;
}

/** Any page of the application. With a copy on the device nobody waits for the network. */
export async function serveAppShellNavigation(caches: BuildCaches, goOn: GoOn): Promise<Response> {
  const copy = await indexCopy(caches);
  if (copy) {
    goOn(refreshIndex(caches, copy.clone()));
    return copy;
  }
  try {
    const response = await fetch(INDEX_URL, { cache: "no-cache", credentials: "same-origin" });
    if (isCacheableResponse(response)) goOn(caches.keep(INDEX_URL, response.clone()));
    return response;
  } catch {
    return (await caches.find(OFFLINE_URL)) ?? offlineResponse();
  }
}

async function indexCopy(caches: BuildCaches): Promise<Response | undefined> {
  try {
    const own = await caches.own();
    return (await own.match(INDEX_URL)) ?? (await own.match("/"));
  } catch {
    return undefined;
  }
}

/**
 * The server writes its settings and the page's security policy into the index page: a changed setting reaches the
 * device with the next start, while a page of another version waits until its whole build is here.
 */
async function refreshIndex(caches: BuildCaches, copy: Response): Promise<void> {
  try {
    const response = await fetch(INDEX_URL, {
      cache: "no-cache",
      credentials: "same-origin",
      redirect: "error",
    });
    if (!isCacheableResponse(response) || !contentTypeOf(response).includes("text/html")) return;
    if (response.headers.has("ETag") && response.headers.get("ETag") === copy.headers.get("ETag")) return;
    if ((await response.clone().text()).includes(caches.version)) await caches.keep(INDEX_URL, response);
  } catch {
    // Without a network the copy stays as it is.
  }
}
