import type { Browser, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { CUENTAS_DEL_MOSTRADOR } from "#domain/tesoreria/registros";
import { relacionesRotas } from "../server/demo/relaciones/relaciones";
import { runUserCommand } from "../server/identity/userCommand";
import { FIRST_ROLES } from "../server/start/firstRoles";
import { startTestServer, type TestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { entregar, iniciarRuta, responder } from "./entregas/telefono";
import { type Credenciales, crearAdministrador, ingresar } from "./ingresar";
import { agregarProducto } from "./pedidos/tarjeta";

/** The first morning of a company: nothing is there but what the installation brings. */

const CLAVE = "la primera clave";

let server: TestServer;
let browser: Browser;
let administrador: Credenciales;

beforeAll(async () => {
  server = await startTestServer({ environment: { DEMO: "false" } });
  administrador = await crearAdministrador(server);
  browser = await launchBrowser();
});
afterAll(async () => {
  await browser?.close();
  await server?.stop();
});

async function abrir(width = 1280): Promise<Page> {
  const contexto = await browser.newContext({ viewport: { width, height: 900 }, locale: "es-CO" });
  const page = await contexto.newPage();
  await page.goto(server.url);
  return page;
}

test("the administrator enters the first client, with what the form proposes", async () => {
  const page = await abrir();
  await ingresar(page, "Administrativo", administrador);
  await page.getByRole("navigation", { name: "Módulos" }).getByRole("button", { name: "Clientes" }).click();
  await page.getByRole("button", { name: "Nuevo cliente" }).click();
  const campos = {
    Código: "C-1",
    "NIT o cédula": "901555444-1",
    Nombre: "Marleny Ñustes",
    Negocio: "Tienda El Ocobo",
    Celular: "3105550199",
    Dirección: "Carrera 4 # 12-30",
    Barrio: "La Pola",
    Ciudad: "Ibagué",
  };
  for (const [campo, valor] of Object.entries(campos)) {
    await page.getByRole("textbox", { name: new RegExp(`^${campo}`) }).fill(valor);
  }
  const propuesto = (campo: string) =>
    page
      .getByLabel(new RegExp(`^${campo}`))
      .evaluate((lista: HTMLSelectElement) => lista.selectedOptions[0]?.text);
  expect(await propuesto("Segmento")).toBe("MINORISTA");
  expect(await propuesto("Lista de Precios")).toBe("Precio base");
  expect(await propuesto("Forma de Pago")).toBe("Contado");
  await page.getByRole("combobox", { name: /^Ruta/ }).selectOption("Principal");
  await page.getByLabel(/^Vendedor/).selectOption("Administrador");
  await page.getByRole("button", { name: "Crear", exact: true }).click();
  await page.getByRole("button", { name: "Entendido" }).click();
  await page.getByRole("button", { name: /Tienda El Ocobo/ }).waitFor();
  expect(await server.host().store.get("clientes", "C-1")).toMatchObject({ lista_precios: "PRECIO_BASE" });
});

test("it makes its first sale, delivers it and is paid, with nothing but its screens", async () => {
  const oficina = await abrir();
  await ingresar(oficina, "Administrativo", administrador);
  const boton = (page: Page, name: string) => page.getByRole("button", { name, exact: true });
  const modulo = (name: string) =>
    oficina.getByRole("navigation", { name: "Módulos" }).getByRole("button", { name, exact: true }).click();

  await modulo("Personas y roles");
  for (const [nombre, rol] of [
    ["Vera Luna", "Vendedor"],
    ["Carlos Ramírez", "Entregador"],
  ] as const) {
    await boton(oficina, "Nueva persona").click();
    await oficina.getByLabel(/^Nombre y apellido/).fill(nombre);
    await oficina.getByLabel(/^Usuario de ingreso/).fill(nombre);
    await oficina.getByLabel(/^Rol/).selectOption(rol);
    await oficina.getByRole("textbox", { name: /^Contraseña/ }).fill(CLAVE);
    await boton(oficina, "Crear persona").click();
    await responder(oficina, "Persona creada.", "Entendido");
  }

  await modulo("Productos");
  await boton(oficina, "Nuevo producto").click();
  for (const [campo, valor] of Object.entries({
    "Código (SKU) *": "PAN-1K",
    "Nombre *": "Panela El Trapiche",
    "Precio base": "4.500",
    "Bodega principal": "40",
    "Motivo del ajuste *": "Inventario inicial",
  })) {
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
  expect(empaques).toContain("Unidad");
  expect(empaques).not.toContain("Obsequio");
  await boton(vendedora, "FACTURAR").click();
  await responder(vendedora, "guardada y numerada con éxito", "Entendido");

  await modulo("Entregas");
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
  expect(await store.get("productos", "PAN-1K")).toMatchObject({ stock_disponible: 39 });
  expect(await relacionesRotas(store)).toEqual([]);
});

test("it opens a till and sells over the counter, with nothing but its screens", async () => {
  const oficina = await abrir();
  await ingresar(oficina, "Administrativo", administrador);
  const boton = (page: Page, name: string | RegExp) => page.getByRole("button", { name, exact: true });
  await oficina
    .getByRole("navigation", { name: "Módulos" })
    .getByRole("button", { name: "Punto de venta" })
    .click();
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
  await boton(caja, "Abrir caja").click();
  await boton(caja, "Abrir caja").last().click();
  await responder(caja, "Operación de caja confirmada.", "Entendido");
  await caja.getByText("Mostrador · Consumidor final").waitFor();
  await caja.getByRole("button", { name: /Panela El Trapiche/ }).click();
  await boton(caja, "Cobrar venta").click();
  await caja.getByLabel("Efectivo recibido").fill("5.000");
  await boton(caja, /^Confirmar cobro/).click();
  await caja.getByText("Cambio $ 500,00").waitFor();
  expect(await relacionesRotas(server.host().store)).toEqual([]);
});

const TARJETAS = new Map(
  Object.entries({
    vendedor: "Vendedor",
    entregador: "Entregador",
    cajero: "Punto de venta",
    contabilidad: "Administrativo",
  }),
);

test("people of every role are made by `usuario`, and find their module", async () => {
  const hosts = new Map([["production", server.host()]]);
  const consola = vi.spyOn(console, "log").mockImplementation(() => undefined);
  for (const [rol, { nombre }] of Object.entries(FIRST_ROLES)) {
    // By the id or by the name of the role.
    const pedido = ["crear", `persona.${rol}`, "--rol", rol === "vendedor" ? nombre : rol, "--clave", CLAVE];
    expect(await runUserCommand(hosts, [...pedido, "--mostrar", `Sandra ${nombre}`]), rol).toBe(0);
  }
  consola.mockRestore();
  for (const [rol, tarjeta] of TARJETAS) {
    const page = await abrir();
    await ingresar(page, tarjeta, { usuario: `persona.${rol}`, clave: CLAVE });
    await page.getByText(`Sandra ${FIRST_ROLES[rol]?.nombre}`).first().waitFor();
    await page.context().close();
  }
});
