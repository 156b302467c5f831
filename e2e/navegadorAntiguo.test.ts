/*
 * Sells from a counter computer and from a phone whose browsers have been robbed of newer
 * features, and checks that a browser too old to start the application is told so. One server,
 * browser and founded shop serve the whole run, while each test opens its own page and closes it.
 * Whatever is taken from a browser has to be taken before the page loads, because routes and init
 * scripts act only on what is loaded afterwards.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { forThisFile } from "../server/testing/forThisFile";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser, TELEFONO } from "./browser";
import { contratarVendedora, ingresar } from "./ingresar";
import { boton } from "./pantalla";
import { agregarProducto } from "./pedidos/tarjeta";
import { abrirCaja, cobrarEnEfectivo, escanear, leer, sentarse } from "./punto-venta/caja";
import { ARTICULOS, CLAVE, fundarTienda } from "./punto-venta/tienda";

/** Old computers stand at many a counter, and sellers carry old phones. */

const server = await forThisFile(startTestServer);
const browser = await forThisFile(launchBrowser);
const tienda = await fundarTienda(server);

/** What the last browser for Windows 7 lacks. */
async function quitarLoNuevo(page: Page): Promise<void> {
  // A stylesheet that asks for an unknown function loses just the declarations that use it, so the
  // colours must come from whatever plainer declaration is left.
  await page.route("**/*.css", async (ruta) => {
    const response = await ruta.fetch();
    await ruta.fulfill({ response, body: (await response.text()).replaceAll("color-mix(", "unknown(") });
  });
  // An init script runs before the page's own scripts, so the application finds the array methods
  // missing from its first line on.
  await page.addInitScript(() => {
    for (const nombre of ["toSorted", "toReversed", "toSpliced", "with"]) {
      Reflect.deleteProperty(Array.prototype, nombre);
    }
  });
}

test("an old computer at the counter opens its till and sells", async () => {
  const { page, cerrar } = await sentarse(browser, tienda, tienda.cajera, { preparar: quitarLoNuevo });
  // White on white, nobody reads it.
  const abrir = boton(page, "Abrir caja").first();
  await abrir.hover();
  // A background that was lost computes to "rgba(0, 0, 0, 0)", which this pattern refuses.
  expect(await abrir.evaluate((uno) => getComputedStyle(uno).backgroundColor)).toMatch(/^rgb\(/);
  await abrirCaja(page);
  await escanear(page, ARTICULOS["PAN-MOL"].barras);
  await cobrarEnEfectivo(page, "10.000");
  await leer(page, /^Venta confirmada/);
  await cerrar();
});

test("an old phone takes an order", async () => {
  await contratarVendedora(server, CLAVE);
  const context = await browser.newContext(TELEFONO);
  const page = await context.newPage();
  await quitarLoNuevo(page);
  await page.goto(server.url);
  await ingresar(page, "Vendedor", { usuario: "vera", clave: CLAVE });
  await boton(page, "Clientes").click();
  await page.getByRole("button", { name: /^Panadería Trigo y Miel/ }).click();
  await boton(page, "Tomar pedido").click();
  await agregarProducto(page, "leche");
  await boton(page, "FACTURAR").click();
  // The click returns before the order is stored, hence the polling; the count covers the whole
  // collection.
  await expect.poll(() => server.host().store.count("pedidos")).toBe(2);
  await context.close();
});

test("a browser that can't open the application says so at once", async () => {
  const page = await browser.newPage(TELEFONO);
  await page.addInitScript(() => Object.assign(HTMLScriptElement, { supports: () => false }));
  // Without an import map none of these comes.
  await page.route("**/assets/*.js", (ruta) => ruta.abort());
  await page.goto(server.url);
  await page.getByText(/^Este navegador es muy antiguo/).waitFor();
  await page.close();
});
