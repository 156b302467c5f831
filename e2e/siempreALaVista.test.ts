/*
 * Opens four crowded or unfinished screens in a real browser and checks that the total, message or
 * button each is opened for stays inside the window. Every opening function signs someone in and
 * leaves the result in the shared page; the parts to look for are functions, because their
 * locators can be built only after that. The two order screens go on to a second stage, with the
 * Tab key and then with scrolling.
 */
import type { Locator, Page } from "playwright-core";
import { afterEach, expect, test } from "vitest";
import { forThisFile } from "../server/testing/forThisFile";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { clienteId, fundarEmpresa } from "./entregas/empresa";
import { iniciarRuta, tarjeta, tomarTelefono } from "./entregas/telefono";
import { entrar, entrarEnTelefono, ponerClave } from "./ingresar";
import { boton, estaALaVista, irA } from "./pantalla";

/** However much there is on a screen: what it comes to, and what can be done with it, stay in the window. */

const VENDEDORA = { usuario: "vera", clave: "a la vista" };
const OFICINA = { usuario: "olga", clave: "a la vista" };
/**
 * Used for seeding and for the count of results. At 1000 each, ten lines make the 10.000 that
 * delPedido expects, so these change together.
 */
const LINEAS = 10;

let page: Page;

const server = await forThisFile(startTestServer);
const browser = await forThisFile(launchBrowser);
const empresa = await fundarEmpresa(server);
const vendedora = await server.addPerson({
  userId: "vera",
  roleId: "vendedor",
  permissions: ["pedidos:ver", "pedidos:crear", "clientes:ver"],
});
const oficina = await server.addPerson({
  userId: "olga",
  roleId: "administrador",
  permissions: ["admin:full_access"],
});
await ponerClave(server, "a la vista", vendedora, oficina);
await server.host().store.commit(async (tx) => {
  for (let i = 1; i <= LINEAS; i += 1) {
    const sku = `GAL-${i}`;
    const precios = { General: { precio_base: 1000 } };
    tx.set("productos", sku, { sku, nombre: `Galletas ${i}`, activo: true, validar_stock: false, precios });
  }
});
afterEach(async () => {
  await page?.context().close();
});

async function agregarGalletas(donde: Page | Locator): Promise<void> {
  await donde.getByRole("searchbox").first().fill("Galletas");
  const halladas = donde.getByRole("checkbox", { name: /Galletas/ });
  // all() does not wait for results, so the full count is awaited first; otherwise fewer boxes
  // could be ticked and the total would fall short.
  await expect.poll(() => halladas.count()).toBe(LINEAS);
  for (const hallada of await halladas.all()) await hallada.click();
  await donde
    .getByRole("button", { name: /^Agregar/ })
    .first()
    .click();
}

async function abrirComoVendedora(): Promise<void> {
  page = await entrarEnTelefono(browser, server, "Vendedor", VENDEDORA);
  await boton(page, "Tomar pedido").last().click();
  await page.getByRole("button", { name: /^Tienda Doña Rosa/ }).click();
  await page.getByRole("searchbox", { name: "Buscar productos" }).click();
  await agregarGalletas(page.getByRole("dialog", { name: "Buscar productos" }));
}

async function entrarEnLaOficina(): Promise<void> {
  page = await entrar(browser, server, "Administrativo", OFICINA);
}

async function abrirComoOficina(): Promise<void> {
  await entrarEnLaOficina();
  await irA(page, "Pedidos");
  await boton(page, "Nuevo pedido").click();
  await page
    .getByRole("region", { name: "Condiciones del pedido" })
    .getByRole("combobox")
    .first()
    .fill("Rosa");
  await page.getByRole("option", { name: /Doña Rosa/ }).click();
  await agregarGalletas(page);
}

async function abrirEntrega(): Promise<void> {
  // Four products make six lines, since ARZ-500 and PAN-1K come twice with different quantities.
  // The order is invoiced, then dispatched, and the route started, before Entregar is pressed on
  // its card.
  const pedido = await empresa.facturar(clienteId(0), [
    ["ARZ-500", 1],
    ["ACE-900", 1],
    ["PAN-1K", 1],
    ["CAF-250", 1],
    ["ARZ-500", 2],
    ["PAN-1K", 2],
  ]);
  await empresa.despachar([pedido]);
  // The parentheses make this an assignment to the outer page; a statement that opens with a brace
  // would be read as a block.
  ({ page } = await tomarTelefono(browser, empresa));
  await iniciarRuta(page);
  await boton(tarjeta(page, "El Vergel"), "Entregar").click();
}

async function guardarOfertaVacia(): Promise<void> {
  await entrarEnLaOficina();
  await irA(page, "Ofertas");
  await boton(page, "Nueva oferta").click();
  await boton(page, "Guardar oferta").click();
}

const delPedido = () => [page.getByText(/^Total\s\$\s10\.000$/), boton(page, "FACTURAR")];

test.each([
  { que: "a seller's order of ten lines", abrir: abrirComoVendedora, partes: delPedido, esPedido: true },
  { que: "the office's order of ten lines", abrir: abrirComoOficina, partes: delPedido, esPedido: true },
  {
    que: "a delivery of six products",
    abrir: abrirEntrega,
    partes: () => [page.getByText(/^Total a cobrar\$308\.650$/)],
  },
  {
    que: "an offer that lacks something",
    abrir: guardarOfertaVacia,
    partes: () => [
      page.getByText(/Selecciona los productos que entran al remate/),
      boton(page, "Guardar oferta"),
    ],
  },
])("$que keeps in sight what it is opened for", async ({ abrir, partes, esPedido }) => {
  await abrir();
  const aLaVista = async () => {
    for (const parte of partes()) {
      // waitFor also accepts a part that lies below the fold, so its place in the window is polled
      // separately.
      await parte.waitFor();
      await expect.poll(() => estaALaVista(parte), { message: String(parte) }).toBe(true);
    }
  };
  await aLaVista();
  if (!esPedido) return;

  const facturar = boton(page, "FACTURAR");
  const conElFoco = page.locator(":focus");
  // The $ after 1 keeps out Galletas 10. From this button Tab is pressed until FACTURAR has the
  // focus, and whatever holds it on the way, looked up anew at each step, must be in sight.
  await page.getByRole("button", { name: /^Quitar.*Galletas 1$/ }).focus();
  for (let paso = 0; !(await facturar.evaluate((uno) => uno === document.activeElement)); paso += 1) {
    expect(await estaALaVista(conElFoco), `${paso}: ${await conElFoco.getAttribute("aria-label")}`).toBe(
      true,
    );
    await page.keyboard.press("Tab");
  }

  // Scrolls every ancestor of the button to its end, since the total and the button must hold
  // their place there as well as on opening.
  await facturar.evaluate((uno) => {
    for (let parte = uno.parentElement; parte; parte = parte.parentElement)
      parte.scrollTop = parte.scrollHeight;
  });
  await aLaVista();
});
