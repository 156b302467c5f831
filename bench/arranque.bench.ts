import { mkdir, writeFile } from "node:fs/promises";
import { join } from "node:path";
import type { Browser, BrowserContext } from "playwright-core";
import { build } from "vite";
import { afterAll, beforeAll, test, vi } from "vitest";
import { launchBrowser } from "../e2e/browser";
import { CLAVE, fundarEmpresa } from "../e2e/entregas/empresa";
import { ingresar } from "../e2e/ingresar";
import { EmbeddedPostgres } from "../server/database/embeddedPostgres";
import { makeFolder, removeFolder } from "../server/testing/folder";
import { startTestServer, type TestServer } from "../server/testing/testServer";
import { expectAtMost } from "./limits";

/**
 * How long a phone waits for the first view, on a processor four times slower and over 4G: at the first visit, and
 * from what the service worker has kept. A machine that is busy slows everything down alike, so the limit is a ratio: to
 * a page that shows one word with the same library. That page takes about a second on a phone.
 */

const ROUNDS = 9;
const SLOWER = 4;
const FOUR_G = { offline: false, latency: 165, downloadThroughput: 1_012_500, uploadThroughput: 168_750 };

const PLAIN = `
import { createRoot } from "react-dom/client";
createRoot(document.getElementById("root")).render("Administrativo");
`;
const PAGE = '<!doctype html><div id="root"></div><script type="module" src="/main.js"></script>';

let folder: string;
let browser: Browser;
let postgres: EmbeddedPostgres;
let databaseUrl: string;
const servers: TestServer[] = [];

beforeAll(async () => {
  // Under a test runner React would otherwise be built with all that it does for developers.
  vi.stubEnv("NODE_ENV", "production");
  folder = await makeFolder("bench-arranque");
  postgres = await EmbeddedPostgres.open({ folder: join(folder, "postgres"), durable: false });
  const { host, port, user, password, database } = await postgres.start();
  databaseUrl = `postgres://${user}:${password}@${host}:${port}/${database}`;
  browser = await launchBrowser();
});
afterAll(async () => {
  await browser?.close();
  for (const server of servers) await server.stop();
  await postgres?.stop();
  await removeFolder(folder);
  vi.unstubAllEnvs();
});

/** Under this name a page behaves as installed: with a service worker. */
const installed = ({ url }: TestServer) => url.replace("127.0.0.1", "talvo.localhost");

async function serve(name: string): Promise<TestServer> {
  const server = await startTestServer({ databaseUrl, environment: { WEB_DIR: join(folder, name) } });
  servers.push(server);
  return server;
}

/** Milliseconds until the text stands on the screen. Who has been here before has the files already. */
async function firstView(
  context: BrowserContext,
  url: string,
  text: string,
  { isKnown = false } = {},
): Promise<number> {
  const page = await context.newPage();
  const devTools = await context.newCDPSession(page);
  await devTools.send("Network.enable");
  if (!isKnown) await devTools.send("Network.clearBrowserCache");
  await devTools.send("Network.emulateNetworkConditions", FOUR_G);
  await devTools.send("Emulation.setCPUThrottlingRate", { rate: SLOWER });
  const startedAt = performance.now();
  await page.goto(url, { waitUntil: "commit" });
  // Asked at every frame: a look now and then would measure the pauses between.
  await page.waitForFunction((shown) => document.getElementById("root")?.textContent.includes(shown), text);
  const took = performance.now() - startedAt;
  await page.close();
  return took;
}

/** Whatever else the machine does only adds time: the shortest run says most. */
const shortest = (times: number[]) => Math.min(...times);

test("the login screen, and the module of a stored session", { timeout: 600_000 }, async () => {
  const plainRoot = join(folder, "plain-source");
  await mkdir(plainRoot);
  await writeFile(join(plainRoot, "index.html"), PAGE);
  await writeFile(join(plainRoot, "main.js"), PLAIN);
  const resolve = { alias: { "react-dom/client": join(process.cwd(), "node_modules/react-dom/client.js") } };
  const outDir = join(folder, "plain");
  await build({ configFile: false, logLevel: "error", root: plainRoot, resolve, build: { outDir } });
  await build({ logLevel: "error", build: { outDir: join(folder, "web"), emptyOutDir: true } });
  const plain = await serve("plain");
  const application = await serve("web");

  const phone = { viewport: { width: 375, height: 800 } };
  const nobody = await browser.newContext(phone);
  const visitor = await browser.newContext(phone);
  const somebody = await browser.newContext(phone);
  await install(visitor, application);
  await signIn(somebody, application);
  const times = {
    plain: [] as number[],
    first: [] as number[],
    login: [] as number[],
    module: [] as number[],
  };
  for (let round = 0; round < ROUNDS; round += 1) {
    times.plain.push(await firstView(nobody, plain.url, "Administrativo"));
    times.first.push(await firstView(nobody, installed(application), "Administrativo"));
    times.login.push(await firstView(visitor, installed(application), "Administrativo", { isKnown: true }));
    times.module.push(await firstView(somebody, installed(application), "Hola, Carlos", { isKnown: true }));
  }
  console.log(`A plain page took ${Math.round(shortest(times.plain))} ms on this machine.`);
  const ratio = (measured: number[]) => shortest(measured) / shortest(times.plain);
  expectAtMost("login screen at the first visit, as a multiple of a plain page", ratio(times.first), 1.7);
  expectAtMost("login screen from the worker's copy", ratio(times.login), 1.4);
  expectAtMost("module of a stored session from the worker's copy", ratio(times.module), 2.5);
});

/** Without signing in, which else brings the worker. */
async function install(context: BrowserContext, server: TestServer): Promise<void> {
  const page = await context.newPage();
  await page.goto(installed(server));
  await page.evaluate(() => navigator.serviceWorker.register("/service-worker.js"));
  await page.waitForFunction(() => navigator.serviceWorker.controller !== null);
  await page.close();
}

/** Somebody in the field, who opens his day on his phone. */
async function signIn(context: BrowserContext, server: TestServer): Promise<void> {
  const { entregador } = await fundarEmpresa(server);
  const page = await context.newPage();
  await page.goto(installed(server));
  await ingresar(page, "Entregador", { usuario: entregador.userId, clave: CLAVE, recordar: true });
  await page.getByText("Hola, Carlos").first().waitFor();
  await page.waitForFunction(() => navigator.serviceWorker.controller !== null);
  await page.close();
}
