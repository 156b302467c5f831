/*
 * Builds, arranges, shares and hides indicator cards in the browser, and checks that their figures
 * follow what is sold and spent. The tests share one server and its cards, so they run in order,
 * and amounts from the first sales return in later tests. Several devices take part: `entrar`
 * opens a new one each time, and the helpers act on whichever page the variable `page` holds at
 * that moment. Whoever switches devices must assign it first and leave it on a desktop page for
 * the next test.
 */
import type { BrowserContext, Locator, Page } from "playwright-core";
import { expect, test } from "vitest";
import { diaEnBogota } from "#domain/tiempo";
import { openDatabase } from "../server/database/database";
import { jobsOf } from "../server/jobs/jobs";
import { schedule } from "../server/jobs/schedule";
import { forThisFile } from "../server/testing/forThisFile";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { clienteId, fundarEmpresa } from "./entregas/empresa";
import { abrir, contratarVendedora, crearAdministrador, ingresar } from "./ingresar";
import { irA } from "./pantalla";

/** An administrator arranges what the company reads every morning, and the figures follow the sales. */

let context: BrowserContext;
/**
 * Changed again and again below. `boton`, `ir`, `tarjeta` and `titulos` read it when they are
 * called, so one assignment moves them all to another device.
 */
let page: Page;

/**
 * A new browser context shares no session or stored data with the others, which makes it a
 * separate device. `context` keeps only the latest one, and that is the one a test can take
 * offline.
 */
async function entrar(width = 1280): Promise<Page> {
  context = await browser.newContext({
    // What is dragged and where to stand on one screen.
    viewport: { width, height: 1300 },
    locale: "es-CO",
    timezoneId: "America/Bogota",
    reducedMotion: "reduce",
  });
  const nueva = await context.newPage();
  await nueva.goto(server.url);
  await ingresar(nueva, "Administrativo", administrador);
  // Who saves twice within a second reads of it once.
  await nueva.addLocatorHandler(boton("Entendido", nueva), (aviso) => aviso.click());
  return nueva;
}

const boton = (name: string, en: Page | Locator = page) => en.getByRole("button", { name, exact: true });
const ir = (modulo: string) => irA(page, modulo);
const tarjeta = (titulo: string) => page.getByRole("article").filter({ hasText: titulo });
/**
 * Titles in document order, which is how the tests read the arrangement of the cards.
 */
const titulos = () => page.locator("article h3").allInnerTexts();
/**
 * The two cards made here come after those already in the view, so the end of the list is enough.
 */
const ultimos = async () => (await titulos()).slice(-2);

const server = await forThisFile(startTestServer);
const browser = await forThisFile(launchBrowser);
const administrador = await crearAdministrador(server);
/**
 * A second connection to the database the test server is using, for the scheduled jobs below.
 */
const database = await forThisFile(() => openDatabase({ dataDir: "", databaseUrl: server.databaseUrl }));
// The jobs run against the same database and host that the pages read from.
await forThisFile(() => schedule(database, server.host(), jobsOf(database, server.host())));
const empresa = await fundarEmpresa(server);
// 2 × 52.000 = 104.000, the amount the first cards must show.
await empresa.facturar(clienteId(0), [["ARZ-500", 2]]);
// Comes last because `entrar` uses the server, the browser, the administrator and `boton`, which
// must all be set by then.
page = await entrar();

test("a card and a chart are made, arranged in two views, and followed by a sale", async () => {
  await ir("Indicadores");
  await boton("Editar vista seleccionada").click();

  await page.getByRole("button", { name: /^Agregar Chart/ }).click();
  await boton("Indicador principal").click();
  await page.getByText("Ventas Totales", { exact: true }).click();
  await page.getByLabel("Título de la tarjeta").fill("Lo vendido");
  await page.getByLabel("Vista Ventas").check();
  // A goal that can't be read isn't saved as another one.
  await page.getByLabel("Origen de la meta").selectOption("MANUAL");
  await page.getByLabel(/^Meta u objetivo/).fill("208.000 más o menos");
  await boton("Guardar KPI").click();
  // The form must still be open after the refused goal, or this field would not be found.
  await page.getByLabel(/^Meta u objetivo/).fill("208.000");
  await boton("Guardar KPI").click();
  await tarjeta("Lo vendido").getByText("$ 104.000").first().waitFor();
  // 104.000 of 208.000 is half the goal.
  await tarjeta("Lo vendido").getByText("50%").first().waitFor();

  await page.getByRole("button", { name: /^Agregar gráfico/ }).click();
  // Looked up within its region, so that a "Productos" elsewhere on the page can't be pressed
  // instead.
  await boton("Productos", page.getByRole("region", { name: "Información a mostrar" })).click();
  await page.getByLabel("Título de la tarjeta").fill("Por producto");
  await page.getByLabel("Vista Ventas").check();
  await boton("Guardar gráfico").click();
  await tarjeta("Por producto").getByText("$ 104.000", { exact: true }).waitFor();

  await tarjeta("Por producto").dragTo(tarjeta("Lo vendido"));
  await boton("Guardar").click();
  // Polled, since the titles are read at once and the new order may take a moment to appear.
  await expect.poll(ultimos).toEqual(["Por producto", "Lo vendido"]);

  await boton("Vista Ventas").click();
  // Both views hold the card: the first one stays until the other is ready.
  await expect.poll(titulos).toEqual(["Lo vendido", "Por producto"]);
  await tarjeta("Lo vendido").getByText("$ 104.000").first().waitFor();

  // One coffee at 13.450 brings 104.000 to 117.450. Nothing is reloaded: the open card must follow
  // by itself.
  await empresa.facturar(clienteId(1), [["CAF-250", 1]]);
  await tarjeta("Lo vendido").getByText("$ 117.450").first().waitFor();
});

test("whoever asks why touches a bar", async () => {
  await ir("Gráficos KPI");
  await boton("Productos", page.getByRole("navigation", { name: "Categorías de gráficos" })).click();
  // The bar is a button whose name starts with the product, so it can be found without knowing its
  // figures.
  await tarjeta("Por producto")
    .getByRole("button", { name: /^Arroz Diana/ })
    .first()
    .click();
  await page.getByRole("heading", { name: "Clientes compradores" }).waitFor();
  await page.getByText("Supermercado El Vergel").waitFor();
  // Changing the period on the card must also change its caption, whatever the current year is.
  await boton("Año", tarjeta("Por producto")).click();
  await tarjeta("Por producto")
    .getByText(/^Año \d{4}$/)
    .waitFor();
});

test("it is all there after a reload, on a second device, and without a network", async () => {
  // Makes the given page the current one and leaves it so. After the second call the helpers act
  // on the new device.
  const comprobar = async (en: Page) => {
    page = en;
    await ir("Indicadores");
    await tarjeta("Lo vendido").getByText("$ 117.450").first().waitFor();
    // A chart comes with a file of its own, which a device without a network must already have.
    const barra = tarjeta("Por producto").getByRole("button", { name: /^Arroz Diana/ });
    await barra.first().waitFor();
    await expect.poll(ultimos).toEqual(["Por producto", "Lo vendido"]);
  };
  await page.reload();
  await comprobar(page);
  // A fresh device has nothing stored, so the cards and their order must come from the server.
  await comprobar(await entrar());

  await ir("Inicio");
  await tarjeta("Ventas Mes").getByText("$ 117.450").waitFor();
  // Moves away from the start page before the network goes, so that coming back has to build it
  // again from what the device holds.
  await ir("Clientes");
  await page.getByRole("heading", { name: "Clientes", exact: true }).waitFor();
  // Acts on the context opened last, which is the device `page` is on.
  await context.setOffline(true);
  await ir("Inicio");
  await tarjeta("Ventas Mes").getByText("$ 117.450").waitFor();
  await tarjeta("Lo vendido").getByText("$ 117.450").first().waitFor();
  await ir("Indicadores");
  await tarjeta("Lo vendido").getByText("$ 117.450").first().waitFor();
});

test("of two who arrange the cards the later word stands, and a card that is gone holds nobody up", async () => {
  const ana = await entrar();
  const luis = await entrar();
  // Leaves the page in edit mode, where both people then stay while they change the same cards.
  const enEdicion = async (en: Page) => {
    page = en;
    await ir("Indicadores");
    await boton("Editar vista seleccionada").click();
    await tarjeta("Por producto").waitFor();
  };
  const renombrar = async (de: string, a: string) => {
    await boton("Editar tarjeta", tarjeta(de)).click();
    await page.getByLabel("Título de la tarjeta").fill(a);
    await boton("Guardar KPI").click();
    await tarjeta(a).waitFor();
  };
  await enEdicion(ana);
  await renombrar("Lo vendido", "Vendido por Ana");
  await enEdicion(luis);
  // Finding the card under Ana's name already shows that her change reached Luis.
  await renombrar("Vendido por Ana", "Vendido por Luis");
  page = ana;
  await tarjeta("Vendido por Luis").waitFor();

  await tarjeta("Por producto").dragTo(tarjeta("Ticket promedio"));
  // Ana's new order is noted before she saves it. Luis must not see it yet, and must get it once
  // she does.
  const movidas = await titulos();
  page = luis;
  expect(await titulos()).not.toEqual(movidas);
  await boton("Eliminar tarjeta", tarjeta("Vendido por Luis")).click();
  await boton("Confirmar").click();
  page = ana;
  // The deletion reaches Ana while her own order is still unsaved, and her save must go through
  // without that card.
  await tarjeta("Vendido por Luis").waitFor({ state: "detached" });
  await boton("Guardar").click();
  // The button goes away once the save is done. Looking at Luis's page sooner could be too early.
  await boton("Guardar").waitFor({ state: "detached" });
  page = luis;
  // Ana's order holds, less the card that Luis deleted.
  await expect.poll(titulos).toEqual(movidas.filter((titulo) => titulo !== "Vendido por Luis"));

  // Given up, an order is as it was; and a card can be taken out of the view.
  const guardadas = await titulos();
  await tarjeta("Por producto").dragTo(tarjeta("Ventas Mes"));
  expect(await titulos()).not.toEqual(guardadas);
  await ir("Clientes");
  const pregunta = page.getByRole("alertdialog", { name: "¿Salir sin guardar?" });
  // Cancelling the question means staying on the page. The next "Cancelar" is another button,
  // which gives up the new order itself.
  await boton("Cancelar", pregunta).click();
  await boton("Cancelar").click();
  expect(await titulos()).toEqual(guardadas);
  await boton("Editar vista seleccionada").click();
  await boton("Editar tarjeta", tarjeta("Por producto")).click();
  // Takes the chart out of this view only. The card is not deleted, and the others keep their
  // order.
  await page.getByLabel("Vista Inicio").uncheck();
  await boton("Guardar gráfico").click();
  await expect.poll(titulos).toEqual(guardadas.filter((titulo) => titulo !== "Por producto"));
});

test("a goal that is set on a phone holds at the desk and for sellers, and a card hidden on phones is gone from theirs", async () => {
  // Both cards go straight into the store. One has a goal and no period of its own, the other is
  // limited to the day and has no goal.
  await server.host().store.commit(async (tx) => {
    const deVentas = {
      fieldKey: "ventas_totales",
      type: "CURRENCY",
      simpleDataStyle: "BAR",
      showInVentasView: true,
    };
    tx.set("sys_kpi_definitions", "del-mes", {
      ...deVentas,
      label: "Ventas del mes",
      targetValue: 37_000_000,
    });
    tx.set("sys_kpi_definitions", "de-hoy", { ...deVentas, label: "Ventas de hoy", period: "DAY" });
  });
  const clave = "la meta de todos";
  const permissions = ["pedidos:ver", "clientes:ver", "ventas:ver", "ventas:ver_detalle"];
  await contratarVendedora(server, clave, permissions);
  const deVera = await abrir(browser, server, { width: 375 });
  await ingresar(deVera, "Vendedor", { usuario: "vera", clave });
  await boton("Indicadores", deVera).first().click();
  await boton("Ventas", deVera).click();
  // Keeps hold of the desk's page, because `page` is about to become the administrator's phone.
  const oficina = page;
  await ir("Indicadores");
  await boton("Vista Ventas").click();
  // Takes the page as an argument, unlike `tarjeta`, since three devices are watched here at once.
  const delMes = (en: Page) => en.getByRole("article").filter({ hasText: "Ventas del mes" });
  for (const una of [deVera, oficina]) await delMes(una).getByText("$ 37.000.000").first().waitFor();

  // The same administrator on a phone's width, where the menu has to be opened before choosing a
  // module.
  page = await entrar(375);
  await boton("Abrir menu lateral").click();
  await boton("Indicadores").click();
  await boton("Vista Ventas").click();
  await boton("Editar vista seleccionada").click();
  await boton("Editar tarjeta", delMes(page)).click();
  await page.getByLabel(/^Meta u objetivo/).fill("50.000.000");
  await boton("Guardar KPI").click();
  // Changed on one phone, the goal must appear on the seller's phone and at the desk without a
  // reload.
  for (const una of [deVera, oficina]) await delMes(una).getByText("$ 50.000.000").first().waitFor();

  await boton("Editar tarjeta", delMes(page)).click();
  await page.getByLabel("Ocultar en móvil").check();
  await boton("Guardar KPI").click();
  await delMes(deVera).waitFor({ state: "detached" });
  // The other card must still be there: an empty or broken page would also lack the hidden one.
  await deVera.getByRole("heading", { name: "Ventas de hoy" }).waitFor();
  await delMes(oficina).getByText("$ 50.000.000").first().waitFor();
  // Hands the desk back to the next test, which needs the wide layout.
  page = oficina;
});

test("a provider's name in a purchase leads to what is spent with him", async () => {
  // Dated today, so that the purchase and the expenses fall within the month the card adds up.
  const dia = diaEnBogota(Date.now());
  await server.host().store.commit(async (tx) => {
    const proveedor = "Molinos del Combeima";
    const compra = {
      proveedor,
      numeroFactura: "M-77",
      fechaCreacion: dia,
      total: 900_000,
      estado: "PENDIENTE",
    };
    tx.set("facturas_compra", "M-77", compra);
    const flete = { beneficiario: proveedor, fecha: dia, monto: 85_000, cuentaContable: "Fletes" };
    tx.set("gastos_generales", "g1", flete);
    // Paid to somebody else. If it were counted too, the total would read 992.000 instead of
    // 900.000 + 85.000 = 985.000.
    tx.set("gastos_generales", "g2", { ...flete, beneficiario: "Otro", monto: 7000 });
  });
  await ir("Compras");
  await boton("Ver factura M-77 de Molinos del Combeima").click();
  await boton("Molinos del Combeima").click();
  await page.getByRole("heading", { name: "Proveedor · Molinos del Combeima" }).waitFor();
  // The freight, and what was bought.
  await tarjeta("Gastos del mes").getByText("$ 985.000").first().waitFor();
  // And the way back, from what is spent with the provider to the purchase it came from.
  await boton("Compra").click();
  await page.getByRole("heading", { name: "Factura M-77" }).waitFor();
});
