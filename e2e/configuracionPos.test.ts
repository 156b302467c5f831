/*
 * Sets up a second till through the administration of the point of sale, then lets its cashier
 * sell there. The settings are made in one page, and each test needs those before it: the register
 * is given to the cashier, and the cashier sells with the product minimum and the offer made last.
 * Her sale runs in a session of its own and shows that the settings reach the counter. The final
 * test leaves half-filled editors by various ways and checks when the page asks and what it keeps.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { forThisFile } from "../server/testing/forThisFile";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { crearAdministrador, entrar } from "./ingresar";
import { llenar } from "./pantalla";
import { abrirCaja, leer, ofrecer, sentarse, tocar, totalDeVenta } from "./punto-venta/caja";
import { fundarTienda, type Tienda } from "./punto-venta/tienda";

/** The office opens a second till: a profile, a cashier, a register, a product and an offer, and then it sells. */

const boton = (name: string | RegExp, donde: Page = page) => donde.getByRole("button", { name, exact: true });
/**
 * Looks only inside the administration's own navigation, since the same word may stand on a button
 * elsewhere. Like `boton`, it uses `page`, declared further down, which works because it is read
 * at the call.
 */
const pestana = (name: string) =>
  page.getByRole("navigation", { name: "Administración del POS" }).getByRole("button", { name, exact: true });

const server = await forThisFile(startTestServer);
const administrador = await crearAdministrador(server);
const tienda = await fundarTienda(server);
const browser = await forThisFile(launchBrowser);
const page = await entrar(browser, server, "Administrativo", administrador, { width: 1280 });
await boton("Punto de venta").first().click();

test("a register is refused until it is whole, and keeps what was typed", async () => {
  await boton("Nueva caja").click();
  // No cash account is chosen yet, so the save is refused. The limit of 50.000 is typed here and
  // not again; finding it stored at the end shows that the refusals left the form alone.
  await llenar(page, { "Nombre de caja": " Z ", "Límite por retiro · vacío: sin límite": "50.000" });
  await boton("Guardar configuración").click();
  await leer(page, "Completa el nombre y la cuenta de efectivo de la caja.");

  await llenar(page, { "Nombre de caja": "Caja del patio" });
  const cuenta = page.getByLabel("Cuenta de efectivo", { exact: true });
  // Options count from 0, so the last of three, say, has index 2.
  await cuenta.selectOption({ index: (await cuenta.locator("option").count()) - 1 });
  await page.getByLabel("Lista de precios del POS").selectOption({ index: 1 });
  // An empty maximum difference means no limit, which would leave a supervisor nothing to look at.
  // With the supervision on, the form therefore insists on a figure.
  await page.getByLabel("Revisión de diferencias por supervisor").selectOption("Activado");
  await boton("Guardar configuración").click();
  await leer(page, "Define la diferencia máxima que puede cerrar el cajero sin revisión de supervisor.");

  // Zero is a limit like any other and not the same as an empty field: it is stored as 0, while
  // the cash ceiling, never filled in, is stored as null.
  await llenar(page, { "Diferencia máxima al cierre · vacío: sin límite": "0" });
  await page.getByRole("combobox", { name: "Buscar o seleccionar cliente" }).fill("Consumidor");
  // Enter takes the client found and must not submit the form.
  await page.keyboard.press("Enter");
  await boton("Guardar configuración").click();
  await leer(page, "Operación de caja confirmada.");
  await page.getByRole("row").filter({ hasText: "Caja del patio" }).getByText("Disponible").waitFor();

  const cajas = await server.host().store.query({ collection: "pos_cajas" });
  const patio = cajas.find(({ data }) => data.nombre === "Caja del patio")?.data;
  expect(patio?.configuracion).toMatchObject({
    controlCaja: { limiteRetiro: 50_000, diferenciaMaxima: 0, topeEfectivo: null },
    ventas: { clientePredeterminadoId: "MOSTRADOR" },
  });
});

test("a cashier of a new profile works at that register alone", async () => {
  await pestana("Perfiles").click();
  await boton("Nuevo perfil").click();
  await llenar(page, { "Nombre del perfil": "Cajero del patio" });
  await boton("Guardar acceso").click();
  await leer(page, "Perfil POS guardado.");

  await pestana("Cajeros").click();
  await boton("Nuevo cajero").click();
  await llenar(page, {
    "Usuario de ingreso": "rosa",
    "Nombre del cajero": "Rosa Melo",
    Contraseña: "patio-123",
  });
  await page.getByLabel("Perfil de acceso POS").selectOption("Cajero del patio");
  // The cashier is tied to single registers only when she isn't allowed all of them, so this is
  // switched off before one is picked.
  await page.getByLabel("Todas las cajas").selectOption("Desactivado");
  await page.getByRole("group", { name: "Cajas autorizadas" }).getByText("Caja del patio").click();
  await boton("Guardar acceso").click();
  await leer(page, "Acceso del cajero guardado.");
  // The cells of a row are read as one text: name, user, profile, register and state, in this
  // order.
  await page.getByRole("row", { name: /Rosa Melo rosa Cajero del patio Caja del patio Activo/ }).waitFor();

  // Whom the office has switched off isn't let in again by who only writes his name otherwise.
  const { store } = server.host();
  const rosa = (await store.query({ collection: "usuarios" })).find(({ data }) => data.username === "rosa");
  // Switched off directly in the store, so the open page has to learn of it by itself; the row
  // with "Desactivado" below appears only then.
  await store.commit(async (tx) => tx.update("usuarios", rosa?.id ?? "", { activo: false }));
  // The user name must follow the name at once, so "Rosa Melo" doesn't match the row of "Rosa Melo
  // Díaz".
  const fila = (nombre: string, estado: string) =>
    page.getByRole("row", { name: new RegExp(`${nombre} rosa .* ${estado}`) });
  const guardar = async () => {
    await boton("Guardar acceso").click();
    await leer(page, "Acceso del cajero guardado.");
  };
  await fila("Rosa Melo", "Desactivado").getByRole("button", { name: "Editar" }).click();
  await llenar(page, { "Nombre del cajero": "Rosa Melo Díaz" });
  await guardar();
  // Still switched off after the change of name. Only the explicit choice below lets her in again.
  await fila("Rosa Melo Díaz", "Desactivado").getByRole("button", { name: "Editar" }).click();
  await page.getByLabel("Acceso al POS").selectOption("Activado");
  await guardar();
  await fila("Rosa Melo Díaz", "Activo").waitFor();
});

test("what the office decides of a product and offers at the counter, its cashier sells by", async () => {
  await pestana("Productos").click();
  await page.getByRole("searchbox", { name: "Buscar productos POS" }).fill("pan de molde");
  await boton("Configurar Pan de molde").click();
  await llenar(page, { "Mínimo de unidades en POS": "2,5" });
  await boton("Guardar configuración").click();
  await leer(page, "Configuración exclusiva del POS guardada.");
  await page.getByRole("row", { name: /Pan de molde 500 g 2,5 Activo/ }).waitFor();

  await pestana("Ofertas").click();
  await boton("Nueva oferta").click();
  await llenar(page, { "Nombre de la oferta": "Pan al 20", "Descuento (%)": "20" });
  await boton("Agregar producto a la oferta").click();
  // The field may present itself as a text box or as a search box, and the list behind has a
  // search field too. The last one in the page is taken.
  await page
    .getByRole("textbox", { name: "Buscar producto" })
    .or(page.getByRole("searchbox"))
    .last()
    .fill("molde");
  await page.getByRole("menuitemradio", { name: /pan de molde/i }).click();
  await boton("Guardar configuración").click();
  await leer(page, "Configuración exclusiva del POS guardada.");
  await page.getByRole("row", { name: /Pan al 20 Descuento .* Sin vencimiento Activa/ }).waitFor();

  // The cashier was made on the screen, so there is no full record of her here; her user name and
  // password are what this login is given.
  const rosa = { userId: "rosa" } as Tienda["cajera"];
  const puesto = await sentarse(browser, tienda, rosa, { clave: "patio-123" });
  await abrirCaja(puesto.page);
  await tocar(puesto.page, "Pan de molde");
  await ofrecer(puesto.page, "Pan al 20");
  // One touch enters the minimum of 2,5 units: 2,5 × 7.450 = 18.625, less 20 % = 14.900.
  expect(await totalDeVenta(puesto.page)).toBe(2.5 * 7_450 * 0.8);
  await puesto.cerrar();
});

test("nobody leaves an editor by accident", async () => {
  await boton(/^Editar oferta Pan al 20/).click();
  // The other tabs are shut while an editor is open. Inicio stays open, and so has to ask.
  expect(await pestana("Cajas").isDisabled()).toBe(true);
  await llenar(page, { "Nombre de la oferta": "Pan" });
  const pregunta = page.getByRole("alertdialog", { name: "¿Salir sin guardar?" });
  await boton("Inicio").click();
  await pregunta.getByRole("button", { name: "Cancelar" }).click();
  await pregunta.waitFor({ state: "detached" });
  expect(await page.getByLabel("Nombre de la oferta").inputValue()).toBe("Pan");
  // A new one begins empty, whatever is open.
  for (const escrito of ["Pan", "Leche"]) {
    // The first round leaves an offer that exists, the second a new one not yet saved. Both must
    // give way to an empty form, with nothing carried over.
    await llenar(page, { "Nombre de la oferta": escrito });
    await boton("Nueva oferta").click();
    await pregunta.getByRole("button", { name: "Confirmar" }).click();
    await pregunta.waitFor({ state: "detached" });
    expect(await page.getByLabel("Nombre de la oferta").inputValue()).toBe("");
  }
  await llenar(page, { "Nombre de la oferta": "Queso" });
  // Closes the editor for good, which opens the tabs again for the loop below.
  await boton("Cancelar").click();
  await pregunta.getByRole("button", { name: "Confirmar" }).click();

  for (const [donde, nuevo, campo] of [
    ["Cajas", "Nueva caja", "Nombre de caja"],
    ["Cajeros", "Nuevo cajero", "Nombre del cajero"],
    ["Perfiles", "Nuevo perfil", "Nombre del perfil"],
  ] as const) {
    await pestana(donde).click();
    await boton(nuevo).click();
    // A single field is enough to make the form count as changed.
    await llenar(page, { [campo]: "A medias" });
    expect(await pestana("Historial").isDisabled()).toBe(true);
    // Beginning another new entry would throw away the text just as Cancelar does, so both must
    // ask, and a refusal must leave it standing.
    for (const salida of [nuevo, "Cancelar"]) {
      await boton(salida).click();
      await pregunta.getByRole("button", { name: "Cancelar" }).click();
      await pregunta.waitFor({ state: "detached" });
      expect(await page.getByLabel(campo, { exact: true }).inputValue()).toBe("A medias");
    }
    await boton("Cancelar").click();
    await pregunta.getByRole("button", { name: "Confirmar" }).click();
    await pregunta.waitFor({ state: "detached" });
  }
  // Playwright clicks only what is enabled, so this also shows that the tabs are open again once
  // the last editor is closed.
  await pestana("Cajas").click();
});
