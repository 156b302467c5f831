/*
 * Drives a delivery person's phone through his routes and compares the outcome with the company's
 * documents. Each test starts its own server and company with abrirDia, sends orders out with
 * despachar and then takes a phone; afterEach closes the phone and the server, while the browser
 * is shared. The phone reaches the server over telefono.red, which a test can cut and restore.
 * Beside a full day of eight doors, the tests cover lost answers, a route read without signal, a
 * page that must not move under the thumb and amounts that must be readable whole.
 */
import type { Page, Route } from "playwright-core";
import { afterEach, expect, test } from "vitest";
import { SIN_VENCIMIENTO } from "#domain/fidelizacion/registros";
import { relacionesRotas } from "../server/demo/relaciones/relaciones";
import { forThisFile } from "../server/testing/forThisFile";
import { saldoDeCuenta } from "../server/testing/saldoDeCuenta";
import { startTestServer, type TestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { ensordecer } from "./copias/red";
import { clienteId, type Empresa, EXISTENCIAS, fundarEmpresa, PRODUCTOS, type Sku } from "./entregas/empresa";
import { DIEZ_MIL_MENOS, inscribirConPuntos } from "./entregas/fidelizacion";
import {
  entregar,
  iniciarRuta,
  noEntregar,
  prepararEntrega,
  retomarEntrega,
  type Telefono,
  tarjeta,
  tomarTelefono,
} from "./entregas/telefono";
import { estaALaVista, responder, soloCifras } from "./pantalla";

/** A delivery person's day on his phone, and what the company's books say in the evening. */

let server: TestServer;
let empresa: Empresa;
let telefono: Telefono;

const browser = await forThisFile(launchBrowser);

/**
 * The server is assigned before the company is founded, so that afterEach can stop it even if the
 * founding fails.
 */
async function abrirDia(): Promise<void> {
  server = await startTestServer();
  empresa = await fundarEmpresa(server);
}
afterEach(async () => {
  await telefono?.cerrar();
  await server?.stop();
});

/** A client who has turned his points into ten thousand pesos off his next order. */
async function darCupon(cliente: string): Promise<string> {
  // The account that counts one coupon and the coupon itself are written in one commit, so neither
  // is there without the other. The code that comes back goes to facturar with the order.
  await server.host().store.commit(async (tx) => {
    inscribirConPuntos(tx, cliente, { cupones: 1 });
    tx.set("fidelizacion_cupones", "TENDERO100", {
      id: "TENDERO100",
      codigo: "TENDERO100",
      clienteId: cliente,
      programaId: "tendero",
      recompensa: DIEZ_MIL_MENOS,
      puntos: 100,
      estado: "DISPONIBLE",
      vence: SIN_VENCIMIENTO,
      pedidoId: "",
      descuentoAplicado: 0,
    });
  });
  return "TENDERO100";
}

/** What he may earn today stands over his next client. */
async function darIncentivos(...titulos: readonly string[]): Promise<void> {
  const items = titulos.map((title) => ({
    id: title,
    title,
    metricType: "DELIVERIES_COMPLETED",
    assignedUserId: "ALL",
    startDate: "2020-01-01",
    endDate: "2099-12-31",
    bonusAmount: 120_000,
  }));
  // The list is always written to the same document, so new titles take the place of the earlier
  // ones.
  await server.host().store.commit(async (tx) => tx.set("configuracion", "incentivosLista", { items }));
}

const precio = (sku: Sku) => PRODUCTOS[sku].precio;

test("a whole day of eight orders leaves goods, money, debts, points and pay right", async () => {
  await abrirDia();
  const fidelizacionCupon = await darCupon(clienteId(6));
  // The position in this list is also the number of the client. So pedidos[4] is the order of La
  // 37, the one invoiced with credit, and clienteId(6) is San Simón, who has the coupon.
  const pedidos = [
    await empresa.facturar(clienteId(0), [
      ["ARZ-500", 3],
      ["CAF-250", 4],
    ]),
    await empresa.facturar(clienteId(1), [
      ["ARZ-500", 5],
      ["PAN-1K", 10],
    ]),
    await empresa.facturar(clienteId(2), [["ACE-900", 2]]),
    await empresa.facturar(clienteId(3), [["ARZ-500", 1]]),
    await empresa.facturar(clienteId(4), [["ACE-900", 4]], { creditoUsar: true }),
    await empresa.facturar(clienteId(5), [["CAF-250", 6]]),
    await empresa.facturar(clienteId(6), [["ARZ-500", 2]], { fidelizacionCupon }),
    await empresa.facturar(clienteId(7), [["PAN-1K", 8]]),
  ];
  const manifiestoId = await empresa.despachar(pedidos);
  await darIncentivos("Entregas sin novedad", "Cien entregas en el mes");
  telefono = await tomarTelefono(browser, empresa);
  const { page } = telefono;
  await iniciarRuta(page);
  await page.getByText("Cien entregas en el mes").waitFor();
  for (const dato of ["Supermercado El Vergel", "$209.800"]) {
    expect(await estaALaVista(tarjeta(page, "El Vergel").getByText(dato)), dato).toBe(true);
  }

  await prepararEntrega(page, "El Vergel", { efectivo: 209_800 });
  // Turned to its side and back, it still holds the delivery.
  for (const [width, height] of [
    [844, 390],
    [375, 740],
  ] as const) {
    await page.setViewportSize({ width, height });
    // The page may take on its new size after the call has returned, and the heading must be
    // looked for in the new layout.
    await page.waitForFunction((ancho) => innerWidth === ancho, width);
    await page.getByRole("heading", { name: "Califique el servicio" }).waitFor();
  }
  // The phone's back button leaves a delivery, not the application.
  await page.goBack();
  // One step back leads from the rating to the step before it, and another to the queue. What was
  // entered must survive both, for retomarEntrega finishes this same delivery without entering it
  // again.
  await page.getByRole("button", { name: "CONTINUAR" }).waitFor();
  await page.goBack();
  await page.getByRole("heading", { name: "Pedidos en cola" }).waitFor();

  // Whole, in cash, as it was entered.
  const completo = 3 * precio("ARZ-500") + 4 * precio("CAF-250");
  // Three packs of rice at 52.000 and four of coffee at 13.450 are 156.000 + 53.800.
  await retomarEntrega(page, "El Vergel", "COBRAR 209.800");
  // Two packs short, by transfer.
  const parcial = 3 * precio("ARZ-500") + 10 * precio("PAN-1K");
  await entregar(page, "Doña Rosa", { cantidades: { Arroz: 3 }, transferencia: parcial }, "COBRAR 225.000");
  // Whole, some of each.
  const mixto = 2 * precio("ACE-900");
  const enLosDos = { efectivo: 100_000, transferencia: mixto - 100_000, estrellas: 3 };
  await entregar(page, "La Esquina", enLosDos, "COBRAR 237.000");
  await noEntregar(page, "Los Ángeles", "Anular", "Cliente Desiste del Pedido");
  // On credit, with a first payment.
  const aCredito = 4 * precio("ACE-900");
  const pregunta = "Registrar entrega a crédito · Recaudo 74.000";
  // The order is worth 474.000, so the 74.000 paid at the door leave a debt of 400.000.
  await entregar(page, "La 37", { efectivo: 74_000 }, pregunta);
  await noEntregar(page, "Punto Frío", "Reenvío", "Local Cerrado");
  // With the reward that the client has redeemed.
  const conPremio = 2 * precio("ARZ-500") - 10_000;
  await entregar(page, "San Simón", { efectivo: conPremio }, "COBRAR 94.000");
  // Refused at the door, product by product.
  await entregar(page, "Trigo y Miel", { cantidades: { Panela: 0 } }, "COBRAR 0");

  // Cash is 209.800 + 100.000 + 74.000 + 94.000 = 477.800, and transfers are 225.000 + 137.000 =
  // 362.000. San Simón's 94.000 are two packs of rice less the coupon.
  const efectivo = completo + 100_000 + 74_000 + conPremio;
  const transferencia = parcial + mixto - 100_000;
  const cierre = page.getByText("Ruta finalizada").locator("..");
  // After the eight doors come four whole deliveries and one that was short. The next two figures,
  // 1 and 2, are the three doors that brought no money: Los Ángeles, Punto Frío and Trigo y Miel.
  // The last is the money, 839.800.
  expect((await cierre.getByRole("definition").allInnerTexts()).map(soloCifras)).toEqual([
    8,
    4,
    1,
    1,
    2,
    efectivo + transferencia,
  ]);
  await page.getByRole("button", { name: "Cerrar jornada" }).click();
  await responder(page, "¿Finalizar la jornada?", "Confirmar");
  await responder(page, "Jornada finalizada.", "Entendido");
  await page.getByText("Sin rutas asignadas").waitFor();

  // Counts what is still out of the stock in the evening. Of eleven packs of rice sent, two
  // refused by Doña Rosa and the one of Los Ángeles are back, which leaves 8; the eight panelas of
  // Trigo y Miel are back too.
  const salieron: Record<Sku, number> = {
    "ARZ-500": 3 + 3 + 2,
    "ACE-900": 2 + 4,
    "PAN-1K": 10,
    // What is to be tried again stays on the truck.
    "CAF-250": 4 + 6,
  };
  for (const [sku, unidades] of Object.entries(salieron)) {
    const { stock_disponible } = await empresa.leer("productos", sku);
    expect({ sku, unidades: EXISTENCIAS - Number(stock_disponible) }).toEqual({ sku, unidades });
  }
  // Cash is booked to 1105 and transfers to 1110; checking them apart shows a mistake between them
  // that the sum would hide.
  expect(await dineroEn("1105")).toBe(efectivo);
  expect(await dineroEn("1110")).toBe(transferencia);
  expect(await empresa.leer("cartera_facturas", pedidos[4] ?? "")).toMatchObject({
    saldoPendiente: aCredito - 74_000,
  });
  // The rate for the route, 2 % of the money, and 1,500 for each of eight doors with 5,000 for their distances.
  const pago = 35_000 + Math.round((efectivo + transferencia) * 0.02) + 8 * 1500 + 5000;
  // 2 % of 839.800 is 16.796, so the pay is 35.000 + 16.796 + 12.000 + 5.000 = 68.796. The
  // delivery that was short counts half: 4.5 of 8 is 56.25 %, rounded to 56.
  expect(await empresa.leer("manifiestos_entrega", manifiestoId)).toMatchObject({
    estado: "FINALIZADO",
    tarifaBase: pago,
    recaudoTotal: efectivo + transferencia,
    porcentajeEfectividad: Math.round(((4 + 0.5) / 8) * 100),
  });
  const cuenta = await empresa.leer("fidelizacion_cuentas", `tendero_${clienteId(6)}`);
  // Points come from what was paid after the discount, one for each full thousand: 94.000 gives
  // 94.
  expect(cuenta.lotes).toMatchObject([{ puntos: Math.floor(conPremio / 1000) }]);
  const hitos = await server.host().store.query({ collection: "registros_rastreo" });
  // Each order leaves one mark, also those that were refused or not delivered. Both sides are
  // sorted, for the order of the marks doesn't matter here.
  expect(hitos.map(({ data }) => data.pedidoId).sort()).toEqual([...pedidos].sort());
  expect(await relacionesRotas(server.host().store)).toEqual([]);
});

const dineroEn = (cuenta: string) => saldoDeCuenta(server.host().store, cuenta);

/**
 * The last member says who knows of the delivery when the network goes, and decides what the
 * driver still has to do.
 */
type Corte = [cuando: string, corte: (route: Route) => Promise<void>, sabe: "nobody" | "server" | "both"];

/** When the network goes, as seen from a delivery that is being sent. */
const CORTES: Corte[] = [
  [
    "before it reaches the server",
    async (route) => {
      telefono.red.cortar();
      await route.abort();
    },
    "nobody",
  ],
  [
    "before the answer is back",
    async (route) => {
      // It arrives by a road of its own, so that the route doesn't tell the phone meanwhile.
      telefono.red.cortar();
      await route.fetch({ url: route.request().url().replace(telefono.red.origin, server.url) });
      await route.abort();
    },
    "server",
  ],
  [
    "after the answer",
    async (route) => {
      await route.fulfill({ response: await route.fetch() });
      telefono.red.cortar();
    },
    "both",
  ],
];

test.each(CORTES)("a delivery is booked once when the network goes %s", async (_cuando, corte, sabe) => {
  await abrirDia();
  // The second order keeps the route open after the first is delivered, so that the phone can show
  // "1 de 2".
  const [pedido = "", otro = ""] = [
    await empresa.facturar(clienteId(0), [["ARZ-500", 3]]),
    await empresa.facturar(clienteId(1), [["ARZ-500", 1]]),
  ];
  await empresa.despachar([pedido, otro]);
  telefono = await tomarTelefono(browser, empresa);
  const { page, red } = telefono;
  await iniciarRuta(page);
  await prepararEntrega(page, "El Vergel", { efectivo: 156_000 });
  // The cut happens once; when the delivery is sent again, the request must go through untouched.
  let cortado = false;
  await page.route("**/call", async (route) => {
    if (cortado || !route.request().postData()?.includes("registrarEntregaSeguro")) return route.continue();
    cortado = true;
    await corte(route);
  });
  const finalizar = page.getByRole("button", { name: "FINALIZAR ENTREGA" });
  await finalizar.click();
  await responder(page, "COBRAR 156.000", "Confirmar");

  if (sabe === "both") {
    await responder(page, "Entrega registrada.", "Entendido");
    red.reponer();
  } else {
    await responder(page, "no es seguro que haya quedado registrado", "Entendido");
    // While nobody can tell whether the delivery was booked, the button stays off, so that
    // pressing it again can't book it twice.
    expect(await finalizar.isDisabled()).toBe(true);
    red.reponer();
    // The route itself tells what became of a delivery whose answer was lost.
    if (sabe === "nobody") {
      // Pressed again, with everything still as it was entered.
      await finalizar.click();
      await responder(page, "COBRAR 156.000", "Confirmar");
    }
    await responder(page, "Entrega registrada.", "Entendido");
  }
  await page.getByText("1 de 2").waitFor();
  expect(await tarjeta(page, "El Vergel").count()).toBe(0);

  const filters = [{ field: "pedidoId", operator: "==", value: pedido } as const];
  const { store } = server.host();
  expect(await store.query({ collection: "registros_entregas", filters })).toHaveLength(1);
  expect(await dineroEn("1105")).toBe(156_000);
  // Three packs were delivered, and the one for Doña Rosa is still on the truck.
  expect(await empresa.leer("productos", "ARZ-500")).toMatchObject({ stock_disponible: EXISTENCIAS - 4 });
  expect(await relacionesRotas(store)).toEqual([]);
});

test("without signal the route and its orders can be read, also after the phone has closed the page", async () => {
  await abrirDia();
  const pedidos = [
    await empresa.facturar(clienteId(0), [["ARZ-500", 3]]),
    await empresa.facturar(clienteId(1), [["ARZ-500", 2]]),
  ];
  await empresa.despachar(pedidos);
  telefono = await tomarTelefono(browser, empresa, { instalada: true });
  const { page, red } = telefono;
  await iniciarRuta(page);
  // The time with signal on this same machine is the measure for the time without it, which may be
  // up to two seconds longer.
  const conSenal = await loQueTardaEnAbrir(page);
  const pago = async () => {
    await page.getByRole("button", { name: "Inicio", exact: true }).click();
    return page.getByText("Tu pago").locator("..").innerText();
  };
  const pagoConRed = await pago();
  await page.getByRole("button", { name: "Entrega", exact: true }).click();
  // The accounts that take the money are known from the first door on.
  await prepararEntrega(page, "El Vergel", { efectivo: 3 * precio("ARZ-500") });
  // The network goes while a delivery stands filled in. It is finished at the end of the test with
  // the same 156.000, so it must outlive the steps back and the page being loaded again.
  red.cortar();
  await page.goBack();
  await page.goBack();

  const sinSenal = page.getByText(/Tu ruta se ve como estaba a las \d\d:\d\d/);
  for (const cerrada of [false, true]) {
    // Nothing waits for a server that can't answer.
    if (cerrada) expect(await loQueTardaEnAbrir(page)).toBeLessThan(conSenal + 2000);
    await sinSenal.waitFor();
    await tarjeta(page, "El Vergel").getByText("Cra 5 # 60-21").waitFor();
    await tarjeta(page, "Doña Rosa").getByRole("button", { name: "Entregar" }).click();
    await page.getByRole("spinbutton", { name: "Arroz" }).waitFor();
    await page.goBack();
    await page.getByRole("button", { name: "Avance", exact: true }).first().click();
    await page.getByText("2 pedidos").waitFor();
    expect(await pago()).toBe(pagoConRed);
    await page.getByRole("button", { name: "Entrega", exact: true }).click();
  }

  // Nothing moves under the thumb when the signal returns.
  await sinSenal.waitFor();
  // Measured while the notice still stands, because its going away is what could push the door up.
  const puerta = await tarjeta(page, "El Vergel").boundingBox();
  red.reponer();
  // Both waits are needed: the queue must have finished loading and the notice must be gone before
  // the two positions can be compared.
  await page.locator('[aria-busy="false"]', { hasText: "Pedidos en cola" }).waitFor();
  await sinSenal.waitFor({ state: "detached" });
  expect(await tarjeta(page, "El Vergel").boundingBox()).toEqual(puerta);
  await retomarEntrega(page, "El Vergel", "COBRAR 156.000");
  expect(await dineroEn("1105")).toBe(3 * precio("ARZ-500"));
});

/** From the beginning of the page to the route, in milliseconds; the best of a few, for the machine may be busy. */
async function loQueTardaEnAbrir(page: Page): Promise<number> {
  const tiempos: number[] = [];
  for (let vez = 0; vez < 3; vez += 1) {
    await page.reload({ waitUntil: "commit" });
    await page.getByRole("heading", { name: "Pedidos en cola" }).waitFor();
    // The clock of the page starts with its own loading, so each reload is timed from zero and the
    // test's earlier steps don't count.
    tiempos.push(await page.evaluate(() => performance.now()));
  }
  return Math.min(...tiempos);
}

/** Amounts of which somebody reads only a part, or a part on each of two lines. */
function importesCortados(): string[] {
  // Given to page.evaluate, this runs inside the page: it can use the browser's globals, but
  // nothing from this module.
  const cortados: string[] = [];
  const textos = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  for (let texto = textos.nextNode(); texto; texto = textos.nextNode()) {
    const lugar = texto.parentElement;
    if (!lugar?.checkVisibility() || !texto.textContent?.startsWith("$")) continue;
    const trazo = document.createRange();
    trazo.selectNodeContents(texto);
    // An inline element has no client width of its own, so comparing widths says something about
    // other boxes alone. Text that is broken over two lines gives more than one rectangle, which
    // catches an amount that fits but is split.
    const cabe = getComputedStyle(lugar).display === "inline" || lugar.scrollWidth <= lugar.clientWidth;
    if (!cabe || trazo.getClientRects().length > 1) cortados.push(texto.textContent);
  }
  return cortados;
}

test("the first door stays where it was drawn when the incentives come after it", async () => {
  await abrirDia();
  await empresa.despachar([await empresa.facturar(clienteId(0), [["ARZ-500", 3]])]);
  await darIncentivos("Entregas de enero");
  telefono = await tomarTelefono(browser, empresa);
  const { page } = telefono;
  await iniciarRuta(page);
  const oidos = await ensordecer(page, /Entregas de/);
  const puerta = () => page.getByRole("button", { name: "Entregar" }).boundingBox();
  // With the ears shut before the reload, the page draws what the phone remembers. The new
  // incentives come in when the test opens them again, after it has measured the door.
  const abrirSinIncentivos = async () => {
    oidos.oir(false);
    await page.reload();
    await page.getByRole("button", { name: "Entregar" }).waitFor();
  };

  // Those of yesterday are on the phone; today's take their place.
  await page.getByText("Entregas de enero").waitFor();
  await darIncentivos("Entregas de febrero");
  await abrirSinIncentivos();
  await page.getByText("Entregas de enero").waitFor();
  const conLosDeAyer = await puerta();
  oidos.oir(true);
  await page.getByText("Entregas de febrero").waitFor();
  expect(await puerta()).toEqual(conLosDeAyer);

  // A phone that has never shown any has no place for them.
  await page.evaluate(() => {
    for (const clave of Object.keys(localStorage)) {
      if (clave.endsWith(":entregador_incentivos")) localStorage.removeItem(clave);
    }
  });
  await abrirSinIncentivos();
  const sinNinguno = await puerta();
  oidos.oir(true);
  await page.getByText("Entregas de febrero").waitFor();
  expect(await puerta()).toEqual(sinNinguno);
});

test("also on the smallest phone every amount of a heavy route can be read whole", async () => {
  await abrirDia();
  // A thousand cans at 118.500 make 118.500.000, the long amount that the small screen has to
  // hold.
  await empresa.despachar([await empresa.facturar(clienteId(0), [["ACE-900", 1000]])]);
  telefono = await tomarTelefono(browser, empresa);
  const { page } = telefono;
  await page.setViewportSize({ width: 360, height: 640 });
  const enteros = async () => {
    // The amount must be there first, for a page that isn't drawn yet has no cut amounts and would
    // pass.
    await page.getByText("118.500.000").filter({ visible: true }).first().waitFor();
    expect(await page.evaluate(importesCortados)).toEqual([]);
  };
  await enteros();
  await iniciarRuta(page);
  await enteros();
  await tarjeta(page, "El Vergel").getByRole("button", { name: "Entregar" }).click();
  await page.getByText("Total a cobrar").waitFor();
  await enteros();
});
