import { readdir, readFile } from "node:fs/promises";
import { join } from "node:path";
import type { BrowserContext, Page } from "playwright-core";
import { build } from "vite";
import { afterEach, describe, expect, test, vi } from "vitest";
import { makeFolder, removeFolder } from "../server/testing/folder";
import { forThisFile } from "../server/testing/forThisFile";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { clienteId, fundarEmpresa } from "./entregas/empresa";
import { crearAdministrador, ingresar } from "./ingresar";
import { irA } from "./pantalla";

/** The whole application in a browser: people find their way through it and leave. */

const contextos: BrowserContext[] = [];

const folder = await forThisFile(() => makeFolder("aplicacion"), removeFolder);
const server = await forThisFile(startTestServer);
const administrador = await crearAdministrador(server);
const empresa = await fundarEmpresa(server);
// Every first screen waits a while for figures of which there are none yet.
const { publisher } = server.host().summaries;
await publisher.publishDefinitions();
await publisher.publish();
const browser = await forThisFile(launchBrowser);

afterEach(async () => {
  for (const contexto of contextos.splice(0)) await contexto.close();
});

async function abrir(): Promise<Page> {
  const contexto = await browser.newContext({ viewport: { width: 1280, height: 800 }, locale: "es-CO" });
  contextos.push(contexto);
  const page = await contexto.newPage();
  await page.goto(server.url);
  return page;
}

async function entrarALaOficina(page: Page): Promise<void> {
  await ingresar(page, "Administrativo", administrador);
  await enInicio(page).waitFor();
}

const enInicio = (page: Page) => page.getByRole("heading", { name: "Vista Inicio" });
const enEntregas = (page: Page) => page.getByRole("heading", { name: "Entregas" });
const enIngreso = (page: Page) => page.getByRole("button", { name: "Administrativo" });
const irAEntregas = (page: Page) => irA(page, "Entregas");

test("sign in, walk back and forward, reload, sign out", async () => {
  const page = await abrir();
  await entrarALaOficina(page);
  await irAEntregas(page);
  await enEntregas(page).waitFor();
  await page.goBack();
  await enInicio(page).waitFor();
  await page.goForward();
  await enEntregas(page).waitFor();

  await page.reload();
  await enInicio(page).waitFor();
  await page.getByRole("button", { name: "Cerrar sesión" }).click();
  await enIngreso(page).waitFor();
  await page.reload();
  await enIngreso(page).waitFor();
});

test("a view whose file doesn't come is tried again in its place", async () => {
  const page = await abrir();
  await entrarALaOficina(page);
  const CLIENTES = "**/assets/Clientes-*.js";
  await page.route(CLIENTES, (ruta) => ruta.fulfill({ status: 502 }));
  await page.clock.install();
  await irA(page, "Clientes");
  await page.getByText("Comprobando nueva versión…").waitFor();
  // Here nobody looks for a newer version, and both the view and the page around it stop waiting for one.
  await page.clock.runFor(11_000);
  await page.unroute(CLIENTES);
  await page.getByRole("button", { name: "Reintentar vista" }).click();
  await page.getByRole("heading", { name: "Clientes" }).waitFor();
});

test("the page around the application hears that it can be worked with, whichever file comes last", async () => {
  const page = await abrir();
  await page.route(/assets\/datos-/, async (ruta) => {
    await page.getByRole("button", { name: "Cerrar sesión" }).waitFor();
    await ruta.continue();
  });
  await entrarALaOficina(page);
  await page.waitForFunction(() => window.__TALVO_APP_USABLE__);
});

test("the office gives invoiced orders to a delivery person", async () => {
  const pedidoId = await empresa.facturar(clienteId(0), [["ARZ-500", 2]]);
  const page = await abrir();
  await entrarALaOficina(page);
  await irAEntregas(page);
  await page.getByRole("button", { name: "Nuevo manifiesto" }).click();
  await page.getByRole("checkbox").first().check();
  await page.getByLabel("Entregador").selectOption({ label: "Carlos Ramírez" });
  await page.getByLabel("Zona").fill("Centro");
  await page.getByRole("button", { name: "Crear manifiesto" }).click();
  await page.getByText(/Manifiesto MAN-\d+ creado/).waitFor();
  expect(await empresa.leer("pedidos", pedidoId)).toMatchObject({
    estado: "EN RUTA",
    entregadorAsignadoId: "carlos",
  });
});

describe("a build for one role in the field", () => {
  afterEach(() => vi.unstubAllEnvs());

  test("holds its module and nothing of the office", async () => {
    vi.stubEnv("VITE_TARGET_ROLE", "entregador");
    const outDir = join(folder, "entregador");
    await build({ logLevel: "error", build: { outDir, emptyOutDir: true } });
    const archivos = (await readdir(join(outDir, "assets"))).filter((archivo) => archivo.endsWith(".js"));
    const codigo = (
      await Promise.all(archivos.map((archivo) => readFile(join(outDir, "assets", archivo), "utf8")))
    ).join("\n");
    expect(codigo).toMatch(/registrarEntregaSeguro/);
    expect(codigo).not.toMatch(/crearManifiestoSeguro|Nuevo manifiesto/);
  });
});
