import { delay } from "../../base/waiting";
import type { AssetManifest, PublishedVersion, WorkerReport } from "../messages";
import type { BuildCaches } from "./buildCaches";
import { contentTypeOf, hasExpectedStaticContentType } from "./responses";
import { hasHashedName, isScriptOrStyle } from "./routes";

const PRECACHE_CONCURRENCY = 4;
const PRECACHE_RETRIES = 3;
const PRECACHE_REQUEST_TIMEOUT_MS = 45_000;
const FIRST_PAUSE_MS = 350;

const ASSET_MANIFEST_URL = "/asset-manifest.json";
const INDEX_PAGES = ["/", "/index.html"];
const APP_SHELL = [
  ...INDEX_PAGES,
  "/app-updater.js",
  "/offline.html",
  "/manifest.json",
  "/logo192.png",
  "/logo512.png",
  "/LOGO-NORMAL.png",
  "/fonts/InterVariable.woff2",
];

/** Its message is for the person who waits for the update. */
class InstallFailure extends Error {}

/**
 * Stores every file of the build, or nothing. Also what loads late is there: a page may ask for it long after a newer
 * build has taken its place on the server.
 */
export async function precacheCriticalShell(
  caches: BuildCaches,
  report: (message: WorkerReport) => Promise<void>,
): Promise<void> {
  const { version } = caches;
  try {
    await storeBuild(caches, (completed, total) => {
      const progress = Math.min(92, Math.round((completed / total) * 92));
      return report({ type: "UPDATE_PROGRESS", version, progress, completed, total });
    });
    await report({ type: "UPDATE_READY", version, progress: 94 });
  } catch (error) {
    await caches.deleteOwn().catch(() => undefined);
    await report({ type: "UPDATE_FAILED", version, message: sentenceFor(error) });
    throw error;
  }
}

async function storeBuild(
  caches: BuildCaches,
  stored: (completed: number, total: number) => Promise<void>,
): Promise<void> {
  const manifestResponse = await fetchCriticalAsset(ASSET_MANIFEST_URL);
  const manifest: AssetManifest = await manifestResponse.clone().json();
  requireVersion(manifest.version === caches.version);
  const buildFiles = Object.values(manifest.files)
    .filter((path) => typeof path === "string")
    .map((path) => (path.startsWith("/") ? path : `/${path}`))
    .filter((path) => isScriptOrStyle(path) || path.startsWith("/assets/"));
  const paths = [...new Set([...APP_SHELL, ASSET_MANIFEST_URL, ...buildFiles])];
  const earlier = await caches.others();
  const own = await caches.own();

  const fetchFile = async (path: string): Promise<Response> => {
    if (path === ASSET_MANIFEST_URL) return manifestResponse;
    const copy = hasHashedName(path) ? await findCopy(path, earlier) : undefined;
    const response = copy ?? (await fetchCriticalAsset(path));
    if (INDEX_PAGES.includes(path)) requireVersion(await names(response, caches.version));
    return response;
  };

  const waiting = [...paths];
  let completed = 0;
  let isOver = false;
  const download = async (): Promise<void> => {
    for (let path = waiting.shift(); path !== undefined; path = waiting.shift()) {
      await own.put(path, await fetchFile(path));
      if (isOver) return;
      completed += 1;
      await stored(completed, paths.length);
    }
  };
  try {
    await Promise.all(Array.from({ length: PRECACHE_CONCURRENCY }, download));
  } finally {
    // When one has failed, the others need not fetch what will be thrown away, nor tell of it.
    isOver = true;
    waiting.length = 0;
  }
  // A build published in the meantime would have mixed its unhashed files among ours.
  const published: PublishedVersion = await (await fetchCriticalAsset("/version.json")).json();
  requireVersion(published.version === caches.version);
}

async function findCopy(path: string, earlier: readonly Cache[]): Promise<Response | undefined> {
  for (const cache of earlier) {
    const copy = await cache.match(path, { ignoreVary: true });
    if (copy && hasExpectedStaticContentType(path, copy)) return copy;
  }
  return undefined;
}

async function names(page: Response, version: string): Promise<boolean> {
  return (await page.clone().text()).includes(version);
}

function requireVersion(isOurs: boolean): void {
  if (!isOurs) throw new InstallFailure("Se publicó otra versión durante la descarga. Reintenta.");
}

async function fetchCriticalAsset(path: string): Promise<Response> {
  let reason = "";
  for (let attempt = 1; attempt <= PRECACHE_RETRIES; attempt += 1) {
    if (attempt > 1) await delay(FIRST_PAUSE_MS * 2 ** (attempt - 2));
    try {
      return await fetchOnce(path);
    } catch (error) {
      // The browser says it in its own language.
      reason = error instanceof InstallFailure ? error.message : "error de red";
    }
  }
  throw new InstallFailure(`No fue posible descargar ${path}: ${reason}`);
}

async function fetchOnce(path: string): Promise<Response> {
  const response = await fetch(path, {
    cache: "reload",
    credentials: "same-origin",
    // A hotel's sign-in page is no file of ours, and no browser opens a page from a copy that was redirected.
    redirect: "error",
    signal: AbortSignal.timeout(PRECACHE_REQUEST_TIMEOUT_MS),
  });
  if (!response.ok) throw new InstallFailure(`HTTP ${response.status}`);
  if (!hasExpectedStaticContentType(path, response)) {
    const type = contentTypeOf(response) || "desconocido";
    throw new InstallFailure(`Tipo de contenido inesperado para ${path}: ${type}`);
  }
  // Read to its end: a connection can break after the headers, and that is worth another attempt too.
  const { status, statusText, headers } = response;
  return new Response(await response.arrayBuffer(), { status, statusText, headers });
}

function sentenceFor(error: unknown): string {
  if (error instanceof InstallFailure) return error.message;
  if (error instanceof Error && error.name === "QuotaExceededError") {
    return "No hay espacio en el dispositivo para la actualización. Libera espacio y reintenta.";
  }
  return "No fue posible preparar la actualización.";
}
