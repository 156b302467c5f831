/*
 * Measures the longest browser task when one client changes on the server and an open page takes
 * the change over. The setup builds and serves the page on a database of its own, and fills in the
 * clients before the device is prepared, so they are there when the page opens. The test commits
 * each change through the server's store, waits until the page has it, and reads the trace.
 */
import { join } from "node:path";
import type { Browser, Page } from "playwright-core";
import { build } from "vite";
import { afterAll, beforeAll, test, vi } from "vitest";
import { launchBrowser } from "../e2e/browser";
import { type Dispositivo, prepararDispositivo } from "../e2e/copias/dispositivo";
import { EmbeddedPostgres } from "../server/database/embeddedPostgres";
import { makeFolder, removeFolder } from "../server/testing/folder";
import { startTestServer, type TestServer } from "../server/testing/testServer";
import { longestTask } from "./interfaceWork";
import { expectAtMost } from "./limits";

/** What it costs a page to keep twenty thousand clients on the device. */

const CLIENTS = 20_000;

let folder: string;
let postgres: EmbeddedPostgres;
let server: TestServer;
let browser: Browser;
let device: Dispositivo;

beforeAll(async () => {
  vi.stubEnv("NODE_ENV", "production");
  folder = await makeFolder("bench-copias");
  const outDir = join(folder, "web");
  const root = join(import.meta.dirname, "../e2e/copias");
  await build({ configFile: false, logLevel: "error", root, build: { outDir, emptyOutDir: true } });
  postgres = await EmbeddedPostgres.open({ folder: join(folder, "postgres"), durable: false });
  const { host, port, user, password, database } = await postgres.start();
  const databaseUrl = `postgres://${user}:${password}@${host}:${port}/${database}`;
  server = await startTestServer({ databaseUrl, environment: { WEB_DIR: outDir } });
  await fill();
  browser = await launchBrowser();
  const person = await server.addPerson({ permissions: ["admin:full_access"] });
  device = await prepararDispositivo(browser, server, person);
}, 180_000);

afterAll(async () => {
  vi.unstubAllEnvs();
  await device?.cerrar();
  await browser?.close();
  await server?.stop();
  await postgres?.stop();
  await removeFolder(folder);
});

async function fill(): Promise<void> {
  for (let start = 0; start < CLIENTS; start += 1000) {
    await server.host().store.commit(async (tx) => {
      for (let n = start; n < start + 1000; n += 1) {
        // 7,919 and 20,000 share no factor, so the names all differ and don't follow the order of
        // the codes: C-1 is Tienda 7919 and C-3 is Tienda 3757.
        const nombre = `Tienda ${(n * 7919) % CLIENTS}`;
        const direccion = { direccion: `Calle ${n} # 22-60`, barrio: "Centro", ciudad: "Ibagué" };
        tx.set("clientes", `C-${n}`, { codigo: `C-${n}`, nombre, nit: `900${n}`, ...direccion });
      }
    });
  }
}

/**
 * Looks every 100 ms and not at every frame, Playwright's default, to add little work of its own
 * to the trace. The value has to be new each time, or the wait would end on an earlier change.
 */
const shown = (page: Page, valor: number) =>
  page.waitForFunction(
    (wanted) =>
      window.pagina.copias.clientes?.some(
        (one) => "ticket_promedio" in one && one.ticket_promedio === wanted,
      ),
    valor,
    { polling: 100 },
  );
/**
 * A fixed pause, not a check. It lies within the trace, so what the page does in the two seconds
 * after it has the change counts too.
 */
const stored = (page: Page) => page.waitForTimeout(2000);

test("one change in a list of 20,000 clients", async () => {
  const page = await device.abrir();
  // A company begins with the counter's client.
  await page.waitForFunction((count) => (window.pagina.copias.clientes?.length ?? 0) > count, CLIENTS);
  await stored(page);
  const change = async (valor: number) => {
    await server.host().store.commit(async (tx) => tx.update("clientes", "C-77", { ticket_promedio: valor }));
    await shown(page, valor);
    await stored(page);
  };
  // The clients are filled in without ticket_promedio, so this untraced change adds the field; the
  // traced ones, 2 to 6, only give it another value.
  await change(1);
  const longest: number[] = [];
  for (let round = 2; round < 7; round += 1) {
    await browser.startTracing(page, { categories: ["toplevel"] });
    await change(round);
    longest.push(longestTask(await browser.stopTracing()));
  }
  expectAtMost("the longest task when one of 20,000 clients changes", Math.min(...longest), 50, " ms");
});
