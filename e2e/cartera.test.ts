/*
 * Works through the credit and collection screens as an accountant with five permissions, with a
 * new server and company for each test. In the first test every payment, correction and void is
 * made in the browser and also noted in a Libro, and comparar then holds screen and store against
 * that notebook. The other tests let somebody else sell or collect meanwhile and check that typed
 * text, promises and the way back survive. The helpers read server, empresa and page from module
 * variables, so abrirOficina has to run first and sentarse before anything touches the page. Only
 * the browser is shared between tests.
 */
import type { Page } from "playwright-core";
import { afterEach, expect, test } from "vitest";
import { calcularFacturaCredito } from "#domain/cartera/facturaCredito";
import { diaEnBogota, sumarDias } from "#domain/tiempo";
import { relacionesRotas } from "../server/demo/relaciones/relaciones";
import { forThisFile } from "../server/testing/forThisFile";
import { saldoDeCuenta } from "../server/testing/saldoDeCuenta";
import { startTestServer, type TestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { Libro } from "./cartera/libro";
import { perderRespuesta } from "./copias/red";
import { clienteId, type Empresa, fundarEmpresa, PRODUCTOS } from "./entregas/empresa";
import { ingresar, ponerClave } from "./ingresar";
import { responder, soloCifras } from "./pantalla";

/** An accountant's morning at her desk, and after each payment what the figures say. */

const CLAVE = "libros al dia";
/** Has credit, 30 days of it. */
const CLIENTE = clienteId(4);

let server: TestServer;
let empresa: Empresa;
let page: Page;

const browser = await forThisFile(launchBrowser);
// The optional calls cover a test that failed before it had a page or a server. The context goes
// with the page, so no session reaches the next test.
afterEach(async () => {
  await page?.context().close();
  await server?.stop();
});

async function abrirOficina(): Promise<void> {
  server = await startTestServer();
  empresa = await fundarEmpresa(server);
  const permisos = [
    "ver_cartera",
    "registrar_cobros",
    "editar_cobros",
    "anular_cobros",
    "gestionar_creditos",
  ];
  // Permissions are stored with the role as prefix, for example contabilidad:ver_cartera. The
  // password is set last, since it belongs to the person just added, and sentarse signs in with
  // it.
  const contadora = await server.addPerson({
    userId: "nubia",
    roleId: "contabilidad",
    profile: { displayName: "Nubia Peñaloza" },
    permissions: permisos.map((permiso) => `contabilidad:${permiso}`),
  });
  await ponerClave(server, CLAVE, contadora);
}

async function sentarse(): Promise<void> {
  page = await browser.newPage({ viewport: { width: 1440, height: 900 }, locale: "es-CO" });
  await page.goto(server.url);
  await ingresar(page, "Cartera", { usuario: "nubia", clave: CLAVE });
}

/** Sells on credit and delivers; answers the number of the invoice. */
async function fiar(sku: keyof typeof PRODUCTOS, unidades: number, haceDias = 0): Promise<string> {
  const { store } = server.host();
  const id = await empresa.facturar(CLIENTE, [[sku, unidades]], { creditoUsar: true });
  await empresa.entregar(id);
  // The credit invoice is kept under the id of its order. If there is none the sale wasn't on
  // credit, and throwing here names the cause before some later figure is off.
  const factura = await store.get("cartera_facturas", id);
  if (!factura) throw new Error(`El pedido ${id} no se vendió a crédito.`);
  if (haceDias > 0) {
    // As if time had passed since.
    const fechaEntrega = sumarDias(diaEnBogota(Date.now()), -haceDias);
    // The balances are worked out again from the earlier delivery date instead of being set by
    // hand. With 75 days gone and 30 days of credit, the invoice fell due 45 days ago.
    const saldos = calcularFacturaCredito({ ...factura, fechaEntrega });
    // Invoice and order both carry the due date, so they change in one commit; with only one
    // moved, the two records would disagree.
    await store.commit(async (tx) => {
      tx.update("cartera_facturas", id, { fechaEntrega, ...saldos });
      tx.update("pedidos", id, { creditoVencimiento: saldos.vencimiento });
    });
  }
  return factura.facturaNum;
}

/**
 * Reads page when called, so it follows the page of the current test. exact applies to plain
 * strings only; a regular expression matches as it is written, which is why those below carry
 * their own anchors.
 */
const boton = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
const seccion = (name: string) =>
  page.getByRole("navigation", { name: "Secciones de cartera" }).getByRole("button", { name }).click();

/** The summary, the treasury and the relations between all records against the notebook. */
async function comparar(libro: Libro): Promise<void> {
  // Ends on the summary, so a caller has to go back to its own section afterwards. The waits are
  // the assertions: a figure that doesn't appear in time fails the test. Between sign and amount
  // stands \s, which also matches a no-break space.
  const { pendiente, alDia, vencida, comprometido, efectivo, bancos } = libro.cifras();
  await seccion("Resumen");
  await boton(new RegExp(`^Cartera pendiente \\$\\s${pendiente}$`)).waitFor();
  await boton(new RegExp(`^Cartera vencida \\$\\s${vencida}$`))
    .first()
    .waitFor();
  await boton(new RegExp(`^Al día.*\\$\\s${alDia}$`)).waitFor();
  // The entire overdue debt is expected in this one band, because the only overdue invoice is 45
  // days late.
  await boton(new RegExp(`^31–60 días.*\\$\\s${vencida}$`)).waitFor();
  const cupos = page.getByRole("region", { name: "Control de cupos" });
  await cupos.getByText(new RegExp(`^\\$\\s${comprometido}$`)).waitFor();
  // The treasury is read from the store and not from the screen: the first account must equal the
  // notebook's cash, the second its banks.
  expect([
    await saldoDeCuenta(server.host().store, "1105"),
    await saldoDeCuenta(server.host().store, "1110"),
  ]).toEqual([efectivo, bancos]);
  expect(await relacionesRotas(server.host().store)).toEqual([]);
}

test("two payments, a correction and a void leave debt, credit, treasury and ageing right each time", async () => {
  await abrirOficina();
  const vencida = await fiar("ACE-900", 4, 75);
  const nueva = await fiar("ARZ-500", 2);
  // The notebook starts from price times units, independently of what the server worked out for
  // the same two invoices.
  const libro = new Libro({
    vencida: 4 * PRODUCTOS["ACE-900"].precio,
    alDia: 2 * PRODUCTOS["ARZ-500"].precio,
  });

  await sentarse();
  await comparar(libro);

  // The answer to the first payment is lost: pressing again asks about the same one.
  await perderRespuesta(page, "registrarAbonoCliente");
  await seccion("Facturas");
  await page.getByRole("row", { name: vencida }).getByRole("button", { name: "Registrar abono" }).click();
  const abono = page.getByRole("form", { name: "Registrar abono" });
  const importe = abono.getByLabel("Importe");
  // The form puts the focus in the amount by itself, but only after it has been drawn, hence the
  // polling.
  await expect.poll(() => importe.evaluate((campo) => campo === document.activeElement)).toBe(true);
  // The whole debt is proposed, and gives way to what is typed, wherever somebody has clicked in it.
  await importe.click();
  // Typed key by key, because fill would replace the content itself and hide a proposal that
  // stayed in place. Had it stayed, its digits would mix with the new ones instead of giving
  // 100.000,50.
  await page.keyboard.type("100000,50");
  expect(await importe.inputValue()).toBe("100.000,50");
  await abono.getByRole("button", { name: "Registrar abono" }).click();
  await page.getByRole("alertdialog").getByRole("button", { name: "Entendido" }).click();
  // The pending payment must outlive a reload: the form comes back offering to verify it instead
  // of registering another.
  await page.reload();
  await abono.getByRole("button", { name: "Verificar cobro" }).click();
  await responder(page, "Abono registrado. Se liberó el cupo correspondiente.", "Entendido");
  // Noted once, although the payment was sent and then verified. If the server had booked it
  // twice, debt and cash would both differ in the comparison.
  const primero = libro.abonar("vencida", 100_000.5, "efectivo");
  await comparar(libro);

  // One transfer over both invoices.
  await seccion("Cobros");
  await page.getByLabel(`Importe para ${vencida}`).fill("200000");
  // It ends the figure, and not the collection.
  await page.keyboard.press("Enter");
  await page.getByLabel(`Importe para ${nueva}`).fill("50000");
  const cobro = page.getByRole("form", { name: "Registrar cobro" });
  await cobro.getByLabel("Forma de pago").selectOption("Transferencia");
  await cobro.getByLabel("Banco").fill("Davivienda");
  await cobro.getByRole("button", { name: "Confirmar cobro" }).click();
  await responder(page, "Cobro confirmado.", "Entendido");
  // One collection makes two entries, one per invoice, and together they add 250,000 to the banks.
  // Only the second is kept in a variable, because it alone is voided later.
  libro.abonar("vencida", 200_000, "transferencia");
  const agrupado = libro.abonar("alDia", 50_000, "transferencia");
  await comparar(libro);

  await seccion("Facturas");
  const movimiento = (importe: string) => page.getByRole("row", { name: `Abono recibido $ ${importe}` });
  // The history writes the amount without its closing zero, 100.000,5, unlike the input, which
  // kept 100.000,50.
  await movimiento("100.000,5").getByRole("button", { name: "Editar abono" }).click();
  const edicion = page.getByRole("form", { name: "Editar abono" });
  await edicion.getByLabel("Importe").fill("80.000");
  await edicion.getByLabel("Motivo de la edición").fill("Contamos de nuevo el efectivo");
  await edicion.getByRole("button", { name: "Guardar cambios" }).click();
  await responder(page, "Abono actualizado.", "Entendido");
  // Going from 100,000.50 to 80,000 gives 20,000.50 back to the overdue debt and takes the same
  // from the cash.
  libro.corregir(primero, { importe: 80_000 });
  await comparar(libro);

  await seccion("Facturas");
  await perderRespuesta(page, "anularAbonoCliente");
  await movimiento("50.000").getByRole("button", { name: "Anular abono" }).click();
  await page.getByLabel("Motivo de anulación").fill("Era de otra tienda");
  await boton("Confirmar anulación").click();
  // The void went through and only its answer was lost, so the form stays open. The second press
  // is told that the payment is already voided, which shows that the first one counted and nothing
  // was done twice.
  await responder(page, "No pudimos confirmar la respuesta", "Entendido");
  await boton("Confirmar anulación").click();
  await responder(page, "El abono ya está anulado.", "Entendido");
  // The payment itself, and why it counts no longer.
  await page.getByRole("row", { name: /Abono anulado \$\s50\.000/ }).waitFor();
  await page.getByRole("row", { name: /Abono anulado ?Era de otra tienda \$\s50\.000/ }).waitFor();
  expect(await boton("Confirmar anulación").count()).toBe(0);
  // Only the 50,000 on the newer invoice is undone; the 200,000 of the same transfer stands.
  libro.corregir(agrupado, { anulado: true });
  await comparar(libro);
});

test("what others sell shows at once and leaves alone what is being typed", async () => {
  await abrirOficina();
  await sentarse();
  await seccion("Clientes");
  await page.getByRole("button", { name: "Seleccionar Autoservicio La 37" }).click();
  await boton("Editar cupo y plazo").click();
  const cupo = page.getByLabel("Cupo en pesos");
  // Typed but not saved yet, so that the sale below arrives while the form holds a change of its
  // own.
  await cupo.fill("3.500.000");

  const precio = PRODUCTOS["CAF-250"].precio;
  await empresa.facturar(CLIENTE, [["CAF-250", 2]], { creditoUsar: true });
  const comprometido = page.getByRole("definition").nth(1);
  // Polled without a reload: the open page has to pick up the sale by itself. The second
  // definition on the page is the committed credit.
  await expect.poll(async () => soloCifras(await comprometido.innerText())).toBe(2 * precio);
  expect(await cupo.inputValue()).toBe("3.500.000");

  await boton("Guardar cupo y plazo").click();
  await responder(page, "Cupo y plazo guardados.", "Entendido");
  // Saving must write the limit and keep the 30 days, without putting back the committed credit as
  // it was when the form opened, before the sale.
  expect(await empresa.leer("clientes", CLIENTE)).toMatchObject({
    creditoConfiguracion: { cupo: 3_500_000, dias: 30 },
    creditoComprometido: 2 * precio,
  });
});

test("a promise is collected in full, and what was paid, typed and left behind is found again", async () => {
  await abrirOficina();
  const factura = await fiar("ARZ-500", 2);
  const otra = await fiar("CAF-250", 4);
  const pedidos = await server.host().store.query({ collection: "pedidos" });
  // fiar answers with invoice numbers, while the server operations below ask for the id of the
  // order; this leads from one to the other.
  const pedidoDe = (numero: string) => pedidos.find(({ data }) => data.facturaNum === numero)?.id ?? "";
  await empresa.llamar(empresa.admin, "guardarGestionCartera", {
    id: "",
    version: 0,
    clienteId: CLIENTE,
    pedidoId: pedidoDe(factura),
    tipo: "PROMESA",
    estado: "PENDIENTE",
    detalle: "Paga hoy todo lo que debe",
    responsable: "nubia",
    proximaFecha: diaEnBogota(Date.now()),
    proximaHora: "09:00",
    importe: 2 * PRODUCTOS["ARZ-500"].precio,
    requestId: crypto.randomUUID(),
  });
  // He has been renamed since he bought.
  await server.host().store.commit(async (tx) => {
    tx.update("clientes", CLIENTE, { nombre_negocio: "Autoservicio Cádiz" });
  });
  await sentarse();

  const promesas = page.getByRole("region", { name: "Promesas de pago" });
  await promesas.getByRole("button", { name: "Registrar cobro" }).click();
  // The amount promised, two units at 52,000, so the promise is met in full.
  await page.getByLabel(`Importe para ${factura}`).fill("104000");
  await boton("Confirmar cobro").click();
  await responder(page, "Cobro confirmado.", "Entendido");
  await page.getByText(/^Recibo: RC-000001 · \$\s104\.000,00 de Autoservicio Cádiz$/).waitFor();
  await page.getByRole("row", { name: /RC-000001.*Autoservicio Cádiz/ }).waitFor();
  // A promise paid in full is no longer pending, and the page must not take that for a selection
  // gone missing.
  expect(await page.getByText("La promesa seleccionada ya no está disponible").count()).toBe(0);
  await page.goBack();
  await page.getByRole("region", { name: "Promesas de pago" }).waitFor();

  // On the second page of the history, while somebody else collects as well.
  await seccion("Facturas");
  await page.getByRole("row", { name: otra }).getByRole("button", { name: "Registrar abono" }).click();
  const historial = page.getByRole("table", { name: "Movimientos de cartera" });
  await boton("Siguiente").click();
  // Anterior is enabled only once there is a page to go back to, so this wait shows that the
  // history has really turned to the second one.
  await boton("Anterior").and(page.locator(":enabled")).waitFor();
  const abono = page.getByRole("form", { name: "Registrar abono" });
  const importe = abono.getByLabel("Importe");
  // The proposal is the full debt on the four units. When somebody else collects 3,800, the
  // untouched field must follow to 50.000.
  expect(await importe.inputValue()).toBe("53.800");
  await empresa.llamar(empresa.admin, "registrarAbonoCliente", {
    pedidoId: pedidoDe(otra),
    importe: 3_800,
    metodo: "EFECTIVO",
    banco: "",
    observacion: "",
    requestId: crypto.randomUUID(),
  });
  await expect.poll(() => importe.inputValue()).toBe("50.000");
  await importe.fill("20.000");
  await abono.getByRole("button", { name: "Cancelar" }).click();
  await page.getByRole("alertdialog", { name: "¿Salir sin guardar?" }).waitFor();
  // Cancelling the question means staying: the form is still there with its 20.000, which the next
  // press registers.
  await page.getByRole("alertdialog").getByRole("button", { name: "Cancelar" }).click();
  await abono.getByRole("button", { name: "Registrar abono" }).click();
  await responder(page, "Abono registrado.", "Entendido");
  // Row 0 holds the headings, so the new payment must be the first entry shown, although the
  // history stood on its second page before.
  await historial
    .getByRole("row")
    .nth(1)
    .getByText(/\$\s20\.000/)
    .waitFor();

  // A reason that was typed isn't lost with the next press.
  await historial.getByRole("button", { name: "Anular abono" }).first().click();
  await page.getByLabel("Motivo de anulación").fill("Era de otra tienda");
  // With a reason typed, going back asks first. Confirming gives up the void and closes the
  // invoice's history but stays among the invoices; only the next step back reaches the summary
  // with its promises.
  await page.goBack();
  await page.getByRole("alertdialog", { name: "¿Salir sin guardar?" }).waitFor();
  await page.getByRole("alertdialog").getByRole("button", { name: "Confirmar" }).click();
  // Waits until the history has gone before going back again, since a second step taken too early
  // could meet the page halfway through the first.
  await boton("Anular abono").first().waitFor({ state: "detached" });
  await page.getByRole("row", { name: otra }).waitFor();
  await page.goBack();
  await page.getByRole("region", { name: "Promesas de pago" }).waitFor();
});
