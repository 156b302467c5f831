/*
 * Opens a seller's installed app with its clock set wrong and its network cut and restored, and
 * checks that it still works on the server's day. The two tests share one server, one browser
 * context and the page variable, and they depend on their order: the first signs in and brings
 * today's route onto the device, the second starts without signal from what that left behind.
 * Opening the app again replaces the page but keeps the context, and with it the stored session
 * and route.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { idDePlan } from "#domain/rutas/planVendedor";
import { DIA_MS, diaEnBogota } from "#domain/tiempo";
import { forThisFile } from "../server/testing/forThisFile";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser, TELEFONO } from "./browser";
import { tenderRed } from "./copias/red";
import { clienteId, fundarEmpresa } from "./entregas/empresa";
import { abrirInstalada, contratarVendedora, ingresar } from "./ingresar";
import { responder } from "./pantalla";

/** Whatever a phone takes for today, it works on the day that the server tells. */

const CLAVE = "sin señal";

/**
 * Has no value until the first call of abrirAplicacion, hence the optional call there. boton reads
 * it anew at each use, so it follows the page that is open now.
 */
let page: Page;

const server = await forThisFile(startTestServer);
const browser = await forThisFile(launchBrowser);
await fundarEmpresa(server);
await contratarVendedora(server, CLAVE);
const red = await forThisFile(() => tenderRed(server.url));
const context = await forThisFile(() => browser.newContext(TELEFONO));

const boton = (name: string) => page.getByRole("button", { name, exact: true });

/**
 * Closes the old page first, so that a single page works on the stored data. A positive
 * adelantadoMs puts the phone's clock ahead, a negative one behind.
 */
async function abrirAplicacion(reloj?: { adelantadoMs: number }): Promise<void> {
  await page?.close();
  page = await abrirInstalada(context, red, reloj);
}

test("a phone whose clock is a day ahead finds today's route, also without signal", async () => {
  await abrirAplicacion();
  await ingresar(page, "Vendedor", { usuario: "vera", clave: CLAVE, recordar: true });
  await boton("Mis pedidos").waitFor();
  // The app is opened later with the network cut, and then only a service worker that already
  // controls it can serve it.
  await page.waitForFunction(() => navigator.serviceWorker.controller !== null);
  const hoy = diaEnBogota(Date.now());
  await server.host().store.commit(async (tx) => {
    // The day is part of the route's id, so it has to be Bogotá's: at 20:00 there, UTC is already
    // on the next date.
    tx.set("rutas", idDePlan("vera", hoy, "NORMAL"), {
      fecha: hoy,
      tipo_ruta: "NORMAL",
      activa: true,
      vendedor_id: "vera",
      clientes_ordenados: [{ id: clienteId(3), codigo: clienteId(3), orden: 1 }],
    });
  });
  const proxima = () => page.getByRole("region", { name: "Ruta del día" });
  // It opens on a day that isn't, until the server says which one it is.
  red.cortar();
  await abrirAplicacion({ adelantadoMs: DIA_MS });
  await boton("Mis pedidos").waitFor();
  red.reponer();
  await proxima().waitFor();
  // The phone notes it a moment after it shows it.
  await page.waitForFunction(() =>
    Object.entries(localStorage).some(
      ([clave, ruta]) => clave.includes("app_cached_vendor_route_v1") && ruta !== "null",
    ),
  );
  red.cortar();
  await abrirAplicacion({ adelantadoMs: DIA_MS });
  await proxima().waitFor();
  // That the route is an older one is said where nothing moves when the signal returns.
  const sinActualizar = proxima().getByText("Sin actualizar.");
  await sinActualizar.waitFor();
  const siguiente = page.getByRole("region", { name: "Siguiente cliente" });
  // Measured while the notice is still up and once more after it has gone. Equal boxes show that
  // its going shifts nothing.
  const antes = await siguiente.boundingBox();
  red.reponer();
  await sinActualizar.waitFor({ state: "detached" });
  expect(await siguiente.boundingBox()).toEqual(antes);
});

test("a phone that begins anew with an old date, without signal, goes on with today's route", async () => {
  red.cortar();
  await abrirAplicacion({ adelantadoMs: -60 * DIA_MS });
  await page.getByRole("region", { name: "Ruta del día" }).waitFor();
  await page.getByRole("region", { name: "Siguiente cliente" }).getByText("Tomar pedido").click();
  await boton("NO VENTA").click();
  await page.getByLabel(/^¿Por qué no compró/).selectOption({ index: 1 });
  await boton("Registrar no venta").click();
  await responder(page, "Sin señal: la visita queda en tu teléfono y se envía sola.", "Entendido");
  red.reponer();
  await abrirAplicacion();
  const { store } = server.host();
  const dias = async () =>
    (await store.query({ collection: "clientes_visitas" })).map(({ data }) => data.fecha);
  // The visit was noted under a clock sixty days behind, yet it must carry today's date. The list
  // of exactly one also shows that it wasn't sent twice.
  await expect.poll(dias).toEqual([diaEnBogota(Date.now())]);
});
