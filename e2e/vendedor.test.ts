/*
 * Drives the seller's screens in a real browser against one test server, then reads the stored
 * records to see whether they agree. Server, browser, company, seller and the day's data are
 * prepared once while the module loads, and later steps use what earlier ones made. The tests
 * share that store, so orders, balances and visits of one test are still there in the next, and
 * their order matters. Before it touches a screen, each test calls tomarTelefono, which puts a
 * fresh, signed-in phone into the shared page that the helpers read.
 */
import type { BrowserContext, Page, Route } from "playwright-core";
import { afterEach, expect, onTestFinished, test } from "vitest";
import { recordsIn } from "#domain/documents";
import { diaEnBogota } from "#domain/tiempo";
import { relacionesRotas } from "../server/demo/relaciones/relaciones";
import { forThisFile } from "../server/testing/forThisFile";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser, TELEFONO } from "./browser";
import { perderRespuesta } from "./copias/red";
import { clienteId, fundarEmpresa, PRODUCTOS } from "./entregas/empresa";
import { DIEZ_MIL_MENOS, inscribirConPuntos } from "./entregas/fidelizacion";
import { entregar, iniciarRuta, tomarTelefono as tomarTelefonoDeEntregador } from "./entregas/telefono";
import { contratarVendedora, ingresar } from "./ingresar";
import { responder } from "./pantalla";
import { agregarProducto, devolver, escribirUnidades } from "./pedidos/tarjeta";

/** A seller's morning on his phone: where he goes, what he sells there, and what the company's books say of it. */

const CLAVE = "ruta de ventas";
/** The one client who may buy on credit. */
const FIADO = clienteId(4);

/**
 * Undefined until tomarTelefono has first run, hence the optional close in afterEach: a failure
 * before that point should show as itself and not as an error of the cleanup.
 */
let context: BrowserContext;
let page: Page;

const server = await forThisFile(startTestServer);
const browser = await forThisFile(launchBrowser);
const empresa = await fundarEmpresa(server);
const vendedora = await contratarVendedora(server, CLAVE, [
  "pedidos:ver",
  "pedidos:crear",
  "pedidos:editar",
  "pedidos:editar_descuentos",
  "pedidos:imprimir",
  "clientes:ver",
  "clientes:ver_kpi",
  "ofertas:ver",
  "visitas:ver",
  "ventas:ver",
  "fidelizacion:ver",
  "fidelizacion:canjear",
]);
// Needs both the company and the seller's id, so it comes after them. It runs once and not before
// each test, so whatever a test spends, such as the 20.000 of balance, is gone for the tests that
// follow.
await prepararDia();
afterEach(async () => {
  await context?.close();
});

/** A route of three shops, an offer, a packaging, and a client who has bought before and has points and money. */
async function prepararDia(): Promise<void> {
  // The route carries the day as counted in Bogotá. From 19:00 there the UTC date is already the
  // next one, so a date taken from UTC would put the route on the wrong day each evening.
  const fecha = diaEnBogota(Date.now());
  await server.host().store.commit(async (tx) => {
    // The 10 percent on "Caja" is the factor 1.1 in the first test's arithmetic; changing it here
    // means changing it there.
    tx.set("configuracion", "maestroEmpaques", {
      items: [
        { id: "u", nombre: "Unidad", incrementoPrecioPorcentaje: 0 },
        { id: "c", nombre: "Caja", incrementoPrecioPorcentaje: 10 },
      ],
    });
    tx.set("configuracion", "maestroMotivosNoVenta", { items: [{ id: "m", nombre: "Cerrado" }] });
    // Ten percent off CAF-250 alone, which the first test repeats as the factor 0.9.
    tx.set("ofertas", "cafe", {
      id: "cafe",
      nombre: "Semana del café",
      activo: true,
      estrategia_id: "REMATAZO",
      beneficio: { skus_remate: ["CAF-250"], descuento_agresivo: 10, motivo_remate: "Rotación" },
    });
    // The order of the three clients is relied on below: FIADO is sold to in the first test,
    // clienteId(0) buys nothing in the second, and clienteId(1) is the shop that the second test
    // then sells to.
    tx.set("rutas_optimizadas", "hoy", {
      nombre_ruta: "Centro",
      estado: "ACTIVA",
      activa: true,
      fecha,
      fecha_vigencia: fecha,
      vendedor_id: vendedora.userId,
      clientes_ordenados: [FIADO, clienteId(0), clienteId(1)].map((codigo, i) => ({ codigo, orden: i + 1 })),
    });
    inscribirConPuntos(tx, FIADO, { puntos: 150 });
  });
  // Rice and panela are what the first test gives back and exchanges, so this earlier order has to
  // contain them and be delivered before the seller's day begins.
  const anterior = await empresa.facturar(FIADO, [
    ["ARZ-500", 2],
    ["PAN-1K", 5],
  ]);
  await empresa.entregar(anterior);
  // This advance is the balance that the first test sees taken off its order, down to zero.
  await empresa.llamar(empresa.admin, "registrarSaldoFavorCliente", {
    clienteId: FIADO,
    anticipo: 20_000,
    motivoTipo: "ANTICIPO",
    motivo: "Anticipo recibido",
    explicacion: "",
    documentoOrigen: "",
    requestId: crypto.randomUUID(),
  });
}

/**
 * A new context means empty storage, so no draft or session of an earlier test is on the phone.
 * The server, on the other hand, remembers everything.
 */
async function tomarTelefono(): Promise<void> {
  context = await browser.newContext(TELEFONO);
  page = await context.newPage();
  await page.goto(server.url);
  await ingresarComoVera();
}

/**
 * Kept apart from tomarTelefono because the second test signs in again on the same phone, with its
 * storage intact. Waiting for the greeting keeps later clicks from landing on the sign-in screen.
 */
async function ingresarComoVera(): Promise<void> {
  await ingresar(page, "Vendedor", { usuario: vendedora.userId, clave: CLAVE });
  await page.getByRole("heading", { name: "Hola, Vera Luna" }).waitFor();
}

/**
 * Reads page when it is called, so it follows the phone of the running test. A plain string must
 * match the whole name, while a pattern may match a part of it; Playwright ignores "exact" for
 * patterns.
 */
const boton = (name: string | RegExp) => page.getByRole("button", { name, exact: typeof name === "string" });

/** Not what only asks whether an exchange is possible. */
const PEDIDO_ENVIADO = /^(?!.*validarCambioRelacionado).*crearPedidoSeguro/;

/**
 * Asks the server's store directly, so the counts show what has really arrived and not what the
 * phone believes.
 */
const pedidos = async () => server.host().store.query({ collection: "pedidos" });
const EN_EL_TELEFONO = /^Sin señal: el pedido de .+ queda en tu teléfono y se envía solo\.$/;
const precio = (sku: keyof typeof PRODUCTOS) => PRODUCTOS[sku].precio;

// Puts packaging, offer, return, exchange, credit, reward and balance into one order, because each
// of them changes the amount and they have to add up together. The same order is then followed
// through dispatch and delivery to the open invoice.
test("an order with all that may happen at a counter arrives once, although its first answer is lost", async () => {
  await tomarTelefono();
  const siguiente = page.getByRole("region", { name: "Siguiente cliente" });
  await siguiente.getByText("Autoservicio La 37").waitFor();
  await siguiente.getByRole("button", { name: "Tomar pedido" }).click();

  await agregarProducto(page, "aceite");
  await page.getByLabel(/^Empaque de Aceite/).selectOption("Caja");
  await agregarProducto(page, "café");
  await escribirUnidades(page, "Café", 4);
  await boton("Agregar Semana del café").click();
  await devolver(page, "Devolución", "Panela", "Vencido");
  await devolver(page, "Cambio", "Arroz", "Averiado");
  // A thumb presses the words beside the small box.
  await page.getByText("A crédito:").click();
  await boton(/^Aplicar recompensa/).click();
  // With oil at 118.500, one box comes to 118.500 × 1.1 = 130.350. Both lines are rounded to whole
  // pesos before they are added, so that the sum matches the stored subtotals.
  const caja = Math.round(precio("ACE-900") * 1.1);
  const cafe = Math.round(precio("CAF-250") * 4 * 0.9);
  const total = caja + cafe - precio("PAN-1K");
  // The returned panela lowers the total itself, but reward and balance don't: the order stores
  // the full total with both deductions beside it, and the screen shows what is left to pay.
  const cobro = total - DIEZ_MIL_MENOS.valor - 20_000;
  const aPagar = `$ ${cobro.toLocaleString("es-CO")}`;
  // Looks for the amount only inside the parent of "Total Final", so that an equal figure
  // elsewhere on the screen can't satisfy it.
  await page.getByText("Total Final").locator("..").getByText(aPagar).waitFor();

  // Counted before the order is sent. If the repeated request were stored as a second order, the
  // count would rise by two and not by one.
  const antes = (await pedidos()).length;
  await perderRespuesta(page, PEDIDO_ENVIADO);
  await boton("FACTURAR").click();
  // It asks again by itself, and it is still the same one.
  await responder(page, /Pedidos enviados: FV-\d+\./, "Entendido");
  const guardados = await pedidos();
  expect(guardados.length).toBe(antes + 1);
  const pedido = guardados.map(({ data }) => data).find(({ vendedorId }) => vendedorId === vendedora.userId);
  expect(pedido).toMatchObject({
    clienteId: FIADO,
    total,
    saldoFavorAplicado: 20_000,
    creditoUsar: true,
    estado: "FACTURADO",
    descuentoFidelizacion: DIEZ_MIL_MENOS.valor,
  });
  // The order of the lines counts too. A return is a negative subtotal, while an exchange stays in
  // the list at zero because goods go both ways and no money does.
  expect(recordsIn(pedido?.items).map(({ sku, subtotal }) => [sku, subtotal])).toEqual([
    ["ACE-900", caja],
    ["CAF-250", cafe],
    ["PAN-1K", -precio("PAN-1K")],
    ["ARZ-500", 0],
  ]);
  // The whole balance is used up, and the credit taken is cobro, not the total: what reward and
  // balance have paid is not owed.
  expect(await empresa.leer("clientes", FIADO)).toMatchObject({
    saldoFavorDisponible: 0,
    creditoComprometido: cobro,
  });
  // The next client is on top now.
  await siguiente.getByText("Supermercado El Vergel").waitFor();
  await page.getByText("1 de 3 clientes atendidos hoy").waitFor();

  const [deVera] = guardados.filter(({ data }) => data.vendedorId === vendedora.userId);
  // The debt is looked at only after the whole journey: dispatch, start of the route, delivery on
  // credit from a second phone, and closing of the manifest by the admin. The invoice is found
  // under the id of its order.
  const manifiestoId = await empresa.despachar([deVera?.id ?? ""]);
  const entregador = await tomarTelefonoDeEntregador(browser, empresa);
  await iniciarRuta(entregador.page);
  await entregar(entregador.page, "La 37", {}, "Registrar entrega a crédito");
  await entregador.cerrar();
  await empresa.llamar(empresa.admin, "finalizarManifiestoSeguro", { manifiestoId });
  expect(await empresa.leer("cartera_facturas", deVera?.id ?? "")).toMatchObject({
    estado: "ABIERTA",
    saldoPendiente: cobro,
  });
  // An empty list means that the check found no broken relation among the stored records after the
  // whole journey.
  expect(await relacionesRotas(server.host().store)).toEqual([]);
});

// Covers two ways in which the phone may hold an unfinished order: a draft that was never sent,
// and one that was sent but got no answer. The second has to end as an edit of the stored order,
// not as a new one.
test("what is begun stays on the phone, and what was changed after a lost answer finds its order", async () => {
  await tomarTelefono();
  const siguiente = page.getByRole("region", { name: "Siguiente cliente" });
  await siguiente.getByRole("button", { name: "Tomar pedido" }).click();
  // A visit without a sale also counts as a client attended. That is why the next card turns to
  // Tienda Doña Rosa and why the counter below can reach three.
  await boton("NO VENTA").click();
  const noVenta = page.getByRole("dialog", { name: "No venta" });
  await noVenta.getByLabel("¿Por qué no compró?").selectOption("Cerrado");
  await noVenta.getByRole("button", { name: "Registrar no venta" }).click();
  await responder(page, "Visita sin venta registrada.", "Entendido");

  // He begins another order, and looks at something else before it is whole.
  await siguiente.getByText("Tienda Doña Rosa").waitFor();
  await siguiente.getByRole("button", { name: "Tomar pedido" }).click();
  await agregarProducto(page, "panela");
  await escribirUnidades(page, "Panela", 3);
  await boton("Volver al inicio").click();
  // A colleague takes the phone for a moment.
  await boton("Cerrar sesion").click();
  await responder(page, "Sin señal no podrás volver a entrar.", "Confirmar");
  await ingresarComoVera();
  // The draft has outlived both leaving the screen and signing out, and its entry says "Sin
  // enviar" because no attempt to send it has been made yet.
  await page.getByRole("button", { name: /Tienda Doña Rosa Sin enviar/ }).click();

  let llego = false;
  // Aborting makes the phone believe that there is no signal, although ruta.fetch() has by then
  // handed the order to the server. The store has the order with 3 units while the phone still
  // lists it as waiting.
  const perderla = async (ruta: Route) => {
    if (!llego && ruta.request().postData()?.match(PEDIDO_ENVIADO)) await ruta.fetch();
    llego = true;
    await ruta.abort();
  };
  await page.route("**/call", perderla);
  await boton("FACTURAR").click();
  await responder(page, EN_EL_TELEFONO, "Entendido");
  // Whoever opens it takes it back.
  await boton(/Tienda Doña Rosa Pedido por enviar/).click();
  // Must go before the next FACTURAR, or the change would be cut off as well. Passing the same
  // function removes just this handler.
  await page.unroute("**/call", perderla);
  await escribirUnidades(page, "Panela", 5);
  await boton("FACTURAR").click();
  // FACTURAR has only raised the question so far, so this count already includes the order whose
  // answer was lost. An unchanged count afterwards shows that no second order was made.
  const antes = (await pedidos()).length;
  await boton(/^Sí, cambiar el pedido/).click();
  await responder(page, "actualizada con éxito", "Entendido");
  expect((await pedidos()).length).toBe(antes);
  const deRosa = (await pedidos()).map(({ data }) => data).find((uno) => uno.clienteId === clienteId(1));
  // Five units and one edition: the order that arrived with 3 was changed in place. The edit from
  // the order list below raises the number to 2.
  expect(deRosa).toMatchObject({ total: 5 * precio("PAN-1K"), num_ediciones: 1 });
  // Counts the sale of the first test, the visit without a sale and this order. Run by itself,
  // this test could not reach three.
  await page.getByText("3 de 3 clientes atendidos hoy").waitFor();

  // Whoever looks up a client can sell to him at once, and comes back to him.
  await boton("Clientes").click();
  await page.getByRole("button", { name: /^Tienda Doña Rosa/ }).click();
  await boton("Tomar pedido").click();
  await boton("FACTURAR").waitFor();
  // Going back from an order opened out of a client's record has to lead to that record and not to
  // the start screen.
  await page.goBack();
  await page.getByRole("heading", { name: "Cliente" }).waitFor();
  await boton("Volver al inicio").click();

  // Later the shop calls: one less.
  await boton("Mis pedidos").click();
  await page.getByRole("button", { name: new RegExp(String(deRosa?.facturaNum)) }).click();
  // Where "EDITAR" was lies "CANCELAR" then: a hand in a glove presses twice.
  await boton("EDITAR").dblclick();
  await escribirUnidades(page, "Panela", 4);
  await boton("ACTUALIZAR").click();
  await responder(page, "actualizada con éxito", "Entendido");
  await boton("Imprimir factura").waitFor();
  expect((await pedidos()).map(({ data }) => data)).toContainEqual(
    expect.objectContaining({ clienteId: clienteId(1), total: 4 * precio("PAN-1K"), num_ediciones: 2 }),
  );
  expect(await relacionesRotas(server.host().store)).toEqual([]);
});

// The order is stored at once but its answer is held back, which leaves time to change it on the
// phone. The change must survive on the screen when the late answer arrives.
test("what is changed on an order that is on its way isn't lost with the answer", async () => {
  await tomarTelefono();
  // Starts as an empty function so that it can be called by type. The promise runs its callback at
  // once, so the real release is in place before the route can need it.
  let dejarPasar = () => {};
  const respuesta = new Promise<void>((listo) => {
    dejarPasar = listo;
  });
  // Requests without the order, or without a body, go on as usual through fallback. The order is
  // fetched first and only then waits, so the server is done with it long before the phone hears
  // of it.
  await page.route("**/*", async (ruta) => {
    if (!ruta.request().postData()?.includes("crearPedidoSeguro")) return ruta.fallback();
    const response = await ruta.fetch();
    await respuesta;
    await ruta.fulfill({ response });
  });
  // The last button of this name leads to a list of clients to choose from, unlike the one on the
  // next client's card, which opens his order directly.
  await boton("Tomar pedido").last().click();
  await page.getByRole("button", { name: /^Tienda Doña Rosa/ }).click();
  await agregarProducto(page, "panela");
  await boton("FACTURAR").click();
  // Makes sure that saving has begun before the seller leaves the screen; otherwise the entry
  // opened next might still be an unsent draft.
  await boton("GUARDANDO...").waitFor();
  await boton("Volver al inicio").click();
  await page.getByRole("button", { name: /Tienda Doña Rosa Pedido por enviar/ }).click();
  // Has to happen before dejarPasar, for the case is a change made while the answer is still on
  // its way.
  await escribirUnidades(page, "Panela", 6);
  dejarPasar();
  await responder(page, "se guardó sin lo que cambiaste mientras se enviaba", "Entendido");
  await boton(/^Unidades de Panela.*: 6$/).waitFor();
});

// Here the calls are aborted without being passed on, so the server never gets the order. The
// phone can't tell this from a lost answer and therefore refuses "NO VENTA" as well.
test("an order made without signal is sold at the price of the day on which it arrives", async () => {
  await tomarTelefono();
  await boton("Tomar pedido").last().click();
  await page.getByRole("button", { name: /^Tienda Doña Rosa/ }).click();
  await agregarProducto(page, "arroz");
  await page.route("**/call", (ruta) => ruta.abort());
  await boton("FACTURAR").click();
  await responder(page, EN_EL_TELEFONO, "Entendido");
  await boton(/Tienda Doña Rosa Pedido por enviar/).click();
  // It may have arrived: nobody may say now that nothing was sold.
  await boton("NO VENTA").click();
  await responder(page, "Este pedido ya se envió y quizá llegó.", "Entendido");
  // Raises rice to 9.900 in each price list that the product has, so it doesn't matter which one
  // the client buys from. Object() turns missing prices into an empty object, on which Object.keys
  // yields nothing instead of throwing.
  await server.host().store.commit(async (tx) => {
    const { precios } = (await tx.get("productos", "ARZ-500")) ?? {};
    const subidos = Object.keys(Object(precios)).map((lista) => [lista, { precio_base: 9900 }]);
    tx.update("productos", "ARZ-500", { precios: Object.fromEntries(subidos) });
  });
  await page.unroute("**/call");
  // The search is opened just to wait until the new price has reached the phone. Sending before
  // that would leave it to chance which price the order is checked against.
  await page.getByRole("searchbox", { name: "Buscar productos" }).click();
  const panel = page.getByRole("dialog", { name: "Buscar productos" });
  await panel.getByRole("searchbox").fill("arroz");
  await panel.getByText("$9.900").waitFor();
  await panel.getByRole("button", { name: "Cerrar búsqueda" }).click();

  // The first press only brings the notice and the new total; the second one sells at it. Nobody
  // is charged a price that he has not seen.
  await boton("FACTURAR").click();
  await responder(page, "Los precios u ofertas cambiaron desde que empezaste.", "Entendido");
  await page.getByText("Total Final").locator("..").getByText("$ 9.900").waitFor();
  await boton("FACTURAR").click();
  await responder(page, "guardada y numerada con éxito", "Entendido");
});

test("an installed application sends the invoice on as a file", async () => {
  await tomarTelefono();
  // What only a phone with the application on its home screen does.
  await page.evaluate(() => {
    // Bound to window because browsers refuse matchMedia when it is called detached. Queries about
    // "standalone" are answered as "all", which matches on any device, and other queries keep
    // their true answer.
    const preguntar = window.matchMedia.bind(window);
    window.matchMedia = (query) => preguntar(query.includes("standalone") ? "all" : query);
    const share = async ({ files = [] }: ShareData) => {
      const [archivo] = files;
      // The title carries the result from the page to the test: the name of the file and its first
      // five characters, which are "%PDF-" in a PDF.
      document.title = `${archivo?.name} ${(await archivo?.text())?.slice(0, 5)}`;
    };
    Object.assign(navigator, { canShare: () => true, share });
  });
  await boton("Mis pedidos").click();
  // Any invoice will do, but there has to be one already: the orders come from the tests above.
  await page.getByRole("button", { name: /^FV-/ }).first().click();
  await boton("Compartir factura en PDF").click();
  await page.waitForFunction(() => /^Factura FV-\d+\.pdf %PDF-$/.test(document.title));
});

test("what a client buys is read before he is visited, and the back button leads to his record", async () => {
  await tomarTelefono();
  await boton("Clientes").click();
  await boton(/Autoservicio La 37/)
    .first()
    .click();
  await boton("Kardex").click();
  await page.getByText("Cliente seleccionado").waitFor();
  await page.getByText(PRODUCTOS["ARZ-500"].nombre).first().waitFor();
  // The way back has to lead to the client's record, where the Kardex button is, and not to the
  // list of clients.
  await page.goBack();
  await boton("Kardex").waitFor();
});

// Two returns side by side: one of goods still owed, one of goods already paid for. Both show the
// same kind of promise on screen, but the first lowers the open invoice and the second becomes a
// balance in the client's favour.
test("what a client gives back is taken off what he owes, or is his to spend on his next order", async () => {
  const ESQUINA = clienteId(2);
  const fiada = await empresa.facturar(FIADO, [["ACE-900", 4]], { creditoUsar: true });
  const pagada = await empresa.facturar(ESQUINA, [["CAF-250", 4]]);
  for (const pedidoId of [fiada, pagada]) await empresa.entregar(pedidoId);
  // A second invoice for the same client, without coffee on it. The return therefore has to name
  // the invoice from which it comes, as deFactura does below.
  await empresa.facturar(ESQUINA, [["PAN-1K", 1]]);

  await tomarTelefono();
  const abrirPedido = async (cliente: RegExp) => {
    await boton("Tomar pedido").last().click();
    await page.getByRole("button", { name: cliente }).click();
  };
  // Two units go back in each case: oil at 118.500 makes 237.000, and coffee at 13.450 makes
  // 26.900.
  for (const [cliente, origen, producto, valor] of [
    [/^Autoservicio La 37/, fiada, "Aceite", "$ 237.000"],
    [/^Granero La Esquina/, pagada, "Café", "$ 26.900"],
  ] as const) {
    await abrirPedido(cliente);
    const { facturaNum } = await empresa.leer("pedidos", origen);
    await devolver(page, "Devolución", producto, "No rota", { cuantas: 2, deFactura: String(facturaNum) });
    await page.getByText(`Al recibir la mercancía se abonan ${valor} al cliente`).waitFor();
    await boton("FACTURAR").click();
    await responder(page, "guardada y numerada con éxito", "Entendido");
  }
  // A return points to the order it came from through pedidoOrigenId. Orders without that field
  // become the text "undefined" and match neither id.
  const deVuelta = (await pedidos()).filter(({ data }) =>
    [fiada, pagada].includes(String(data.pedidoOrigenId)),
  );

  await empresa.despachar(deVuelta.map(({ id }) => id));
  const entregador = await tomarTelefonoDeEntregador(browser, empresa);
  await iniciarRuta(entregador.page);
  for (const tienda of ["La 37", "La Esquina"]) await entregar(entregador.page, tienda, {}, "COBRAR 0");
  await entregador.cerrar();
  // Four were sold on credit and two came back, so two are still owed: 474.000 less 237.000.
  expect(await empresa.leer("cartera_facturas", fiada)).toMatchObject({
    estado: "ABIERTA",
    saldoPendiente: 2 * precio("ACE-900"),
  });
  expect(await empresa.leer("clientes", ESQUINA)).toMatchObject({ saldoFavorDisponible: 26_900 });

  await abrirPedido(/^Granero La Esquina/);
  await agregarProducto(page, "aceite");
  // The balance is taken off without being asked for: 118.500 less 26.900 leaves 91.600, and once
  // the order is stored nothing remains of it.
  await page.getByText("Total Final").locator("..").getByText("$ 91.600").waitFor();
  await boton("FACTURAR").click();
  await responder(page, "guardada y numerada con éxito", "Entendido");
  expect(await empresa.leer("clientes", ESQUINA)).toMatchObject({ saldoFavorDisponible: 0 });

  // Even after the money has been spent, the return still shows the amount that it was worth.
  const recibida = deVuelta.find(({ data }) => data.clienteId === ESQUINA);
  await boton("Mis pedidos").click();
  await page.getByRole("button", { name: new RegExp(String(recibida?.data.facturaNum)) }).click();
  await page.getByText("Al recibir la mercancía se abonan $ 26.900 al cliente").waitFor();
  expect(await relacionesRotas(server.host().store)).toEqual([]);
});

test("who buys no more gives back what he has to the seller at his door", async () => {
  const codigo = clienteId(3);
  const { nombre_negocio: nombre } = await empresa.leer("clientes", codigo);
  const vendida = await empresa.facturar(codigo, [["CAF-250", 4]]);
  await empresa.entregar(vendida);
  // The sale and its delivery come first, while the client is still active. onTestFinished makes
  // him active again even when the test fails, since later tests use the same company.
  const cambiarActivo = (activo: boolean) =>
    server.host().store.commit(async (tx) => tx.update("clientes", codigo, { activo }));
  await cambiarActivo(false);
  onTestFinished(() => cambiarActivo(true));

  await tomarTelefono();
  await boton("Clientes").click();
  await boton(new RegExp(String(nombre)))
    .first()
    .click();
  await boton("Recibir devolución").click();
  await page.getByText("no se le vende, pero puede devolver").waitFor();
  // innerText gives the letters as CSS shows them, perhaps in capitals, so the pattern ignores
  // case.
  expect(await page.locator(".invoice-eyebrow").innerText()).toMatch(/^devolución$/i);
  const { facturaNum } = await empresa.leer("pedidos", vendida);
  await devolver(page, "Devolución", "Café", "No rota", { cuantas: 2, deFactura: String(facturaNum) });
  await page.getByText("Al recibir la mercancía se abonan $ 26.900 al cliente").waitFor();
  // count() doesn't wait, so an absence proves something only once the screen is drawn. The waits
  // above see to that.
  expect(await page.getByPlaceholder(/producto/i).count()).toBe(0);
  expect(await boton("Cambio").count()).toBe(0);
  await boton("FACTURAR").click();
  await responder(page, "guardada y numerada con éxito", "Entendido");
  const [devolucion] = (await pedidos()).filter(({ data }) => data.pedidoOrigenId === vendida);
  expect(devolucion?.data).toMatchObject({ clienteId: codigo, vendedorId: vendedora.userId });
});

test("the seller's first screen holds still from the moment in which it is drawn", async () => {
  await tomarTelefono();
  // Runs in each document loaded from now on, before its own scripts, which is why the page is
  // reloaded afterwards. On each frame it notes the height of the navigation in the document;
  // adding scrollY keeps scrolling from counting as movement.
  await page.addInitScript(() => {
    const lugares = new Set<number>();
    Object.assign(window, { lugares });
    const mirar = () => {
      const pantallas = document.querySelector('nav[aria-label="Pantallas"]');
      if (pantallas) lugares.add(Math.round(pantallas.getBoundingClientRect().top + scrollY));
      requestAnimationFrame(mirar);
    };
    mirar();
  });
  await page.reload();
  await page.getByRole("heading", { name: /^Ruta del día/ }).waitFor();
  // Leaves time for late data to push the layout about. The set must then hold exactly one height:
  // two mean a jump, and none would mean that the navigation never appeared.
  await page.waitForTimeout(2500);
  expect(await page.evaluate(() => [...(Reflect.get(window, "lugares") as Set<number>)])).toHaveLength(1);
});

// The client is deleted while his order is open on the phone. Sending must fail with a clear
// reason and leave the order's lines in place, so that it is the seller who decides to discard it.
test("an order whose client was deleted says so, and can be let go of", async () => {
  const { store } = server.host();
  const duplicado = { codigo: "DOBLE", nombre: "Tienda Repetida", activo: true, lista_precios: "General" };
  await store.commit(async (tx) => tx.create("clientes", "DOBLE", duplicado));
  await tomarTelefono();
  await boton("Clientes").click();
  await page.getByRole("button", { name: /^Tienda Repetida/ }).click();
  await boton("Tomar pedido").click();
  await agregarProducto(page, "panela");
  await store.commit(async (tx) => tx.delete("clientes", "DOBLE"));
  await page.getByText("La oficina eliminó este cliente").waitFor();
  await boton("FACTURAR").click();
  await responder(page, "No se encontró el cliente de este pedido.", "Entendido");
  await page.getByText("Panela").first().waitFor();
  await boton("Descartar el pedido").click();
  await page.getByRole("button", { name: /^Panadería Trigo y Miel/ }).waitFor();
  // His record leads nowhere, either.
  await page.goBack();
  await page.getByText("Este cliente ya no existe.").waitFor();
});

test("a finger that pulls an order down a little gives the search for products back", async () => {
  await tomarTelefono();
  await boton("Clientes").click();
  await page.getByRole("button", { name: /^Panadería Trigo y Miel/ }).click();
  await boton("Tomar pedido").click();
  await page.getByRole("searchbox", { name: "Buscar productos" }).click();
  const busqueda = page.getByRole("dialog", { name: "Buscar productos" });
  await busqueda.waitFor();
  // Lets the panel come to rest first. After the short pull, the second pause gives it time to
  // close if it were going to, for count() looks once and doesn't wait.
  await page.waitForTimeout(700);
  await tirarDelPedido(50);
  await page.waitForTimeout(400);
  expect(await busqueda.count()).toBe(1);
  await tirarDelPedido(100);
  await busqueda.waitFor({ state: "detached" });
});

/**
 * Sends raw touch events through the browser's own protocol, because Playwright's touchscreen can
 * only tap. The starting point is measured once, so the finger keeps its path even if the panel
 * moves under it. Ten equal steps make a drag: a pull of 50 moves 5 pixels a step, one of 100
 * moves 10. The final event carries no touch points, as the protocol demands for a lifted finger.
 */
async function tirarDelPedido(cuanto: number): Promise<void> {
  const { x, y } = (await page.getByText("Detalle del pedido").boundingBox()) ?? { x: 0, y: 0 };
  const devTools = await context.newCDPSession(page);
  const tocar = (type: "touchStart" | "touchMove" | "touchEnd", abajo?: number) =>
    devTools.send("Input.dispatchTouchEvent", {
      type,
      touchPoints: abajo === undefined ? [] : [{ x: x + 20, y: y + 5 + abajo }],
    });
  await tocar("touchStart", 0);
  for (let paso = 1; paso <= 10; paso += 1) await tocar("touchMove", (cuanto * paso) / 10);
  await tocar("touchEnd");
}
