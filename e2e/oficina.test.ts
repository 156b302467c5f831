/*
 * Takes orders through the office's screen from making to deletion, and checks each step against
 * the server's store. A founded company provides clients, products and calls to the server's
 * functions, which play the colleagues and delivery people acting elsewhere. The earlier tests
 * share one signed-in page and one store, so each starts where the last one left the screen; the
 * ones that need a fresh device or a broken network open their own. The newest invoice number
 * tells which order a step has just made. Several tests end by checking that the store's relations
 * are unbroken.
 */
import { randomUUID } from "node:crypto";
import { expect, test } from "vitest";
import { type Fields, recordsIn } from "#domain/documents";
import { diaEnBogota, sumarDias } from "#domain/tiempo";
import { relacionesRotas } from "../server/demo/relaciones/relaciones";
import { forThisFile } from "../server/testing/forThisFile";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { clienteId, fundarEmpresa, PRODUCTOS } from "./entregas/empresa";
import { abrir, crearAdministrador, entrar, ingresar } from "./ingresar";
import { empezarPedido, irA, responder } from "./pantalla";

/** The office's orders: made for a client who calls, found again, corrected, paid at the desk and deleted. */

const server = await forThisFile(startTestServer);
const browser = await forThisFile(launchBrowser);
const administrador = await crearAdministrador(server);
const empresa = await fundarEmpresa(server);
// Gives the first client four units of rice already delivered, from which the first test takes its
// return.
await empresa.entregar(await empresa.facturar(clienteId(0), [["ARZ-500", 4]]));
// One free unit for each twelve of the same product: 24 sold bring 2 more.
await server.host().store.commit(async (tx) => {
  tx.set("ofertas", "docena", {
    id: "docena",
    nombre: "Docena de trece",
    activo: true,
    estrategia_id: "DOCENA_13",
    beneficio: {
      sku_lider: "PAN-1K",
      sku_bonificado: "PAN-1K",
      cada_unidades: 12,
      bonificacion_cantidad: 1,
    },
  });
});
const page = await entrar(browser, server, "Administrativo", administrador);

/**
 * A string must be the whole name, while a pattern may match part of it, as is needed for names
 * that begin with an invoice number.
 */
const boton = (name: string | RegExp) => page.getByRole("button", { name, exact: typeof name === "string" });

/**
 * Finds the newest order on the server by the highest invoice number. It looks at everybody's
 * orders, so it means "the one just made" only when called before another is billed.
 */
async function ultimoPedido(): Promise<Fields & { id: string; facturaNum: string }> {
  const pedidos = await server.host().store.query({ collection: "pedidos" });
  // Compared as numbers, since as text an invoice ending in 9 would come after one ending in 10.
  const numero = (facturaNum: unknown) => Number(String(facturaNum).replace(/\D/g, ""));
  const [ultimo] = pedidos.sort((a, b) => numero(b.data.facturaNum) - numero(a.data.facturaNum));
  if (!ultimo) throw new Error("There is no order");
  // The id comes from the record and not from its data, so it goes after the spread.
  return { ...ultimo.data, id: ultimo.id, facturaNum: String(ultimo.data.facturaNum) };
}

test("an order is made with an offer and a return, corrected, paid and deleted", async () => {
  await empezarPedido(page, "Vergel", "Panela");
  await page.getByLabel("Unidades de Panela").fill("24");
  await boton("Agregar Docena de trece").click();
  await boton("Devolución").click();
  const devolucion = page.getByRole("dialog", { name: "Devolución" });
  await devolucion.getByLabel(/Unidades de Arroz.* que vuelven/).fill("1");
  await devolucion.getByLabel(/^Motivo/).selectOption("Vencido");
  await devolucion.getByRole("button", { name: "Agregar al pedido" }).click();
  await boton("FACTURAR").click();
  await responder(page, /éxito/, "Entendido");

  const hecho = await ultimoPedido();
  // The two free units add nothing and the returned rice is taken off: 24 panelas less one rice.
  const total = 24 * PRODUCTOS["PAN-1K"].precio - PRODUCTOS["ARZ-500"].precio;
  expect(hecho).toMatchObject({ clienteId: clienteId(0), total, estado: "FACTURADO" });
  // The free units are a line of their own after the one that earned them. The return is stored
  // with a positive count, though it lowers the total.
  expect(recordsIn(hecho.items).map(({ sku, unidades }) => [sku, unidades])).toEqual([
    ["PAN-1K", 24],
    ["PAN-1K", 2],
    ["ARZ-500", 1],
  ]);

  // Anchored at the start, because the buttons that delete an order or change its state carry the
  // number later in their names.
  await boton(new RegExp(`^${hecho.facturaNum}`)).click();
  await boton("Editar").click();
  // Several lines can answer to this label; the first is the one sold. Halving it to 12 takes
  // twelve prices off the total, and the return still counts.
  await page.getByLabel("Unidades de Panela").first().fill("12");
  await boton("ACTUALIZAR").click();
  await responder(page, "actualizado", "Entendido");
  const corregido = total - 12 * PRODUCTOS["PAN-1K"].precio;
  // The same id and one edit: the order was corrected in place and not replaced by another.
  expect(await ultimoPedido()).toMatchObject({ id: hecho.id, total: corregido, num_ediciones: 1 });

  await boton(`Cambiar estado de ${hecho.facturaNum}`).click();
  const estado = page.getByRole("dialog", { name: "Cambiar estado" });
  await estado.getByLabel(/^Nuevo estado/).selectOption("ENTREGADO");
  // Paid in full at the desk, with the total as it stands after the correction.
  await estado.getByLabel("Efectivo").fill(String(corregido));
  await estado.getByLabel(/^Comentario/).fill("Lo recogió en la bodega");
  await estado.getByRole("button", { name: "Cambiar estado" }).click();
  await responder(page, /cambiado de "FACTURADO" a "ENTREGADO"/, "Entendido");
  await page.getByRole("row").filter({ hasText: hecho.facturaNum }).getByText("ENTREGADO").waitFor();
  expect(await empresa.leer("pedidos", hecho.id)).toMatchObject({ estado: "ENTREGADO" });

  // Billed outside the page, so its row has to arrive by itself before it can be deleted.
  await empresa.facturar(clienteId(1), [["CAF-250", 2]]);
  const { facturaNum } = await ultimoPedido();
  await boton(`Eliminar ${facturaNum}`).click();
  await responder(page, /PERMANENTEMENTE/, "Confirmar");
  await responder(page, "eliminado", "Entendido");
  // With the newer order gone, the first one is the newest again, which also shows that it was
  // left alone.
  expect(await ultimoPedido()).toMatchObject({ id: hecho.id });

  // Each order is marked before the next one is billed, so the first mark has to survive the
  // list's growing.
  for (const cliente of [0, 1]) {
    await empresa.facturar(clienteId(cliente), [["CAF-250", 1]]);
    await page.getByLabel(`Marcar ${(await ultimoPedido()).facturaNum}`).check();
  }
  // Kept within the region of marked orders, because the rows have delete buttons of their own.
  await page
    .getByRole("region", { name: "Pedidos marcados" })
    .getByRole("button", { name: "Eliminar" })
    .click();
  await responder(page, /2 pedidos PERMANENTEMENTE/, "Confirmar");
  await responder(page, "2 pedidos eliminados.", "Entendido");
  expect(await ultimoPedido()).toMatchObject({ id: hecho.id });

  const sinRed = page.getByText(/ · Sin conexión$/).first();
  // Cuts the network for the whole context. The notice must come and go without a reload.
  await page.context().setOffline(true);
  await sinRed.waitFor();
  await page.context().setOffline(false);
  await sinRed.waitFor({ state: "detached" });
  expect(await relacionesRotas(server.host().store)).toEqual([]);
});

test("an order that is dated yesterday has yesterday's offers, and makes way for what its client owes", async () => {
  // Yesterday by Bogotá's calendar. The offer ends on that day, so it holds for an order dated
  // then and not for one dated today.
  const ayer = sumarDias(diaEnBogota(Date.now()), -1);
  await server.host().store.commit(async (tx) =>
    tx.set("ofertas", "ayer", {
      id: "ayer",
      nombre: "Solo ayer",
      activo: true,
      fecha_fin: ayer,
      estrategia_id: "REMATAZO",
      beneficio: { skus_remate: ["CAF-250"], descuento_agresivo: 10, motivo_remate: "Rotación" },
    }),
  );
  const condiciones = await empezarPedido(page, "Vergel", "Café");

  await boton("Abrir cartera del cliente").click();
  await page.getByRole("region", { name: "Cartera del cliente" }).waitFor();
  // The client's debts take the place of the order's conditions and don't stand beside them. Going
  // back must show the order again, still with its client and product.
  expect(await condiciones.count()).toBe(0);
  await boton("Volver a la factura").click();
  await condiciones.waitFor();

  // The new order starts with today's date, for which the offer is over.
  expect(await boton("Agregar Solo ayer").count()).toBe(0);
  // Enter opens the calendar on the current date, and one step to the left is the day before.
  await condiciones.getByLabel(/^Fecha/).press("Enter");
  await page.getByRole("grid").waitFor();
  await page.keyboard.press("ArrowLeft");
  await page.keyboard.press("Enter");
  await boton("Agregar Solo ayer").click();
  await boton("FACTURAR").click();
  await responder(page, /éxito/, "Entendido");
  // Ten per cent off one coffee of 13,450 leaves 12,105.
  const total = PRODUCTOS["CAF-250"].precio * 0.9;
  expect(await ultimoPedido()).toMatchObject({ fecha: ayer, total });
});

/** The delivery person leaves so many coffees of ten, and the client pays for one. */
async function entregarEnParte(pedidoId: string, cantidadEntregada: number): Promise<void> {
  // Needs an order of ten coffees. It adds a delivery person, has the administrator put the order
  // on a manifest, and then registers the delivery in that person's name.
  const { store } = server.host();
  const permissions = ["entregas:registrar"];
  const luis = await server.addPerson({ userId: "luis", roleId: "entregador", permissions });
  const ruta = { entregadorId: luis.userId, tipoDespacho: "URBANO", zona: "Centro", fecha: "2026-12-03" };
  const despacho = { ...ruta, pedidosIds: [pedidoId], requestId: randomUUID() };
  const { manifiestoId } = await empresa.llamar(empresa.admin, "crearManifiestoSeguro", despacho);
  // The manifest is put under way directly in the store, without going through the screens for it.
  await store.commit(async (tx) =>
    tx.update("manifiestos_entrega", String(manifiestoId), { estado: "EN_CURSO" }),
  );
  // The price is taken out of the product's fields and becomes the money collected, which is what
  // makes the payment that of exactly one unit.
  const { precio: monto, ...producto } = PRODUCTOS["CAF-250"];
  const causaNovedad = "CLIENTE_NO_PIDIO";
  const linea = { ...producto, sku: "CAF-250", cantidadSolicitada: 10, cantidadEntregada, causaNovedad };
  await empresa.llamar(luis, "registrarEntregaSeguro", {
    versionTesoreria: 1,
    requestId: randomUUID(),
    entrega: {
      pedidoId,
      entregadorId: luis.userId,
      items: [linea],
      npsScore: 5,
      estadoFinal: "ENTREGADO_PARCIAL",
      recaudo: { monto, metodo: "EFECTIVO", montoEfectivo: monto, montoTransferencia: 0 },
    },
  });
}

test("an order that is open shows its delivery in part, whose approval asks for no money", async () => {
  // Billed on credit, so part of it can stay owed after the delivery.
  const pedidoId = await empresa.facturar(clienteId(4), [["CAF-250", 10]], { creditoUsar: true });
  const { facturaNum } = await ultimoPedido();
  await boton(new RegExp(`^${facturaNum}`)).click();
  await boton("Editar").waitFor();
  // Happens on the server while the page has the order open. The page must show the new state and
  // close the way to editing without being reloaded.
  await entregarEnParte(pedidoId, 4);
  await page.getByText("PARCIAL", { exact: true }).first().waitFor();
  expect(await boton("Editar").isDisabled()).toBe(true);

  await boton("Volver").click();
  await boton(`Cambiar estado de ${facturaNum}`).click();
  const estado = page.getByRole("dialog", { name: "Cambiar estado" });
  await estado.getByLabel(/^Nuevo estado/).selectOption("ENTREGADO");
  // Four coffees at 13,450 are 53,800; with 13,450 collected, 40,350 are still owed. The \s also
  // matches the non-breaking space that currency formatting can put after the sign.
  await estado.getByText(/se cobraron \$\s13\.450\. El cliente debe \$\s40\.350\./).waitFor();
  // The delivery already brought its money, so asking again here would count it twice.
  expect(await estado.getByLabel("Efectivo").count()).toBe(0);
  await estado.getByLabel(/^Comentario/).fill("Lo demás volvió a la bodega");
  await estado.getByRole("button", { name: "Cambiar estado" }).click();
  await responder(page, /cambiado de "PARCIAL" a "ENTREGADO"/, "Entendido");
  // The approved order shrinks to what was left with the client: four units instead of ten.
  expect(await empresa.leer("pedidos", pedidoId)).toMatchObject({
    estado: "ENTREGADO",
    total: 4 * PRODUCTOS["CAF-250"].precio,
    items: [{ unidades: 4 }],
  });
  expect(await relacionesRotas(server.host().store)).toEqual([]);
});

test("a payment on credit that can't be read is no payment of nothing", async () => {
  const pedidoId = await empresa.facturar(clienteId(4), [["CAF-250", 1]], { creditoUsar: true });
  await boton(`Cambiar estado de ${(await ultimoPedido()).facturaNum}`).click();
  const estado = page.getByRole("dialog", { name: "Cambiar estado" });
  await estado.getByLabel(/^Nuevo estado/).selectOption("ENTREGADO");
  await estado.getByLabel(/^Comentario/).fill("Lo recogió en la bodega");
  // Written with a decimal point and grouping commas, which the form can't read. The first press
  // must leave the dialog open, or the field couldn't be filled again below; reading it as zero
  // would have closed the order with everything owed.
  await estado.getByLabel("Efectivo").fill("5,000.00");
  await estado.getByRole("button", { name: "Cambiar estado" }).click();
  await estado.getByLabel("Efectivo").fill("5.000");
  await estado.getByRole("button", { name: "Cambiar estado" }).click();
  await responder(page, /a "ENTREGADO"/, "Entendido");
  // 13,450 less the 5,000 paid leaves 8,450 on credit.
  expect(await empresa.leer("pedidos", pedidoId)).toMatchObject({
    creditoSaldoPendiente: PRODUCTOS["CAF-250"].precio - 5000,
  });
});

test("an order that somebody reads closes when somebody else deletes it", async () => {
  const pedidoId = await empresa.facturar(clienteId(4), [["CAF-250", 1]]);
  const { facturaNum } = await ultimoPedido();
  await boton(new RegExp(`^${facturaNum}`)).click();
  await boton("Editar").waitFor();
  // Deleted through the server, as from another desk, while this page still shows it.
  await empresa.llamar(empresa.admin, "eliminarPedidoSeguro", { pedidoId });
  await responder(page, `El pedido ${facturaNum} ya no existe`, "Entendido");
  // Once the notice is dismissed, the reader is back at the list and not on an order that no
  // longer exists.
  await boton("Nuevo pedido").waitFor();
});

test("on a phone what lies over an order closes by itself or by a step back, and only leaving the order asks", async () => {
  // The shared page stays this small from here on; the tests after this one open pages of their
  // own.
  await page.setViewportSize({ width: 375, height: 740 });
  await boton("Nuevo pedido").click();
  const condiciones = page.getByRole("region", { name: "Condiciones del pedido" });
  await condiciones.getByRole("combobox").first().fill("vergel");
  await page.getByRole("option", { name: /Vergel/ }).click();
  // At this width a press on the search field opens a dialog with a field of its own, where the
  // typing goes.
  await page.getByRole("searchbox", { name: "Buscar productos" }).click();
  const panel = page.getByRole("dialog", { name: "Buscar productos" });
  await panel.getByRole("searchbox").fill("panela");
  await panel.getByRole("checkbox").first().click();
  await panel.getByRole("button", { name: "Agregar" }).click();
  const unidades = boton(/^Unidades de Panela/);
  await unidades.click();
  const cantidad = page.getByRole("dialog", { name: "Editar Cantidad" });
  await cantidad.getByRole("spinbutton").fill("1,5");
  await cantidad.getByRole("button", { name: "Guardar" }).click();
  // Can be pressed only if saving closed the dialog by itself. It opens it a second time, now to
  // be closed by a step back.
  await unidades.click();
  await cantidad.waitFor();
  await page.goBack();
  await cantidad.waitFor({ state: "detached" });
  // The comma is the decimal sign, so one and a half units were kept through the step back.
  expect(await unidades.innerText()).toContain("1,5");
  expect(await page.getByRole("alertdialog").count()).toBe(0);

  // With nothing lying over the order, the same step back would leave it, so now the question
  // comes. Cancelling keeps the order and its line.
  await page.goBack();
  await responder(page, "¿Salir sin guardar?", "Cancelar");
  await unidades.waitFor();
});

test("while the company's orders are on their way to a new device, one is made there, found, corrected and voided", async () => {
  const context = await browser.newContext({ viewport: { width: 1440, height: 900 }, locale: "es-CO" });
  const nueva = await context.newPage();
  // The files with the company's past orders are refused during the whole test, so the order made
  // here has to be found and changed without them.
  await nueva.route("**/files/historical_snapshots/v2/**", (ruta) => ruta.abort());
  await nueva.goto(server.url);
  await ingresar(nueva, "Administrativo", administrador);
  // The shared helper is bound to the other page, so this device needs its own.
  const suyo = (name: string | RegExp) =>
    nueva.getByRole("button", { name, exact: typeof name === "string" });
  await empezarPedido(nueva, "San Simón", "Café");
  await suyo("FACTURAR").click();
  await responder(nueva, /éxito/, "Entendido");
  const hecho = await ultimoPedido();
  await suyo(new RegExp(`^${hecho.facturaNum}`)).click();
  await suyo("Editar").click();
  await nueva.getByLabel("Unidades de Café").first().fill("3");
  await suyo("ACTUALIZAR").click();
  await responder(nueva, "actualizado", "Entendido");
  // Three coffees at 13,450 make 40,350.
  const total = 3 * PRODUCTOS["CAF-250"].precio;
  expect(await ultimoPedido()).toMatchObject({ id: hecho.id, total, num_ediciones: 1 });

  await suyo(`Cambiar estado de ${hecho.facturaNum}`).click();
  const estado = nueva.getByRole("dialog", { name: "Cambiar estado" });
  await estado.getByLabel(/^Nuevo estado/).selectOption("ANULADO");
  await estado.getByLabel(/^Comentario/).fill("Lo pidió dos veces");
  await estado.getByRole("button", { name: "Cambiar estado" }).click();
  await responder(nueva, /a "ANULADO"/, "Entendido");
  await nueva.getByRole("row").filter({ hasText: hecho.facturaNum }).getByText("ANULADO").waitFor();
  expect(await relacionesRotas(server.host().store)).toEqual([]);
  await context.close();
});

test("a list that hasn't come isn't empty, and comes as soon as the server answers", async () => {
  const context = await browser.newContext({ viewport: { width: 1440, height: 900 }, locale: "es-CO" });
  const nueva = await context.newPage();
  // Both handlers look at this flag whenever they are called, so turning it over lets the server
  // answer without new routes or a reload.
  let llega = false;
  await nueva.route("**/files/historical_snapshots/**", (ruta) => (llega ? ruta.fallback() : ruta.abort()));
  // Closing the live socket as well leaves no second way for the data to come in.
  await nueva.routeWebSocket("**/live", (socket) => void (llega ? socket.connectToServer() : socket.close()));
  await nueva.goto(server.url);
  await ingresar(nueva, "Administrativo", administrador);
  // "Clientes" has to be last, because the lines below read the page it leaves open.
  for (const [modulo, lista] of [
    ["Gráficos KPI", "los indicadores"],
    ["Ofertas", "las ofertas"],
    ["Productos", "los productos"],
    ["Por visitar", "los clientes"],
    ["Personas y roles", "las personas"],
    ["Clientes", "los clientes"],
  ] as const) {
    await irA(nueva, modulo);
    await nueva.getByText(`Cargando ${lista}…`).waitFor();
  }
  await nueva.getByText("Los clientes todavía no han llegado a este dispositivo.").waitFor();
  // The file would hold nobody.
  expect(await nueva.getByRole("button", { name: "Descargar", exact: true }).isDisabled()).toBe(true);
  // Nothing is pressed after this: the page has to try again by itself for the clients to appear.
  llega = true;
  await nueva.getByRole("button", { name: /^Tienda Doña Rosa/ }).waitFor();
  await irA(nueva, "Ofertas");
  await nueva.getByText("Docena de trece").first().waitFor();
  await context.close();
});

test("orders that the device takes away while they are on the screen come again", async () => {
  const nueva = await entrar(browser, server, "Administrativo", administrador);
  await irA(nueva, "Pedidos");
  const pedido = nueva.getByRole("button", { name: /^FV/ }).first();
  await pedido.waitFor();
  // Speaks the browser's own debugging protocol, which Playwright offers for Chromium only.
  const navegador = await nueva.context().newCDPSession(nueva);
  // Empties the device's database under the running page, which keeps what it holds in memory.
  // Leaving the orders and returning makes it ask for them again.
  await navegador.send("Storage.clearDataForOrigin", { origin: server.url, storageTypes: "indexeddb" });
  await irA(nueva, "Ajustes");
  await irA(nueva, "Pedidos");
  await pedido.waitFor();
  await nueva.context().close();
});

test("the orders come although the network first lost the file that fetches them", async () => {
  // Opened without signing in, so the route stands before the file is first asked for.
  const nueva = await abrir(browser, server);
  let perdidos = 0;
  // Only the first request is lost, and later ones go through. The star covers the part of the
  // name that changes from build to build.
  await nueva.route("**/assets/feedPedidos-*.js", (ruta) =>
    ++perdidos === 1 ? ruta.abort() : ruta.fallback(),
  );
  await ingresar(nueva, "Administrativo", administrador);
  await irA(nueva, "Pedidos");
  // Only with every order on the device.
  await nueva.getByTitle("Las facturas de unos días").waitFor();
  // More than one request proves that the loss did happen and that the page asked again.
  expect(perdidos).toBeGreaterThan(1);
  await nueva.context().close();
});
