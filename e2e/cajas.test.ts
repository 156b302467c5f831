/*
 * Seats cashiers, a supervisor and an office worker at the tills of one shop, each in a browser
 * page, and checks what a page shows after somebody else has acted. The others act through their
 * own pages, through server calls as the administrator, or by writes straight into the store. The
 * tests build on one another: the second till, open shifts, changed prices and even dialogs left
 * open by one are met by the next. They have to run in this order, and several end by clearing the
 * sale for that reason.
 */
import { randomUUID } from "node:crypto";
import type { Page } from "playwright-core";
import { afterAll, expect, test } from "vitest";
import type { Json } from "#domain/documents";
import { productoPosNuevo } from "#domain/punto-venta/catalogo";
import type { ResultadoPuntoVenta } from "#domain/punto-venta/funciones";
import { ofertaPosNueva } from "#domain/punto-venta/ofertaEditada";
import { efectivoEsperado, type SesionCaja } from "#domain/punto-venta/turno";
import { DIA_MS, diaEnBogota } from "#domain/tiempo";
import { forThisFile } from "../server/testing/forThisFile";
import { DERECHOS_DE_CAJERO } from "../server/testing/mostrador";
import { moveServerClock } from "../server/testing/moveServerClock";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { clienteId } from "./entregas/empresa";
import { entrar, ponerClave } from "./ingresar";
import { boton } from "./pantalla";
import {
  abrirCaja,
  abrirOperacion,
  atender,
  cerrarPuestos,
  cobrarEnEfectivo,
  elegirCliente,
  escanear,
  leer,
  ofrecer,
  recogerImpresos,
  sentarse,
  tocar,
  totalDeVenta,
} from "./punto-venta/caja";
import { CLAVE, fundarTienda } from "./punto-venta/tienda";

/** Several people around the same tills: each sees what the others have done, without asking. */

const server = await forThisFile(startTestServer);
const browser = await forThisFile(launchBrowser);
const tienda = await fundarTienda(server);
afterAll(() => cerrarPuestos());

/** The second till, which the supervisor sets up in the first test. */
async function cajaDelFondo(): Promise<string> {
  // The id is not chosen by the test, so the till is found by the name that the supervisor typed.
  const cajas = await server.host().store.query({ collection: "pos_cajas" });
  return cajas.find(({ data }) => data.nombre === "Mostrador del fondo")?.id ?? "";
}

test("whoever waits for a till sees it free, and a supervisor sets up another one from hers", async () => {
  const cajera = await atender(browser, tienda, tienda.cajera);
  // Two notes of 50,000 make a base of 100,000. The same sum is counted at the closing and again
  // by whoever takes over, so a correct count leaves no difference.
  await abrirCaja(cajera, { "$ 50.000,00": 2 });

  // This page is opened while the till is taken and is not reloaded in this test. Each later
  // change on it, free, taken again, a second till, has to arrive by itself.
  const espera = await atender(browser, tienda, tienda.otroCajero);
  await espera.getByText("Caja ocupada por otro cajero").waitFor();
  await abrirOperacion(cajera, "Arqueo y cierre");
  await cajera.getByLabel("Efectivo contado").fill("100.000");
  // This choice leaves the till waiting for a successor after the closing, which is why the other
  // page is then offered "Recibir turno".
  await cajera.getByLabel("Al terminar el cierre").selectOption("Entregar turno a otro cajero");
  await boton(cajera, "Confirmar cierre").click();
  await boton(espera, "Recibir turno").waitFor();
  await leer(cajera, "Caja cerrada y arqueo registrado.");
  await cajera.getByText("Si nadie viene, un supervisor cancela el relevo.").waitFor();

  const supervisora = await atender(browser, tienda, tienda.supervisora);
  await boton(supervisora, "Recibir turno").click();
  await supervisora.getByText("Confirmo que recibí y conté").click();
  // The button that opens the dialog and the one that confirms it have the same name; last() takes
  // the one in the dialog. Nothing has been counted yet, so the question that follows names the
  // full 100,000 as missing.
  await boton(supervisora, "Recibir turno").last().click();
  const pregunta = supervisora.getByRole("alertdialog");
  await pregunta.getByText("faltan $ 100.000,00").waitFor();
  // Cancels only the question. The dialog with the count stays open beneath it, and the two notes
  // are entered there.
  await boton(supervisora, "Cancelar").last().click();
  await supervisora.getByRole("dialog").getByLabel("Cantidad de $ 50.000,00").fill("2");
  await boton(supervisora, "Recibir turno").last().click();
  await leer(supervisora, "Operación de caja confirmada.");
  // He was offered the shift a moment ago; now that she has taken it, his page has to withdraw the
  // offer.
  await espera.getByText("Caja ocupada por otro cajero").waitFor();

  await boton(supervisora, "Configurar cajas").click();
  await supervisora.getByRole("heading", { name: "Cajas POS" }).waitFor();
  await boton(supervisora, "Nueva caja").click();
  await supervisora.getByLabel("Nombre de caja").fill("Mostrador del fondo");
  // Counted from zero, so this takes the second entry of the list, whatever the account is called.
  await supervisora.getByLabel("Cuenta de efectivo").selectOption({ index: 1 });
  await supervisora.getByText("Imprimir al confirmar el cobro").scrollIntoViewIfNeeded();
  await boton(supervisora, "Información de las opciones de configuración").click();
  const ayuda = supervisora.getByText("Miden ventas confirmadas");
  // The form was scrolled down before the help was opened. The rectangle is measured from the top
  // of the window, so help that opened at the head of the form, out of sight, would give a small
  // or negative number; more than 60 pixels is required.
  expect(await ayuda.evaluate((texto) => texto.getBoundingClientRect().top > 60)).toBe(true);
  await boton(supervisora, "Información de las opciones de configuración").click();
  const secciones = supervisora.getByRole("navigation", { name: "Secciones de configuración de caja" });
  await secciones.getByRole("button", { name: "Medios de pago" }).click();
  // The help was closed above and is opened again in another section, because its text has to
  // follow the section that is shown.
  await boton(supervisora, "Información de las opciones de configuración").click();
  await supervisora.getByText("Permite cobrar en efectivo a cajeros").waitFor();
  await boton(supervisora, "Guardar configuración").click();
  await leer(supervisora, "Operación de caja confirmada.");
  await boton(supervisora, "Volver a la caja").click();
  // Setting up another till must not have cost her the shift she holds at the first one.
  await supervisora.getByText("Turno abierto · Sara Pinto").waitFor();

  // A click on the name of the current till opens the list of tills, where the new one has to be.
  await espera.getByText("Mostrador principal").click();
  await espera.getByText("Mostrador del fondo").waitFor();
});

test("what somebody else does at a register is seen by whoever works there, and by whoever looks at its history", async () => {
  const page = await atender(browser, tienda, tienda.supervisora);
  await boton(page, "Resumen del turno").click();
  const esperado = page.getByRole("region", { name: "Resumen del turno" }).getByText("Efectivo esperado");
  // The amount stands beside its label, so it is looked for in the label's parent. The 100,000 is
  // what she counted when she took over.
  await esperado.locator("..").getByText("$ 100.000,00").first().waitFor();
  // Taken out by the administrator through the server and not on her page: 100,000 less 40,000
  // leaves the 60,000 that her open summary must show next.
  await tienda.llamar(tienda.admin, "operarPuntoVenta", {
    accion: "MOVIMIENTO",
    requestId: randomUUID(),
    cajaId: tienda.cajaId,
    tipo: "RETIRO",
    importe: 40_000,
    motivo: "Al banco",
    contrapartida: "1110",
  });
  await esperado.locator("..").getByText("$ 60.000,00").waitFor();
  await boton(page, "Resumen del turno").click();

  const espera = await atender(browser, tienda, tienda.otroCajero);
  // Closes the list of tills that the first test left open on this page.
  await espera.keyboard.press("Escape");
  await boton(espera, "Historial").click();
  await espera.getByRole("row", { name: /RETIRO Al banco/ }).waitFor();
});

test("a cashier who is given a till sees it at once, and counts its cash although he has lost it since", async () => {
  const nuevo = await server.addPerson({
    userId: "nelson",
    roleId: "cajero",
    profile: { displayName: "Nelson Ruiz", accesoPos: { activo: true, todasCajas: false, cajas: [] } },
  });
  await ponerClave(server, CLAVE, nuevo);
  const cajaId = await cajaDelFondo();
  // Saves the cashier with the given list in place of the former one: a list with the id gives him
  // the till, an empty one takes it away.
  const darCajas = (cajas: readonly unknown[]) =>
    tienda.llamar(tienda.admin, "operarPuntoVenta", {
      accion: "GUARDAR_CAJERO",
      requestId: randomUUID(),
      usuarioId: "nelson",
      username: "nelson",
      displayName: "Nelson Ruiz",
      roleId: "cajero",
      accesoPos: { activo: true, todasCajas: false, cajas },
    });
  const page = await atender(browser, tienda, nuevo);
  await page.getByText("No hay cajas configuradas.").waitFor();
  await darCajas([cajaId]);
  // Opened without any notes, so 0 is the right count at the closing.
  await abrirCaja(page);
  // The till is taken from him in the middle of his shift. He must still be able to count and
  // close it, and only after that does it disappear from his page.
  await darCajas([]);
  await abrirOperacion(page, "Arqueo y cierre");
  await page.getByLabel("Efectivo contado").fill("0");
  await boton(page, "Confirmar cierre").click();
  await leer(page, "Caja cerrada y arqueo registrado.");
  await page.getByText("No hay cajas configuradas.").waitFor();
});

test("whoever works in the office and at the till goes to and fro", async () => {
  const recepcion = await server.addPerson({
    userId: "rita",
    roleId: "oficina",
    rol: { nombre: "Recepción" },
    permissions: [...DERECHOS_DE_CAJERO, "pedidos:ver", "clientes:ver"],
  });
  await ponerClave(server, CLAVE, recepcion);
  const page = await entrar(browser, server, "Administrativo", { usuario: "rita", clave: CLAVE });
  const irALaCaja = () => boton(page, "Punto de venta").click();
  await irALaCaja();
  await page.getByRole("heading", { name: "Punto de venta" }).waitFor();
  // Goes back and forth by two ways, the browser's history and the page's own button. The reload
  // in between checks that the till has an address of its own, and that going back still leads to
  // the office afterwards.
  await page.goBack();
  await irALaCaja();
  await page.reload();
  await page.getByRole("heading", { name: "Punto de venta" }).waitFor();
  await page.goBack();
  await page.getByText("Hola, ").waitFor();
  // The office's first view has none on a wide window.
  await page.getByRole("banner").waitFor({ state: "detached" });
  await irALaCaja();
  await boton(page, "Volver a la oficina").click();
  await page.getByText("Hola, ").waitFor();
  // This page was opened with entrar and not with atender, so the test closes it itself.
  await page.context().close();
});

test("a new client of the till gets any seller, and the browser's back button leads from his form to the sale", async () => {
  const page = await atender(browser, tienda, tienda.otroCajero);
  await boton(page, "Venta").click();
  await boton(page, "Nuevo cliente").click();
  await page.getByLabel("Vendedor").selectOption("Carlos Ramírez");
  // Something has to be filled in, so that going back has something to lose and asks for
  // confirmation first.
  await page.getByLabel("Código").fill("N1");
  await page.goBack();
  await boton(page, "Confirmar").click();
  await page.getByText("Comienza una venta").waitFor();
});

test("at a register without a client of its own, whoever buys can be named after the first product", async () => {
  const cajaId = await cajaDelFondo();
  const ventas = { clientePredeterminadoId: "" };
  const { store } = server.host();
  await store.commit(async (tx) => tx.merge("pos_cajas", cajaId, { configuracion: { ventas } }));
  const page = await atender(browser, tienda, tienda.otroCajero);
  await page.reload();
  // The first click opens the list of tills from the name of the current one, the second changes
  // over.
  await page.getByText("Mostrador principal").click();
  await page.getByText("Mostrador del fondo").click();
  await abrirCaja(page);
  // Scanned before anybody is named as the buyer. The product has to stay in the sale while the
  // page asks for a client.
  await escanear(page, "7702005");
  await page.getByText("selecciona un cliente registrado").waitFor();
  await elegirCliente(page, "Doña Rosa");
  await cobrarEnEfectivo(page, "5.000");
  await leer(page, "Venta confirmada");

  // While he counts, the office closes his shift and opens the next one: his count belongs to neither.
  await abrirOperacion(page, "Arqueo y cierre");
  // Deliberately not the 4,200 that the administrator counts below: the sale brought in 4,200, and
  // this unfinished count must not end up in any shift.
  await page.getByLabel("Efectivo contado").fill("4.000");
  const operar = (solicitud: object) =>
    tienda.llamar(tienda.admin, "operarPuntoVenta", {
      requestId: randomUUID(),
      cajaId,
      ...solicitud,
    });
  await operar({ accion: "CERRAR", contado: 4_200, observacion: "", paraRelevo: false, baseConservar: 0 });
  const terminado = page.getByRole("dialog").getByText("Este turno ya se cerró.");
  await terminado.waitFor();
  await operar({ accion: "ABRIR", base: 0, aceptarRelevo: false });
  // Waits until the new shift has reached the page. Only then does it mean something that the
  // notice about the ended one is still there, since count() looks once and does not wait.
  await page.getByText("Caja ocupada por otro cajero").waitFor();
  expect(await terminado.count()).toBe(1);
  // Closes the dialog, because later tests go on with this page.
  await page.keyboard.press("Escape");
});

test("whoever scans before a till is there hears what is on its way, not that something is missing", async () => {
  const soltar: { [que: string]: () => void } = {};
  const retener = async (pagina: Page, que: RegExp, nombre: string) => {
    // The function given to a Promise runs at once, so the release is stored under its name before
    // the first request can be held.
    const suelto = new Promise<void>((resolve) => {
      soltar[nombre] = resolve;
    });
    await pagina.route(que, async (ruta) => {
      // Holds each matching request until the release. A promise stays resolved, so requests that
      // come afterwards pass without delay.
      await suelto;
      await ruta.continue();
    });
  };
  // A page of its own and not one that is already seated, because the requests have to be held
  // before the page first asks for its data. The test closes it again at the end.
  const { page, cerrar } = await sentarse(browser, tienda, tienda.cajera, {
    async preparar(pagina) {
      await retener(pagina, /productos/, "productos");
      await retener(pagina, /\/call$/, "caja");
    },
  });
  await page.getByText("Venta de mostrador · Conectado").waitFor();
  await escanear(page, "7702005000017");
  await leer(page, "La caja todavía está cargando.");
  // The till is released first and the products later, so the two reasons for waiting can be told
  // apart. The wait on the next line makes sure that the till has arrived before the second scan.
  soltar.caja?.();
  await page.getByText("Cargando catálogo de productos...").waitFor();
  await escanear(page, "7702005000017");
  await leer(page, "El catálogo de productos todavía está cargando.");
  soltar.productos?.();
  await page.getByText("Leche entera").waitFor();
  await cerrar();
});

test("a client who is switched off at the till leaves his goods there for whom the cashier names", async () => {
  const page = await atender(browser, tienda, tienda.supervisora);
  await elegirCliente(page, "El Vergel");
  await escanear(page, "7702005");
  await page.getByLabel("Cantidad de Leche entera", { exact: true }).waitFor();
  // Switched off in the store while his goods are in the sale on the supervisor's page.
  await server.host().store.commit(async (tx) => tx.merge("clientes", clienteId(0), { activo: false }));
  await page.getByText("ya no está activo como cliente").waitFor();
  await boton(page, "Cobrar venta").click();
  // Charging is refused until somebody else is named, but the milk scanned above stays where it
  // is.
  await leer(page, "Elige quién compra");
  // Also by his name he is nobody, and not one client who collects what all of them buy.
  await elegirCliente(page, "Consumidor final");
  await page.getByText("Mostrador · Consumidor final").waitFor();
  await cobrarEnEfectivo(page, "5.000");
  await leer(page, "Venta confirmada");
  const ventas = await server.host().store.query({ collection: "pedidos" });
  // The total of 4,200 is one milk, so the goods were carried over from the first client. Earlier
  // tests have left sales of their own in the store, hence only a search for this one.
  expect(ventas.map(({ data }) => [data.clienteId, data.total])).toContainEqual(["MOSTRADOR", 4_200]);
  // No count of invoices may be kept on the client that stands for everybody at the counter.
  expect(await tienda.leer("clientes", "MOSTRADOR")).not.toHaveProperty("numeroFacturas");
});

test("prices that were chosen for one customer are named before the next one pays", async () => {
  const ponerListas = (...nombres: string[]) =>
    server.host().store.commit(async (tx) => {
      // The id is the name in small letters, so "Mayoristas" becomes mayoristas, the key under
      // which the milk gets its price below. The whole document is replaced each time: a name that
      // is left out is a list that has been deleted.
      const items = nombres.map((nombre) => ({ id: nombre.toLowerCase(), nombre, activa: true }));
      tx.set("configuracion", "listasPrecios", { items });
    });
  await ponerListas("General", "Mayoristas");
  await server.host().store.commit(async (tx) => {
    tx.merge("productos", "LEC-1L", { precios: { mayoristas: { precio_base: 3_900 } } });
  });
  const page = await atender(browser, tienda, tienda.supervisora);
  await page.reload();
  await boton(page, "Lista de precios de la venta").click();
  await page.getByText("Mayoristas").click();
  // The list is chosen once, before the loop. The second round shows that it is still chosen for
  // the next customer, and that the dialog names it for him too.
  for (const _cliente of ["el que la pidió", "el siguiente"]) {
    await page.getByText("Esta lista sigue elegida hasta que la cambies.").waitFor();
    await escanear(page, "7702005");
    await boton(page, "Cobrar venta").click();
    await page.getByRole("dialog").getByText("Precios: Mayoristas").waitFor();
    await page.getByLabel("Efectivo recibido").fill("3.900");
    await page.getByRole("button", { name: /^Confirmar cobro/ }).click();
    await leer(page, "Venta confirmada");
  }
  // The office deletes it in the middle of a sale.
  await escanear(page, "7702005");
  // Writes the lists without Mayoristas while a milk at that price is in the sale. The page has to
  // ask for another list.
  await ponerListas("General");
  await page.getByText("La lista de esta venta ya no existe. Elige otra.").waitFor();
  await boton(page, "Lista de precios de la venta").click();
  await page.getByText("General").click();
  await boton(page, "Cobrar venta").click();
  // Waits for the dialog to be there first. The count on the next line does not wait and would
  // also find nothing in a dialog that has not opened yet.
  await page.getByRole("dialog").getByText("Total de la venta").waitFor();
  expect(await page.getByText("Precios: ").count()).toBe(0);
  await page.keyboard.press("Escape");
  await boton(page, "Vaciar venta").click();
});

test("the till tells the discount of the receipt, also with a combo, and shows no offer that is used up", async () => {
  const page = await atender(browser, tienda, tienda.supervisora);
  // One use a day: the single sale with this offer further down uses it up.
  await tienda.llamar(tienda.admin, "operarPuntoVenta", {
    accion: "GUARDAR_OFERTA_POS",
    requestId: randomUUID(),
    revision: 0,
    ...ofertaPosNueva(Date.now()),
    nombre: "El primero del día",
    clase: "DESCUENTO",
    skus: ["PAN-MOL"],
    porcentaje: 20,
    maxDia: 1,
  });
  await tienda.llamar(tienda.admin, "operarPuntoVenta", {
    accion: "GUARDAR_OFERTA_POS",
    requestId: randomUUID(),
    revision: 0,
    ...ofertaPosNueva(Date.now()),
    nombre: "Onces para dos",
    clase: "COMBO",
    componentes: [
      { sku: "CHO-CO", cantidad: 1 },
      { sku: "PAN-MOL", cantidad: 1 },
    ],
    precioCombo: 10_000,
    maxDia: 5,
  });
  // Takes away the receipts printed so far, so that the first one collected after a sale is the
  // one of that sale.
  await recogerImpresos(page);
  // A combo is a sale by itself, also where the server has to be asked whether there are any left.
  await ofrecer(page, "Onces para dos");
  await cobrarEnEfectivo(page, "10.000");
  await leer(page, "Venta confirmada");
  await recogerImpresos(page);
  // Beside a discount on the whole sale it is still there, whichever was chosen first.
  await tocar(page, "Leche entera");
  await ofrecer(page, "Desayuno");
  await ofrecer(page, "Todo el día -5 %");
  // The five per cent applies to the milk alone: 4,200 × 0.95 is 3,990, and with the combo's fixed
  // 15,000 the sale comes to 18,990.
  expect(await totalDeVenta(page)).toBe(4_200 * 0.95 + 15_000);
  expect(await page.getByText("Desayuno · Aplicada").count()).toBe(1);
  await cobrarEnEfectivo(page, "20.000");
  await leer(page, "Venta confirmada");
  await recogerImpresos(page);
  await tocar(page, "Pan de molde");
  await ofrecer(page, "El primero del día");
  await ofrecer(page, "Desayuno");
  // Twenty per cent off the bread: 7,450 less 1,490 is 5,960, and with the combo 20,960. The same
  // 1,490 has to stand on the screen and on the receipt, which writes it with another minus sign
  // and without decimals.
  expect(await totalDeVenta(page)).toBe(7_450 * 0.8 + 15_000);
  await page.getByText("−$ 1.490,00").waitFor();
  await cobrarEnEfectivo(page, "50.000");
  await leer(page, "Venta confirmada");
  const [recibo] = await recogerImpresos(page);
  expect(recibo?.texto).toContain("DESCUENTO: -$ 1.490");
  await tocar(page, "Pan de molde");
  // Waits for an offer that does appear for this bread, so that the absence checked next is not
  // just a page that has not drawn its offers yet.
  await page.getByText("Chocolate -10 %").waitFor();
  await expect.poll(() => page.getByText("El primero del día").count()).toBe(0);

  // One that ends while it is in the sale can be taken back, and the sale goes on without it.
  await ofrecer(page, "Todo el día -5 %");
  expect(await totalDeVenta(page)).toBe(7_450 * 0.95);
  const { store } = server.host();
  // The offer chosen above is found by its class, the only thing the test needs to know about how
  // it was stored.
  const dia = (await store.query({ collection: "pos_ofertas" })).find(
    ({ data }) => data.clase === "MADRUGON",
  );
  await store.commit(async (tx) => tx.merge("pos_ofertas", dia?.id ?? "", { activo: false, revision: 9 }));
  await boton(page, "Todo el día -5 % · No disponible").waitFor();
  // The sale cannot be charged while the ended offer is marked in it. A second click on the offer
  // takes it out, and the bread is then sold at its full 7,450.
  await boton(page, "Cobrar venta").click();
  await leer(page, "Ajusta la venta o desmárcala antes de cobrar.");
  await boton(page, "Todo el día -5 % · No disponible").click();
  await cobrarEnEfectivo(page, "10.000");
  await leer(page, "Venta confirmada");
});

test("the history of a till reaches its first movement, and an old sale is printed from there", async () => {
  const { store } = server.host();
  // Any sale will do: the oldest movement made below points to it, so that there is a real receipt
  // to print.
  const [venta] = await store.query({ collection: "pedidos", limit: 1 });
  await store.commit(async (tx) => {
    for (let n = 0; n < 300; n += 1) {
      // One movement a minute from the start of 2 January 2025, UTC. Number 0 is the oldest and
      // the only one that is a sale, so its print button can be reached only when the history has
      // been loaded to its end.
      const minuto = new Date(Date.UTC(2025, 0, 2) + n * 60_000).toISOString();
      tx.create("pos_movimientos", `viejo-${n}`, {
        cajaId: tienda.cajaId,
        cajaNombre: "Mostrador principal",
        sesionId: "s0",
        tipo: n === 0 ? "VENTA" : "INGRESO",
        fecha: minuto,
        importe: 1_000 + n,
        usuarioId: "caro",
        usuarioNombre: "Carolina Mesa",
        ...(n === 0 && { pedidoId: venta?.id ?? "", facturaNum: "FV-PRIMERA" }),
      });
    }
  });
  const [turno] = await store.query({
    collection: "pos_sesiones",
    filters: [{ field: "usuarioId", operator: "==", value: tienda.supervisora.userId }],
  });
  // Nobody has closed it since a Friday.
  await store.commit(async (tx) =>
    tx.merge("pos_sesiones", turno?.id ?? "", { openedAt: "2026-10-02T08:00:00.000-05:00" }),
  );
  const page = await atender(browser, tienda, tienda.supervisora);
  await page.reload();
  await page.getByText("Desde 02/10/2026 08:00").waitFor();
  await boton(page, "Historial").click();
  const anteriores = boton(page, "Cargar movimientos anteriores");
  for (let pagina = 0; pagina < 5; pagina += 1) {
    // The rows are counted before the click, so that the poll sees them grow and each round has
    // really brought something.
    const filas = await page.locator("tbody tr").count();
    await anteriores.click();
    await expect.poll(() => page.locator("tbody tr").count()).toBeGreaterThan(filas);
  }
  // The button has to go when nothing older is left. The first page and five more must therefore
  // hold the whole history.
  await expect.poll(() => anteriores.count()).toBe(0);
  // More than the 300 made here, since the movements of the earlier tests belong to the same till.
  expect(await page.locator("tbody tr").count()).toBeGreaterThan(300);
  await boton(page, "Imprimir FV-PRIMERA").click();
  const [recibo] = await recogerImpresos(page);
  expect(recibo?.texto).toContain("TOTAL:");
});

test("whoever takes a customer's money hears at once what stands in its way, and not that it costs more by now", async () => {
  const page = await atender(browser, tienda, tienda.supervisora);
  await boton(page, "Venta").click();
  const cambiarLeche = (data: { [campo: string]: Json }) => {
    // Changes the product by the server's ordinary "write" request, with the administrator's
    // token, and not in the store directly.
    const write = { type: "merge", collection: "productos", id: "LEC-1L", data } as const;
    return server.ask("write", { requestId: randomUUID(), writes: [write] }, tienda.admin.token);
  };
  // The price is part of the button's name. While this still finds the button, the customer is
  // being charged the 4,200 he was told.
  const confirmar = page.getByRole("button", { name: /^Confirmar cobro · \$ 4.200,00/ });
  const aviso = (texto: string) => page.getByRole("dialog").getByRole("alert").getByText(texto);
  await escanear(page, "7702005");
  await boton(page, "Cobrar venta").click();
  // Dearer and sold out in one write. The dialog has to name the missing stock, which stops the
  // sale, while the button keeps the old price.
  await cambiarLeche({ precios: { general: { precio_base: 4_900 } }, stock_disponible: 0 });
  await aviso("No hay existencias suficientes para Leche entera").waitFor();
  expect(await confirmar.isDisabled()).toBe(true);
  // Only the stock comes back; the price stays at 4,900, and the sale is still confirmed at 4,200
  // below.
  await cambiarLeche({ stock_disponible: 50 });
  await page.context().setOffline(true);
  await page.getByRole("dialog").getByText("Se necesita internet para confirmar").waitFor();
  await page.context().setOffline(false);
  // Playwright waits until the button can be pressed, so the page has time to notice that it is
  // connected again.
  await confirmar.click();
  await leer(page, "Venta confirmada");

  await escanear(page, "7702001");
  await boton(page, "Cobrar venta").click();
  const { cajaId } = tienda;
  const { sesion } = await tienda.llamar(tienda.admin, "operarPuntoVenta", { accion: "ESTADO", cajaId });
  // Closes with exactly the cash that the shift should hold, worked out from the server's own
  // state, so that the closing has no difference to explain.
  const contado = efectivoEsperado(sesion as unknown as SesionCaja) ?? 0;
  const cierre = { accion: "CERRAR", requestId: randomUUID(), cajaId, contado };
  await tienda.llamar(tienda.admin, "operarPuntoVenta", cierre);
  await aviso("El turno de esta caja se cerró.").waitFor();
  // The test ends with the dialog open, a product in the sale and the shift closed. The next one
  // begins by clearing up all three.
  expect(await boton(page, /^Confirmar cobro/).isDisabled()).toBe(true);
});

test("an offer that is taken away while a customer pays is still his, and nobody's after him", async () => {
  const page = await atender(browser, tienda, tienda.supervisora);
  await page.keyboard.press("Escape");
  await boton(page, "Vaciar venta").click();
  await abrirCaja(page);
  const operar = (solicitud: object) =>
    tienda.llamar(tienda.admin, "operarPuntoVenta", { requestId: randomUUID(), ...solicitud });
  const oferta = { ...ofertaPosNueva(Date.now()), nombre: "Leche al 10 %", skus: ["LEC-1L"], porcentaje: 10 };
  const { comercial } = await operar({ accion: "GUARDAR_OFERTA_POS", ...oferta });
  // The id is given by the server when the offer is saved. It is needed below to switch off this
  // same offer instead of creating a second one.
  const { id = "" } = (comercial as ResultadoPuntoVenta["comercial"])?.oferta ?? {};
  await escanear(page, "7702005");
  await ofrecer(page, "Leche al 10 %");
  // Read from the page and not worked out, because the milk's price was changed by an earlier
  // test. The button is then looked for with this very amount.
  const total = (await totalDeVenta(page)).toLocaleString("es-CO");
  await boton(page, "Cobrar venta").click();
  const confirmar = page.getByRole("button", { name: `Confirmar cobro · $ ${total},00` });
  await confirmar.waitFor();

  // The same offer at revision 1, now inactive, while the payment dialog is open on her page.
  await operar({ accion: "GUARDAR_OFERTA_POS", ...oferta, id, revision: 1, activo: false });
  // What was changed after it has arrived, and been taken back.
  const minimo = page.getByRole("dialog").getByText("El mínimo del POS para Leche entera es 1,5.");
  const leche = { accion: "GUARDAR_PRODUCTO_POS", ...productoPosNuevo("LEC-1L") };
  // There is one milk in the sale, less than 1.5, so the message must appear as soon as this
  // change reaches the page. Saving the product again at revision 1 brings back its former
  // minimum.
  await operar({ ...leche, minimo: 1.5 });
  await minimo.waitFor();
  await operar({ ...leche, revision: 1 });
  await minimo.waitFor({ state: "detached" });

  // The button is still found by the discounted total, so the customer pays what he was told.
  await confirmar.click();
  await leer(page, "Venta confirmada");
  // Back at the empty sale, the offer must be gone for the next customer.
  const ofertas = page.getByRole("group", { name: "Ofertas exclusivas del POS" });
  await ofertas.getByText("Leche al 10 %").waitFor({ state: "detached" });
});

/** The last one: its page would take a while to hear that the clock was set back. */
test("an offer that ends while a customer looks for his money is still his, and nobody's after him", async () => {
  const page = await atender(browser, tienda, tienda.supervisora);
  // Start and end are the same day, so the offer is valid now and over once the server's clock is
  // a day ahead.
  const hoy = diaEnBogota(Date.now());
  const oferta = { nombre: "Solo hoy", clase: "DESCUENTO", skus: ["LEC-1L"], porcentaje: 50 };
  const operar = (solicitud: object) =>
    tienda.llamar(tienda.admin, "operarPuntoVenta", { requestId: randomUUID(), ...solicitud });
  await operar({
    accion: "GUARDAR_OFERTA_POS",
    ...ofertaPosNueva(Date.now()),
    ...oferta,
    fecha_inicio: hoy,
    fecha_fin: hoy,
  });
  await escanear(page, "7702005");
  await ofrecer(page, "Solo hoy");
  // The total with half the price taken off, as it must still stand on the button after the day
  // has changed.
  const mitad = (await totalDeVenta(page)).toLocaleString("es-CO");
  await boton(page, "Cobrar venta").click();
  const confirmar = page.getByRole("button", { name: `Confirmar cobro · $ ${mitad},00` });
  await confirmar.waitFor();
  moveServerClock(DIA_MS);
  try {
    // The wait is set up before the movement is sent; otherwise the answer could come before
    // anybody listens for it. It looks for the page's own request for the till's state, which
    // follows the movement.
    const sabeLaHora = page.waitForResponse((una) => una.request().postData()?.includes("ESTADO") === true);
    const ingreso = { tipo: "INGRESO", importe: 1_000, motivo: "Monedas", contrapartida: "1110" };
    await operar({ accion: "MOVIMIENTO", cajaId: tienda.cajaId, ...ingreso });
    await sabeLaHora;
    // By now the page has had an answer from a server that is already in the next day, and the
    // sale still has to go through at the price shown.
    await confirmar.click();
    await leer(page, "Venta confirmada");
    const ofertas = page.getByRole("group", { name: "Ofertas exclusivas del POS" });
    await ofertas.getByText("Solo hoy").waitFor({ state: "detached" });
  } finally {
    // The argument is a distance from the real time and not a further step, so 0 brings the clock
    // back. It stands in finally so that a failed test does not leave it moved.
    moveServerClock(0);
  }
});
