import { readdir } from "node:fs/promises";
import { join } from "node:path";
import type { Browser, BrowserContext, Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { makeFolder, removeFolder } from "../server/testing/folder";
import { startTestServer, type TestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { type Red, tenderRed } from "./copias/red";
import { ingresar } from "./ingresar";
import { abrirCaja, cobrarEnEfectivo, escanear, leer, totalDeVenta } from "./punto-venta/caja";
import { ARTICULOS, CLAVE, fundarTienda, type Tienda } from "./punto-venta/tienda";
import { type Cambio, nuevaVersion } from "./versiones/nuevaVersion";

/** An installed application: it opens without a network, and new versions come when their person says so. */

interface Publicada {
  version: string;
  carpeta: string;
  /**
   * The database address is required here because each later server is started on it.
   */
  servidor: TestServer & { databaseUrl: string };
}

/**
 * Serves as the data folder of all servers and also holds the builds that the tests make.
 */
let folder: string;
let browser: Browser;
let tienda: Tienda;
/** One server a build, in the order of their publication. All serve the same company. */
const publicadas: Publicada[] = [];

beforeAll(async () => {
  browser = await launchBrowser();
  // Chromium puts updates off until the first page in view has come to rest, for three minutes at most. A page that is
  // frozen while it loads never does; this one does while the shop is founded.
  const primera = await browser.newPage();
  await primera.goto("data:text/html,Talvo One");
  folder = await makeFolder("versiones");
  // The finished build is read from disk and not made here, so it has to exist before the tests
  // run.
  const construida = join(import.meta.dirname, "../dist/web");
  const servidor = await startTestServer({ environment: { WEB_DIR: construida, DATA_DIR: folder } });
  publicadas.push({ version: "", carpeta: construida, servidor });
  tienda = await fundarTienda(servidor);
  await primera.close();
});
afterAll(async () => {
  await browser?.close();
  // The later servers work on the database of the first one, so they stop before it. The folder
  // goes last, when no server uses it any more.
  for (const { servidor } of publicadas.toReversed()) await servidor.stop();
  await removeFolder(folder);
});

function ultima(): Publicada {
  const publicada = publicadas.at(-1);
  if (!publicada) throw new Error("Nothing is published.");
  return publicada;
}

/** Builds on a version, the last one unless told, and leads the device to a server that has the new one. */
async function publicar(red: Red, cambio: Cambio, anterior = ultima()): Promise<Publicada> {
  const carpeta = join(folder, `build-${publicadas.length}`);
  // 1 when building on the latest version, 2 when one published in between is passed over, as
  // happens after the version that doesn't start.
  const salto = publicadas.length - publicadas.indexOf(anterior);
  const version = await nuevaVersion(anterior.carpeta, carpeta, { salto, ...cambio });
  const { databaseUrl } = ultima().servidor;
  const environment = { WEB_DIR: carpeta, DATA_DIR: folder };
  const publicada = { version, carpeta, servidor: await startTestServer({ databaseUrl, environment }) };
  publicadas.push(publicada);
  // Only now does the device see the new build. Its address stays the same, and with it its
  // storage and its service worker.
  red.llevarA(publicada.servidor.url);
  return publicada;
}

const dispositivos: { context: BrowserContext; red: Red }[] = [];
afterEach(async () => {
  // splice(0) empties the list while handing over its content, so no device is closed a second
  // time after the next test.
  for (const { context, red } of dispositivos.splice(0)) {
    await context.close();
    await red.cerrar();
  }
});

/** A device on which the cashier has signed in for good, with everything downloaded. */
async function instalar(preparar?: (page: Page, url: string) => Promise<void>) {
  const red = await tenderRed(ultima().servidor.url);
  const context = await browser.newContext({ viewport: { width: 1280, height: 800 }, locale: "es-CO" });
  dispositivos.push({ context, red });
  const url = red.origin.replace("127.0.0.1", "talvo.localhost");
  const page = await context.newPage();
  // Runs before the first visit, for whatever must be in place before the application's scripts
  // start, such as a controlled clock or another tab.
  await preparar?.(page, url);
  await page.goto(url);
  await ingresar(page, "Punto de venta", { usuario: tienda.cajera.userId, clave: CLAVE, recordar: true });
  await enLaCaja(page);
  // Until the service worker controls the page, nothing could answer for the network. Cutting it
  // earlier would test an application that isn't installed yet.
  await page.waitForFunction(() => navigator.serviceWorker.controller !== null);
  // Needs no sign-in, because tabs of one context share their storage.
  const otraPestana = async () => {
    const otra = await context.newPage();
    await otra.goto(url);
    await enLaCaja(otra);
    return otra;
  };
  return { red, context, page, url, otraPestana };
}

const enLaCaja = (page: Page) => page.getByRole("heading", { name: "Punto de venta" }).waitFor();

/** The next morning: a page in which nobody has typed, as in the sign-in, so that a new version needn't wait. */
async function abrirDeNuevo(page: Page): Promise<void> {
  await page.reload();
  await enLaCaja(page);
}

const versionDe = (page: Page) => page.evaluate(() => window.APP_VERSION);

async function actualizar(page: Page): Promise<void> {
  await page.evaluate(() => window.requestTalvoUpdateCheck?.());
  // After a failed download the button reads "Reintentar", so the same helper serves for the first
  // try and for the repeated ones.
  await page.getByRole("button", { name: /^(Actualizar ahora|Reintentar)$/ }).click();
}

// Closing the page before opening another shows that nothing is left over from a running tab. The
// address asks for clients, but the stored session belongs to a cashier, so the till has to
// appear.
test("opens without a network, up to the module of the stored session", async () => {
  const { red, context, page, url } = await instalar();
  red.cortar();
  await context.setOffline(true);
  await page.close();
  const otra = await context.newPage();
  await otra.goto(`${url}/clientes`);
  await enLaCaja(otra);
  expect(await otra.evaluate(() => document.fonts.check('16px "Inter"'))).toBe(true);
});

test("a changed view is all that a device downloads of a new version's code", async () => {
  const { red, context, page } = await instalar();
  await abrirDeNuevo(page);
  const { version } = await publicar(red, { cambian: /^VerCompra$/ });
  const pedidas: string[] = [];
  context.on("request", (pedida) => {
    // Counts just what the service worker fetches, since that is the download of the update;
    // requests of the page itself are left out.
    if (pedida.serviceWorker()) pedidas.push(new URL(pedida.url()).pathname);
  });
  await actualizar(page);
  await page.getByText("Actualización completada").waitFor();
  expect(await versionDe(page)).toBe(version);
  const codigo = pedidas.filter((ruta) => ruta.startsWith("/assets/"));
  expect(codigo).toEqual([expect.stringMatching(/^\/assets\/VerCompra-.*\.js$/)]);
});

// Three tabs meet the updates in different states: one idle, one in the middle of a sale, and one
// frozen. The idle one takes both versions in turn, while the others jump straight to the latest.
test("two versions come while one tab sells and another one sleeps: each ends whole, and the sale is made", async () => {
  const { red, context, page, otraPestana } = await instalar();
  await abrirCaja(page, { "$ 10.000,00": 5 });
  const vendiendo = await otraPestana();
  await vendiendo.getByText("Comienza una venta").waitFor();
  await escanear(vendiendo, "7702001");
  const durmiendo = await otraPestana();
  const sueno = await context.newCDPSession(durmiendo);
  await sueno.send("Page.setWebLifecycleState", { state: "frozen" });
  const antes = await versionDe(vendiendo);
  await abrirDeNuevo(page);

  for (let nuevas = 0; nuevas < 2; nuevas += 1) {
    const { version } = await publicar(red, { cambian: /^(index|PuntoVentaView|comun)$/ });
    await actualizar(page);
    await page.getByText("Actualización completada").waitFor();
    expect(await versionDe(page)).toBe(version);
  }

  // The person at the counter agrees too soon.
  await actualizar(vendiendo);
  await vendiendo.getByText("Se abrirá cuando la sesión esté en reposo…").waitFor();
  await escanear(vendiendo, "7702005");
  expect(await totalDeVenta(vendiendo)).toBe(ARTICULOS["PAN-MOL"].precio + ARTICULOS["LEC-1L"].precio);
  // The second article was still sold by the old version: agreeing to the update must not reload
  // the tab while the basket holds something.
  expect(await versionDe(vendiendo)).toBe(antes);
  await cobrarEnEfectivo(vendiendo, "20.000");
  await leer(vendiendo, /^Venta confirmada/);
  // The session counts as busy for up to five seconds more.
  await vendiendo.waitForFunction(() => window.__TALVO_CAN_INTERRUPT_SESSION__?.(true), null, {
    polling: 500,
  });
  // Coming back into focus stands for the person returning to the tab. It is sent once the session
  // can be interrupted, and the postponed update is then carried out.
  await vendiendo.evaluate(() => window.dispatchEvent(new Event("focus")));
  await vendiendo.getByText("Actualización completada").waitFor();
  expect(await versionDe(vendiendo)).toBe(ultima().version);

  await sueno.send("Page.setWebLifecycleState", { state: "active" });
  await actualizar(durmiendo);
  await durmiendo.getByText("Actualización completada").waitFor();
  expect(await versionDe(durmiendo)).toBe(ultima().version);
});

test("a network that breaks at any tenth of the download leaves a whole version, and the next try goes through", async () => {
  const { red, context, page, url } = await instalar();
  await abrirDeNuevo(page);
  const antes = await versionDe(page);
  const { version, carpeta } = await publicar(red, { cambian: /^[A-D]/ });
  let descargas = 0;
  let corte = Number.POSITIVE_INFINITY;
  context.on("request", (pedida) => {
    // Looking up version.json is not part of the download. Counting it would shift the place at
    // which the network breaks.
    if (!pedida.serviceWorker() || pedida.url().includes("version.json")) return;
    descargas += 1;
    if (descargas === corte) red.cortar();
  });
  // An estimate of the requests in one update: the changed scripts and ten more. It only has to be
  // near enough to spread the cuts over the download.
  const total =
    10 + (await readdir(join(carpeta, "assets"))).filter((archivo) => /^[A-D].*\.js$/.test(archivo)).length;
  for (let decima = 0; decima < 10; decima += 1) {
    descargas = 0;
    // With a total of 30, the network breaks at request 1, 4, 7 and so on up to 28. The count
    // starts again at zero each round, so that the cut falls where it is meant to.
    corte = 1 + Math.round((total * decima) / 10);
    await actualizar(page);
    await page.getByText(/^No fue posible descargar/).waitFor();
    expect(await versionDe(page)).toBe(antes);
    red.reponer();
  }
  // A new tab loads from what is stored on the device, so it would show if ten broken downloads
  // had left a mixture of two versions.
  const otra = await context.newPage();
  await otra.goto(url);
  await enLaCaja(otra);
  expect(await versionDe(otra)).toBe(antes);
  await otra.close();

  // No count ever equals infinity, so this last download runs without a cut.
  corte = Number.POSITIVE_INFINITY;
  await actualizar(page);
  await page.getByText("Actualización completada").waitFor();
  expect(await versionDe(page)).toBe(version);
});

test("a full device keeps its version and says so", async () => {
  const { red, context, page, url } = await instalar();
  const antes = await versionDe(page);
  const { version } = await publicar(red, { cambian: /^index$/ });
  const disco = await context.newCDPSession(page);
  // One byte leaves no room for any download. Sending the command without a size, as below, lifts
  // the limit again.
  await disco.send("Storage.overrideQuotaForOrigin", { origin: url, quotaSize: 1 });
  await actualizar(page);
  await page.getByText(/^No hay espacio en el dispositivo/).waitFor();
  await abrirDeNuevo(page);
  expect(await versionDe(page)).toBe(antes);

  await disco.send("Storage.overrideQuotaForOrigin", { origin: url });
  await actualizar(page);
  await page.getByText("Actualización completada").waitFor();
  expect(await versionDe(page)).toBe(version);
});

test.each([
  ["the next one, which is offered", actualizar],
  [
    "the next one, with a press on what it offers",
    (page: Page) => page.getByRole("button", { name: "Volver a abrir" }).click(),
  ],
])("a version that doesn't start gives way to %s", async (_, seguir) => {
  // The clock has to be under control before the application sets its first timer, so it is
  // installed ahead of the first visit.
  const { red, page } = await instalar((nueva) => nueva.clock.install());
  await abrirDeNuevo(page);
  // Remembered before the broken build is published, because ultima() returns that one afterwards.
  // The next version is built on this one, or it would inherit the error.
  const sana = ultima();
  await publicar(red, { cambian: /^index$/, arranque: "throw new Error('rota');" });
  await actualizar(page);
  await page.getByText("Actualización completada").waitFor();
  // Moves the page's clock on by a minute in three steps, without waiting for it, until the offer
  // to open again appears.
  for (let minuto = 0; minuto < 3; minuto += 1) await page.clock.fastForward(20_000);
  await page.getByRole("button", { name: "Volver a abrir" }).waitFor();

  const { version } = await publicar(red, { cambian: /^$/ }, sana);
  await seguir(page);
  await enLaCaja(page);
  expect(await versionDe(page)).toBe(version);
});

test("whoever looks at the demo company in another tab forgets nobody who is signed in for good", async () => {
  const tarjeta = (page: Page, name: string) => page.getByRole("button", { name, exact: true });
  const { red, context, page, url } = await instalar(async (nueva, direccion) => {
    const otra = await nueva.context().newPage();
    await otra.goto(direccion);
    await tarjeta(otra, "Demo").waitFor();
  });
  // The tab was opened inside the preparation, which returns nothing, so it is found again as the
  // page that isn't the main one.
  const [otra] = context.pages().filter((abierta) => abierta !== page);
  if (!otra) throw new Error("The other tab is gone.");
  await tarjeta(otra, "Demo").click();
  await otra.getByLabel("Usuario").waitFor();

  red.cortar();
  await context.setOffline(true);
  await abrirDeNuevo(page);
  await page.close();
  await otra.close();
  // Both tabs are closed and the network is gone, so this one can rely only on what the device has
  // stored. Pressing the card must lead to the till without a password.
  const manana = await context.newPage();
  await manana.goto(url);
  await tarjeta(manana, "Punto de venta").click();
  await enLaCaja(manana);
});
