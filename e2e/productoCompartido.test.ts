/*
 * Two browser pages, signed in as the same administrator, take turns on one product and one
 * purchase, against a server that the whole test module shares. The tests build on each other and
 * have to run in order: the product and invoice MT-1 of the first are sold, corrected, switched
 * off and finally deleted by the later ones. Steps go through the screen, while the outcome is
 * read partly from the screen and partly straight from the store. Stock runs 12, 22, 21, 20
 * through the first two tests.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { relacionesRotas } from "../server/demo/relaciones/relaciones";
import { forThisFile } from "../server/testing/forThisFile";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { ensordecer } from "./copias/red";
import { crearAdministrador, entrar } from "./ingresar";
import { empezarPedido, irA, llenar, responder } from "./pantalla";

/** One product, and two people of the office who work on it at the same time. */

const server = await forThisFile(startTestServer);
const { store } = server.host();
const administrador = await crearAdministrador(server);
await store.commit(async (tx) => {
  // The name of a list is also its id, so the same text labels the price field on the screen and
  // is the key under `precios` in the stored product.
  tx.set("configuracion", "listasPrecios", {
    items: ["Tienda a tienda", "Mayorista"].map((nombre) => ({ id: nombre, nombre, activa: true })),
  });
  tx.set("clientes", "C1", { codigo: "C1", nombre: "Tienda El Ocobo", lista_precios: "Mayorista" });
  // The supplier lives in the same collection as the clients. The purchase form finds it by a
  // piece of its name, "molinos".
  tx.set("clientes", "CONTACTO-9001", {
    codigo: "CONTACTO-9001",
    nombre: "Molinos del Tolima",
    tipo_contacto: "BENEFICIARIO_PROVEEDOR",
    es_proveedor: true,
  });
});
const browser = await forThisFile(launchBrowser);
const abrir = () => entrar(browser, server, "Administrativo", administrador);
/**
 * Both pages belong to one user, which is why the history later shows the same name on each row,
 * whoever of the two did it.
 */
const [ana, beto] = await Promise.all([abrir(), abrir()]);

/**
 * Reads the store, not a page. The code is typed as "arroz" but the product is kept under the id
 * ARROZ.
 */
const arroz = () => store.get("productos", "ARROZ");
const pulsar = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).click();

async function abrirArroz(page: Page): Promise<void> {
  await irA(page, "Productos");
  await pulsar(page, "Editar Arroz");
}

/**
 * Closes the success message and then waits. Without the pause the next save could succeed without
 * a message, and the next call would wait for a button that doesn't come.
 */
async function listo(page: Page): Promise<void> {
  await pulsar(page, "Entendido");
  // A success so soon after another stays silent.
  await page.waitForTimeout(1_000);
}

test("two people change the prices, the stock and a purchase of one product, and both find their work", async () => {
  await irA(ana, "Productos");
  await pulsar(ana, "Nuevo producto");
  await llenar(ana, {
    "Código (SKU) *": "arroz",
    "Nombre *": "Arroz",
    "Tienda a tienda": "50.000",
    Mayorista: "45.000",
    "Bodega principal": "12",
  });
  await llenar(ana, { "Motivo del ajuste *": "Inventario inicial" });
  await pulsar(ana, "Crear producto");
  await listo(ana);

  await irA(beto, "Compras");
  await pulsar(beto, "Nueva compra");
  await beto.getByRole("combobox", { name: "Proveedor" }).fill("molinos");
  await beto.getByRole("option", { name: /Molinos del Tolima/ }).click();
  await llenar(beto, {
    "Número de factura *": "MT-1",
    Unidades: "10",
    "Precio por unidad, sin IVA": "30.000",
  });
  await pulsar(beto, "Producto 1");
  await beto.getByRole("menuitemradio", { name: /arroz/i }).click();
  await beto.getByText("Mercancía recibida").click();
  await pulsar(beto, "Guardar compra");
  await listo(beto);
  // What is only ordered tells nothing yet.
  expect(await arroz()).not.toHaveProperty("costo");

  // Both forms are opened on the same state, 12 in stock and the old prices, before either of them
  // saves. The conflict below depends on this order.
  await abrirArroz(ana);
  await abrirArroz(beto);
  await llenar(beto, { "Tienda a tienda": "52.000" });
  await pulsar(beto, "Guardar producto");
  await listo(beto);
  await irA(beto, "Compras");
  await pulsar(beto, "Ver factura MT-1 de Molinos del Tolima");
  await pulsar(beto, "Corregir");
  // The goods now count as received: stock goes from 12 to 22, and the product gets its cost.
  await beto.getByText("Mercancía recibida").click();
  await pulsar(beto, "Guardar compra");
  await listo(beto);

  // Ana has counted what was there before the goods came.
  await llenar(ana, { Mayorista: "44.000", "Bodega principal": "11" });
  await llenar(ana, { "Motivo del ajuste *": "Una bolsa rota" });
  await pulsar(ana, "Guardar producto");
  // Ana's 11 was counted against 12, but the system has 22 by now, so her save is held back. Her
  // own count stays in the field, while the price she hadn't touched has taken Beto's 52.000.
  await ana.getByText("Las existencias cambiaron mientras contabas.").waitFor();
  await ana.getByText("En el sistema hay 22.").waitFor();
  expect(await ana.getByLabel("Bodega principal").inputValue()).toBe("11");
  expect(await ana.getByLabel("Tienda a tienda").inputValue()).toBe("52.000");
  // Her 11 and the 10 that arrived make 21, which the history records as an adjustment of -1 from
  // 22.
  await llenar(ana, { "Bodega principal": "21" });
  await pulsar(ana, "Guardar producto");
  await listo(ana);

  // The cost is the purchase price with 19 % tax: 30.000 × 1,19 = 35.700. It is expected on the
  // product and again in both price lists.
  const precio = (precio_base: number) => expect.objectContaining({ precio_base, costo: 35_700 });
  expect(await arroz()).toMatchObject({
    costo: 35_700,
    stock_disponible: 21,
    precios: { "Tienda a tienda": precio(52_000), Mayorista: precio(44_000) },
  });
  expect(await relacionesRotas(store)).toEqual([]);
});

test("the history of a product tells what moved it, who did it and what was left", async () => {
  await pedirArroz(beto);
  await pulsar(beto, "FACTURAR");
  await responder(beto, /éxito/, "Entendido");

  await irA(ana, "Productos");
  await pulsar(ana, "Historial de Arroz");
  const filas = ana.getByRole("table", { name: "Movimientos" }).getByRole("row");
  await filas.filter({ hasText: "Pedido · FV1" }).waitFor();
  // The first row holds the headings and the first cell of each row isn't compared, so both are
  // cut off. The rest are cause, person, warehouse, change and what was left, newest first.
  const textos = (await filas.allInnerTexts()).slice(1).map((fila) => fila.split(/\s*\t\s*/).slice(1));
  const quien = "Administrador";
  expect(textos).toEqual([
    ["Pedido · FV1", quien, "Bodega principal", "-1", "20"],
    ["Ajuste · Una bolsa rota", quien, "Bodega principal", "-1", "21"],
    ["Compra · MT-1 de Molinos del Tolima", quien, "Bodega principal", "+10", "22"],
    ["Ajuste · Inventario inicial", quien, "Bodega principal", "+12", "12"],
  ]);
});

/**
 * Leaves the order open and unbilled; what happens to it next is up to the caller.
 */
async function pedirArroz(page: Page): Promise<void> {
  await empezarPedido(page, "Ocobo", "Arroz");
}

test("a correction that is sent before a colleague's has arrived leaves his alone", async () => {
  const oidos = await ensordecer(beto);
  for (const page of [ana, beto]) {
    await irA(page, "Compras");
    await pulsar(page, "Ver factura MT-1 de Molinos del Tolima");
    await pulsar(page, "Corregir");
  }
  // Beto's page goes deaf only after both have the same version of the invoice open. His form
  // therefore still says 10 units and not annulled when he saves.
  oidos.oir(false);
  await llenar(ana, { Unidades: "12" });
  await ana.getByText("Factura anulada").click();
  await pulsar(ana, "Guardar compra");
  await listo(ana);
  await llenar(beto, { Remisión: "R-9" });
  await pulsar(beto, "Guardar compra");
  await listo(beto);
  oidos.oir(true);

  const [compra] = await store.query({ collection: "facturas_compra" });
  // Beto changed only the remission number. Ana's 12 units and her annulment must survive, though
  // his form showed the older values.
  expect(compra?.data).toMatchObject({
    estado: "ANULADO",
    numeroRemision: "R-9",
    lineas: [{ cantidad: 12 }],
  });
});

test("what isn't sold any more is marked on an open order and refused by name, and can still be bought", async () => {
  // Beto's order has to be open before Ana switches the product off, since the mark must appear on
  // an order that already contains it.
  await pedirArroz(beto);
  await abrirArroz(ana);
  await ana.getByText("Se vende", { exact: true }).click();
  await pulsar(ana, "Guardar producto");
  await listo(ana);
  await beto.getByText("YA NO SE VENDE").waitFor();
  await pulsar(beto, "FACTURAR");
  await beto.getByText('"Arroz" ya no se vende. Quítalo del pedido.').waitFor();
  await pulsar(beto, "Entendido");

  await irA(beto, "Compras");
  // The refused order is still unsaved, so leaving it asks for confirmation first.
  await responder(beto, "¿Salir sin guardar?", "Confirmar");
  await pulsar(beto, "Ver factura MT-1 de Molinos del Tolima");
  await pulsar(beto, "Corregir");
  const producto = beto.getByRole("button", { name: "Producto 1", exact: true });
  await producto.getByText(/arroz/i).waitFor();
  await producto.click();
  await beto.getByRole("menuitemradio", { name: /arroz \(apagado\)/i }).waitFor();
});

test("a purchase is deleted once, also when the answer is lost, and whoever has it open hears of it", async () => {
  await irA(ana, "Compras");
  await pulsar(ana, "Ver factura MT-1 de Molinos del Tolima");
  // It was annulled: what it had brought has left the warehouse.
  await ana.getByText("Mercancía—", { exact: true }).waitFor();
  let respuestas = 0;
  await ana.route("**/call", async (ruta) => {
    // The counter goes up only for calls that delete a purchase, because the first condition lets
    // others pass before it is reached. The first deletion is carried out and its answer thrown
    // away; a repeated one goes through and has to be answered as a success.
    if (!ruta.request().postData()?.includes("ELIMINAR_COMPRA") || respuestas++ > 0) return ruta.continue();
    await ruta.fetch();
    await ruta.abort();
  });
  await pulsar(ana, "Eliminar");
  await responder(ana, "¿Eliminar Factura No. MT-1?", "Confirmar");
  await responder(ana, "Factura MT-1 eliminada.", "Entendido");

  // Beto still has the correction from the previous test open, so he is saving an invoice that no
  // longer exists.
  await llenar(beto, { Unidades: "12" });
  await pulsar(beto, "Guardar compra");
  await beto.getByText("Esta factura fue eliminada en otro dispositivo.").waitFor();
  expect(await store.count("facturas_compra")).toBe(0);
  expect(await relacionesRotas(store)).toEqual([]);
});
