/*
 * Sales at a shop counter are played through a real browser and compared with sums kept by hand.
 * The first test carries running totals of cash, sales, goods and movements through a whole day,
 * handing the drawer from one cashier to another and on to a supervisor, and at the end holds them
 * against stock and accounts. The second cuts the network during a charge and checks that exactly
 * one sale remains. Each test starts its own server and shop, while the browser is shared. Printed
 * slips are collected from the page in the order they came out, so a step that reads paper has to
 * follow the one that prints it.
 */
import { randomUUID } from "node:crypto";
import type { Page, Route } from "playwright-core";
import { afterEach, expect, test } from "vitest";
import { CUENTAS_DEL_MOSTRADOR } from "#domain/tesoreria/registros";
import { relacionesRotas } from "../server/demo/relaciones/relaciones";
import { forThisFile } from "../server/testing/forThisFile";
import { startTestServer, type TestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { boton } from "./pantalla";
import {
  abrirCaja,
  abrirOperacion,
  atender,
  buscar,
  cantidad,
  cerrarPuestos,
  cobrarEnEfectivo,
  elegirCliente,
  escanear,
  leer,
  ofrecer,
  pesos,
  recogerImpresos,
  tocar,
  totalDeVenta,
} from "./punto-venta/caja";
import {
  ARTICULOS,
  type Articulo,
  aCentavos,
  DENOMINACIONES,
  EXISTENCIAS_MOSTRADOR,
  fundarTienda,
  type Tienda,
} from "./punto-venta/tienda";

/** A day at the counter, and what the company's books say in the evening. */

let server: TestServer;
/**
 * Set anew by `abrirTienda`, which must run first in each test: the helpers further down read this
 * variable and `server` directly.
 */
let tienda: Tienda;

const browser = await forThisFile(launchBrowser);
afterEach(async () => {
  // The pages are closed before the server they talk to. The server may be undefined if a test
  // failed before starting it.
  await cerrarPuestos();
  await server?.stop();
});

async function abrirTienda(): Promise<void> {
  server = await startTestServer();
  tienda = await fundarTienda(server);
}

const precio = (sku: Articulo) => ARTICULOS[sku].precio;

/**
 * One way to sell: what the cashier does, what it must cost and what must leave the shelf.
 */
interface VentaDelDia {
  vender: (page: Page) => Promise<void>;
  /**
   * In pesos and possibly with a longer fraction; the test rounds it with `aCentavos` before
   * comparing.
   */
  total: number;
  /**
   * Units that leave the stock, which can be more than the units paid for. PAN-1K is named apart
   * for the kit that contains it.
   */
  salen: Partial<Record<Articulo | "PAN-1K", number>>;
}

/** Worked out with pencil and paper, not with the system's own rules. */
const VENTAS: Readonly<Record<string, VentaDelDia>> = {
  "scanned, one of them twice, after a code that nobody knows": {
    // The unknown code opens a message that has to be put away before scanning goes on. Of the
    // three good scans, two are the same bread, which must add up to 2.
    async vender(page) {
      await escanear(page, "7709999");
      await leer(page, "Selecciona un producto de los resultados.");
      for (const codigo of ["7702001", "7702005", "7702001"]) await escanear(page, codigo);
    },
    total: 2 * precio("PAN-MOL") + precio("LEC-1L"),
    salen: { "PAN-MOL": 2, "LEC-1L": 1 },
  },
  "touched, then scanned with the finger still on the product": {
    // The quantity replaces what touch and scan have put there. A total of exactly 12 eggs also
    // shows that the scanner's keys didn't add anything else through the focused button.
    async vender(page) {
      await tocar(page, "Huevo AA");
      await escanear(page, "7702003");
      await cantidad(page, "Huevo AA", "12");
    },
    total: 12 * precio("HUE-AA"),
    salen: { "HUE-AA": 12 },
  },
  "weighed, less than a kilo": {
    // The quantity is typed with a decimal comma, and 0,335 of the price per kilo can end in
    // fractions of a centavo, hence the rounding.
    async vender(page) {
      await buscar(page, "queso");
      await cantidad(page, "Queso costeño por kilo", "0,335");
    },
    total: aCentavos(0.335 * precio("QUE-KG")),
    salen: { "QUE-KG": 0.335 },
  },
  "a discount on a product": {
    async vender(page) {
      await tocar(page, "Chocolate de mesa");
      await ofrecer(page, "Chocolate -10 %");
    },
    total: precio("CHO-CO") * 0.9,
    salen: { "CHO-CO": 1 },
  },
  "a discount by volume": {
    async vender(page) {
      await tocar(page, "Pan de molde");
      await cantidad(page, "Pan de molde", "6");
      await ofrecer(page, "Más pan, menos precio");
    },
    total: aCentavos(6 * precio("PAN-MOL") * 0.88),
    salen: { "PAN-MOL": 6 },
  },
  "a dozen and one more": {
    // Twelve are paid and thirteen leave the shelf.
    async vender(page) {
      await tocar(page, "Jabón de barra");
      await cantidad(page, "Jabón de barra", "12");
      await ofrecer(page, "12 jabones y uno más");
    },
    total: aCentavos(12 * precio("JAB-REY")),
    salen: { "JAB-REY": 13 },
  },
  "two combos": {
    // The milk touched first stays a sale of its own beside the combos. Two combos at 15.000 take
    // 2 milks each, so 1 + 2 × 2 = 5 milks go out, with 2 chocolates and 2 loaves.
    async vender(page) {
      await tocar(page, "Leche entera");
      await ofrecer(page, "Desayuno");
      await cantidad(page, "combo Desayuno", "2");
    },
    total: precio("LEC-1L") + 2 * 15_000,
    salen: { "LEC-1L": 1 + 2 * 2, "CHO-CO": 2, "PAN-MOL": 2 },
  },
  "a kit": {
    async vender(page) {
      await tocar(page, "Leche entera");
      await ofrecer(page, "Kit de aseo");
    },
    total: precio("LEC-1L") + 6_000,
    salen: { "LEC-1L": 1, "JAB-REY": 1, "PAN-1K": 1 },
  },
  "until an hour of the day": {
    async vender(page) {
      await tocar(page, "Leche entera");
      await ofrecer(page, "Todo el día -5 %");
    },
    total: precio("LEC-1L") * 0.95,
    salen: { "LEC-1L": 1 },
  },
  "to a client who had stopped buying": {
    // The client is chosen first, since the offer is meant for him: 20 % off the chocolate.
    async vender(page) {
      await elegirCliente(page, "El Vergel");
      await tocar(page, "Chocolate de mesa");
      await ofrecer(page, "Te extrañamos");
    },
    total: precio("CHO-CO") * 0.8,
    salen: { "CHO-CO": 1 },
  },
};

test("a day of two cashiers and a supervisor leaves goods, drawer and books right", async () => {
  await abrirTienda();
  const page = await atender(browser, tienda, tienda.cajera);
  await abrirCaja(page, { "$ 50.000,00": 1, "$ 10.000,00": 5 });
  await irYVolverLaRed(page);
  // One note of 50.000 and five of 10.000. From here on `efectivo` is what should lie in the
  // drawer, `vendido` the sales by any means of payment, before returns.
  let efectivo = 100_000;
  let vendido = 0;
  const salieron = new Map<string, number>();
  // Kept oldest first, as things happen; it is turned round when compared with the screen.
  const movimientos = [["APERTURA", 100_000]];

  for (const [caso, { vender, total, salen }] of Object.entries(VENTAS)) {
    await vender(page);
    // The name of the case travels in the compared object, so that a failure tells which sale was
    // wrong.
    expect({ caso, total: await totalDeVenta(page) }).toEqual({ caso, total: aCentavos(total) });
    await cobrarEnEfectivo(page, "100.000");
    await leer(page, /^Venta confirmada · FV-/);
    const comprobante = await page.getByText(/Cambio \$/).innerText();
    expect(pesos(comprobante.split("Cambio")[1] ?? "")).toBe(aCentavos(100_000 - total));
    // The slip shows whole pesos. The space after the amount keeps a longer number from matching.
    expect(await enPapel(page)).toContain(`TOTAL: ${sinCentavos(aCentavos(total))} `);
    efectivo += aCentavos(total);
    vendido += aCentavos(total);
    movimientos.push(["VENTA", aCentavos(total)]);
    for (const [sku, unidades] of Object.entries(salen))
      salieron.set(sku, (salieron.get(sku) ?? 0) + unidades);
  }

  // Some of it in notes, the rest by card.
  await boton(page, "Mostrador").click();
  // No quantity is typed: the sale is expected to be 0,1 kilo for $ 2.899.
  await buscar(page, "QUE-KG");
  await boton(page, "Cobrar venta").click();
  const cobro = page.getByRole("dialog");
  await cobro.getByText("Mixto").click();
  await cobro.getByLabel("Efectivo", { exact: true }).fill("1.000");
  await cobro.getByLabel("Datáfono").fill("1.899");
  // Only 1.000 of the 2.899 is paid in cash, so 2.000 handed over gives 1.000 back.
  await cobro.getByLabel("Efectivo recibido").fill("2.000");
  expect(await cobro.getByRole("status").allInnerTexts()).toEqual([
    expect.stringMatching(/Total distribuido\s+\$\s2.899,00/),
    expect.stringMatching(/Cambio a entregar\s+\$\s1.000,00/),
  ]);
  await cobro.getByLabel("Referencia de pago confirmado").fill("AP-88213");
  await cobro.getByText("Verifiqué la transferencia").click();
  await cobro.getByRole("button", { name: /^Confirmar cobro/ }).click();
  await leer(page, /^Venta confirmada/);
  expect(await enPapel(page)).toMatch(/Efectivo: \$ 1\.000 .*Datáfono: \$ 1\.899 .*Referencia: AP-88213/);
  // The drawer gains just the cash part, but the sale counts in full. The 1.899 by card turn up at
  // the end in the card account.
  efectivo += 1_000;
  vendido += 2_899;
  salieron.set("QUE-KG", (salieron.get("QUE-KG") ?? 0) + 0.1);

  await moverEfectivo(page, "Retiro hacia otra caja o banco", "50.000", "Consignación del mediodía");
  await moverEfectivo(page, "Ingreso desde otra caja o banco", "20.000,50", "Monedas para el cambio");
  // The 50 centavos are carried along on purpose through count, closing and books; on paper the
  // 20.000,50 appear as 20.001.
  efectivo += 20_000.5 - 50_000;
  movimientos.push(["VENTA", 2_899], ["RETIRO", 50_000], ["INGRESO", 20_000.5]);

  // The dozen of eggs comes back.
  await boton(page, "Historial").click();
  // Twelve eggs cost 7.800, and the amount identifies the sale. The return adds a second row with
  // the same amount, and as the newest comes first, `last()` below is the sale again.
  const huevos = page.getByRole("row").filter({ hasText: "$ 7.800,00" });
  await huevos.getByRole("button", { name: "Devolver" }).click();
  const devolucion = page.getByRole("dialog");
  await devolucion.getByText("Efectivo $ 7.800,00").waitFor();
  await devolucion.getByLabel("Motivo").fill("Venían rotos");
  await devolucion.getByText("Confirmo la recepción").click();
  await boton(page, "Confirmar devolución").click();
  await leer(page, "Devolución total registrada e inventario reintegrado.");
  await huevos.last().getByText("Devuelta").waitFor();
  efectivo -= 12 * precio("HUE-AA");
  // The eggs were in one sale only, so its return brings their count back to nothing.
  salieron.delete("HUE-AA");
  movimientos.push(["DEVOLUCION", 7_800]);
  expect(await leerHistorial(page)).toEqual(movimientos.toReversed());

  await abrirOperacion(page, "Arqueo y cierre");
  const cierre = page.getByRole("dialog");
  expect(pesos(await cierre.getByText("Efectivo esperado").locator("..").innerText())).toBe(
    aCentavos(efectivo),
  );
  // The field wants a decimal comma, while a JavaScript number is written with a point.
  await cierre.getByLabel("Efectivo contado").fill(String(aCentavos(efectivo)).replace(".", ","));
  await cierre.getByLabel("Al terminar el cierre").selectOption("Entregar turno a otro cajero");
  await boton(page, "Confirmar cierre").click();
  await leer(page, "Caja cerrada y arqueo registrado.");
  expect(await enPapel(page)).toContain(
    [
      "Base$ 100.000",
      `Ventas${sinCentavos(vendido)}`,
      "Devoluciones$ 7.800",
      "Ingresos de efectivo$ 20.001",
      "Retiros de efectivo$ 50.000",
      `Efectivo esperado${sinCentavos(efectivo)}Efectivo contado${sinCentavos(efectivo)}Diferencia$ 0`,
    ].join(" "),
  );
  // She handed the shift over and can't take it back herself.
  expect(await boton(page, "Recibir turno").isDisabled()).toBe(true);

  // The afternoon is another cashier's. He counts five thousand short.
  const tarde = await atender(browser, tienda, tienda.otroCajero);
  await recibirTurno(tarde, efectivo);
  await escanear(tarde, "7702005");
  await cobrarEnEfectivo(tarde, "5.000");
  await tarde.getByText(/^Venta confirmada/).waitFor();
  // The next customer is already at the counter. He has left his purse at home.
  await escanear(tarde, "7702005");
  // The scan reaches the sale a moment later, so the total is asked for until it is right.
  await expect.poll(() => totalDeVenta(tarde)).toBe(precio("LEC-1L"));
  await boton(tarde, "Vaciar venta").click();
  await tarde.getByText("Comienza una venta").waitFor();
  // Of two successes within a second only the first is told.
  await tarde.waitForTimeout(1000);
  // Of the two milks scanned only the first was paid; the emptied sale moves neither money nor
  // goods.
  efectivo += precio("LEC-1L");
  salieron.set("LEC-1L", (salieron.get("LEC-1L") ?? 0) + 1);
  await abrirOperacion(tarde, "Arqueo y cierre");
  // `efectivo` itself stays at what the system expects. Only the typed count is 5.000 lower, which
  // is the difference the supervisor sees.
  await tarde.getByLabel("Efectivo contado").fill(String(aCentavos(efectivo - 5_000)).replace(".", ","));
  await tarde.getByLabel("Observación del arqueo").fill("Falta un billete");
  await boton(tarde, "Confirmar cierre").click();
  await leer(tarde, "Conteo registrado. El turno espera la revisión de otro supervisor.");
  await tarde.getByText("Conteo enviado a revisión").waitFor();

  const oficina = await atender(browser, tienda, tienda.supervisora);
  await boton(oficina, "Revisar cierre").click();
  await oficina.getByText("Observación del cajero: Falta un billete").waitFor();
  expect(pesos(await oficina.getByText("Diferencia").locator("..").innerText())).toBe(-5_000);
  await oficina.getByLabel("Motivo de la revisión").fill("Se descuenta de la base");
  await boton(oficina, "Aprobar cierre").click();
  await leer(oficina, "Cierre aprobado y caja cerrada.");
  expect(await enPapel(oficina)).toMatch(
    /Diferencia- \$ 5\.000 .*Turno recibido de Carolina Mesa por Tomás Lara/,
  );

  for (const sku of Object.keys(ARTICULOS) as Articulo[]) {
    // Rounding to thousandths, the gram of a kilo, takes out the floating-point remainder of sums
    // such as 0.335 + 0.1.
    const quedan = Math.round((EXISTENCIAS_MOSTRADOR - (salieron.get(sku) ?? 0)) * 1000) / 1000;
    expect({ sku, quedan: await tienda.existencias(sku) }).toEqual({ sku, quedan });
  }
  // The 100.000 of the opening base are not part of this balance, and the missing 5.000 don't
  // lower it.
  expect(await tienda.saldoDe(CUENTAS_DEL_MOSTRADOR.caja)).toBe(aCentavos(efectivo - 100_000));
  expect(await tienda.saldoDe(CUENTAS_DEL_MOSTRADOR.tarjeta)).toBe(1_899);
  expect(await relacionesRotas(server.host().store)).toEqual([]);
});

/** When the network goes, as seen from a sale that is being charged. */
const CORTES: [cuando: string, corte: (route: Route, page: Page) => Promise<void>, resuelve: string[]][] = [
  [
    "before it reaches the server",
    async (route) => route.abort(),
    ["Todavía no hay una confirmación del servidor.", "Reintentar operación"],
  ],
  [
    "before the answer is back",
    async (route) => {
      // The server does get the call and records the sale; just the answer is lost.
      await route.fetch();
      await route.abort();
    },
    ["Venta confirmada"],
  ],
  [
    "with the page, before the answer is back",
    async (route, page) => {
      // The reload happens with the answer still held back. The notice must then come from what
      // the page kept about the pending sale.
      await route.fetch();
      await page.reload();
      await page.getByText("Hay una operación pendiente de confirmar: vender").waitFor();
    },
    ["Venta confirmada"],
  ],
];

test.each(CORTES)("a sale is one sale when the network goes %s", async (_cuando, corte, resuelve) => {
  await abrirTienda();
  const page = await atender(browser, tienda, tienda.cajera);
  await abrirCaja(page);
  await escanear(page, "7702001");

  let cortado: Promise<void> | undefined;
  await page.route("**/call", async (route) => {
    // Cuts the first sale only. `cortado` is set before it is awaited, so the later query and
    // retry pass, as do calls that aren't sales.
    if (cortado || !route.request().postData()?.includes("VENDER")) return route.continue();
    cortado = corte(route, page);
    await cortado;
  });
  await cobrarEnEfectivo(page, "10.000");
  await page.getByText("No vuelvas a cobrar al cliente.").waitFor();
  // In the case with the reload, the cut isn't over until the new page shows its notice.
  await cortado;
  const aviso = page.getByRole("alertdialog");
  // The message belongs to the page that sent the sale; after a reload it may not be there.
  if (await aviso.isVisible()) await leer(page, "No se pudo confirmar la respuesta.");
  // The customer has left with his goods: what they cost from now on, and that others buy all that is left, is nothing to him.
  const alOtroLado = await encarecerYAgotar("PAN-MOL");

  // Nothing else can be charged meanwhile, and the way on lies where the cashier is, not behind it.
  expect(await page.getByRole("button", { name: /^Pan de molde/ }).isDisabled()).toBe(true);
  await boton(page, "Consultar resultado").click();
  // The second text exists only where the call never reached the server and the cashier has to
  // send it again.
  const [texto = "", reintento] = resuelve;
  await leer(page, texto);
  if (reintento) {
    await boton(page, reintento).click();
    await leer(page, "Venta confirmada");
  }
  await page.getByText("Comienza una venta").waitFor();
  expect(await page.getByText("pendiente de confirmar").count()).toBe(0);

  // If the sale never arrived, all E units were still there when stock was set to 0, and the retry
  // leaves E - E - 1 = -1. If it had arrived, E - 1 were left and the result is 0.
  expect(await tienda.existencias("PAN-MOL")).toBe(EXISTENCIAS_MOSTRADOR - alOtroLado - 1);
  // The old price holds, though the product has cost 500 more since before the retry.
  expect(await tienda.saldoDe(CUENTAS_DEL_MOSTRADOR.caja)).toBe(precio("PAN-MOL"));
  expect(await server.host().store.query({ collection: "pedidos" })).toHaveLength(1);
});

/** Answers how many there were left. */
async function encarecerYAgotar(sku: Articulo): Promise<number> {
  const quedaban = await tienda.existencias(sku);
  // The write is a merge and names just the price and the stock, so the rest of the product stays.
  const data = { precios: { general: { precio_base: precio(sku) + 500 } }, stock_disponible: 0 };
  const write = { type: "merge", collection: "productos", id: sku, data } as const;
  await server.ask("write", { requestId: randomUUID(), writes: [write] }, tienda.admin.token);
  return quedaban;
}

/** Neither moves a product under the cashier's finger. */
async function irYVolverLaRed(page: Page): Promise<void> {
  const catalogo = page.getByRole("region", { name: "Catálogo de productos" });
  const lugar = () => catalogo.getByRole("button", { name: "Pan de molde" }).boundingBox();
  const antes = await lugar();
  await page.context().setOffline(true);
  const sinRed = page.getByText(/^Se necesita internet/);
  // The position is measured once the notice is up, because it is the notice that could push the
  // catalogue down.
  await sinRed.waitFor();
  expect(await lugar()).toEqual(antes);
  await page.context().setOffline(false);
  await sinRed.waitFor({ state: "detached" });
}

/** What the printer gave out since it was looked at last. */
async function enPapel(page: Page): Promise<string> {
  // Waits for at least one print and empties the pile, then answers with the oldest of what it
  // took.
  const [impreso] = await recogerImpresos(page);
  return impreso?.texto ?? "";
}

const sinCentavos = (valor: number) => `$ ${Math.round(valor).toLocaleString("es-CO")}`;

/** What the register's history shows, newest first. */
async function leerHistorial(page: Page): Promise<[tipo: string, importe: number][]> {
  const filas = page.getByRole("region", { name: "Historial de la caja" }).locator("tbody tr");
  const celdas = (await filas.all()).map(async (fila): Promise<[string, number]> => {
    // Type and amount are the second and the fifth cell; the others are skipped.
    const [, tipo = "", , , importe = ""] = await fila.locator("td").allInnerTexts();
    return [tipo.trim(), pesos(importe)];
  });
  return Promise.all(celdas);
}

async function moverEfectivo(page: Page, tipo: string, importe: string, motivo: string): Promise<void> {
  await abrirOperacion(page, "Ingreso / retiro");
  const dialogo = page.getByRole("dialog");
  await dialogo.getByLabel("Tipo").selectOption(tipo);
  await dialogo.getByLabel("Importe").fill(importe);
  // The label is matched by its beginning, and the account taken is the second entry of the list.
  await dialogo.getByLabel(/^Cuenta de/).selectOption({ index: 1 });
  await dialogo.getByLabel("Motivo").fill(motivo);
  await dialogo.getByRole("button", { name: /^Registrar/ }).click();
  await leer(page, "Operación de caja confirmada.");
}

/** Notes and coins as they lie in the drawer. */
async function recibirTurno(page: Page, efectivo: number): Promise<void> {
  await boton(page, "Recibir turno").click();
  const dialogo = page.getByRole("dialog");
  await dialogo.getByText(/Entregada por Carolina Mesa/).waitFor();
  // Whole centavos keep the divisions exact. Each value takes as many pieces as fit and passes on
  // the rest: with 25.000 left, the 10.000 note gets 2 and 5.000 remain. This needs the values
  // from largest to smallest.
  let centavos = Math.round(efectivo * 100);
  for (const valor of DENOMINACIONES) {
    const cuantos = Math.floor(centavos / Math.round(valor * 100));
    centavos -= cuantos * Math.round(valor * 100);
    await dialogo.getByLabel(`Cantidad de ${enPesos(valor)}`).fill(String(cuantos));
  }
  await dialogo.getByText("Confirmo que recibí y conté").click();
  // The button that opened the dialog has the same name; the last one confirms.
  await boton(page, "Recibir turno").last().click();
  await leer(page, "Operación de caja confirmada.");
}

/**
 * Writes an amount as the labels of the count do, with two decimals: 50000 becomes "$ 50.000,00".
 */
const enPesos = (valor: number) => `$ ${valor.toLocaleString("es-CO", { minimumFractionDigits: 2 })}`;
