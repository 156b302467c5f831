import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Browser, BrowserContext } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { startTestServer, type TestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { type Red, tenderRed } from "./copias/red";
import { ingresar } from "./ingresar";
import { CLAVE, fundarTienda, type Tienda } from "./punto-venta/tienda";
import { nuevaVersion } from "./versiones/nuevaVersion";

/** An installed application: it opens without a network, and new versions come when their person says so. */

const CONSTRUIDA = join(import.meta.dirname, "../dist/web");

let folder: string;
let browser: Browser;
let tienda: Tienda;
/** One server a build, in the order of their publication. All serve the same company. */
const servidores: TestServer[] = [];

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), "talvo-versiones-"));
  const primero = await publicar(CONSTRUIDA);
  tienda = await fundarTienda(primero);
  browser = await launchBrowser();
});
afterAll(async () => {
  await browser?.close();
  for (const servidor of servidores.reverse()) await servidor.stop();
  await rm(folder, { recursive: true, force: true });
});

let databaseUrl: string | undefined;
async function publicar(webDir: string): Promise<TestServer> {
  const environment = { WEB_DIR: webDir, DATA_DIR: folder };
  const servidor = await startTestServer({ environment, ...(databaseUrl && { databaseUrl }) });
  databaseUrl = servidor.databaseUrl;
  servidores.push(servidor);
  return servidor;
}

const abiertos: { context: BrowserContext; red: Red }[] = [];
afterEach(async () => {
  for (const { context, red } of abiertos.splice(0)) {
    await context.close();
    await red.cerrar();
  }
});

async function instalar(servidor: TestServer) {
  const red = await tenderRed(servidor.url);
  const context = await browser.newContext({ viewport: { width: 1280, height: 800 }, locale: "es-CO" });
  abiertos.push({ context, red });
  const page = await context.newPage();
  const url = red.origin.replace("127.0.0.1", "talvo.localhost");
  await page.goto(url);
  return { red, context, page, url };
}

test("a new version brings only what has changed, when its person says so", async () => {
  const { red, context, page } = await instalar(servidores[0] as TestServer);
  await ingresar(page, "Punto de venta", { usuario: tienda.cajera.userId, clave: CLAVE, recordar: true });
  await page.getByRole("heading", { name: "Punto de venta" }).waitFor();
  await page.waitForFunction(() => navigator.serviceWorker.controller !== null);
  const carpeta = join(folder, "cambiada");
  const nueva = await nuevaVersion(CONSTRUIDA, carpeta, { vistas: ["NuevoManifiesto"] });
  const servidor = await publicar(carpeta);
  const pedidas: string[] = [];
  context.on("request", (pedida) => {
    if (pedida.serviceWorker()) pedidas.push(new URL(pedida.url()).pathname);
  });
  red.llevarA(servidor.url);
  await page.evaluate(() => window.requestTalvoUpdateCheck?.());
  await page.getByRole("button", { name: "Actualizar ahora" }).click();
  await page.getByText("Actualización completada").waitFor();
  expect(await page.evaluate(() => window.APP_VERSION)).toBe(nueva);
  const descargadas = pedidas.filter((ruta) => /\.(js|css)$/.test(ruta) && ruta.startsWith("/assets/"));
  expect(descargadas.every((ruta) => ruta.startsWith("/assets/NuevoManifiesto-"))).toBe(true);
});

test("opens without a network, up to the module of the stored session", async () => {
  const { red, context, page, url } = await instalar(servidores[0] as TestServer);
  await ingresar(page, "Punto de venta", { usuario: tienda.cajera.userId, clave: CLAVE, recordar: true });
  await page.getByRole("heading", { name: "Punto de venta" }).waitFor();
  await page.waitForFunction(() => navigator.serviceWorker.controller !== null);
  red.cortar();
  await page.close();
  const otra = await context.newPage();
  await otra.goto(`${url}/clientes`);
  await otra.getByRole("heading", { name: "Punto de venta" }).waitFor();
});
