import { API_PREFIX } from "#domain/protocol";
import type { PageMessage, WorkerAnswer, WorkerReport } from "../messages";
import { BuildCaches } from "./buildCaches";
import { precacheCriticalShell } from "./precache";
import { routeFor } from "./routes";
import {
  cacheFirst,
  type GoOn,
  networkFirst,
  networkFirstWithTimeout,
  networkOnly,
  serveAppShellNavigation,
} from "./strategies";

/**
 * Opens the application without a network and changes its version as a whole. Each build brings a worker of its own:
 * the version written into it is what tells the browser that there is a new one.
 */

declare const self: ServiceWorkerGlobalScope;
declare const __APP_VERSION__: string;

interface NetworkRoute {
  condition: { urlPattern: { pathname: string } };
  source: "network";
}

/** What only some browsers have. */
interface RoutingInstallEvent {
  addRoutes?(routes: NetworkRoute[]): Promise<void>;
}

/** The server's answers, and the question for a newer version, which every open page asks twice a minute. */
const NEVER_FROM_HERE = [`${API_PREFIX}/*`, "/version.json"];

const version = __APP_VERSION__;
const builds = new BuildCaches(version);

self.addEventListener("install", (event) => event.waitUntil(install(event)));

async function install(event: ExtendableEvent & RoutingInstallEvent): Promise<void> {
  // Where the browser knows how, these don't even wake the worker.
  const routes = NEVER_FROM_HERE.map(
    (pathname): NetworkRoute => ({ condition: { urlPattern: { pathname } }, source: "network" }),
  );
  await event.addRoutes?.(routes).catch(() => undefined);
  await precacheCriticalShell(builds, report);
  // A later version waits until a page asks for it.
  if (!self.registration.active) await self.skipWaiting();
}

self.addEventListener("activate", (event) => event.waitUntil(activate()));

async function activate(): Promise<void> {
  await self.clients.claim();
  await report({ type: "UPDATE_ACTIVATED", version });
}

async function report(message: WorkerReport): Promise<void> {
  const pages = await self.clients.matchAll({ type: "window", includeUncontrolled: true });
  for (const page of pages) page.postMessage(message);
}

let cacheCleanupStarted = false;

self.addEventListener("fetch", (event) => {
  const { request } = event;
  const goOn: GoOn = (work) => event.waitUntil(work);
  const answer = answerTo(request, goOn);
  if (answer) event.respondWith(answer);
  if (request.mode === "navigate" && !cacheCleanupStarted) goOn(cleanUp());
});

function answerTo(request: Request, goOn: GoOn): Promise<Response> | null {
  switch (routeFor(request, self.location.origin)) {
    case null:
      return null;
    case "networkOnly":
      return networkOnly(request);
    case "appShell":
      return serveAppShellNavigation(builds, goOn);
    case "cacheFirst":
      return cacheFirst(request, builds);
    case "networkFirst":
      return networkFirst(request, builds, goOn);
    case "networkFirstWithTimeout":
      return networkFirstWithTimeout(request, builds);
  }
}

async function cleanUp(): Promise<void> {
  cacheCleanupStarted = true;
  try {
    await builds.cleanupOldAppCaches();
  } catch (error) {
    console.warn("[Service Worker] No fue posible limpiar cachés anteriores:", error);
    cacheCleanupStarted = false;
  }
}

self.addEventListener("message", (event) => {
  const message: Partial<PageMessage> | null = event.data;
  const answer = (reply: WorkerAnswer) => (event.ports[0] ?? event.source)?.postMessage(reply);
  if (message?.type === "GET_VERSION") answer({ type: "SW_VERSION", version });
  if (message?.type !== "SKIP_WAITING") return;
  const targetVersion = String(message.targetVersion ?? "");
  if (targetVersion === version) event.waitUntil(self.skipWaiting());
  else event.source?.postMessage({ type: "UPDATE_ACTIVATION_REJECTED", version, targetVersion });
});
