/*
 * Works a till in a real browser with key presses and scans, and checks what the shift leaves
 * behind. Every test gets a new server and a new shop, while one browser serves the whole file.
 * Keys go to whatever has the focus, so the helpers first tab to a control or wait until a dialog
 * holds the cursor, then type, then read the answer. The first test keeps its own account of cash,
 * card payments and goods, and compares it at the end with the store; the others try ways out, a
 * held key and a refusal.
 */
import type { Locator, Page } from "playwright-core";
import { afterEach, beforeEach, expect, test } from "vitest";
import { CUENTAS_DEL_MOSTRADOR } from "#domain/tesoreria/registros";
import { relacionesRotas } from "../server/demo/relaciones/relaciones";
import { forThisFile } from "../server/testing/forThisFile";
import type { Person } from "../server/testing/testCompany";
import { startTestServer, type TestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { boton, responder } from "./pantalla";
import { atender, cerrarPuestos, escanear, totalDeVenta } from "./punto-venta/caja";
import {
  ARTICULOS,
  type Articulo,
  aCentavos,
  EXISTENCIAS_MOSTRADOR,
  fundarTienda,
  type Tienda,
} from "./punto-venta/tienda";

/** A shift that is worked with a scanner and a keyboard: nobody touches a mouse. */

let server: TestServer;
let tienda: Tienda;

const browser = await forThisFile(launchBrowser);
beforeEach(async () => {
  server = await startTestServer();
  tienda = await fundarTienda(server);
});
// The tills are closed while their server still answers. The question mark covers a first start
// that failed and left no server to stop.
afterEach(async () => {
  await cerrarPuestos();
  await server?.stop();
});

const sentar = (quien: Person) => atender(browser, tienda, quien);

async function pulsar(page: Page, ...teclas: string[]): Promise<void> {
  for (const tecla of teclas) await page.keyboard.press(tecla);
}

/** As people do: nobody would take it for a scanner. */
async function teclear(page: Page, texto: string): Promise<void> {
  // The same pause follows the last letter, so that an Enter pressed next doesn't come on its
  // heels as it would from a scanner.
  await page.keyboard.type(texto, { delay: 80 });
  await page.waitForTimeout(80);
}

/** By Tab alone; whoever needs it more often than this has lost his way. */
async function irA(page: Page, destino: Locator): Promise<void> {
  await destino.waitFor();
  // The focus is looked at before Tab is pressed, so a control that already has it costs no key.
  // The fortieth press is no longer looked at: the goal must be reached within 39.
  for (let paso = 0; paso < 40; paso += 1) {
    if (await destino.evaluate((elemento) => elemento === document.activeElement)) return;
    await pulsar(page, "Tab");
  }
  throw new Error(`Tab doesn't lead to ${destino}.`);
}

/** A key that comes before the cursor does is lost. */
const abierto = (page: Page) => page.locator("[role=dialog] :focus").waitFor();

const leer = (page: Page, texto: string | RegExp) =>
  responder(page, texto, async (dialogo) => {
    // For a moment after each answer the next one doesn't count.
    await dialogo.getByRole("button", { disabled: false }).waitFor();
    // Relies on a single Tab leading to the button that takes note of the message.
    await pulsar(page, "Tab", "Enter");
  });

/**
 * Counts one note of $ 50.000,00, where the cursor stands at first, and five of the next field.
 * The first test starts its sum of cash at 100_000, so these counts and that figure have to change
 * together.
 */
async function abrirCaja(page: Page): Promise<void> {
  await irA(page, boton(page, "Abrir caja"));
  await pulsar(page, "Enter");
  await abierto(page);
  await teclear(page, "1");
  await pulsar(page, "Enter");
  await teclear(page, "5");
  // Over what there is none of, to the button.
  await pulsar(page, "Enter", "Enter", "Enter", "Enter");
  await leer(page, "Operación de caja confirmada.");
}

async function abrirOperacion(page: Page, bajadas: number): Promise<void> {
  await irA(page, page.locator("[data-pos-action=operaciones-caja]"));
  // The first Enter opens the menu and the last one chooses. With 0 no arrow is pressed and the
  // first entry is taken, which records a movement of cash; with 1 it is the closing of the till.
  await pulsar(page, "Enter", ...Array<string>(bajadas).fill("ArrowDown"), "Enter");
  await abierto(page);
}

/**
 * The order counts: a sale takes its goods from the front of this list, and the return further
 * down expects the first three.
 */
const MERCANCIA = ["PAN-MOL", "JAB-REY", "CHO-CO", "LEC-1L"] as const satisfies readonly Articulo[];

test("a shift without a mouse leaves goods, drawer and books right", async () => {
  const page = await sentar(tienda.cajera);
  await abrirCaja(page);
  // The opening cash. From here on the test adds up for itself what the drawer must hold, and
  // never takes the figure from the screen.
  let efectivo = 100_000;
  let porTarjeta = 0;
  const salieron = new Map<Articulo, number>();

  for (let venta = 0; venta < 20; venta += 1) {
    const llevados = new Map<Articulo, number>();
    // One to four products in turn: sale 17 has two, sale 18 three and sale 19 all four.
    for (const articulo of MERCANCIA.slice(0, 1 + (venta % MERCANCIA.length))) {
      await escanear(page, ARTICULOS[articulo].barras);
      llevados.set(articulo, 1);
    }
    // A Map keeps the order of insertion, so this is the product scanned last. At least one is
    // always scanned; the fallback merely satisfies the type.
    const ultimo = [...llevados.keys()].at(-1) ?? "PAN-MOL";
    if (venta % 3 === 0) {
      await pulsar(page, "F8");
      await page
        .getByLabel(/^Cantidad de /)
        .and(page.locator(":focus"))
        .waitFor();
      // The number must replace the 1 that the scan has left there: in sale 0 a typed 2 means 2,
      // not 12.
      await teclear(page, String(2 + (venta % 5)));
      llevados.set(ultimo, 2 + (venta % 5));
    }
    // One more of it, while the cursor still stands in its quantity.
    if (venta % 6 === 0) {
      // A multiple of six is also one of three, so the quantity field was opened just before. The
      // code must add a unit instead of landing in the field as digits: sale 18 has 2 + 3 = 5 of
      // its last product and then 6.
      await escanear(page, ARTICULOS[ultimo].barras);
      llevados.set(ultimo, (llevados.get(ultimo) ?? 0) + 1);
    }
    const total = aCentavos(
      [...llevados].reduce((suma, [sku, unidades]) => suma + aCentavos(unidades * ARTICULOS[sku].precio), 0),
    );
    // Of two successes within a second only the first is told, and the last one is read below.
    if (venta === 19) await page.waitForTimeout(1000);
    await pulsar(page, "F9");
    await abierto(page);
    // The number of the sale stands on both sides so that a failure tells which of the twenty it
    // was.
    expect({ venta, total: await totalDeVenta(page) }).toEqual({ venta, total });
    // Sales 4, 9, 14 and 19 go by card, the other sixteen are paid in cash.
    if (venta % 5 === 4) {
      await irA(page, boton(page, "Datáfono"));
      await pulsar(page, "Enter");
      await irA(page, page.getByLabel("Referencia de pago confirmado"));
      await teclear(page, `AP-${venta}`);
      await pulsar(page, "Tab", "Space", "Enter");
      porTarjeta = aCentavos(porTarjeta + total);
    } else {
      // Some customers have it right to the peso.
      if (venta % 4 !== 3) await teclear(page, "100000");
      // With nothing typed, Enter takes the payment as exact, as in sales 3, 7, 11 and 15.
      // Otherwise change is given, which is why the drawer gains the total and not the 100,000.
      await pulsar(page, "Enter");
      efectivo = aCentavos(efectivo + total);
    }
    // The next scan must wait for the empty cart, or its code would meet a sale that is still
    // being closed.
    await page.getByText("Comienza una venta").waitFor();
    for (const [sku, unidades] of llevados) salieron.set(sku, (salieron.get(sku) ?? 0) + unidades);
  }
  await leer(page, /^Venta confirmada/);

  await irA(page, boton(page, "Historial"));
  await pulsar(page, "Enter");
  // The last sale was four products by card, the one before three for cash.
  await irA(page, boton(page, "Devolver").nth(1));
  await pulsar(page, "Enter");
  await abierto(page);
  await teclear(page, "Se arrepintió");
  await pulsar(page, "Tab", "Space", "Enter");
  await leer(page, "Devolución total registrada e inventario reintegrado.");
  // The returned sale is number 18. Its chocolate was set to 2 + 3 and scanned once more, which
  // makes 6; of the other two products one each comes back. Goods and cash are both taken off the
  // expected sums.
  for (const sku of MERCANCIA.slice(0, 3)) {
    const unidades = sku === "CHO-CO" ? 2 + (18 % 5) + 1 : 1;
    salieron.set(sku, (salieron.get(sku) ?? 0) - unidades);
    efectivo = aCentavos(efectivo - aCentavos(unidades * ARTICULOS[sku].precio));
  }

  for (const [tipo, importe] of [
    ["ingreso", 20_000],
    ["retiro", 50_000],
  ] as const) {
    await abrirOperacion(page, 0);
    // Money coming in is chosen beforehand; one arrow down turns it into a withdrawal.
    if (tipo === "retiro") await pulsar(page, "ArrowDown");
    await pulsar(page, "Tab");
    await teclear(page, String(importe));
    await pulsar(page, "Tab", "ArrowDown", "Tab");
    await teclear(page, "Cambio de billetes");
    await irA(page, boton(page, `Registrar ${tipo}`));
    await pulsar(page, "Enter");
    await leer(page, "Operación de caja confirmada.");
    efectivo = aCentavos(efectivo + (tipo === "ingreso" ? importe : -importe));
  }

  // Five thousand short.
  await abrirOperacion(page, 1);
  // The field is given a decimal comma, so 1234.5 is typed as 1234,5.
  await teclear(page, String(aCentavos(efectivo - 5_000)).replace(".", ","));
  await irA(page, page.getByLabel("Observación del arqueo"));
  await teclear(page, "Falta un billete");
  await irA(page, boton(page, "Confirmar cierre"));
  await pulsar(page, "Enter");
  await leer(page, "Conteo registrado. El turno espera la revisión de otro supervisor.");

  // The cashier's count waits for somebody else's approval, so the supervisor sits down at a page
  // of her own.
  const oficina = await sentar(tienda.supervisora);
  await irA(oficina, boton(oficina, "Revisar cierre"));
  await pulsar(oficina, "Enter");
  await irA(oficina, oficina.getByLabel("Motivo de la revisión"));
  await teclear(oficina, "Se descuenta");
  await irA(oficina, boton(oficina, "Aprobar cierre"));
  await pulsar(oficina, "Enter");
  await leer(oficina, "Cierre aprobado y caja cerrada.");

  for (const sku of MERCANCIA) {
    const quedan = EXISTENCIAS_MOSTRADOR - (salieron.get(sku) ?? 0);
    expect({ sku, quedan: await tienda.existencias(sku) }).toEqual({ sku, quedan });
  }
  // The opening 100,000 isn't part of this balance, and the 5,000 found short don't lower it
  // either.
  expect(await tienda.saldoDe(CUENTAS_DEL_MOSTRADOR.caja)).toBe(aCentavos(efectivo - 100_000));
  expect(await tienda.saldoDe(CUENTAS_DEL_MOSTRADOR.tarjeta)).toBe(porTarjeta);
  expect(await relacionesRotas(server.host().store)).toEqual([]);
}, 240_000);

test("a count and a cart are dropped only after asking, a payment at once", async () => {
  const page = await sentar(tienda.cajera);
  const pregunta = page.getByRole("alertdialog", { name: "¿Salir sin guardar?" });
  const dialogo = page.getByRole("dialog");
  const contado = page.getByLabel("Cantidad de $ 50.000,00");
  await irA(page, boton(page, "Abrir caja"));
  await pulsar(page, "Enter", "Escape");
  await dialogo.waitFor({ state: "detached" });

  // No Tab is needed: once the dialog has closed, the focus must be back on the button that opened
  // it.
  await pulsar(page, "Enter");
  await contado.waitFor();
  await teclear(page, "7");
  // All four ways are tried on the same open dialog. That works because a declined question has to
  // leave the count of 7 as it was.
  for (const salir of [
    () => pulsar(page, "Escape"),
    () => boton(page, "Cancelar").press("Enter"),
    () => boton(page, "Cerrar").press("Enter"),
    () => page.goBack(),
  ]) {
    await salir();
    await pregunta.waitFor();
    // To the first of both buttons, which changes nothing.
    await page.waitForTimeout(300);
    await pulsar(page, "Tab", "Enter");
    await pregunta.waitFor({ state: "detached" });
    expect(await contado.inputValue()).toBe("7");
  }
  // The page and the dialog both have a button of this name; the last one is the dialog's, which
  // sends the count.
  await boton(page, "Abrir caja").last().press("Enter");
  await leer(page, "Operación de caja confirmada.");

  await escanear(page, "7702001");
  await pulsar(page, "F9");
  await dialogo.waitFor();
  // An amount typed for a payment is given up without a question, but the cart behind it stays and
  // is asked about when she signs out.
  await teclear(page, "9000");
  await pulsar(page, "Escape");
  await dialogo.waitFor({ state: "detached" });
  await boton(page, "Cerrar sesion").press("Enter");
  await pregunta.waitFor();
  await page.waitForTimeout(300);
  await pulsar(page, "Tab", "Enter");
  await pregunta.waitFor({ state: "detached" });
  // The browser itself asks before it leaves the page.
  // One that is declined never comes to its end: nobody waits for it.
  const declinada = { timeout: 1000 };
  for (const salir of [() => page.reload(declinada), () => page.goBack(declinada)]) {
    // The listener is set before leaving, or the question could come unheard. The failure of the
    // declined navigation is caught at once, since the test is still busy with the dialog when it
    // may come.
    const delNavegador = page.waitForEvent("dialog");
    const salida = salir().catch(() => {});
    expect((await delNavegador).type()).toBe("beforeunload");
    await (await delNavegador).dismiss();
    await salida;
    expect(await totalDeVenta(page)).toBe(ARTICULOS["PAN-MOL"].precio);
  }
});

test("an Enter that is held too long answers nothing that it has opened", async () => {
  const page = await sentar(tienda.cajera);
  const dialogo = page.getByRole("dialog");
  // Pressing a key down again without letting it go sends repeats, as a finger resting on it does.
  // The repeats start once the dialog is there, so they all fall on it.
  const pulsarLargo = async () => {
    await page.keyboard.down("Enter");
    await dialogo.waitFor();
    for (let vez = 0; vez < 5; vez += 1) await page.keyboard.down("Enter");
    await page.keyboard.up("Enter");
  };
  await irA(page, boton(page, "Abrir caja"));
  await pulsarLargo();
  await teclear(page, "1");
  // A lone 1 in the first field shows that the repeats neither moved the cursor on nor sent the
  // form.
  expect(await page.getByLabel("Cantidad de $ 50.000,00").inputValue()).toBe("1");
  await pulsar(page, "Escape");
  await page.getByRole("alertdialog").waitFor();
  await page.waitForTimeout(300);
  // The second button is the one that leaves; a single Tab would reach the one that stays.
  await pulsar(page, "Tab", "Tab", "Enter");
  await dialogo.waitFor({ state: "detached" });
  await abrirCaja(page);

  await escanear(page, ARTICULOS["PAN-MOL"].barras);
  await irA(page, boton(page, "Cobrar venta"));
  await pulsarLargo();
  await teclear(page, "10000");
  // An Enter in the empty field would have confirmed the exact amount, so a field that still takes
  // digits proves that the repeats were ignored.
  expect(await page.getByLabel("Efectivo recibido").inputValue()).toBe("10.000");
  await pulsar(page, "Enter");
  await leer(page, /^Venta confirmada/);
});

test("whoever reads why an operation was refused corrects it where he was", async () => {
  const page = await sentar(tienda.cajera);
  await irA(page, boton(page, "Abrir caja"));
  await pulsar(page, "Enter");
  await abierto(page);
  // Put in place once the dialog is open, so that just what is sent from it gets refused. The
  // refusal comes in the body of an ordinary answer, not as a failed request.
  await page.route("**/call", async (ruta) => {
    const error = { code: "failed-precondition", message: "Ahora no se puede." };
    await ruta.fulfill({ json: { time: Date.now(), error } });
  });
  await teclear(page, "1");
  await pulsar(page, ...Array<string>(6).fill("Enter"));
  await leer(page, "Ahora no se puede.");
  // After the message is read the focus must be back on the sending button, because the second
  // attempt is nothing but one more Enter.
  expect(await page.locator("[role=dialog] :focus").textContent()).toBe("Abrir caja");
  await page.unroute("**/call");
  await pulsar(page, "Enter");
  await leer(page, "Operación de caja confirmada.");
});
