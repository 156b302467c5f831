/*
 * Checks in a real browser that scanned codes become products of the sale wherever the cursor is,
 * and that fields, forms and payments keep what people entered. Products with awkward codes are
 * written to the store first, then one cashier's page is opened and shared by nearly all the
 * tests. A reload before each test empties the sale, while the running turn of codes, the open
 * register and the recorded sales carry on. A typical test puts the focus somewhere, scans with
 * escanearOtro and compares the sale read by enVenta. Tests that hold back requests must remove
 * their routes, as these outlive a reload.
 */
import { randomUUID } from "node:crypto";
import type { Locator, Page } from "playwright-core";
import { beforeEach, expect, test } from "vitest";
import { ofertaPosNueva } from "#domain/punto-venta/ofertaEditada";
import { forThisFile } from "../server/testing/forThisFile";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import {
  abrirCaja,
  abrirOperacion,
  cobrarEnEfectivo,
  escanear,
  leer,
  pesos,
  sentarse,
  totalDeVenta,
} from "./punto-venta/caja";
import { fundarTienda } from "./punto-venta/tienda";

/** A scanner types into whatever has the focus. Wherever that is, its code is a product, and all else stays as it was. */

const CODIGOS = [
  "7702901",
  "77029015",
  "770290100015",
  "7702901000158",
  "TE-VERD",
  "te-verd8",
  "INFUSION-12X",
  "INFUSION-13XL",
];
/** Of a tea with each code. */
const nombre = (codigo: string) => `Té ${codigo}`;
/**
 * Below, totals grow by this amount for each scanned tea, beside a chocolate of 5.900.
 */
const PRECIO = 1_000;

/** Each begins with an empty sale. */
beforeEach(async () => {
  // The page is declared further down. This works because the callback runs only after the awaits
  // at the top level have finished.
  await page.reload();
  await page.getByText("Comienza una venta").waitFor();
});

/**
 * An exact name keeps a short one such as "Caja" from matching longer names that contain it. For a
 * regular expression the option has no effect, so those patterns carry their own anchors.
 */
const boton = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
const dialogo = () => page.getByRole("dialog");
/** Between two keys of a hand. What comes quicker is taken for a part of the scan that follows. */
const DESPACIO_MS = 120;
/**
 * Counts on through the whole file, so which code a test gets depends on the scans before it.
 * Tests use the returned code instead of assuming one.
 */
let turno = 0;

/** The next of all codes, at one of two paces. */
async function escanearOtro(): Promise<string> {
  const codigo = CODIGOS[turno % CODIGOS.length] ?? "";
  // One turn in three is slow. As there are eight codes and three doesn't divide eight, each code
  // meets both paces within 24 turns: the first comes at 20 ms in turn 0 and at 5 ms in turn 8.
  const cadaMs = turno % 3 === 0 ? 20 : 5;
  turno += 1;
  await escanear(page, codigo, cadaMs);
  return codigo;
}

/** The sale as the screen shows it: units by product. */
async function enVenta(): Promise<Record<string, string>> {
  // all() takes the fields that are there at this moment and doesn't wait for more. Where the sale
  // may still be changing, the caller has to poll.
  const campos = await page
    .getByRole("complementary", { name: "Venta actual" })
    .getByRole("spinbutton")
    .all();
  const cantidades = campos.map(async (campo): Promise<[string, string]> => {
    return [(await campo.getAttribute("aria-label")) ?? "", await campo.inputValue()];
  });
  const entradas = await Promise.all(cantidades);
  // The discount fields are spinbuttons too, so only labels that begin with "Cantidad de " count.
  // "Cantidad de Té TE-VERD" holding 1 becomes the entry "Té TE-VERD": "1"; the units stay text,
  // as the field shows them.
  return Object.fromEntries(
    entradas.flatMap(([etiqueta, unidades]) =>
      etiqueta.startsWith("Cantidad de ") ? [[etiqueta.slice("Cantidad de ".length), unidades]] : [],
    ),
  );
}

const chocolate = () => page.getByRole("button", { name: /^Chocolate de mesa/ });
/**
 * Exact, because some codes begin with another one: "Té 7702901" would otherwise also match "Té
 * 77029015".
 */
const cantidadDe = (producto: string) => page.getByLabel(`Cantidad de ${producto}`, { exact: true });

const recibidoEn = (donde: Page) => donde.getByLabel(/^Efectivo recibido/);

const server = await forThisFile(startTestServer);
const browser = await forThisFile(launchBrowser);
const tienda = await fundarTienda(server);
// One tea for each code. The first code is the beginning of the next three, so a scan that was cut
// short would sell another tea and be noticed by its name. Stock isn't checked for them, which
// leaves the number of scans free.
await server.host().store.commit(async (tx) => {
  for (const [i, codigo] of CODIGOS.entries()) {
    tx.set("productos", `TE-${i}`, {
      sku: `TE-${i}`,
      codigoBarras: codigo,
      nombre: nombre(codigo),
      categoria: "Té",
      activo: true,
      validar_stock: false,
      precios: { general: { precio_base: PRECIO } },
    });
  }
});
const puesto = await forThisFile(() => sentarse(browser, tienda, tienda.cajera));
const page = puesto.page;
await abrirCaja(page);
// A finished sale gives the history something to return, which a later test puts its cursor on.
await chocolate().click();
await cobrarEnEfectivo(page, "10.000");
await leer(page, "Venta confirmada");

test.each<[como: string, entrar: () => Promise<void>, importe: string]>([
  ["a click", () => recibidoEn(page).click({ position: { x: 24, y: 20 } }), "50.000"],
  ["a second click", () => recibidoEn(page).click({ clickCount: 2, delay: 50 }), "60.000"],
  ["a key", () => recibidoEn(page).press("End"), "70.000"],
])(
  "after %s what is typed takes the place of the proposed amount, also after a scan has joined the sale",
  async (_como, entrar, importe) => {
    await chocolate().click();
    await boton("Cobrar venta").click();
    await entrar();
    // The proposed amount, 5.900 for one chocolate. The scan must raise it before the second
    // entry, or the typing could start while the proposal is still about to change.
    const antes = await recibidoEn(page).inputValue();
    await escanearOtro();
    await expect.poll(() => recibidoEn(page).inputValue()).not.toBe(antes);
    await entrar();
    // Only digits are typed and the field sets the point itself: 50000 has to read 50.000. If the
    // proposal weren't replaced, its digits would be mixed in, above all after the End key, which
    // puts the cursor behind them.
    await page.keyboard.type(importe.replace(".", ""), { delay: DESPACIO_MS });
    await expect.poll(() => recibidoEn(page).inputValue()).toBe(importe);
  },
);

test("on a small phone the sale is in sight, and a finger's amount takes the place of the proposed one", async () => {
  const telefono = await sentarse(browser, tienda, tienda.cajera, { width: 360, height: 640 });
  const suya = telefono.page;
  await suya.getByRole("button", { name: /^Chocolate de mesa/ }).tap();
  await suya.getByRole("button", { name: /^Ver venta/ }).tap();
  const venta = suya.getByRole("complementary", { name: "Venta actual" });
  const lineas = await venta.getByRole("list").first().boundingBox();
  // A list that isn't visible has no box; the height is then undefined and the check fails too.
  expect(lineas?.height).toBeGreaterThan(100);
  await venta.getByRole("button", { name: "Cobrar venta" }).tap();
  await recibidoEn(suya).tap({ position: { x: 24, y: 20 } });
  // The second tap must not turn replacing into inserting at the place that was touched.
  await recibidoEn(suya).tap({ position: { x: 24, y: 20 } });
  await suya.keyboard.type("50000", { delay: DESPACIO_MS });
  expect(await recibidoEn(suya).inputValue()).toBe("50.000");
  await telefono.cerrar();
});

test.each<[lugar: string, elemento: () => Locator]>([
  ["the search", () => page.getByRole("searchbox", { name: "Buscar o escanear producto" })],
  ["a category", () => boton("Tienda")],
  ["an offer", () => boton("Desayuno")],
  ["another product", () => page.getByRole("button", { name: /^Pan de molde/ })],
  ["one more of a product", () => boton("Aumentar Chocolate de mesa")],
  ["the button that removes a product", () => boton("Quitar Chocolate de mesa")],
  ["the button that empties the sale", () => boton("Vaciar venta")],
  ["the button that charges", () => boton("Cobrar venta")],
  ["the goals", () => boton("Metas")],
  ["the menu of the register", () => page.locator("[data-pos-action=operaciones-caja]")],
  ["the button that signs out", () => boton("Cerrar sesion")],
])("with the cursor on %s", async (_lugar, elemento) => {
  await chocolate().click();
  // Focused and not clicked, so only the keys of the scan could set the element off. If they did,
  // "Aumentar" would leave two chocolates, "Vaciar venta" none, and "Cobrar venta" would open a
  // dialog, which the last check looks for.
  await elemento().focus();
  const codigo = await escanearOtro();
  expect(await enVenta()).toEqual({ "Chocolate de mesa": "1", [nombre(codigo)]: "1" });
  expect(await page.locator("[role=dialog], [role=alertdialog], [role=menu]").count()).toBe(0);
});

test("what was typed right before counts, and a second scan is one more", async () => {
  await chocolate().click();
  await cantidadDe("Chocolate de mesa").click();
  // No Enter follows: the scan itself has to settle the 3 before it adds its product.
  await page.keyboard.type("3", { delay: DESPACIO_MS });
  const codigo = await escanearOtro();
  expect(await enVenta()).toEqual({ "Chocolate de mesa": "3", [nombre(codigo)]: "1" });
  await page.getByLabel("Descuento porcentual de Chocolate de mesa").click();
  await page.keyboard.type("10", { delay: DESPACIO_MS });
  // Steps back one turn so that the same code is scanned again and its line goes to 2.
  turno -= 1;
  await escanearOtro();
  expect(await enVenta()).toEqual({ "Chocolate de mesa": "3", [nombre(codigo)]: "2" });
  // The discount falls on the chocolates alone: 17.700 less 10 % is 15.930, and two teas make it
  // 17.930.
  expect(await totalDeVenta(page)).toBe(3 * 5_900 * 0.9 + 2 * PRECIO);
  // Refused, it is what it was; the scan counts all the same.
  await cantidadDe("Chocolate de mesa").click();
  await page.keyboard.type("9999", { delay: DESPACIO_MS });
  await escanearOtro();
  await leer(page, "La cantidad supera las existencias de la bodega de esta caja.");
  expect(await enVenta()).toMatchObject({ "Chocolate de mesa": "3" });
  // Chocolate, the first tea and the one scanned after the refused quantity.
  expect(Object.keys(await enVenta())).toHaveLength(3);
});

test.each<[lugar: string, abrir: () => Promise<unknown>]>([
  ["a half-typed client", () => page.getByRole("combobox", { name: /cliente/ }).pressSequentially("Verg")],
  ["an open list of clients", () => boton("Mostrar lista de clientes").click()],
  ["an open price list", () => boton("Lista de precios de la venta").click()],
  ["an open menu", () => page.locator("[data-pos-action=operaciones-caja]").click()],
  ["the list of registers", () => boton("Caja").last().click()],
  [
    "a return in the history",
    async () => {
      await boton("Historial").click();
      await boton("Devolver").first().focus();
    },
  ],
])("with the cursor in %s", async (_lugar, abrir) => {
  // The sale is empty here, so the scanned tea must be its one line, and whatever was open has to
  // be closed by the scan.
  await abrir();
  const codigo = await escanearOtro();
  expect(await enVenta()).toEqual({ [nombre(codigo)]: "1" });
  expect(await page.locator("[role=dialog], [role=alertdialog], [role=menu], [role=listbox]").count()).toBe(
    0,
  );
  // The half-typed name and the open list must not have chosen another client.
  expect(await page.getByText("Mostrador · Consumidor final").isVisible()).toBe(true);
});

test("a product that is scanned while cash is counted joins the sale", async () => {
  await chocolate().click();
  await boton("Cobrar venta").click();
  const recibido = page.getByLabel("Efectivo recibido");
  // Proposed: what is typed next takes its place.
  await escanearOtro();
  // Nothing was typed yet, so the proposal follows the sale: 5.900 + 1.000.
  expect(await recibido.inputValue()).toBe("6.900");
  await page.keyboard.type("10000", { delay: DESPACIO_MS });
  expect(await recibido.inputValue()).toBe("10.000");
  await escanearOtro();
  // From here on the amount is the cashier's own and scans leave it alone. The sale is now 7.900,
  // which gives the change of 2.100 below.
  expect(await recibido.inputValue()).toBe("10.000");
  expect(await recibido.evaluate((campo) => campo === document.activeElement)).toBe(true);
  expect(pesos(await dialogo().getByText("Cambio a entregar").locator("..").innerText())).toBe(2_100);
  // Three more teas bring the sale to 10.900, and the 10.000 received fall short by 900. The
  // buttons only get the focus: a scan that pressed one would confirm, close the dialog or switch
  // to the card.
  for (const elemento of [boton(/^Confirmar cobro/), boton("Cancelar"), boton("Datáfono")]) {
    await elemento.focus();
    await escanearOtro();
  }
  expect(await recibido.inputValue()).toBe("10.000");
  expect(pesos(await dialogo().getByText("Falta efectivo recibido").locator("..").innerText())).toBe(900);
  await recibido.fill("20.000");
  await boton(/^Confirmar cobro/).click();
  await leer(page, "Venta confirmada");
  // Takes the text behind the word "Cambio", so that no other figure in the message gets into the
  // number: 20.000 - 10.900 = 9.100.
  expect(pesos((await page.getByText(/Cambio \$/).innerText()).split("Cambio")[1] ?? "")).toBe(9_100);
});

test("a payment by card stays as it is, and names what it refuses", async () => {
  await chocolate().click();
  await boton("Cobrar venta").click();
  await boton("Datáfono").click();
  const referencia = page.getByLabel("Referencia de pago confirmado");
  const verificado = page.getByRole("checkbox");
  await referencia.fill("AP-882");
  await verificado.check();
  for (const elemento of [referencia, verificado, boton(/^Confirmar cobro/), boton("Efectivo")]) {
    await elemento.focus();
    const codigo = await escanearOtro();
    // Unlike with cash, the scan is refused here. The message has to name the product, so that it
    // can be set aside or sold later.
    await leer(page, `${nombre(codigo)} no se agregó a la venta.`);
    expect([await referencia.inputValue(), await verificado.isChecked()]).toEqual(["AP-882", true]);
  }
  // The amount on the button shows that none of the four scans joined the sale.
  await boton(/^Confirmar cobro · \$ 5.900,00/).click();
  await leer(page, "Venta confirmada");
});

test("the fields of a register's operation keep what was entered", async () => {
  await abrirOperacion(page, "Ingreso / retiro");
  const campos = {
    Tipo: page.getByLabel("Tipo"),
    Importe: page.getByLabel("Importe"),
    Cuenta: page.getByLabel(/^Cuenta de/),
    Motivo: page.getByLabel("Motivo"),
  };
  await campos.Importe.fill("1.500,5");
  await campos.Cuenta.selectOption({ index: 1 });
  await campos.Motivo.fill("Monedas");
  // Reads all four fields together, so that a scan which lands in a field other than the focused
  // one is noticed as well.
  const escrito = () => Promise.all(Object.values(campos).map((campo) => campo.inputValue()));
  const antes = await escrito();
  for (const campo of Object.values(campos)) {
    await campo.focus();
    const codigo = await escanearOtro();
    await leer(page, `${nombre(codigo)} no se agregó a la venta.`);
    expect(await escrito()).toEqual(antes);
  }
  // With its list open.
  await campos.Cuenta.click();
  await page.getByRole("option", { name: /^1110/ }).waitFor();
  // Begins like the account 1110 in the open list, so its keys could pick that option by typing
  // ahead. No product bears this code, and the message therefore names the code itself.
  await escanear(page, "1110901");
  await leer(page, "El código 1110901 no se agregó a la venta.");
  expect(await escrito()).toEqual(antes);
  await campos.Cuenta.click();
  await page.getByRole("option", { name: /^1110/ }).waitFor();
  await page.keyboard.press("Escape");
  await page.getByRole("option", { name: /^1110/ }).waitFor({ state: "hidden" });
  // Escape closes the list alone: the form is still there and nothing asks whether to discard it.
  expect([await dialogo().count(), await page.getByRole("alertdialog").count()]).toEqual([1, 0]);
  expect(await escrito()).toEqual(antes);
});

test("the form of a new client keeps what was entered, whatever has the focus", async () => {
  await boton("Nuevo cliente").click();
  const campos = ["Negocio", "Celular", "Tipo Factura", "Forma de Pago", "Proveedor"].map((etiqueta) =>
    page.getByLabel(etiqueta),
  );
  await campos[0]?.fill("Tienda La 14");
  await campos[2]?.selectOption("Factura electronica");
  // Both value and checked are read, since a tick box can change without its value changing.
  const escrito = () =>
    Promise.all(campos.map((campo) => campo.evaluate((uno: HTMLInputElement) => [uno.value, uno.checked])));
  const antes = await escrito();
  for (const control of [...campos, boton("Crear"), boton("Cancelar")]) {
    await control.focus();
    const codigo = await escanearOtro();
    await page
      .getByRole("alertdialog")
      .getByText(`${nombre(codigo)} no se agregó a la venta.`)
      .waitFor();
    // The warning has to be closed before the next control can be reached.
    await boton("Entendido").click();
    expect(await escrito()).toEqual(antes);
  }
});

test("a scan is taken behind a warning, which then says all that was refused", async () => {
  await escanear(page, "7709999");
  const aviso = page.getByRole("alertdialog");
  // A single refusal stands without its code. From the second on, each line begins with its code,
  // which is what the waits below look for.
  await aviso.getByText("Selecciona un producto de los resultados.", { exact: true }).waitFor();
  const codigo = await escanearOtro();
  await escanear(page, "7708888");
  await aviso.getByText("7709999: Selecciona").waitFor();
  await aviso.getByText("7708888: Selecciona").waitFor();
  await boton("Entendido").click();
  expect(await enVenta()).toEqual({ [nombre(codigo)]: "1" });
});

test("what is scanned while a sale is on its way belongs to the next one", async () => {
  await chocolate().click();
  let seguir = () => {};
  // The executor runs at once, so seguir is the real release before the route is set.
  const espera = new Promise<void>((soltar) => {
    seguir = soltar;
  });
  await page.route("**/call", async (ruta) => {
    // Holds back the sale alone; other calls pass, so the page goes on working while it waits.
    if (ruta.request().postData()?.includes("VENDER")) await espera;
    await ruta.continue();
  });
  await cobrarEnEfectivo(page, "10.000");
  await page.getByText("Confirmando…").waitFor();
  const codigo = await escanearOtro();
  seguir();
  await page.getByText("Venta FV-").waitFor();
  // Polled because the old sale leaves the screen on its own time. The chocolate has been charged
  // and must not show up again.
  await expect.poll(enVenta).toEqual({ [nombre(codigo)]: "1" });
  // The page is shared, and a reload doesn't remove routes.
  await page.unrouteAll();
});

test("whoever is faster than the last receipt comes to the quantity of what he has scanned", async () => {
  await chocolate().click();
  let seguir = () => {};
  const espera = new Promise<void>((soltar) => {
    seguir = soltar;
  });
  await page.route("**/call", async (ruta) => {
    const pedida = ruta.request().postData() ?? "";
    // Keeps the receipt waiting until F8 has been pressed, which is the order that this test is
    // about.
    if (pedida.includes('"COMPROBANTE"')) await espera;
    if (!pedida.includes('"VENDER"')) return ruta.continue();
    // The answer brings the receipt along. Without it the till asks, which takes as long as on a slow device.
    const respuesta = await ruta.fetch();
    const json = await respuesta.json();
    const { cambios: _cambios, pedido: _recibo, ...value } = json.result.value;
    await ruta.fulfill({ response: respuesta, json: { ...json, result: { ...json.result, value } } });
  });
  await cobrarEnEfectivo(page, "10.000");
  await page.getByText("Comienza una venta").waitFor();
  const codigo = await escanearOtro();
  await page.keyboard.press("F8");
  seguir();
  // Waits until the field is there and has the focus: the key pressed too early must still take
  // effect once the receipt arrives.
  await cantidadDe(nombre(codigo)).and(page.locator(":focus")).waitFor();
  expect(await enVenta()).toEqual({ [nombre(codigo)]: "1" });
  await page.unrouteAll();
});

test("a payment that had to be asked about opens over nothing else, and for all that was scanned", async () => {
  await tienda.llamar(tienda.admin, "operarPuntoVenta", {
    requestId: randomUUID(),
    accion: "GUARDAR_OFERTA_POS",
    revision: 0,
    ...ofertaPosNueva(Date.now()),
    nombre: "Pocas veces",
    clase: "DESCUENTO",
    skus: ["CHO-CO"],
    porcentaje: 10,
    maxPedidos: 100,
  });
  // Each held REVISAR_VENTA leaves its release here, in the order of asking, so the test can
  // answer them one at a time.
  const preguntas: (() => void)[] = [];
  await page.route("**/call", async (ruta) => {
    if (ruta.request().postData()?.includes("REVISAR_VENTA")) {
      await new Promise<void>((seguir) => preguntas.push(seguir));
    }
    await ruta.continue();
  });
  await chocolate().click();
  await boton("Pocas veces").click();
  await boton("Pocas veces · Aplicada").waitFor();
  await page.keyboard.press("F9");
  await expect.poll(() => preguntas.length).toBe(1);
  await abrirOperacion(page, "Ingreso / retiro");
  await page.getByLabel("Importe").fill("1.500");
  // Starts listening before the question is released, or the response could pass unseen.
  const respuesta = page.waitForResponse(
    (una) => una.request().postData()?.includes("REVISAR_VENTA") ?? false,
  );
  preguntas[0]?.();
  await respuesta;
  await boton("Cobrar venta").and(page.locator(":enabled")).waitFor();
  // The answer came while another form was open. The payment must stay away and leave the typed
  // amount as it was.
  expect(await page.getByLabel("Importe").inputValue()).toBe("1.500");
  await boton("Cancelar").click();
  await page.getByRole("alertdialog").getByRole("button").last().click();
  await dialogo().waitFor({ state: "detached" });

  await page.keyboard.press("F9");
  await expect.poll(() => preguntas.length).toBe(2);
  await escanearOtro();
  preguntas[1]?.();
  // The sale changed after the second question, so its answer no longer covers it. The till has to
  // ask a third time, and no payment may open in between.
  await expect.poll(() => preguntas.length).toBe(3);
  expect(await dialogo().count()).toBe(0);
  preguntas[2]?.();
  // 5.900 less 10 % is 5.310, and the tea scanned during the wait makes 6.310.
  await boton(/^Confirmar cobro · \$ 6.310,00/).waitFor();
  await page.unrouteAll();
});

test("a code that a phone's own scanner puts in whole is one as well", async () => {
  await chocolate().click();
  await cantidadDe("Chocolate de mesa").click();
  await page.keyboard.type("4", { delay: DESPACIO_MS });
  // insertText puts the whole text in with one input event and no key presses, so there is no pace
  // to tell a scan by. The code lands right behind the typed 4 and has to be split from it.
  await page.keyboard.insertText(CODIGOS[3] ?? "");
  await page.keyboard.press("Enter");
  expect(await enVenta()).toEqual({ "Chocolate de mesa": "4", [nombre(CODIGOS[3] ?? "")]: "1" });
});

test("what people type is no scan, nor is a key that is held down", async () => {
  await chocolate().click();
  const buscador = page.getByRole("searchbox", { name: "Buscar o escanear producto" });
  await buscador.click();
  await page.keyboard.type("molde", { delay: 80 });
  // Keeps Enter at the pace of the letters as well, so that it ends a search and not a scan.
  await page.waitForTimeout(80);
  expect(await buscador.inputValue()).toBe("molde");
  await page.keyboard.press("Enter");
  expect(await enVenta()).toEqual({ "Chocolate de mesa": "1", "Pan de molde": "1" });

  await cantidadDe("Chocolate de mesa").click();
  // A second down without an up is sent as a repeated key. The six digits come with hardly a
  // pause, yet they are a quantity of 111111, which the stock refuses, and not an unknown code.
  for (let vez = 0; vez < 6; vez += 1) await page.keyboard.down("1");
  await page.keyboard.up("1");
  await page.keyboard.press("Enter");
  await leer(page, "La cantidad supera las existencias de la bodega de esta caja.");

  await boton("Cobrar venta").click();
  await page.keyboard.type("1500000", { delay: 80 });
  await page.waitForTimeout(80);
  await page.keyboard.press("Enter");
  await leer(page, "Venta confirmada");
  // The refused quantity went back to 1, so the sale is 5.900 + 7.450 = 13.350, and 1.500.000 less
  // that is the change. It also shows that the seven typed digits arrived as an amount.
  await page.getByText("Cambio $ 1.486.650,00").waitFor();
});
