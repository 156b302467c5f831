/*
 * Drives the office application in a real browser through products, purchases and uploaded lists,
 * then reads the stored documents directly, so that both the screen and what was saved are
 * checked. The tests share one server, one logged-in page and the product ARROZ-500, whose stock
 * passes from test to test: 12, then 22, 20 and 12 again, then 112 and 22. They must therefore run
 * in this order, and none after the first can run alone. The supplier is the one thing written
 * past the screen, before anybody logs in.
 */
import { expect, test } from "vitest";
import { relacionesRotas } from "../server/demo/relaciones/relaciones";
import { forThisFile } from "../server/testing/forThisFile";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { crearAdministrador, entrar } from "./ingresar";
import { irA, llenar } from "./pantalla";

/** The office's goods: described, bought, corrected. Each step rests on the one before. */

const server = await forThisFile(startTestServer);
const { store } = server.host();
const administrador = await crearAdministrador(server);
// Both purchase tests find this supplier by typing "molinos", so he must be stored before the
// first of them opens its form.
await store.commit(async (tx) => {
  tx.set("clientes", "CONTACTO-9001", {
    codigo: "CONTACTO-9001",
    nombre: "Molinos del Tolima",
    nit: "900123456-1",
    tipo_contacto: "BENEFICIARIO_PROVEEDOR",
    es_proveedor: true,
  });
});
const browser = await forThisFile(launchBrowser);
const page = await entrar(browser, server, "Administrativo", administrador);

const leer = (coleccion: string, id: string) => store.get(coleccion, id);
/**
 * With a string the whole name must match, so "Agregar" doesn't also find "Agregar producto". With
 * a regular expression Playwright ignores `exact`.
 */
const boton = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
const modulo = (name: string) => irA(page, name);

/**
 * The click waits for the notice to appear, so the store is read only after the page has had its
 * answer or given up. It doesn't tell success from failure: the test of the lost answer closes its
 * failed save with it too.
 */
async function listo(): Promise<void> {
  await boton("Entendido").click();
  // A success so soon after another stays silent.
  await page.waitForTimeout(1_000);
}

test("a product is described, priced and counted", async () => {
  await modulo("Productos");
  await boton("Categorías").click();
  await page.getByLabel("Nueva categoría").fill("Granos");
  await boton("Agregar").click();
  // The button to remove the category shows that it was taken; only then is the dialog closed.
  await boton("Quitar Granos").waitFor();
  await boton("Cerrar").click();

  await boton("Nuevo producto").click();
  await llenar(page, { "Código (SKU) *": "arroz-500", "Nombre *": "Arroz El Ocobo" });
  // The bar code goes in key by key and ends with Enter, as a scanner sends it. That Enter must
  // not submit the form, since the fields below are filled in afterwards.
  await page.getByLabel("Código de barras").focus();
  await page.keyboard.type("7702901");
  await page.keyboard.press("Enter");
  await llenar(page, {
    Presentación: "Paca x 24",
    Categoría: "Granos",
    "Precio base": "50.000",
    "Costo de una unidad": "40.000",
    "Bodega principal": "12",
    // Half a kilo.
    "Cantidad mínima por pedido": "0,5",
  });
  await llenar(page, { "Motivo del ajuste *": "Inventario inicial" });
  await boton("Crear producto").click();
  await listo();
  await page.getByRole("row", { name: /Arroz El Ocobo/ }).waitFor();
  // The code typed in lower case is stored in capitals, and "50.000" and "0,5" are read with a
  // point for thousands and a comma for decimals. The margin is a share of the price: (50.000 −
  // 40.000) / 50.000 = 20 %.
  expect(await leer("productos", "ARROZ-500")).toMatchObject({
    sku: "ARROZ-500",
    codigoBarras: "7702901",
    categoria: "Granos",
    costo: 40_000,
    stock_disponible: 12,
    min_pedido: 0.5,
    activo: true,
    precios: { "Precio base": { precio_base: 50_000, costo: 40_000, margen: 20 } },
  });

  // A leading space and other capitals don't make another code: " Arroz-500" comes down to
  // ARROZ-500 and is refused. The form still holds text, so leaving it has to be confirmed.
  await boton("Nuevo producto").click();
  await llenar(page, { "Código (SKU) *": " Arroz-500", "Nombre *": "Otro arroz" });
  await boton("Crear producto").click();
  await page.getByText("Ya existe un producto con el código ARROZ-500: Arroz El Ocobo.").waitFor();
  await boton("Cancelar").click();
  await boton("Confirmar").click();
});

test("a purchase brings its goods and their cost, and takes them back with it", async () => {
  await modulo("Compras");
  await boton("Nueva compra").click();
  await page.getByRole("combobox", { name: "Proveedor" }).fill("molinos");
  await page.getByRole("option", { name: /Molinos del Tolima/ }).click();
  await llenar(page, {
    "Número de factura *": "MT-77",
    Unidades: "10",
    "Precio por unidad, sin IVA": "30.000",
  });
  await boton("Producto 1").click();
  await page.getByRole("menuitemradio", { name: /arroz el ocobo/i }).click();
  // 10 × 30.000 = 300.000 before tax, and 357.000 with 19 % IVA.
  expect(await page.getByLabel("Total de la factura").inputValue()).toBe("357.000");
  // Whoever ends a figure with Enter goes on writing.
  await page.getByLabel("Unidades").press("Enter");
  // A second line is added and taken away again, and must leave the first as it was: the stock
  // below rises by exactly 10.
  await boton("Agregar producto").click();
  await boton("Quitar producto 2").click();
  await boton("Guardar compra").click();
  await listo();
  // The cost is now that of this purchase with its tax, 357.000 / 10 = 35.700, not an average with
  // the earlier 40.000. The margin follows it: (50.000 − 35.700) / 50.000 = 28,6 %.
  expect(await leer("productos", "ARROZ-500")).toMatchObject({
    stock_disponible: 22,
    costo: 35_700,
    precios: { "Precio base": { precio_base: 50_000, margen: 28.6 } },
  });

  // A locator is looked up anew at each click, so this one still works after the list has been
  // left and drawn again.
  const ver = boton("Ver factura MT-77 de Molinos del Tolima");
  await ver.click();
  await boton("Corregir").click();
  await boton("Guardar compra").waitFor();
  // The menu leads to the list, not back into what was being corrected.
  await modulo("Compras");
  await ver.click();
  await boton("Corregir").click();
  await llenar(page, { Unidades: "8" });
  await boton("Guardar compra").click();
  await listo();
  // 12 + 8 = 20: the correction replaces the 10 units entered before and isn't added to them.
  expect(await leer("productos", "ARROZ-500")).toMatchObject({ stock_disponible: 20 });

  await boton("Ver factura MT-77 de Molinos del Tolima").click();
  await boton("Eliminar").click();
  await boton("Confirmar").click();
  await listo();
  await page.getByText("Aún no hay compras.").waitFor();
  // Deleting takes back the 8 units of the corrected purchase, not the 10 first entered.
  expect(await leer("productos", "ARROZ-500")).toMatchObject({ stock_disponible: 12 });
  expect(await relacionesRotas(store)).toEqual([]);
});

test("a purchase whose answer was lost is corrected, not entered twice", async () => {
  await modulo("Compras");
  await boton("Nueva compra").click();
  await page.getByRole("combobox", { name: "Proveedor" }).fill("molinos");
  await page.getByRole("option", { name: /Molinos del Tolima/ }).click();
  await llenar(page, {
    "Número de factura *": "MT-87",
    Unidades: "100",
    "Precio por unidad, sin IVA": "30.000",
  });
  await boton("Producto 1").click();
  await page.getByRole("menuitemradio", { name: /arroz el ocobo/i }).click();
  const llamadas = "**/call";
  // The purchase reaches the server, but its answer is thrown away; the other calls don't even get
  // there. To the page both look like a broken connection.
  await page.route(llamadas, async (ruta) => {
    if (ruta.request().postData()?.includes("operarComprasInventario")) await ruta.fetch();
    await ruta.abort();
  });
  await boton("Guardar compra").click();
  await listo();
  await page.unroute(llamadas);
  // 12 + 100: the server has stored the purchase although the page was told of a failure.
  expect(await leer("productos", "ARROZ-500")).toMatchObject({ stock_disponible: 112 });

  // The form is still open with its supplier and product. Number and units both change, so the
  // page must know its first attempt by something other than the invoice number; entered twice,
  // the stock would end at 122 instead of 22.
  await llenar(page, { "Número de factura *": "MT-78", Unidades: "10" });
  await boton("Guardar compra").click();
  await listo();
  await page.getByRole("row", { name: /MT-78/ }).waitFor();
  expect(await store.count("facturas_compra")).toBe(1);
  expect(await leer("productos", "ARROZ-500")).toMatchObject({ stock_disponible: 22 });
  expect(await relacionesRotas(store)).toEqual([]);
});

test("the lists of the company are loaded as its spreadsheet saves them", async () => {
  await modulo("Productos");
  await boton("Cargar lista").click();
  // Semicolons, CRLF line ends, a line break after the last row and one byte for each letter. Read
  // as UTF-8, the "ñ" of "Pan de año" would be spoiled, which the check of the stored name would
  // show.
  const hoja = (filas: string[]) => ({
    name: "productos.csv",
    mimeType: "text/csv",
    buffer: Buffer.from(["Código;Nombre;Precio;Existencias", ...filas, ""].join("\r\n"), "latin1"),
  });
  const archivo = page.getByLabel("Archivo de la lista");
  await archivo.setInputFiles(
    hoja(["ARROZ-500;;52.000;22", "PANE-1;Pan de año;$ 3.500;6", ";Sin código;1;1"]),
  );
  // The heading counts as row 1, so the third product is row 4, as the spreadsheet numbers it.
  // This one bad row holds back the whole list.
  await page.getByRole("row", { name: /4 Falta el código/ }).waitFor();
  expect(await boton("Cargar productos").isDisabled()).toBe(true);

  await archivo.setInputFiles(hoja(["ARROZ-500;;52.000;22", "PANE-1;Pan de año;$ 3.500;6"]));
  // The rice has no name in its row and the stock it already had, 22, so its new price is what
  // makes it a product with changes.
  await page.getByText("1 producto nuevo, 1 producto con cambios.").waitFor();
  await boton("Cargar productos").click();
  await listo();
  expect(await leer("productos", "PANE-1")).toMatchObject({ nombre: "Pan de año", stock_disponible: 6 });
  expect(await leer("productos", "ARROZ-500")).toMatchObject({
    precios: { "Precio base": { precio_base: 52_000 } },
  });

  await modulo("Clientes");
  await boton("Cargar lista").click();
  const titulos = ["Código", "Nombre", "NIT", "Celular", "Dirección", "Ciudad", "Vendedor"];
  const cliente = [
    "T-1",
    "Tienda El Ocobo",
    "901555444",
    "3105550199",
    "Cra 4 # 12",
    "Ibagué",
    "Administrador",
  ];
  // A title stands above the headings, so the columns have to be found by their names and not by
  // taking the first line. Tabs and line breaks are what copied spreadsheet cells consist of.
  const encabezado = ["DISTRIBUIDORA EL OCOBO", ""];
  await page
    .getByLabel(/^Pega las celdas/)
    .fill([encabezado, titulos, cliente].map((fila) => fila.join("\t")).join("\n"));
  await boton("Revisar lista").click();
  await boton("Cargar clientes").click();
  await listo();
  await page.getByRole("main").getByRole("button", { name: "Clientes" }).click();
  await page.getByRole("button", { name: /Tienda El Ocobo/ }).waitFor();
});
