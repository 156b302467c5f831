/*
 * Lets a seller and a driver work on phones whose network can be cut, hung and restored, and
 * checks what reaches the store once it is back. The tests share one server, one company and one
 * browser context, and build on each other: the first signs the seller in, later ones go on from
 * the session, the data and sometimes the open page that it left, and the last one changes her
 * role. Work done without signal waits on the phone, survives the closing of the page and is sent
 * by the app itself. Results are read both on the screen and in the store.
 */
import type { Page } from "playwright-core";
import { beforeEach, expect, onTestFinished, test } from "vitest";
import { aMilisegundos, DIA_MS, diaEnBogota, momentoEnBogota, sumarDias } from "#domain/tiempo";
import { relacionesRotas } from "../server/demo/relaciones/relaciones";
import { forThisFile } from "../server/testing/forThisFile";
import { moveServerClock } from "../server/testing/moveServerClock";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser, TELEFONO } from "./browser";
import { tenderRed } from "./copias/red";
import { clienteId, fundarEmpresa, PRODUCTOS } from "./entregas/empresa";
import { inscribirConPuntos } from "./entregas/fidelizacion";
import { iniciarRuta, prepararEntrega, tarjeta, tomarTelefono } from "./entregas/telefono";
import { abrirInstalada, contratarVendedora, ingresar } from "./ingresar";
import { llenar, responder } from "./pantalla";
import { agregarProducto } from "./pedidos/tarjeta";

/** A seller's day in the mountains: the signal goes wherever it likes, and the phone closes the page by itself. */

const CLAVE = "sin señal";
const TRES_HORAS = 3 * 3_600_000;

/**
 * Replaced whenever the app is opened again. The helpers look it up when they are called, so they
 * act on the page that is open at that moment.
 */
let page: Page;

const server = await forThisFile(startTestServer);
const browser = await forThisFile(launchBrowser);
const empresa = await fundarEmpresa(server);
const permissions = [
  "pedidos:ver",
  "pedidos:crear",
  "pedidos:editar",
  "clientes:ver",
  "clientes:crear",
  "ventas:ver",
  "ofertas:ver",
  "fidelizacion:ver",
  "fidelizacion:canjear",
  "visitas:ver",
  "visitas:crear",
];
await contratarVendedora(server, CLAVE, permissions);
await server.host().store.commit(async (tx) => {
  tx.set("configuracion", "maestroEmpaques", {
    items: [
      { id: "u", nombre: "Unidad", incrementoPrecioPorcentaje: 0 },
      { id: "c", nombre: "Caja", incrementoPrecioPorcentaje: 10 },
    ],
  });
  // It ends today, and the first test lets the orders arrive tomorrow: the ten per cent on CAF-250
  // must hold because the sale was made in time.
  tx.set("ofertas", "cafe", {
    id: "cafe",
    nombre: "Semana del café",
    activo: true,
    fecha_fin: diaEnBogota(Date.now()),
    estrategia_id: "REMATAZO",
    beneficio: { skus_remate: ["CAF-250"], descuento_agresivo: 10, motivo_remate: "Rotación" },
  });
});
/**
 * The phone reaches the server through this network, while the tests read and write the store
 * directly. So the office can go on working while the phone is cut off.
 */
const red = await forThisFile(() => tenderRed(server.url));
/**
 * This is the phone itself: what a page has stored outlives the page and is found by the next one,
 * as long as the context is the same.
 */
const context = await forThisFile(() => browser.newContext(TELEFONO));

/** Also after a test that failed without a signal. */
beforeEach(() => red.reponer());

/**
 * A plain name must match in full; otherwise the browser library would also accept a button that
 * merely contains it.
 */
const boton = (name: string | RegExp) => page.getByRole("button", { name, exact: typeof name === "string" });

async function abrirAplicacion(reloj?: { adelantadoMs: number }): Promise<void> {
  // There is no page yet at the first call. Afterwards the old one goes first, so that two pages
  // of the app never send from the same phone.
  await page?.close();
  page = await abrirInstalada(context, red, reloj);
}

async function abrirPedido(tienda: RegExp): Promise<void> {
  await boton("Tomar pedido").last().click();
  await page.getByRole("button", { name: tienda }).click();
}

/** The order leaves the seller's hands although nobody answers. */
async function venderSinSenal(
  tienda: RegExp,
  producto: string,
  antes: () => Promise<void> = async () => undefined,
): Promise<void> {
  // The extra step runs when the product is in the cart and the order hasn't left yet, the moment
  // at which an offer can be added.
  await abrirPedido(tienda);
  await agregarProducto(page, producto);
  await antes();
  await boton("FACTURAR").click();
  await responder(page, /^Sin señal: el pedido de .+ queda en tu teléfono y se envía solo\.$/, "Entendido");
}

async function noVenderSinSenal(tienda: RegExp): Promise<void> {
  await abrirPedido(tienda);
  await boton("NO VENTA").click();
  await page.getByLabel(/^¿Por qué no compró/).selectOption({ index: 1 });
  await boton("Registrar no venta").click();
  await responder(page, "Sin señal: la visita queda en tu teléfono y se envía sola.", "Entendido");
}

/**
 * Written straight into the store, so a phone without signal goes on selling at the price it knew.
 */
async function subirPrecio(sku: string): Promise<void> {
  await server.host().store.commit(async (tx) => {
    tx.update("productos", sku, { precios: { General: { precio_base: 99_000 } } });
  });
}

/**
 * The seller's orders as client and total. Sorting makes the order of arrival irrelevant, and an
 * order stored twice would show up as two equal lines.
 */
const facturas = async () =>
  (await server.host().store.query({ collection: "pedidos" }))
    .filter(({ data }) => data.vendedorId === "vera")
    .map(({ data }) => `${data.clienteId}: ${data.total}`)
    .sort();

test("orders made where there is no signal arrive once, at the price and with the offers that the phone knew", async () => {
  // The phone runs three hours fast for the sign-in and the first sale. What it stores meanwhile
  // is dated ahead once the clock is right, and still has to serve on the road.
  await abrirAplicacion({ adelantadoMs: TRES_HORAS });
  // The session must be remembered, since the page is closed again and again and no later test
  // signs her in.
  await ingresar(page, "Vendedor", { usuario: "vera", clave: CLAVE, recordar: true });
  await abrirPedido(/^Tienda Doña Rosa/);
  await agregarProducto(page, "panela");
  await boton("FACTURAR").click();
  await responder(page, /éxito/, "Entendido");
  // The signal may be cut only when the service worker has taken over the page; before that
  // nothing on the phone could open the app without a network.
  await page.waitForFunction(() => navigator.serviceWorker.controller !== null);

  // The clock is put right, the page is closed, and the road begins.
  red.cortar();
  await abrirAplicacion();
  await boton("Mis pedidos").click();
  await page.getByRole("button", { name: /^FV-10481/ }).waitFor();
  await boton("Volver al inicio").click();
  // A client whom he finds here can be written down whole.
  await boton("Nuevo cliente").click();
  // The lists fill a moment after the form appears, hence the polling. A single entry isn't
  // enough, because a later test chooses the second one.
  for (const lista of [/^Ruta/, /^Segmento/]) {
    await expect.poll(() => page.getByLabel(lista).locator("option").count()).toBeGreaterThan(1);
  }
  await boton("Volver al inicio").click();

  await venderSinSenal(/^Granero La Esquina/, "café", () => boton(/Semana del café/).click());
  // He notes for the wrong shop that nothing was bought, and takes it back to sell there.
  await noVenderSinSenal(/^Minimercado Los Ángeles/);
  await boton("Quitar la no venta de Minimercado Los Ángeles").click();
  await responder(page, "¿Quitar la no venta?", "Confirmar");
  await venderSinSenal(/^Minimercado Los Ángeles/, "panela");
  await venderSinSenal(/^Autoservicio La 37/, "arroz");
  await noVenderSinSenal(/^Cigarrería Punto Frío/);
  const porEnviar = page.getByRole("region", { name: "Por enviar" });
  // Three orders and one visit. The visit that was taken back no longer counts.
  await expect.poll(() => porEnviar.getByRole("listitem").count()).toBe(4);
  await page.close();
  // Only the sale made before the road is on the server: nothing has slipped through the cut
  // network.
  expect(await facturas()).toHaveLength(1);
  await subirPrecio("ARZ-500");

  // The signal comes after midnight, when the offer has ended.
  const deHoy = diaEnBogota(Date.now());
  // Registered before the clock is moved, so that it is put back even if something below fails.
  onTestFinished(() => moveServerClock(0));
  // One minute past the next midnight in Bogotá. At 22:00 that is two hours and a minute, or
  // 7,260,000 ms.
  moveServerClock(momentoEnBogota(sumarDias(deHoy, 1)) - Date.now() + 60_000);
  red.reponer();
  await abrirAplicacion();
  // The whole report is read before it is answered. The rice was sold at a price that has changed
  // since, so that order comes back to the seller instead of being stored.
  await page.getByText(/Pedidos enviados: FV-10482, FV-10483\./).waitFor();
  await page.getByText("Llevan la fecha en que llegaron, no la de la venta: FV-10482, FV-10483.").waitFor();
  await page.getByText(/Autoservicio La 37: El pedido no se envió\./).waitFor();
  await responder(page, "Visitas sin venta registradas: Cigarrería Punto Frío.", "Entendido");
  await page.getByText("Pedidos sin terminar").waitFor();
  const cafe = PRODUCTOS["CAF-250"].precio;
  const panela = PRODUCTOS["PAN-1K"].precio;
  // The coffee keeps its ten per cent although the offer is over. Client 4 is missing because his
  // order was refused.
  expect(await facturas()).toEqual([
    `${clienteId(1)}: ${panela}`,
    `${clienteId(2)}: ${cafe * 0.9}`,
    `${clienteId(3)}: ${panela}`,
  ]);
  const visitas = await server.host().store.query({ collection: "clientes_visitas" });
  // Unlike the orders, the visit keeps the day on which it was made. The one withdrawn for the
  // wrong shop has left nothing behind.
  expect(visitas.map(({ data }) => [data.clienteCodigo, data.tipo, data.fecha])).toEqual([
    [clienteId(5), "NO VENTA", deHoy],
  ]);
  expect(await relacionesRotas(server.host().store)).toEqual([]);

  // The one that came back is sold at today's price, once its seller has seen it.
  await page
    .getByRole("button", { name: /Autoservicio La 37/ })
    .first()
    .click();
  // The first attempt just brings the warning about the new price; the second one sells at 99,000.
  await boton("FACTURAR").click();
  await responder(page, "Los precios u ofertas cambiaron desde que empezaste.", "Entendido");
  await boton("FACTURAR").click();
  await responder(page, /éxito/, "Entendido");
  expect(await facturas()).toContain(`${clienteId(4)}: 99000`);
});

test("a page that closes while an order is on its way opens at the seller's day, and the order is there once", async () => {
  // Counted now rather than fixed, as the orders of the test before are still there.
  const antes = (await facturas()).length;
  await abrirPedido(/^Rapitienda San Simón/);
  await agregarProducto(page, "panela");
  // The request gets through but its answer doesn't: the server has the order and the phone can't
  // know it.
  red.colgar({ llega: true });
  await boton("FACTURAR").click();
  // The page may close only after the order is stored. Sooner, this would be an order that never
  // arrived, not one that is sent twice.
  await expect.poll(async () => (await facturas()).length).toBe(antes + 1);
  await page.close();
  red.reponer();
  await abrirAplicacion();
  await responder(page, /^Pedidos enviados: FV-\d+\.$/, "Entendido");
  await page.getByRole("heading", { name: /^Hola/ }).waitFor();
  expect(await facturas()).toHaveLength(antes + 1);
});

test("a shop that is found without signal is there once, under the next free code, and buys at once", async () => {
  red.cortar();
  await abrirAplicacion();
  await boton("Nuevo cliente").click();
  await llenar(page, {
    "Código *": "N-900",
    "NIT o cédula *": "900555111",
    "Nombre *": "Luz Marina Peña",
    "Negocio *": "Tienda Nueva",
    "Celular *": "3104445566",
    "Dirección *": "Vereda El Salado",
    "Barrio *": "El Salado",
    "Ciudad *": "Ibagué",
  });
  for (const lista of ["Ruta *", "Segmento *"]) {
    await page.getByLabel(lista, { exact: true }).selectOption({ index: 1 });
  }
  await boton("Crear").click();
  await responder(page, /^Sin señal: Tienda Nueva queda en tu teléfono/, "Entendido");
  await page.getByText("Cliente nuevo por crear").waitFor();
  await page.close();

  // While the phone is away somebody else takes the code that the seller has written down. Hers
  // must then move on to N-901 and leave the other client untouched.
  await server.host().store.commit(async (tx) => {
    tx.create("clientes", "N-900", { codigo: "N-900", nombre: "De otra persona" });
  });
  red.reponer();
  await abrirAplicacion();
  await responder(page, "Clientes creados: Tienda Nueva (N-901).", "Entendido");
  await abrirPedido(/^Tienda Nueva/);
  await agregarProducto(page, "panela");
  await boton("FACTURAR").click();
  await responder(page, /éxito/, "Entendido");
  expect(await facturas()).toContain(`N-901: ${PRODUCTOS["PAN-1K"].precio}`);
  // The filter has no upper end, so it finds all codes from N- onwards; a shop created twice would
  // appear as a third row.
  const nuevos = await server.host().store.query({
    collection: "clientes",
    filters: [{ field: "codigo", operator: ">=", value: "N-" }],
  });
  expect(nuevos.map(({ id, data }) => [id, data.nombre])).toEqual([
    ["N-900", "De otra persona"],
    ["N-901", "Luz Marina Peña"],
  ]);
});

test("a merchandiser's visit that a seller asks for without signal reaches the office, with its photo", async () => {
  red.cortar();
  await abrirAplicacion();
  await boton("Visitas de mercaderista").click();
  await boton("Pedir visita").click();
  await page.getByRole("combobox").first().click();
  await page.getByRole("option", { name: /El Vergel/ }).click();
  await page.getByLabel(/^Motivo/).fill("Hay espacio para exhibir");
  // The path starts at the directory from which the tests are run.
  await page.getByLabel("Foto").setInputFiles("docs/entrega.webp");
  await boton("Pedir visita").click();
  await responder(page, /^Sin señal: la visita a Supermercado El Vergel queda en tu teléfono/, "Entendido");
  await page.getByText("Por enviar").waitFor();
  await page.close();
  red.reponer();
  await abrirAplicacion();
  await responder(page, "Visitas pedidas a Mercadeo: Supermercado El Vergel.", "Entendido");
  const pedidas = await server.host().store.query({
    collection: "clientes_visitas",
    filters: [{ field: "tipo", operator: "==", value: "Mercaderista" }],
  });
  // The list must have exactly one visit, while fields not named here are free. The address of the
  // picture shows that the photo was uploaded and not just noted on the phone.
  expect(pedidas.map(({ data }) => data)).toMatchObject([
    {
      clienteCodigo: clienteId(0),
      motivo: "Hay espacio para exhibir",
      usuarioId: "vera",
      imageUrlAsignacion: expect.stringContaining("visitas_images"),
    },
  ]);
  // The next test goes on with this page and expects it at the seller's start.
  await boton("Volver al inicio").click();
});

test("a reward touched where the signal has gone costs nothing, and the next client uses his", async () => {
  const [rapitienda, panaderia] = [clienteId(6), clienteId(7)];
  await server.host().store.commit(async (tx) => {
    inscribirConPuntos(tx, rapitienda, { puntos: 150 });
    // Both begin with 150 points. The reward takes 100, so the sums expected at the end are 0 for
    // the client without signal and 100 for the other.
    inscribirConPuntos(tx, panaderia, { puntos: 150 });
  });
  const canjeados = async (cliente: string) =>
    (await empresa.leer("fidelizacion_cuentas", `tendero_${cliente}`)).puntosCanjeados;
  await abrirPedido(/^Rapitienda San Simón/);
  await agregarProducto(page, "aceite");
  // The reward has to be on offer before the signal goes; what is tested is the touch that comes
  // too late.
  await boton(/^Aplicar recompensa/).waitFor();
  red.cortar();
  await boton(/^Aplicar recompensa/).click();
  await responder(
    page,
    "Sin señal no se pueden usar los puntos. El pedido puede seguir sin la recompensa.",
    "Entendido",
  );
  await boton("FACTURAR").click();
  await responder(page, /^Sin señal: el pedido de Rapitienda/, "Entendido");
  // The app isn't opened again here: the page that is already open must notice the signal and send
  // by itself.
  red.reponer();
  await responder(page, /^Pedidos enviados/, "Entendido");

  await abrirPedido(/^Panadería Trigo y Miel/);
  await agregarProducto(page, "aceite");
  await boton(/^Aplicar recompensa/).click();
  await boton("Quitar recompensa").waitFor();
  await boton("FACTURAR").click();
  await responder(page, /éxito/, "Entendido");
  expect([await canjeados(rapitienda), await canjeados(panaderia)]).toEqual([0, 100]);
});

// One panela costs 6,900 here, so the first three orders are worth 20,700, 13,800 and 6,900. The
// driver's phone has a network of its own, and cutting it doesn't touch the seller's.
test("what a driver enters at two doors without signal waits on his phone, and nobody's money is forgotten", async () => {
  const pedidos = [
    await empresa.facturar(clienteId(0), [["PAN-1K", 3]]),
    await empresa.facturar(clienteId(1), [["PAN-1K", 2]]),
    await empresa.facturar(clienteId(2), [["PAN-1K", 1]]),
    await empresa.facturar(clienteId(4), [["PAN-1K", 1]]),
  ];
  await empresa.despachar(pedidos);
  const telefono = await tomarTelefono(browser, empresa, { instalada: true });
  const suya = telefono.page;
  const suyo = (name: string) => suya.getByRole("button", { name, exact: true });
  await iniciarRuta(suya);
  telefono.red.cortar();
  // Loaded again without a network, the route must come from what the phone has kept.
  await suya.reload();
  for (const [tienda, efectivo] of [
    ["El Vergel", 20_700],
    ["Doña Rosa", 13_800],
  ] as const) {
    await prepararEntrega(suya, tienda, { efectivo });
    await suya.getByText("Espera la confirmación").waitFor();
    await suya.goBack();
    await suya.goBack();
  }
  // The third shop is closed.
  await tarjeta(suya, "Autoservicio La 37").getByRole("button", { name: "Entregar" }).click();
  await suyo("Reenvío").click();
  await suyo("Local Cerrado").click();
  await suyo("Confirmar").click();
  await responder(suya, /^Espera la confirmación/, "Entendido");
  await tarjeta(suya, "Autoservicio La 37").getByText("Sin finalizar").waitFor();
  await suya.reload();
  await expect.poll(() => suya.getByText("Sin finalizar").count()).toBe(3);

  const { updatedAt } = await empresa.leer("pedidos", pedidos[1] ?? "");
  // The office cancels Doña Rosa's order while the driver already holds her 13,800. The call
  // carries the time of change just read from the order.
  await empresa.llamar(empresa.admin, "actualizarEstadoPedidoSeguro", {
    pedidoId: pedidos[1],
    nuevoEstado: "ANULADO",
    extras: { motivo: "El cliente llamó" },
    opciones: { versionTesoreria: 1, expectedUpdatedAtMs: aMilisegundos(updatedAt) },
  });
  telefono.red.reponer();
  // The order is gone from the route, but the cash isn't: the message has to name the amount that
  // he may have received.
  await responder(suya, /Doña Rosa.* ya no está en tu ruta\. Si recibiste \$ 13\.800/, "Entendido");

  // The signal hangs when he finalises: he goes on to the next door, and isn't told there that this one is done.
  await tarjeta(suya, "El Vergel").getByRole("button", { name: "Entregar" }).click();
  await suyo("CONTINUAR").click();
  // The delivery reaches the server without an answer, so the phone has to keep it as unsettled
  // and ask again when the network is back.
  telefono.red.colgar({ llega: true });
  await suyo("FINALIZAR ENTREGA").click();
  await responder(suya, "COBRAR 20.700", "Confirmar");
  await suya.goBack();
  await suya.goBack();
  // The next door can be prepared while the earlier delivery hangs, but it is finalised only after
  // that one has been settled.
  await prepararEntrega(suya, "Granero La Esquina", { efectivo: 6_900 });
  await suya.getByText("todavía se envía la entrega anterior").waitFor();
  await responder(suya, /El Vergel: Se perdió la conexión/, "Entendido");
  telefono.red.reponer();
  await responder(suya, /El Vergel: Entrega registrada\./, "Entendido");
  await suyo("FINALIZAR ENTREGA").click();
  await responder(suya, "COBRAR 6.900", "Confirmar");
  await responder(suya, /^Entrega registrada\.$/, "Entendido");
  await tarjeta(suya, "Autoservicio La 37").getByRole("button", { name: "Entregar" }).click();
  await suyo("Confirmar").click();
  await responder(suya, "¿Confirmar Reprogramación?", "Confirmar");
  await responder(suya, /^Novedad registrada\.$/, "Entendido");
  expect(await empresa.leer("pedidos", pedidos[3] ?? "")).toMatchObject({
    registroEntrega: { estadoFinal: "NO_ENTREGADO", observaciones: "Reprogramación: Local Cerrado" },
  });
  // The cancelled order and the closed shop are left out, as no cash was registered for them. The
  // empty default is there for the type alone.
  for (const [pedido = "", montoEfectivo] of [
    [pedidos[0], 20_700],
    [pedidos[2], 6_900],
  ] as const) {
    expect(await empresa.leer("pedidos", pedido)).toMatchObject({
      registroEntrega: { recaudo: { montoEfectivo } },
    });
  }
  expect(await relacionesRotas(server.host().store)).toEqual([]);
  await telefono.cerrar();
});

test("after more than a week without signal the phone asks for the network, and doesn't blame the seller's role", async () => {
  red.cortar();
  // Here the phone's clock is eight days ahead, and the server's stays where it is. As soon as the
  // network returns, the app must open without a new sign-in.
  await abrirAplicacion({ adelantadoMs: 8 * DIA_MS });
  await page.getByText("Conéctate para seguir").waitFor();
  red.reponer();
  await boton("Mis pedidos").waitFor();
});

test("what a seller has sold without signal goes or is shown to him, although he works in the office by now", async () => {
  red.cortar();
  await abrirAplicacion();
  await venderSinSenal(/^Granero La Esquina/, "panela");
  await venderSinSenal(/^Minimercado Los Ángeles/, "panela");
  const antes = (await facturas()).length;
  // Done in one commit while she is away. The new role may still create orders, so the one for
  // client 2 goes through; client 3 is no longer active, so his is refused.
  await server.host().store.commit(async (tx) => {
    const permissions = ["pedidos:ver", "pedidos:crear", "clientes:ver"];
    tx.create("roles", "oficina_5", { nombre: "Mesa de ayuda", permissions });
    tx.update("usuarios", "vera", { roleId: "oficina_5" });
    tx.update("clientes", clienteId(3), { activo: false });
  });
  red.reponer();
  await responder(page, /Minimercado Los Ángeles: El pedido no se envió\./, "Entendido");
  expect(await facturas()).toHaveLength(antes + 1);
  // Until he says that somebody has taken it, he sees it whenever he comes back.
  const elSuyo = /• Minimercado Los Ángeles \(.+\): 1 Panela/;
  // Cancelling keeps the refused order on the phone, and it is shown again when the app opens.
  // Confirming lets it go.
  await responder(page, elSuyo, "Cancelar");
  await abrirAplicacion();
  await responder(page, elSuyo, "Confirmar");
  // The function runs inside the page and can't see the test's variables, so the text to look for
  // is handed over. It waits until no stored entry names the client any more.
  await page.waitForFunction(
    (cliente) => !Object.values(localStorage).some((guardado) => guardado.includes(cliente)),
    `"clienteId":"${clienteId(3)}"`,
  );
});
