/*
 * Runs the worker's routing, installing, answering and cleanup against an in-memory cache storage
 * and a `fetch` that answers from a plain table of paths. The tested modules reach both through
 * the globals `caches` and `fetch`, which are stubbed anew before each test. A test first changes
 * `site` or `storage`, then calls the code, and judges it by the answers, the reports, the paths
 * asked for and what is left in the storage.
 */
import { beforeEach, describe, expect, test, vi } from "vitest";
import type { WorkerReport } from "../messages";
import { BuildCaches } from "./buildCaches";
import { precacheCriticalShell } from "./precache";
import { routeFor } from "./routes";
import { cacheFirst, networkFirstWithTimeout, serveAppShellNavigation } from "./strategies";

const SITE = "https://talvo.co";

// The order of the rules shows in these rows: "/descargar-apps" is a navigation too, yet its own
// rule comes first. "/version.json?_=17" is neither script nor picture and falls through to the
// last rule.
test.each([
  ["/clientes/12", "navigate", "appShell"],
  ["/", "navigate", "appShell"],
  ["/descargar-apps", "navigate", "networkOnly"],
  ["/update-bridge.html?target=2", "navigate", "networkOnly"],
  ["/gmail-oauth-bridge.html", "navigate", "networkOnly"],
  ["/downloads/talvo-vendedor.apk", "navigate", "networkOnly"],
  ["/__/talvo/production/files/a.png", "no-cors", null],
  ["/__/auth/iframe.js", "cors", null],
  ["/assets/Ruta-DvoISPHE.js", "cors", "cacheFirst"],
  ["/static/js/main.0a1b2c3d.js", "cors", "cacheFirst"],
  ["/app-updater.js?v=2", "no-cors", "networkFirstWithTimeout"],
  ["/fonts/InterVariable.woff2", "cors", "cacheFirst"],
  ["/version.json?_=17", "cors", "networkFirst"],
  ["https://tiles.example/1/2/3.png", "no-cors", "networkFirstWithTimeout"],
  ["chrome-extension://abc/a.js", "cors", null],
])("%s (%s) is answered by %s", (path, mode, route) => {
  expect(routeFor({ url: new URL(path, SITE).href, method: "GET", mode }, SITE)).toBe(route);
  // The method is checked before the path, so no row may give a route for a POST.
  expect(routeFor({ url: new URL(path, SITE).href, method: "POST", mode }, SITE)).toBe(null);
});

/** As much of the browser's storage as the worker uses. */
class Storage {
  readonly byName = new Map<string, Map<string, Response>>();
  full = false;
  keys = async () => [...this.byName.keys()];
  delete = async (name: string) => this.byName.delete(name);
  /**
   * Opening creates a missing cache, so a failed install leaves nothing only if the cache itself
   * is deleted, not just its entries.
   */
  async open(name: string) {
    const entries = this.byName.get(name) ?? new Map<string, Response>();
    this.byName.set(name, entries);
    // The query stays in the key, as in a browser: "/app-updater.js?v=2" and "/app-updater.js" are
    // two entries unless `BuildCaches` makes one key of them.
    const keyOf = (request: Request | string) =>
      new URL(typeof request === "string" ? request : request.url, SITE).href;
    return {
      // A body can be read only once; without the clone a second match would hand out a used one.
      match: async (request: Request | string) => entries.get(keyOf(request))?.clone(),
      delete: async (request: Request | string) => entries.delete(keyOf(request)),
      put: async (request: Request | string, response: Response) => {
        // Only writing fails on a full device. The error's name is what the installer goes by when
        // it picks the sentence about space.
        if (this.full) throw new DOMException("Quota exceeded.", "QuotaExceededError");
        entries.set(keyOf(request), response);
      },
    };
  }
  paths = (name: string) => [...(this.byName.get(name)?.keys() ?? [])].map((url) => new URL(url).pathname);
}

/**
 * The 14 digits at the end give the order of the caches, compared as text, so this one sorts as
 * the older.
 */
const OLD = "1.0.0-20260101000000";
const NEW = "1.0.0-20260202000000";
const TYPES: Record<string, string> = { js: "text/javascript", css: "text/css", json: "application/json" };

let storage: Storage;
let site: Record<string, string | Response>;
let asked: string[];
const answer = (path: string): Response => {
  const found = site[path];
  // Thrown inside the async `fetch` below, this becomes the rejection a browser gives without a
  // network.
  if (found === undefined) throw new TypeError("Failed to fetch");
  if (found instanceof Response) return found.clone();
  // Pictures and fonts come as text/html too, which does no harm: only scripts and styles have
  // their type checked.
  const type = TYPES[path.split(".").pop() ?? ""] ?? "text/html";
  return new Response(found, { headers: { "Content-Type": type } });
};

beforeEach(() => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  storage = new Storage();
  asked = [];
  site = siteOf(NEW);
  vi.stubGlobal("caches", storage);
  vi.stubGlobal("fetch", async (request: Request | string) => {
    const path = new URL(typeof request === "string" ? request : request.url, SITE).pathname;
    asked.push(path);
    return answer(path);
  });
});

function siteOf(version: string): Record<string, string> {
  const shell = ["/app-updater.js", "/offline.html", "/manifest.json", "/logo192.png", "/logo512.png"];
  // One path lacks its leading slash, which the installer has to add. "/c.png" is listed but not
  // served: it is neither a script or style nor under /assets/, and asking for it would fail the
  // install.
  const files = { "a.js": "assets/a-12345678.js", "b.css": "/assets/b-12345678.css", "c.png": "/c.png" };
  return {
    ...Object.fromEntries(
      [...shell, "/LOGO-NORMAL.png", "/fonts/InterVariable.woff2", "/assets/a-12345678.js"].map((path) => [
        path,
        path,
      ]),
    ),
    "/assets/b-12345678.css": "b",
    "/": `<p>${version}`,
    "/index.html": `<p>${version}`,
    "/asset-manifest.json": JSON.stringify({ version, files, entrypoints: [] }),
    "/version.json": JSON.stringify({ version }),
  };
}

async function install(): Promise<WorkerReport[]> {
  vi.useFakeTimers();
  const reports: WorkerReport[] = [];
  const done = precacheCriticalShell(new BuildCaches(NEW), async (report) => void reports.push(report));
  // A failed install reports and then throws again; without a handler here that would count as an
  // unhandled rejection.
  done.catch(() => undefined);
  // Runs through the pauses between attempts, 350 and then 700 ms, without waiting for them.
  await vi.runAllTimersAsync();
  return reports;
}

describe("installing a version", () => {
  test("takes from the version before what has not changed, and everything else from the server", async () => {
    const before = await storage.open(`pelsun-${OLD}`);
    await before.put("/assets/a-12345678.js", answer("/assets/a-12345678.js"));
    // An unhashed name may hold something else in each version, so this copy must not be taken
    // over.
    await before.put("/logo192.png", new Response("old"));
    const reports = await install();
    // Nine shell files, the manifest, one script and one style make 12. Progress is
    // round(completed / 12 * 92): 46 after six, 92 after the last.
    expect(reports.at(-2)).toMatchObject({ type: "UPDATE_PROGRESS", progress: 92, completed: 12, total: 12 });
    expect(reports.at(-1)).toEqual({ type: "UPDATE_READY", version: NEW, progress: 94 });
    expect(asked).not.toContain("/assets/a-12345678.js");
    expect(storage.paths(`pelsun-${NEW}`)).toEqual(
      expect.arrayContaining(["/assets/a-12345678.js", "/logo192.png"]),
    );
    expect(await (await new BuildCaches(NEW).find("/logo192.png"))?.text()).toBe("/logo192.png");
  });

  test.each([
    [
      "a missing script is answered with a page",
      () =>
        (site["/assets/a-12345678.js"] = new Response("<p>", { headers: { "Content-Type": "text/html" } })),
      "No fue posible descargar /assets/a-12345678.js: Tipo de contenido inesperado para /assets/a-12345678.js: text/html",
    ],
    [
      "the network ends",
      () => delete site["/logo512.png"],
      "No fue posible descargar /logo512.png: error de red",
    ],
    [
      "the device is full",
      () => (storage.full = true),
      "No hay espacio en el dispositivo para la actualización. Libera espacio y reintenta.",
    ],
    [
      "the index page is already the next one",
      () => (site["/index.html"] = `<p>${OLD}`),
      "Se publicó otra versión durante la descarga. Reintenta.",
    ],
    [
      "another version is published at the end",
      () => (site["/version.json"] = JSON.stringify({ version: OLD })),
      "Se publicó otra versión durante la descarga. Reintenta.",
    ],
  ])("keeps nothing when %s", async (_, happens, message) => {
    happens();
    const reports = await install();
    expect(reports.at(-1)).toEqual({ type: "UPDATE_FAILED", version: NEW, message });
    // In the last row all 12 files are already stored when the version is compared, and still
    // nothing may remain.
    expect(await storage.keys()).toEqual([]);
  });

  test("a file that comes at the third attempt is no failure", async () => {
    // Taken before the stub replaces it; read inside the stub, `fetch` would call itself without
    // end.
    const fetchNow = fetch;
    let failures = 0;
    vi.stubGlobal("fetch", async (path: string) => {
      // The count moves only for this path: 0 and 1 fail, 2 goes through, and that is the last
      // attempt allowed.
      if (path === "/manifest.json" && failures++ < 2) throw new TypeError("Failed to fetch");
      return fetchNow(path);
    });
    expect((await install()).at(-1)?.type).toBe("UPDATE_READY");
  });
});

describe("answering", () => {
  const goOn: Promise<unknown>[] = [];
  // Waits for the work left running after an answer and empties the list, so the next step starts
  // from a settled cache.
  const settle = () => Promise.all(goOn.splice(0));
  const navigate = (builds: BuildCaches) => serveAppShellNavigation(builds, (work) => goOn.push(work));

  test("opens from its copy, and takes a changed page of its own version for the next time", async () => {
    const builds = new BuildCaches(NEW);
    await builds.keep("/index.html", new Response(`${NEW} before`));
    site["/index.html"] = `${NEW} with other settings`;
    expect(await (await navigate(builds)).text()).toBe(`${NEW} before`);
    await settle();
    // This page lacks the version, so the refresh must leave the stored one alone.
    site["/index.html"] = "another version";
    expect(await (await navigate(builds)).text()).toBe(`${NEW} with other settings`);
    await settle();
    site = {};
    expect(await (await navigate(builds)).text()).toBe(`${NEW} with other settings`);
  });

  test("a full device still shows what the network brought", async () => {
    storage.full = true;
    const request = new Request(`${SITE}/assets/a-12345678.js`);
    // Storing fails with a warning only, so the second call finds no copy either and depends on
    // the network again.
    expect((await cacheFirst(request, new BuildCaches(NEW))).status).toBe(200);
    expect((await networkFirstWithTimeout(request, new BuildCaches(NEW))).status).toBe(200);
  });

  test("a page that poses as a script is neither run nor kept", async () => {
    const builds = new BuildCaches(NEW);
    const page = new Response("<p>", { headers: { "Content-Type": "text/html" } });
    const request = new Request(`${SITE}/assets/a-12345678.js`);
    // `keep` doesn't check types, so the wrong copy gets in. `cacheFirst` must drop it, ask the
    // server, and refuse the same page there.
    await builds.keep(request, page.clone());
    site["/assets/a-12345678.js"] = page;
    const refused = await cacheFirst(request, builds);
    expect([refused.status, refused.headers.get("X-Talvo-Invalid-Asset-Type")]).toEqual([502, "text/html"]);
    expect(storage.paths(`pelsun-${NEW}`)).toEqual([]);
  });

  test("the update coordinator is found without a network, whichever version asks for it", async () => {
    const builds = new BuildCaches(NEW);
    await builds.keep("/app-updater.js", answer("/app-updater.js"));
    site = {};
    const request = new Request(`${SITE}/app-updater.js?v=${OLD}`);
    expect((await networkFirstWithTimeout(request, builds)).status).toBe(200);
  });
});

// Newest first the stamps are April, March, February, January. The first two stay, January stays
// as the own version, and February goes. "otra" lacks the prefix and is not touched.
test("the own version and the two newest stay on the device", async () => {
  const stamps = ["20260101000000", "20260301000000", "20260201000000", "20260401000000"];
  for (const stamp of stamps) await storage.open(`pelsun-1.0.0-${stamp}`);
  await storage.open("otra");
  await new BuildCaches("1.0.0-20260101000000").cleanupOldAppCaches();
  expect((await storage.keys()).sort()).toEqual([
    "otra",
    "pelsun-1.0.0-20260101000000",
    "pelsun-1.0.0-20260301000000",
    "pelsun-1.0.0-20260401000000",
  ]);
});
