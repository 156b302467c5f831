/*
 * Plays sales, returns and deliveries in the pages of an office, a seller and a driver, and checks
 * the amounts and the stock that remain. The server, the company, its people and one office page
 * are set up once and shared, so orders and stock of one test are still there in the next; phones
 * are opened as a test needs them. Orders with an offer are composed by the domain's own functions
 * and sent by a server call, and the rest goes mostly through the screens. A correction in the
 * office needs aprobar first, since it leaves the invoice open on which corregir presses its
 * button.
 */
import { randomUUID } from "node:crypto";
import type { BrowserContext, Locator, Page } from "playwright-core";
import { afterEach, expect, test } from "vitest";
import type { EstrategiaComercial } from "#domain/ofertas/registros";
import { totalDeLineas } from "#domain/pedidos/composicion";
import { aplicarOfertasAlPedido } from "#domain/pedidos/ofertasDePedido";
import type { LineaPedido } from "#domain/pedidos/pedido";
import { relacionesRotas } from "../server/demo/relaciones/relaciones";
import { forThisFile } from "../server/testing/forThisFile";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { clienteId, fundarEmpresa, PRODUCTOS } from "./entregas/empresa";
import { entregar, iniciarRuta, tarjeta, tomarTelefono } from "./entregas/telefono";
import { contratarVendedora, crearAdministrador, entrar, entrarEnTelefono } from "./ingresar";
import { boton, irA, responder } from "./pantalla";
import { agregarProducto, devolver } from "./pedidos/tarjeta";

/** Only what somebody has decided to give away costs nothing, and what has really happened can be entered. */

const CLAVE = "ruta de ventas";

/**
 * The context of the last seller who signed in. It stays undefined when only a driver's test is
 * run, hence the question mark where it is closed.
 */
let telefono: BrowserContext;

const server = await forThisFile(() => startTestServer({ environment: { TILE_ADDRESS: "none" } }));
const browser = await forThisFile(launchBrowser);
const administrador = await crearAdministrador(server);
const empresa = await fundarEmpresa(server);
await contratarVendedora(server, CLAVE);
// Written straight into the store with no price at all, which is what the first test needs. Stock
// isn't checked for it, so the 0 is not what the seller hears about.
await server.host().store.commit(async (tx) => {
  tx.set("productos", "QUE-1K", {
    sku: "QUE-1K",
    nombre: "Queso campesino",
    categoria: "Lácteos",
    activo: true,
    validar_stock: false,
    stock_disponible: 0,
  });
});
const oficina = await entrar(browser, server, "Administrativo", administrador);
afterEach(async () => {
  // The phone is closed before the relations are read, so that its page is no longer at work
  // during the check.
  await telefono?.close();
  expect(await relacionesRotas(server.host().store)).toEqual([]);
});

async function vender(): Promise<Page> {
  const page = await entrarEnTelefono(browser, server, "Vendedor", { usuario: "vera", clave: CLAVE });
  // Kept for the test that takes the phone offline and for the closing after each test.
  telefono = page.context();
  return page;
}

/** An order of "La Esquina" with this offer. */
async function venderCon(
  oferta: typeof COMBO | typeof DIEZ_Y_UN_CAFE,
  lineas: LineaPedido[],
): Promise<string> {
  // The offer has to be in the store before the order that was composed with it is sent.
  await server.host().store.commit(async (tx) => tx.set("ofertas", oferta.id, oferta));
  const catalogo = Object.entries(PRODUCTOS).map(([sku, { nombre }]) => ({ sku, nombre }));
  const contexto = { catalogo, fechaHora: Date.now() };
  // The lines that come back include what the offer itself brings in, so a combo can start from an
  // empty list.
  const { lineas: items } = aplicarOfertasAlPedido(lineas, [oferta.id], [oferta], contexto);
  const { pedidoId } = await empresa.llamar(empresa.admin, "crearPedidoSeguro", {
    pedido: { clienteId: clienteId(2), items, total: totalDeLineas(items) },
    opciones: { requestId: randomUUID() },
  });
  return String(pedidoId);
}

/** Answers the number of the invoice, which is open then. */
async function aprobar(pedidoId: string): Promise<string> {
  // The number is read from the stored order, as the office's buttons are named after it.
  const facturaNum = String((await empresa.leer("pedidos", pedidoId)).facturaNum);
  await irA(oficina, "Pedidos");
  await boton(oficina, `Cambiar estado de ${facturaNum}`).click();
  const dialogo = oficina.getByRole("dialog", { name: "Cambiar estado" });
  await dialogo.getByLabel(/^Nuevo estado/).selectOption("ENTREGADO");
  await dialogo.getByLabel(/^Comentario/).fill("Recibió una parte");
  await boton(dialogo, "Cambiar estado").click();
  await responder(oficina, /cambiado de/, "Entendido");
  // The pattern is tied to the beginning because the button for changing the state also has the
  // number in its name, but at the end.
  await boton(oficina, new RegExp(`^${facturaNum}`)).click();
  return facturaNum;
}

/** The dialog for the delivered order that the office has open. */
async function corregir(): Promise<Locator> {
  await boton(oficina, "Corregir").click();
  return oficina.getByRole("dialog", { name: "Corregir entrega" });
}

test("without signal a seller hears that nobody has priced a product, before his client has gone", async () => {
  const page = await vender();
  await boton(page, "Tomar pedido").last().click();
  await page.getByRole("button", { name: /^Granero La Esquina/ }).click();
  await agregarProducto(page, "panela");
  // Panela was added with signal; from here on, search, missing price and refusal must come from
  // what the phone already holds.
  await telefono.setOffline(true);
  await page.getByRole("searchbox", { name: "Buscar productos" }).click();
  const panel = page.getByRole("dialog", { name: "Buscar productos" });
  await panel.getByRole("searchbox").fill("queso");
  await panel.getByText("Sin precio").waitFor();
  await panel.getByRole("checkbox", { name: "Queso campesino" }).click();
  await boton(panel, "Agregar").click();
  // The beginning and the end are fixed and the middle is free: the message must name the product
  // and say that nothing is added.
  const motivo = /^"Queso campesino" no tiene precio para este cliente\..* No se agregarán productos\.$/;
  await responder(page, motivo, "Entendido");
  await boton(panel, "Cerrar búsqueda de productos").click();
  // Counting doesn't wait, so the product that was accepted is awaited first; otherwise a list not
  // yet drawn would also give 0.
  await page.getByText("Panela pulverizada 1 kg").waitFor();
  expect(await page.getByText("Queso campesino").count()).toBe(0);
});

/**
 * One panela and one coffee for 18,000 together. With satisfies the shape is checked while the
 * object keeps its own type, which venderCon names in its signature.
 */
const COMBO = {
  id: "desayuno",
  nombre: "Combo desayuno",
  activo: true,
  estrategia_id: "COMBO_CANDADO",
  beneficio: {
    productos_combo: [
      { sku: "PAN-1K", cantidad: 1 },
      { sku: "CAF-250", cantidad: 1 },
    ],
    precio_combo: 18_000,
  },
} satisfies EstrategiaComercial;

test("whoever gives back all of a combo gets what he has paid for it", async () => {
  const pedidoId = await venderCon(COMBO, []);
  await empresa.entregar(pedidoId);
  const page = await vender();
  await boton(page, "Tomar pedido").last().click();
  await page.getByRole("button", { name: /^Granero La Esquina/ }).click();
  // The two parts are given back one by one, yet the refund has to add up to the price of the
  // combo.
  await devolver(page, "Devolución", "Café", "No rota", { cuantas: 1 });
  await devolver(page, "Devolución", "Panela", "No rota", { cuantas: 1 });
  await boton(page, "FACTURAR").click();
  await responder(page, "guardada y numerada con éxito", "Entendido");
  // The return is found by the order it refers to. If there were none, devolucion would be
  // undefined and the comparison below would fail.
  const [devolucion] = await server.host().store.query({
    collection: "pedidos",
    filters: [{ field: "pedidoOrigenId", operator: "==", value: pedidoId }],
  });
  expect(devolucion?.data.total).toBe(-18_000);
});

/**
 * Ten panelas earn one coffee; at 6,900 each the client pays 69,000 and nothing for the coffee.
 */
const DIEZ_Y_UN_CAFE = {
  id: "diez",
  nombre: "Diez panelas y un café",
  activo: true,
  estrategia_id: "DOCENA_13",
  beneficio: { sku_lider: "PAN-1K", sku_bonificado: "CAF-250", cada_unidades: 10, bonificacion_cantidad: 1 },
} satisfies EstrategiaComercial;

// The 69,000 is spread over all eleven articles: 11,256 for the coffee leaves 57,744 for ten
// panelas, about 5,774 each. Whoever keeps one panela and the coffee pays 5,774 + 11,256 = 17,030.
test("at his door whoever keeps a gift without all that had earned it pays its share", async () => {
  const pedidoId = await venderCon(DIEZ_Y_UN_CAFE, [
    { sku: "PAN-1K", precio: 6_900, unidades: 10, subtotal: 69_000 },
  ]);
  const manifiestoId = await empresa.despachar([pedidoId]);
  const conductor = await tomarTelefono(browser, empresa);
  const { page } = conductor;
  await iniciarRuta(page);
  await tarjeta(page, "La Esquina").getByRole("button", { name: "Entregar" }).click();
  await page.getByRole("spinbutton", { name: "Panela" }).fill("1");
  await page.getByText("El regalo se paga con su compra").waitFor();
  await boton(page, "Efectivo").click();
  await page.getByLabel("Monto efectivo").fill("17030");
  await boton(page, "CONTINUAR").click();
  await boton(page, "5 de 5").click();
  await boton(page, "FINALIZAR ENTREGA").click();
  await responder(page, "COBRAR 17.030", "Confirmar");
  await responder(page, "Entrega registrada.", "Entendido");
  await conductor.cerrar();
  await aprobar(pedidoId);
  // Only the fields named here are compared, but the list must have exactly these two entries in
  // this order: the panela first, then the coffee.
  expect(await empresa.leer("pedidos", pedidoId)).toMatchObject({
    total: 17_030,
    items: [{ unidades: 1 }, { unidades: 1, subtotal: 11_256 }],
  });
  await empresa.llamar(empresa.admin, "finalizarManifiestoSeguro", { manifiestoId });

  // He had kept all of it after all.
  const dialogo = await corregir();
  // The dialog shows the panela's share as its price, with a dot for the thousands, and not the
  // 6,900 of the sale.
  expect(await dialogo.getByLabel("Precio").first().inputValue()).toBe("5.774");
  // With ten panelas the gift is earned again, so the amount returns to the full 69,000.
  await dialogo.getByLabel("Recibió").first().fill("10");
  await dialogo.getByText("Por cobrar: $ 69.000").waitFor();
  await dialogo.getByLabel(/^Motivo/).fill("Se quedó con todo");
  await boton(dialogo, "Corregir").click();
  await responder(oficina, /corregido\.$/, "Entendido");
});

test("a driver's miscount is put right after somebody else has bought what had come back", async () => {
  const pedidoId = await empresa.facturar(clienteId(0), [["PAN-1K", 5]]);
  await empresa.despachar([pedidoId]);
  const conductor = await tomarTelefono(browser, empresa);
  await iniciarRuta(conductor.page);
  // The driver enters one of five and collects 6,900; the other four count as come back.
  await entregar(conductor.page, "El Vergel", { cantidades: { Panela: 1 }, efectivo: 6_900 }, "COBRAR 6.900");
  await conductor.cerrar();
  const facturaNum = await aprobar(pedidoId);
  // Read after the delivery is entered, so the four are included. The next client buys all there
  // is and leaves the stock at 0.
  const hay = Number((await empresa.leer("productos", "PAN-1K")).stock_disponible);
  await empresa.facturar(clienteId(1), [["PAN-1K", hay]]);

  const dialogo = await corregir();
  await dialogo.getByLabel("Recibió").fill("5");
  // This is the amount for the whole order, 5 × 6,900, and not the 27,600 that are added to what
  // was collected.
  await dialogo.getByText("Por cobrar: $ 34.500").waitFor();
  await dialogo.getByLabel(/^Motivo/).fill("Se quedó con las cinco");
  await boton(dialogo, "Corregir").click();
  await responder(oficina, `Pedido ${facturaNum} corregido.`, "Entendido");
  // Somebody is to count.
  expect(await empresa.leer("productos", "PAN-1K")).toMatchObject({ stock_disponible: -4 });
});
