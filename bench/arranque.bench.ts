import { mkdir, mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Browser, BrowserContext } from "playwright-core";
import { build } from "vite";
import { afterAll, beforeAll, test } from "vitest";
import { DEFAULT_PAGE_SETTINGS } from "#domain/protocol";
import { launchBrowser } from "../e2e/browser";
import { EmbeddedPostgres } from "../server/database/embeddedPostgres";
import { ensureAdministrator } from "../server/start/firstAdministrator";
import { startTestServer, type TestServer } from "../server/testing/testServer";
import { expectAtMost } from "./limits";

/**
 * How long a phone waits for the first view, on a processor four times slower and over 4G. A machine that is busy
 * slows everything down alike, so the limit is a ratio: to a page that shows one word with the same library. That page
 * takes about a second on a phone.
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
  folder = await mkdtemp(join(tmpdir(), "talvo-bench-arranque-"));
  postgres = await EmbeddedPostgres.open({ folder: join(folder, "postgres"), durable: false });
  const { host, port, user, password, database } = await postgres.start();
  databaseUrl = `postgres://${user}:${password}@${host}:${port}/${database}`;
  browser = await launchBrowser();
});
afterAll(async () => {
  await browser?.close();
  for (const server of servers) await server.stop();
  await postgres?.stop();
  await rm(folder, { recursive: true, force: true });
});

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
  await page.getByText(text).first().waitFor();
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
  const somebody = await browser.newContext(phone);
  await signIn(somebody, application);
  const times = { plain: [] as number[], login: [] as number[], module: [] as number[] };
  for (let round = 0; round < ROUNDS; round += 1) {
    times.plain.push(await firstView(nobody, plain.url, "Administrativo"));
    times.login.push(await firstView(nobody, application.url, "Administrativo"));
    times.module.push(await firstView(somebody, application.url, "Hola, Administrador", { isKnown: true }));
  }
  console.log(`A plain page took ${Math.round(shortest(times.plain))} ms on this machine.`);
  expectAtMost(
    "login screen, as a multiple of a plain page",
    shortest(times.login) / shortest(times.plain),
    2,
  );
  expectAtMost(
    "stored session, as a multiple of a plain page",
    shortest(times.module) / shortest(times.plain),
    2.5,
  );
});

async function signIn(context: BrowserContext, { url, host }: TestServer): Promise<void> {
  const account = await ensureAdministrator(host().store, DEFAULT_PAGE_SETTINGS.loginDomain);
  const page = await context.newPage();
  await page.goto(url);
  await page.getByRole("button", { name: "Administrativo" }).click();
  await page.getByLabel("Usuario").fill(account?.username ?? "");
  await page.getByLabel("Contraseña").fill(account?.password ?? "");
  await page.getByText("Mantener sesión iniciada").click();
  await page.getByRole("button", { name: "Entrar" }).click();
  await page.getByText("Hola, Administrador").waitFor();
  await page.close();
}
