/*
 * Makes mistakes in the office and corrects them there, after others have already worked with the
 * wrong data: a confirmed payment, a purchase price, a client's name, a price list, a broken
 * bottle and a visit. The setup founds the company, adds an office user, a seller and a
 * merchandiser, and leaves one delivered order under an old name and one on credit with money
 * reported for it. The tests share the office page and that data, and mix clicks on the screen
 * with direct calls for what other people do meanwhile. After each one the store is checked for
 * broken relations.
 */
import { randomUUID } from "node:crypto";
import { afterEach, expect, test } from "vitest";
import { relacionesRotas } from "../server/demo/relaciones/relaciones";
import { forThisFile } from "../server/testing/forThisFile";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { clienteId, fundarEmpresa } from "./entregas/empresa";
import { iniciarRuta, tarjeta, tomarTelefono } from "./entregas/telefono";
import { entrar as entrarCon, ponerClave } from "./ingresar";
import { boton, irA, llenar, responder } from "./pantalla";

/** What was typed wrongly is put right by whoever typed it, on the screen where he did, after others have gone on. */

const CLAVE = "libros al dia";
/** Has credit, 30 days of it. */
const CLIENTE = clienteId(4);

/** Has got another name, and goods under the old one. */
const RENOMBRADO = clienteId(1);
/**
 * Granero La Esquina, the shop whose name the visit below carries.
 */
const VISITADO = clienteId(2);

afterEach(async () => expect(await relacionesRotas(server.host().store)).toEqual([]));

/**
 * server and browser are declared further down, which works because this runs only after both are
 * set. tarjeta is the sign-in choice here, not the imported helper of that name.
 */
const entrar = (tarjeta: string, usuario: string, width?: number) =>
  entrarCon(browser, server, tarjeta, { usuario, clave: CLAVE }, { width, height: 900 });

const server = await forThisFile(startTestServer);
const browser = await forThisFile(launchBrowser);
const empresa = await fundarEmpresa(server);
const nubia = await server.addPerson({
  userId: "nubia",
  roleId: "administrador",
  profile: { displayName: "Nubia Peñaloza" },
  permissions: ["admin:full_access"],
});
const vera = await server.addPerson({
  userId: "vera",
  roleId: "vendedor",
  profile: { displayName: "Vera Cruz" },
  permissions: ["pedidos:ver", "pedidos:crear", "clientes:ver"],
});
/**
 * She gets no password, because she never signs in on a screen; her visit is reported with her
 * token.
 */
const mera = await server.addPerson({ userId: "mera", roleId: "mercaderista", permissions: ["visitas:ver"] });
// Adds what the founding leaves out of a client: tax number, district, seller, route and segment.
// It comes after fundarEmpresa because the client has to be there to be updated.
await server.host().store.commit(async (tx) => {
  const ficha = { nit: "901555444", barrio: "Restrepo", vendedor: "Vera Cruz", vendedor_id: "vera" };
  tx.update("clientes", RENOMBRADO, { ...ficha, ruta: "Principal", segmento: "MINORISTA" });
});
// Delivered while the shop was still Tienda Doña Rosa. The renaming test looks for this very order
// under that name.
await empresa.entregar(await empresa.facturar(RENOMBRADO, [["ARZ-500", 1]]));
/** An invoice on credit whose seller says that he has got money for it. */
const reportada = await empresa.facturar(CLIENTE, [["ARZ-500", 2]], { creditoUsar: true });
// On credit, so nothing is collected and the 104,000 for two ARZ-500 stays owed. The 40,000
// reported next is a part of it.
await empresa.entregar(reportada);
const dinero = { importe: 40_000, metodo: "EFECTIVO", banco: "", observacion: "" };
const reporte = { pedidoId: reportada, clienteId: CLIENTE, ...dinero, requestId: randomUUID() };
// Before she gets a password: that ends her session.
await empresa.llamar(vera, "reportarCobroCliente", reporte);
await ponerClave(server, CLAVE, nubia, vera);
const oficina = await entrar("Administrativo", "nubia");

test("reported money that was confirmed by mistake is its seller's again, until it turns up", async () => {
  await irA(oficina, "Cartera");
  await boton(oficina, "Confirmar cobro").click();
  await responder(oficina, "Cobro confirmado y aplicado a la factura.", "Entendido");
  // The seller's phone is open before the payment is annulled, so the notice has to reach a screen
  // that is already there.
  const telefono = await entrar("Vendedor", "vera", 375);
  await boton(telefono, "Ver avisos").waitFor();

  const secciones = oficina.getByRole("navigation", { name: "Secciones de cartera" });
  await boton(secciones, "Clientes").click();
  await oficina.getByRole("row", { name: "Seleccionar Autoservicio La 37" }).click();
  await boton(oficina, "Anular abono").click();
  // This reason comes back word for word in the notice that the seller reads.
  await oficina.getByLabel("Motivo de anulación").fill("Nadie lo ha entregado");
  await boton(oficina, "Confirmar anulación").click();
  await responder(oficina, "Abono anulado.", "Entendido");
  await boton(telefono, "Ver avisos: 1 sin leer").click();
  await telefono.getByText(/Autoservicio La 37, factura FV-\d+: Nadie lo ha entregado/).waitFor();

  await boton(secciones, "Facturas").click();
  await boton(oficina, "Registrar abono").first().click();
  const abono = oficina.getByRole("form", { name: "Registrar abono" });
  await abono.getByLabel("Importe").fill("40.000");
  // Ties the new payment to the seller's report instead of entering it as other money. Name and
  // date are left open in the pattern, since the date depends on the day of the run.
  await abono.getByText(/^Es el dinero que .+ reportó el \d+ \w+$/).click();
  await abono.getByRole("button", { name: "Registrar abono" }).click();
  await responder(oficina, /^Abono registrado/, "Entendido");
  await boton(telefono, "Ver avisos").waitFor();
});

test("a purchase price with a zero too many is told at once, and put right in what was sold meanwhile", async () => {
  await irA(oficina, "Compras");
  await boton(oficina, "Nueva compra").click();
  await oficina.getByRole("combobox", { name: "Proveedor" }).fill("Molinos del Tolima");
  await llenar(oficina, {
    "Número de factura *": "MT-77",
    Unidades: "10",
    "Precio por unidad, sin IVA": "420.000",
  });
  await boton(oficina, "Producto 1").click();
  await oficina.getByRole("menuitemradio", { name: /arroz/i }).first().click();
  // The warning shows before saving but doesn't prevent it, so the wrong price really gets into
  // the books.
  await oficina.getByText(/^Una unidad costaría/).waitFor();
  await boton(oficina, "Guardar compra").click();
  await responder(oficina, /guardada con éxito/, "Entendido");
  // Sold between the mistake and its correction, so this order takes its cost from the wrong
  // purchase.
  const vendido = await empresa.facturar(clienteId(0), [["ARZ-500", 1]]);

  await boton(oficina, /^Ver factura MT-77/).click();
  await boton(oficina, "Corregir").click();
  await llenar(oficina, { "Precio por unidad, sin IVA": "42.000" });
  expect(await oficina.getByText(/^Una unidad costaría/).count()).toBe(0);
  await boton(oficina, "Guardar compra").click();
  await responder(oficina, /guardada con éxito/, "Entendido");
  // Reads the order again on each call, because correcting and deleting the purchase change an
  // order that was already made.
  const costo = async () => (await empresa.leer("pedidos", vendido)).items;
  // 42,000 plus 19% tax is 49,980. It is the purchase's own cost, not an average with the stock
  // that was there at 41,600.
  expect(await costo()).toMatchObject([{ costoContableSnapshot: 49_980 }]);

  // It was bought in cash, and it was another company's.
  await oficina.getByRole("row", { name: /MT-77.*PAGADO/ }).waitFor();
  await boton(oficina, /^Ver factura MT-77/).click();
  // The label and its amount are separate elements, so the search goes up to their parent and
  // looks for the zero there.
  await oficina
    .getByText("Saldo pendiente")
    .locator("..")
    .getByText(/\$\s0$/)
    .waitFor();
  await boton(oficina, "Eliminar").click();
  await boton(oficina, "Confirmar").click();
  await responder(oficina, /eliminad/i, "Entendido");
  // With the purchase gone, the sale falls back to the cost that the product was founded with,
  // 41,600.
  expect(await costo()).toMatchObject([{ costoContableSnapshot: 52_000 * 0.8 }]);
});

test("a client who got another name is found by both, and nobody drives to his old place unasked", async () => {
  // Still open when the name changes, unlike the order delivered in the setup; the two must behave
  // differently.
  const pedido = await empresa.facturar(RENOMBRADO, [["PAN-1K", 1]]);
  await irA(oficina, "Clientes");
  await oficina.getByRole("searchbox", { name: "Buscar cliente" }).fill("doña rosa");
  await oficina.getByRole("button", { name: /Doña Rosa/ }).click();
  await oficina.getByRole("textbox", { name: /^Negocio/ }).fill("Tienda El Ocobo");
  await oficina.getByRole("textbox", { name: /^Dirección/ }).fill("Cl 42 # 4-18, Restrepo");
  await boton(oficina, "Guardar").click();
  // The address changed but the map point didn't, so the application asks. Confirming keeps the
  // point.
  await responder(oficina, /^¿Sigue en el mismo punto del mapa\?/, "Confirmar");
  await responder(oficina, /guardado|actualizad/i, "Entendido");
  expect(await empresa.leer("pedidos", pedido)).toMatchObject({ clienteNombre: "Tienda El Ocobo" });

  await irA(oficina, "Pedidos");
  const buscar = oficina.getByRole("searchbox", { name: "Buscar por factura o cliente" });
  // Both names have to find the delivered order, even though its row shows only the old one.
  for (const nombre of ["ocobo", "rosa"]) {
    await buscar.fill(nombre);
    // What was delivered before stands there as it was delivered.
    await oficina.getByRole("row", { name: /Tienda Doña Rosa.*ENTREGADO/ }).waitFor();
  }
  // The loop ended on the old name, so the new one is typed again to look for the open order.
  await buscar.fill("ocobo");
  await oficina.getByRole("row", { name: /Tienda El Ocobo.*FACTURADO/ }).waitFor();
});

test("a price list that was wrong is seen in its review, and undone by what was downloaded there", async () => {
  // A function, because the prices are read three times: before the wrong list, after it and after
  // the way back.
  const precio = async () => (await empresa.leer("productos", "ACE-900")).precios;
  const antes = await precio();
  await irA(oficina, "Productos");
  await boton(oficina, "Cargar lista").click();
  const archivo = oficina.getByLabel("Archivo de la lista");
  // The oil goes from 118,500 to 1,185,000, a zero too many, and the panela from 6,900 to 7,000,
  // so that the review has a large change and a small one to tell apart.
  const mala = Buffer.from("Código;General\nACE-900;1.185.000\nPAN-1K;7.000");
  await archivo.setInputFiles({ name: "precios.csv", mimeType: "text/csv", buffer: mala });
  await oficina
    .getByText(/Los mayores cambios de precio: Aceite Premier girasol 900 ml \(General\), de \$.118\.500 a/)
    .waitFor();
  // Waiting starts before the click; a download that began earlier than the waiting would be
  // missed.
  const descarga = oficina.waitForEvent("download");
  // Has to come before the list is loaded, while the old prices are still the ones in force.
  await boton(oficina, "Descargar").click();
  const guardados = await (await descarga).path();
  await boton(oficina, "Cargar productos").click();
  await responder(oficina, /^Lista cargada/, "Entendido");
  expect(await precio()).not.toEqual(antes);
  // The downloaded file goes in just as it came out, which shows that it can be loaded without any
  // editing.
  await archivo.setInputFiles(guardados);
  await boton(oficina, "Cargar productos").click();
  // Two, because the oil and the panela both go back.
  await responder(oficina, /^Lista cargada: 2 productos con cambios/, "Entendido");
  expect(await precio()).toMatchObject({ General: { precio_base: 118_500 } });
});

test("a bottle that broke on the way is told to who keeps the stock, and taken out of it", async () => {
  // Two bottles leave; one will arrive.
  await empresa.despachar([await empresa.facturar(clienteId(2), [["ACE-900", 2]])]);
  const { page: telefono, cerrar } = await tomarTelefono(browser, empresa);
  await iniciarRuta(telefono);
  await tarjeta(telefono, "La Esquina").getByRole("button", { name: "Entregar" }).click();
  // The steps are written out here because entregar has no place for the reason of a shortage,
  // which is chosen between the quantity and the money.
  await telefono.getByRole("spinbutton", { name: /Aceite/ }).fill("1");
  await telefono.getByLabel(/^Motivo del faltante de Aceite/).selectOption("Avería");
  await boton(telefono, "Efectivo").click();
  // One bottle at 118,500, not the two that were invoiced.
  await telefono.getByLabel("Monto efectivo").fill("118500");
  await boton(telefono, "CONTINUAR").click();
  await boton(telefono, "5 de 5").click();
  await boton(telefono, "FINALIZAR ENTREGA").click();
  await responder(telefono, /COBRAR/, "Confirmar");
  await responder(telefono, "Entrega registrada.", "Entendido");
  await cerrar();

  // Read after the delivery, so what the delivery itself did to the stock is already in it, and
  // the one taken off below is the broken bottle alone.
  const { stock_disponible: hay } = await empresa.leer("productos", "ACE-900");
  await irA(oficina, "Notificaciones");
  await oficina.getByRole("button", { name: /^Mercancía averiada/ }).click();
  const bodega = oficina.getByLabel("Bodega principal");
  await bodega.fill(String(Number(hay) - 1));
  await oficina.getByLabel(/^Motivo del ajuste/).fill("Botella rota");
  await boton(oficina, "Guardar producto").click();
  await responder(oficina, /guardado|actualizado/i, "Entendido");
  // The button is back when the form has closed, and the stock is read after that.
  await boton(oficina, "Nuevo producto").waitFor();
  expect(await empresa.leer("productos", "ACE-900")).toMatchObject({ stock_disponible: Number(hay) - 1 });
});

test("a visit that was reported for the wrong shop leaves nothing there", async () => {
  const visita = { clienteCodigo: VISITADO, clienteNombre: "Granero La Esquina", tipo: "Mercaderista" };
  // The visit is written straight to the store as pending, so that the merchandiser's call has
  // something to complete.
  await server.host().store.commit(async (tx) => {
    tx.create("clientes_visitas", "V1", {
      ...visita,
      estado: "Pendiente",
      mercaderistaId: "mera",
      fecha: "2027-01-02",
    });
  });
  const informe = { visitaId: "V1", clienteCodigo: VISITADO, comentario: "Sin exhibidor" };
  // Completing it leaves a comment on the client that carries the visit's id. That comment is what
  // must disappear with the visit.
  await empresa.llamar(mera, "completarVisitaMercaderista", informe);
  await irA(oficina, "Visitas");
  await boton(oficina, /^Hechas/).click();
  await boton(oficina, "Eliminar la visita a Granero La Esquina").click();
  await responder(oficina, /eliminar/i, "Confirmar");
  await responder(oficina, "Visita eliminada.", "Entendido");
  // The comments are looked up by the visit, so those from elsewhere wouldn't disturb the check.
  const comentarios = await server.host().store.query({ collection: "clientes_comentarios" });
  expect(comentarios.filter(({ data }) => data.visitaId === "V1")).toEqual([]);
});
