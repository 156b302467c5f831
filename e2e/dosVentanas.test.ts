/*
 * Checks that an order open in two windows of one browser is stored once, even when an answer
 * comes late or is lost. Both windows belong to one browser context, made anew for each test, so
 * they share what the browser keeps. The server lives through all the tests, which is why they
 * compare the number of orders with a count taken before sending. One window's answer is held back
 * after the server has stored the order, and the other window then acts on the same order.
 */
import type { BrowserContext, Page } from "playwright-core";
import { afterEach, beforeEach, expect, test } from "vitest";
import { relacionesRotas } from "../server/demo/relaciones/relaciones";
import { forThisFile } from "../server/testing/forThisFile";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { fundarEmpresa } from "./entregas/empresa";
import { type Credenciales, contratarVendedora, crearAdministrador, ingresar } from "./ingresar";
import { boton, empezarPedido, responder } from "./pantalla";
import { agregarProducto } from "./pedidos/tarjeta";

/** One order that stands in two windows of a browser is one invoice, whatever becomes of the answers. */

let context: BrowserContext;
const vera: Credenciales = { usuario: "vera", clave: "dos ventanas" };

const server = await forThisFile(startTestServer);
const browser = await forThisFile(launchBrowser);
const administrador = await crearAdministrador(server);
await fundarEmpresa(server);
const permissions = ["pedidos:ver", "pedidos:crear", "clientes:ver", "ventas:ver"];
await contratarVendedora(server, vera.clave, permissions);
beforeEach(async () => {
  context = await browser.newContext({ locale: "es-CO", reducedMotion: "reduce" });
});
afterEach(() => context.close());

async function abrirVentana(tarjeta: string, persona: Credenciales, ancho: number): Promise<Page> {
  const page = await context.newPage();
  await page.setViewportSize({ width: ancho, height: 800 });
  await page.goto(server.url);
  await ingresar(page, tarjeta, persona);
  return page;
}

/**
 * Counts in the store, whatever either window shows.
 */
const facturas = async () => (await server.host().store.query({ collection: "pedidos" })).length;

/** The server stores the order, and this window hears of it later, or never. */
async function retenerRespuesta(page: Page): Promise<(llega: boolean) => void> {
  // A promise runs its executor at once, so decidir is the real resolver before this function
  // returns; the empty function is never the one handed out.
  let decidir: (llega: boolean) => void = () => undefined;
  const decision = new Promise<boolean>((listo) => {
    decidir = listo;
  });
  await page.route("**/call", async (ruta) => {
    // Other calls to the same address pass on, and the one that creates an order is held.
    if (!ruta.request().postData()?.includes("crearPedidoSeguro")) return ruta.fallback();
    // The request goes through before the wait, so the order is stored while the window still
    // hears nothing.
    const response = await ruta.fetch();
    if (await decision) await ruta.fulfill({ response });
    else await ruta.abort();
  });
  return decidir;
}

test.each([
  ["the second answer comes first", true],
  ["the first answer is lost", false],
])("a seller's order is sent from two windows, and %s", async (_como, llega) => {
  const una = await abrirVentana("Vendedor", vera, 375);
  const otra = await abrirVentana("Vendedor", vera, 375);
  await boton(otra, "Tomar pedido").last().waitFor();
  const antes = await facturas();
  // A window that opens later opens with what lies on the table.
  await boton(otra, "Tomar pedido").last().waitFor();
  await boton(una, "Tomar pedido").last().click();
  await una.getByRole("button", { name: /^Tienda Doña Rosa/ }).click();
  await agregarProducto(una, "panela");
  // The other window has it at once.
  await boton(otra, /Tienda Doña Rosa Sin enviar/).click();
  await otra.getByText("Panela").first().waitFor();

  const decidir = await retenerRespuesta(una);
  await boton(una, "FACTURAR").click();
  // Polled, because the click returns before the server has stored the order, and the other window
  // must send after that.
  await expect.poll(facturas).toBe(antes + 1);
  await boton(otra, "FACTURAR").click();
  await responder(otra, /éxito/, "Entendido");
  decidir(llega);
  await una.getByRole("alertdialog").waitFor();
  expect(await facturas()).toBe(antes + 1);
  expect(await relacionesRotas(server.host().store)).toEqual([]);
});

test("an office's order belongs to its window, and to the next one when that is gone", async () => {
  const una = await abrirVentana("Administrativo", administrador, 1440);
  await empezarPedido(una, "Vergel", "Panela");

  const otra = await abrirVentana("Administrativo", administrador, 1440);
  await otra.getByRole("navigation", { name: "Módulos" }).waitFor();
  // A recovery message might come a while after the page, and count doesn't wait, so an immediate
  // zero would prove nothing.
  await otra.waitForTimeout(1000);
  expect(await otra.getByText("Se recuperó el pedido").count()).toBe(0);

  const antes = await facturas();
  const decidir = await retenerRespuesta(una);
  await boton(una, "FACTURAR").click();
  await expect.poll(facturas).toBe(antes + 1);
  // The lost answer leaves the order open in this window although it is stored; that is what the
  // other window recovers once this one is closed.
  decidir(false);
  await responder(una, "No llegó la respuesta del servidor", "Entendido");
  await una.close();
  await otra.reload();
  await responder(otra, "Se recuperó el pedido", "Entendido");
  await boton(otra, "FACTURAR").click();
  await responder(otra, /éxito/, "Entendido");
  expect(await facturas()).toBe(antes + 1);
});
