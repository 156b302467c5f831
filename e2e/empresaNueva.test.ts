/*
 * Takes a company without demo data from its first client to a day of closed routes, working
 * through its screens. The tests share one server and must run in order: the fourth builds on the
 * client of the first, the people, product and route of the second and the counter sale of the
 * third. The office's page stays open while sellers and drivers work on pages of their own. Stock
 * is checked in the store as well, together with the relations between documents. The last test
 * makes people with the user command and sees that they find their module.
 */
import type { Page } from "playwright-core";
import { expect, test, vi } from "vitest";
import { CUENTAS_DEL_MOSTRADOR } from "#domain/tesoreria/registros";
import { relacionesRotas } from "../server/demo/relaciones/relaciones";
import { runUserCommand } from "../server/identity/userCommand";
import { FIRST_ROLES } from "../server/start/firstRoles";
import { forThisFile } from "../server/testing/forThisFile";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { entregar, iniciarRuta, prepararEntrega } from "./entregas/telefono";
import { abrir as abrirPagina, crearAdministrador, ingresar } from "./ingresar";
import { boton, crearPersona, irA, responder } from "./pantalla";
import { agregarProducto } from "./pedidos/tarjeta";
import { abrirCaja } from "./punto-venta/caja";

/** The first morning of a company: nothing is there but what the installation brings. */

const CLAVE = "la primera clave";

/**
 * Numbers such as FV1 and MAN-000001 hold because this company starts with no orders and no
 * routes.
 */
const server = await forThisFile(() => startTestServer({ environment: { DEMO: "false" } }));
const administrador = await crearAdministrador(server);
const browser = await forThisFile(launchBrowser);

/**
 * 1280 stands for a desk and 375 for a phone; nobody has entered yet on the page that comes back.
 */
const abrir = (width = 1280) => abrirPagina(browser, server, { width });

/**
 * Opens the form and fills its text fields, matching a label by its beginning, since it may go on
 * after the name. The form is left open for crearCliente, which chooses from the lists and saves.
 */
async function llenarCliente(page: Page, campos: Readonly<Record<string, string>>): Promise<void> {
  await boton(page, "Nuevo cliente").click();
  for (const [campo, valor] of Object.entries(campos)) {
    await page.getByRole("textbox", { name: new RegExp(`^${campo}`) }).fill(valor);
  }
}

/**
 * Needs the form that llenarCliente has left open. It ends by waiting for the business to appear,
 * so that the caller goes on with a client who is saved and listed.
 */
async function crearCliente(page: Page, negocio: string, vendedor: string): Promise<void> {
  await page.getByRole("combobox", { name: /^Ruta/ }).selectOption("Principal");
  await page.getByLabel(/^Vendedor/).selectOption(vendedor);
  await boton(page, "Crear").click();
  await responder(page, "Cliente creado", "Entendido");
  await page.getByRole("button", { name: new RegExp(negocio) }).waitFor();
}

test("the administrator enters the first client, with what the form proposes", async () => {
  const page = await abrir();
  await ingresar(page, "Administrativo", administrador);
  await irA(page, "Clientes");
  await llenarCliente(page, {
    Código: "C-1",
    "NIT o cédula": "901555444-1",
    Nombre: "Marleny Ñustes",
    Negocio: "Tienda El Ocobo",
    Celular: "3105550199",
    Dirección: "Carrera 4 # 12-30",
    Barrio: "La Pola",
    Ciudad: "Ibagué",
  });
  // Reads the text of the chosen option, which is what a person sees; the stored value can differ,
  // as PRECIO_BASE does from "Precio base".
  const propuesto = (campo: string) =>
    page
      .getByLabel(new RegExp(`^${campo}`))
      .evaluate((lista: HTMLSelectElement) => lista.selectedOptions[0]?.text);
  // Asked before crearCliente touches the lists, so these are the form's own proposals.
  expect(await propuesto("Segmento")).toBe("MINORISTA");
  expect(await propuesto("Lista de Precios")).toBe("Precio base");
  expect(await propuesto("Forma de Pago")).toBe("Contado");
  await crearCliente(page, "Tienda El Ocobo", "Administrador");
  expect(await server.host().store.get("clientes", "C-1")).toMatchObject({ lista_precios: "PRECIO_BASE" });

  // Nobody has been made a driver yet, and the form for a manifest must say so.
  await irA(page, "Entregas");
  await boton(page, "Nuevo manifiesto").click();
  await page.getByText("Nadie puede llevar rutas.").waitFor();
});

test("it makes its first sale, delivers it and is paid, with nothing but its screens", async () => {
  const oficina = await abrir();
  await ingresar(oficina, "Administrativo", administrador);
  await irA(oficina, "Personas y roles");
  // The name to enter with is formed from the person's name: Vera Luna becomes vera.luna, and
  // Carlos Ramírez becomes carlos.ramirez, without the accent.
  await crearPersona(oficina, "Vera Luna", "Vendedor", CLAVE);
  await crearPersona(oficina, "Carlos Ramírez", "Entregador", CLAVE);

  await irA(oficina, "Productos");
  await boton(oficina, "Nuevo producto").click();
  for (const [campo, valor] of Object.entries({
    "Código (SKU) *": "PAN-1K",
    "Nombre *": "Panela El Trapiche",
    "Precio base": "4.500",
    "Bodega principal": "40",
    "Motivo del ajuste *": "Inventario inicial",
  })) {
    // Without the exact match a label would also find any longer one that contains it.
    await oficina.getByLabel(campo, { exact: true }).fill(valor);
  }
  await boton(oficina, "Crear producto").click();
  await responder(oficina, "Producto creado.", "Entendido");

  const vendedora = await abrir(375);
  await ingresar(vendedora, "Vendedor", { usuario: "vera.luna", clave: CLAVE });
  await boton(vendedora, "Tomar pedido").click();
  await vendedora.getByRole("combobox").first().fill("ocobo");
  await vendedora.getByRole("option", { name: /Tienda El Ocobo/ }).click();
  await agregarProducto(vendedora, "panela");
  // The company has the packaging "Obsequio", for whom the office lets give goods away.
  const empaques = await vendedora
    .getByLabel(/^Empaque de/)
    .locator("option")
    .allTextContents();
  // The texts are read once, without waiting for a certain option. If the list were empty, the
  // absence of "Obsequio" would prove nothing, so "Unidad" is expected first.
  expect(empaques).toContain("Unidad");
  expect(empaques).not.toContain("Obsequio");
  await boton(vendedora, "FACTURAR").click();
  await responder(vendedora, "guardada y numerada con éxito", "Entendido");
  await boton(vendedora, "Nuevo cliente").click();
  // Whoever finds a client sells to him.
  await expect.poll(() => vendedora.getByLabel(/^Vendedor/).inputValue()).toBe("Vera Luna");

  await irA(oficina, "Entregas");
  await boton(oficina, "Nuevo manifiesto").click();
  await oficina.getByRole("checkbox").first().check();
  await oficina.getByLabel("Entregador").selectOption({ label: "Carlos Ramírez" });
  await oficina.getByLabel("Zona").fill("Centro");
  await boton(oficina, "Crear manifiesto").click();
  await responder(oficina, /creado/, "Entendido");

  const entregador = await abrir(375);
  await ingresar(entregador, "Entregador", { usuario: "carlos.ramirez", clave: CLAVE });
  await iniciarRuta(entregador);
  await entregar(entregador, "Tienda El Ocobo", { efectivo: 4_500 }, "COBRAR 4.500");

  const { store } = server.host();
  const [pedido] = await store.query({ collection: "pedidos" });
  expect(pedido?.data).toMatchObject({ facturaNum: "FV1", total: 4_500, estado: "ENTREGADO" });
  // The form entered 40, and one was sold.
  expect(await store.get("productos", "PAN-1K")).toMatchObject({ stock_disponible: 39 });
  expect(await relacionesRotas(store)).toEqual([]);
});

test("it opens a till and sells over the counter, with nothing but its screens", async () => {
  const oficina = await abrir();
  await ingresar(oficina, "Administrativo", administrador);
  await irA(oficina, "Punto de venta");
  await boton(oficina, "Nueva caja").click();
  await oficina.getByLabel("Nombre de caja").fill("Caja 1");
  await oficina.getByLabel("Cuenta de efectivo").selectOption(CUENTAS_DEL_MOSTRADOR.caja);
  await boton(oficina, "Guardar configuración").click();
  await responder(oficina, "Operación de caja confirmada.", "Entendido");

  await boton(oficina, "Cajeros").click();
  await boton(oficina, "Nuevo cajero").click();
  await oficina.getByLabel("Usuario de ingreso").fill("Nora Gil");
  await oficina.getByLabel("Nombre del cajero").fill("Nora Gil");
  await oficina.getByLabel("Contraseña").fill(CLAVE);
  await boton(oficina, "Guardar acceso").click();
  await responder(oficina, "Acceso del cajero guardado.", "Entendido");

  const caja = await abrir();
  await ingresar(caja, "Punto de venta", { usuario: "nora.gil", clave: CLAVE });
  await abrirCaja(caja);
  await caja.getByText("Mostrador · Consumidor final").waitFor();
  await caja.getByRole("button", { name: /Panela El Trapiche/ }).click();
  await boton(caja, "Cobrar venta").click();
  // One packet costs 4.500, so 5.000 must give 500 back. The packet also leaves the stock, which
  // the next test counts.
  await caja.getByLabel("Efectivo recibido").fill("5.000");
  await boton(caja, /^Confirmar cobro/).click();
  await caja.getByText("Cambio $ 500,00").waitFor();
  expect(await relacionesRotas(server.host().store)).toEqual([]);
});

/** What each of the two earns by the company's rates, for so many doors and so much money. */
const pagoDe = (puertas: number, cobrado: number) => 20_000 + puertas * 1_500 + cobrado * 0.02;
const enPesos = (valor: number) => `$ ${valor.toLocaleString("es-CO")}`;

test("on the first Friday its office plans a day, sends somebody else halfway, and reads what each of them has", async () => {
  const oficina = await abrir();
  await ingresar(oficina, "Administrativo", administrador);
  await irA(oficina, "Ajustes");
  await oficina.getByRole("main").getByRole("button", { name: "Tarifa urbana" }).click();
  // These are the rates that pagoDe repeats: 20.000 as a base, 1.500 a door and 2 % of the money.
  // A change here needs the same change there.
  await oficina.getByLabel("Pago base").fill("20.000");
  await oficina.getByLabel("Por cada punto de entrega").fill("1.500");
  await oficina.getByLabel("Parte del recaudo").fill("2");
  await boton(oficina, "Guardar").click();
  await responder(oficina, /guardad[oa]s?\./i, "Entendido");
  await irA(oficina, "Personas y roles");
  await crearPersona(oficina, "Rosa Díaz", "Entregador", CLAVE);
  await irA(oficina, "Clientes");
  for (const [codigo, negocio] of [
    ["C-2", "Granero Sol"],
    ["C-3", "Minimercado Ángel"],
  ] as const) {
    await llenarCliente(oficina, {
      Código: codigo,
      "NIT o cédula": `90155544${codigo}`,
      Nombre: `Dueño de ${negocio}`,
      Negocio: negocio,
      Celular: "3105550198",
      Dirección: "Calle 19 # 3-55",
      Barrio: "Centro",
      Ciudad: "Ibagué",
    });
    await crearCliente(oficina, negocio, "Vera Luna");
  }

  // Adds 24 units to the 38 that are left after the first two sales.
  await irA(oficina, "Compras");
  await boton(oficina, "Nueva compra").click();
  await oficina.getByRole("combobox", { name: "Proveedor" }).fill("Trapiche La Palma");
  await oficina.getByLabel("Número de factura *").fill("TP-1");
  await oficina.getByLabel("Unidades").fill("24");
  await oficina.getByLabel("Precio por unidad, sin IVA").fill("3.000");
  await boton(oficina, "Producto 1").click();
  await oficina.getByRole("menuitemradio", { name: /panela/i }).click();
  await boton(oficina, "Guardar compra").click();
  await responder(oficina, /Factura de Compra No\. TP-1 guardada/, "Entendido");

  await irA(oficina, "Por visitar");
  await boton(oficina, "Planear ruta").click();
  await oficina.getByLabel(/^Vendedor/).selectOption("Vera Luna");
  await oficina.getByRole("button", { name: /^Día/ }).click();
  await boton(oficina, "Hoy").click();
  await oficina.getByLabel("De una ruta").selectOption("Principal");
  // This puts El Ocobo between the other two, an order that the seller's list must repeat.
  await boton(oficina, "Subir a Tienda El Ocobo").click();
  await boton(oficina, "Guardar ruta").click();
  await responder(oficina, /Ruta de Vera Luna guardada/, "Entendido");

  const vendedora = await abrir(375);
  await ingresar(vendedora, "Vendedor", { usuario: "vera.luna", clave: CLAVE });
  const ruta = vendedora.getByRole("region", { name: "Ruta del día" }).getByRole("listitem");
  await ruta.first().waitFor();
  // An item holds more than the name, so one known word is taken from each and the comparison is
  // about the order alone. Reading the texts doesn't wait, hence the wait for the first item
  // before it.
  expect((await ruta.allInnerTexts()).map((texto) => /Granero|Ocobo|Ángel/.exec(texto)?.[0])).toEqual([
    "Granero",
    "Ocobo",
    "Ángel",
  ]);
  const siguiente = vendedora.getByRole("region", { name: "Siguiente cliente" });
  // The name is the client whom the panel proposes, and the function opens an order that need not
  // be his. In the second round the panel stands at Minimercado Ángel while she sells to El Ocobo
  // from the list, so in the third it must still say Ángel.
  for (const [negocio, abrirPedido] of [
    ["Granero Sol", () => boton(vendedora, "Tomar pedido").first().click()],
    // She was there this morning already.
    ["Minimercado Ángel", () => ruta.filter({ hasText: "Tienda El Ocobo" }).getByRole("button").click()],
    ["Minimercado Ángel", () => boton(vendedora, "Tomar pedido").first().click()],
  ] as const) {
    await siguiente.getByText(negocio).waitFor();
    await abrirPedido();
    await agregarProducto(vendedora, "panela");
    await boton(vendedora, "FACTURAR").click();
    await responder(vendedora, "guardada y numerada con éxito", "Entendido");
  }

  await irA(oficina, "Entregas");
  const volver = () => boton(oficina, "Entregas").last().click();
  // Starts from the list of routes and returns to it, so the office must have that list before it
  // when this is called.
  const cerrar = async (numero: string) => {
    await boton(oficina, `Ver la ruta ${numero}`).click();
    await boton(oficina, "Cerrar ruta").click();
    await responder(oficina, /¿Cerrar la ruta/, "Confirmar");
    await responder(oficina, /cerrada\./, "Entendido");
    await volver();
  };
  // Nobody starts a route before his last one is closed.
  await cerrar("MAN-000001");
  await boton(oficina, "Nuevo manifiesto").click();
  // Takes the three orders that the seller has just sent, one for each client.
  await boton(oficina, "Elegir todos").click();
  await oficina.getByLabel("Entregador").selectOption({ label: "Carlos Ramírez" });
  await oficina.getByLabel("Zona").fill("Centro");
  await boton(oficina, "Crear manifiesto").click();
  await responder(oficina, /creado/, "Entendido");

  const carlos = await abrir(375);
  await ingresar(carlos, "Entregador", { usuario: "carlos.ramirez", clave: CLAVE });
  await iniciarRuta(carlos);
  await entregar(carlos, "Granero Sol", { efectivo: 4_500 }, "COBRAR 4.500");
  // Carlos fills in this delivery but doesn't confirm it. The change of driver reaches him at the
  // door, where he may already have the money, hence the message about the 4.500.
  await prepararEntrega(carlos, "Tienda El Ocobo", { efectivo: 4_500 });
  await boton(oficina, "Ver la ruta MAN-000002").click();
  await boton(oficina, "Cambiar entregador").click();
  // The two doors not yet delivered move to a new route, MAN-000003, and MAN-000002 keeps the one
  // that was. Nobody closes MAN-000002 by hand, yet the table must show it closed.
  await oficina.getByLabel(/^Nuevo entregador/).selectOption("Rosa Díaz");
  await boton(oficina, "Cambiar").click();
  await responder(oficina, "Rosa Díaz tiene la ruta MAN-000003 en su teléfono.", "Entendido");
  await responder(carlos, /Tienda El Ocobo ya no está en tu ruta\. Si recibiste \$ 4\.500/, "Entendido");

  const rosa = await abrir(375);
  await ingresar(rosa, "Entregador", { usuario: "rosa.diaz", clave: CLAVE });
  await iniciarRuta(rosa);
  await entregar(rosa, "Tienda El Ocobo", { efectivo: 4_500 }, "COBRAR 4.500");
  await entregar(rosa, "Minimercado Ángel", { efectivo: 4_500 }, "COBRAR 4.500");
  // The office has been looking at a route since the change, and cerrar starts from the list.
  await volver();
  await cerrar("MAN-000003");
  for (const [nombre, puertas, efectivo] of [
    ["MAN-000002", 1, 4_500],
    ["MAN-000003", 2, 9_000],
  ] as const) {
    const fila = oficina.getByRole("row").filter({ hasText: nombre });
    // The amounts may hold spaces of another kind, such as non-breaking ones; they become plain so
    // that the text can equal what enPesos gives.
    const celdas = (await fila.getByRole("cell").allInnerTexts()).map((texto) => texto.replace(/\s/g, " "));
    // The last of these cells is the pay. One door and 4.500 give 20.000 + 1.500 + 90 = 21.590;
    // two doors and 9.000 give 20.000 + 3.000 + 180 = 23.180.
    expect(celdas.slice(2, 7)).toEqual([
      "Cerrada",
      `${puertas} de ${puertas}`,
      enPesos(efectivo),
      "$ 0",
      enPesos(pagoDe(puertas, efectivo)),
    ]);
  }

  await irA(oficina, "Pedidos");
  const deGranero = oficina.getByRole("row").filter({ hasText: "Granero Sol" });
  await deGranero.getByRole("button", { name: /^Cambiar estado/ }).click();
  const dialogo = oficina.getByRole("dialog", { name: "Cambiar estado" });
  // Annulling an order that was delivered and paid takes its 4.500 out of the cash account and
  // puts its packet back into stock, which is the + 1 at the end of the count.
  await dialogo.getByLabel(/^Nuevo estado/).selectOption("ANULADO");
  await dialogo.getByText(/Salen \$\s4\.500 de Caja\. Si el cliente los pagó, devuélveselos/).waitFor();
  await dialogo.getByLabel(/^Comentario/).fill("Llegó mojada");
  await boton(oficina, "Cambiar estado").click();
  await responder(oficina, /"ANULADO"/, "Entendido");

  const { store } = server.host();
  // 40 at first, and 2 sold before today.
  const existencias = 40 - 2 + 24 - 3 + 1;
  // 40 - 2 + 24 - 3 + 1 is 60: the two earlier sales, the purchase, the day's three orders and the
  // one annulled.
  expect(await store.get("productos", "PAN-1K")).toMatchObject({ stock_disponible: existencias });
  expect(await relacionesRotas(store)).toEqual([]);
});

/**
 * The card by which each of these roles enters; the keys must be ids from FIRST_ROLES, for the
 * people are named after them.
 */
const TARJETAS = new Map(
  Object.entries({
    vendedor: "Vendedor",
    entregador: "Entregador",
    cajero: "Punto de venta",
    contabilidad: "Administrativo",
  }),
);

test("people of every role are made by `usuario`, and find their module", async () => {
  // The command gets the running test server as its one host, so the people it makes can enter
  // there.
  const hosts = new Map([["production", server.host()]]);
  const consola = vi.spyOn(console, "log").mockImplementation(() => undefined);
  for (const [rol, { nombre }] of Object.entries(FIRST_ROLES)) {
    // By the id or by the name of the role.
    const pedido = ["crear", `persona.${rol}`, "--rol", rol === "vendedor" ? nombre : rol, "--clave", CLAVE];
    // Zero is the exit code of success, and the role is given along so that a failure names it.
    expect(await runUserCommand(hosts, [...pedido, "--mostrar", `Sandra ${nombre}`]), rol).toBe(0);
  }
  consola.mockRestore();
  // Accounting looks up what was sold, and no role id brings it the orders.
  const personas = await server.host().store.query({ collection: "usuarios" });
  const contadora = personas.find(({ data }) => data.username === "persona.contabilidad");
  expect(contadora?.data.puede_ver_todos_pedidos).toBe(true);
  for (const [rol, tarjeta] of TARJETAS) {
    const page = await abrir();
    await ingresar(page, tarjeta, { usuario: `persona.${rol}`, clave: CLAVE });
    await page.getByText(`Sandra ${FIRST_ROLES[rol]?.nombre}`).first().waitFor();
    // Closing the context ends the session before the next person enters.
    await page.context().close();
  }
});
