/*
 * Makes roles and people through the office's own screens, signs those people in on pages of their
 * own, and checks what each gets to see. One administrator's page stays open on "Personas y roles"
 * during all the tests, and crearRol and darRol work on it. The other pages aren't reloaded when a
 * role changes, so what they show afterwards has reached them while open. The first two tests
 * cover the place of work and a change of role, the third a person who isn't given the company's
 * orders.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { PERMISSION_CATALOG } from "#domain/permisos/catalogo";
import { forThisFile } from "../server/testing/forThisFile";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { abrir as abrirPagina, crearAdministrador, ingresar } from "./ingresar";
import { boton, crearPersona, irA, responder } from "./pantalla";

/** The roles that a company makes for itself work as well as those that it began with. */

const abrir = (width = 1280) => abrirPagina(browser, server, { width });

const CLAVE = "la primera clave";

/**
 * Expects the office page to stand on "Personas y roles" and leaves it there. The page is declared
 * further down, which works because the function is called only from the tests.
 */
async function crearRol(lugar: string, nombre: string, ...permisos: string[]): Promise<void> {
  await boton(oficina, "Nuevo rol").click();
  await oficina.getByLabel(/^Nombre/).fill(nombre);
  await oficina.getByLabel(/^Dónde trabaja su gente/).selectOption(lugar);
  for (const permiso of permisos) await oficina.getByRole("switch", { name: permiso, exact: true }).click();
  await boton(oficina, "Crear rol").click();
  await responder(oficina, "Rol creado.", "Entendido");
}

/**
 * Returns once the office has confirmed the change, so whatever a test waits for next on the
 * person's page comes after it.
 */
async function darRol(persona: string, rol: string): Promise<void> {
  await boton(oficina, `Editar a ${persona}`).click();
  await oficina.getByLabel(/^Rol/).selectOption(rol);
  await boton(oficina, "Guardar").click();
  await responder(oficina, "Persona actualizada.", "Entendido");
}

/** What only the module of a place of work shows. */
const enVentas = (page: Page) => boton(page, "Tomar pedido");
const enEntregas = (page: Page) => page.getByText("Sin rutas asignadas");
/**
 * Shared by three of the five places of work, office, marketing and supervision, which open in the
 * same frame.
 */
const enOficina = (page: Page) => boton(page, "Abrir menu lateral");

const server = await forThisFile(startTestServer);
const browser = await forThisFile(launchBrowser);
const administrador = await crearAdministrador(server);
await server.host().store.commit(async (tx) => {
  tx.create("clientes", "C-1", { codigo: "C-1", nombre: "Tienda El Ocobo", activo: true });
});
const oficina = await abrir();
await ingresar(oficina, "Administrativo", administrador);
await irA(oficina, "Personas y roles");

test("people work where their role was made for, whatever it is called, and follow a new one at once", async () => {
  // Place of work, name of the role, card on the start screen, and what proves that the right
  // module opened. The names say little or mislead: "Auxiliar de ventas" works in the office.
  const equipos = [
    ["Oficina", "Auxiliar de ventas", "Administrativo", enOficina],
    ["Ventas", "Equipo 1", "Vendedor", enVentas],
    ["Mercadeo", "Equipo 2", "Mercaderista", enOficina],
    ["Entregas", "Equipo 3", "Entregador", enEntregas],
    ["Supervisión", "Equipo 4", "Supervisor", enOficina],
  ] as const;
  const paginas = new Map<string, Page>();
  for (const [lugar, rol, tarjeta, suTrabajo] of equipos) {
    // The five roles get the same three rights, so the module that opens can't be owed to the
    // rights. Only sales gets the till as well, which Nora needs below.
    const permisos = ["Ver Clientes", "Crear Pedidos Nuevos", "Registrar Entregas"];
    if (lugar === "Ventas") permisos.push("Acceder al punto de venta");
    await crearRol(lugar, rol, ...permisos);
    await crearPersona(oficina, `Ana ${lugar}`, rol, CLAVE);
    const page = await abrir(375);
    // The name is typed partly in small letters, "ana Ventas" for "Ana Ventas", and must still be
    // accepted.
    await ingresar(page, tarjeta, { usuario: `ana ${lugar}`, clave: CLAVE });
    await suTrabajo(page).waitFor();
    paginas.set(rol, page);
  }

  // A seller at the till has his name there, and the way out.
  await crearPersona(oficina, "Nora Gil", "Equipo 1", CLAVE);
  const caja = await abrir(375);
  await ingresar(caja, "Punto de venta", { usuario: "nora gil", clave: CLAVE });
  await caja.getByRole("banner").getByText("Nora Gil").waitFor();
  await boton(caja, "Cerrar sesion").waitFor();

  await darRol("Ana Ventas", "Equipo 3");
  // The map is keyed by the role with which each person began, so "Equipo 1" still finds Ana
  // Ventas's page after she has moved to "Equipo 3".
  await enEntregas(paginas.get("Equipo 1") ?? caja).waitFor();
  await darRol("Nora Gil", "Equipo 3");
  await enEntregas(caja).waitFor();
  await boton(caja, "Cerrar sesion").click();
  await responder(caja, "¿Cerrar sesión?", "Confirmar");
  await boton(caja, "Vendedor").waitFor();
}, 240_000);

test("what somebody has half typed outlives another role, which waits for it", async () => {
  await crearRol("Mercadeo", "Impulsadora", "Ver Clientes");
  await crearRol("Ventas", "Preventa", "Ver Clientes", "Ver Pedidos", "Crear Pedidos Nuevos");
  await crearPersona(oficina, "Iris Paz", "Impulsadora", CLAVE);
  const page = await abrir();
  await ingresar(page, "Mercaderista", { usuario: "iris paz", clave: CLAVE });
  await irA(page, "Clientes");
  await page.getByRole("button", { name: /Tienda El Ocobo/ }).click();
  await boton(page, "Comentarios").click();
  const comentario = page.getByRole("textbox");
  // Left in the middle of a word and not sent, so that the change of role meets unsaved text.
  await comentario.fill("Pide el exhibi");

  await darRol("Iris Paz", "Preventa");
  // What else the new role may see is there at once.
  await boton(page, "Pedidos").waitFor();
  // The new role works in sales, but the page must not go there while the text is unsent.
  expect(await comentario.inputValue()).toBe("Pide el exhibi");
  await comentario.fill("Pide el exhibidor nuevo");
  await boton(page, "Comentar").click();
  // With the comment sent, nothing holds the page back any longer and the seller's module opens.
  await enVentas(page).waitFor();
  const escritos = await server.host().store.query({ collection: "clientes_comentarios" });
  expect(escritos.map(({ data }) => data.comentario)).toContain("Pide el exhibidor nuevo");
});

/** Whatever a screen says while it waits. */
const ESPERAS = /Preparando|Sincronizando|Consultando|Cargando|Buscando|Abriendo/;

test("whoever doesn't get the orders reads why on every screen, and writes to his clients' log", async () => {
  const { store } = server.host();
  await store.commit(async (tx) => {
    // Takes the rights from the catalogue by the start of their id: "clientes:ver" stays,
    // "visitas:ver" falls out. She thus holds the rights over orders, and only the switch on her
    // person keeps the orders from her.
    const permissions = PERMISSION_CATALOG.map(({ id }) => id).filter((id) =>
      /^(clientes|pedidos|entregas):/.test(id),
    );
    tx.create("roles", "oficina_9", { nombre: "Consulta", permissions });
  });
  await crearPersona(oficina, "Luz Mora", "Consulta", CLAVE);
  // The office gives her the orders from the start; this company takes them back.
  await boton(oficina, "Editar a Luz Mora").click();
  const interruptor = oficina.getByRole("switch", { name: "Ve los pedidos de toda la empresa" });
  // Checked first, because a click on a switch that was already off would turn it on.
  expect(await interruptor.isChecked()).toBe(true);
  await interruptor.click();
  await boton(oficina, "Guardar").click();
  await responder(oficina, "Persona actualizada.", "Entendido");

  const page = await abrir();
  await ingresar(page, "Administrativo", { usuario: "luz mora", clave: CLAVE });
  // Waits for the network to fall quiet and then for every waiting text to go. A screen that waits
  // for orders which don't come would fail here.
  const sinEspera = async () => {
    await page.waitForLoadState("networkidle");
    await expect.poll(() => page.getByText(ESPERAS).count()).toBe(0);
  };
  const falta = () => page.getByText("«Ve los pedidos de toda la empresa»").first().waitFor();

  const modulos = page.getByRole("navigation", { name: "Módulos" }).getByRole("button");
  await modulos.first().waitFor();
  // evaluateAll doesn't wait for anything, hence the wait for the first button before it.
  const suyos = await modulos.evaluateAll((botones) =>
    botones.map((uno) => uno.getAttribute("aria-label") ?? ""),
  );
  // Signing out would end the walk through the screens.
  const pantallas = suyos.filter((nombre) => nombre !== "Cerrar sesión" && nombre !== "APP APK");
  // Without this, an empty menu would let the loop below pass without opening a screen.
  expect(pantallas).toEqual(expect.arrayContaining(["Inicio", "Pedidos", "Clientes"]));
  for (const pantalla of pantallas) {
    await irA(page, pantalla);
    await sinEspera();
  }

  await irA(page, "Entregas");
  await falta();
  await irA(page, "Pedidos");
  await falta();
  await boton(page, "Nuevo pedido").click();
  // Here the reason comes as a dialog, since the button can't lead to a new order.
  await responder(page, "«Ve los pedidos de toda la empresa»", "Entendido");

  await irA(page, "Clientes");
  await sinEspera();
  await page.getByRole("button", { name: /Tienda El Ocobo/ }).click();
  await sinEspera();
  await boton(page, "Facturas").click();
  await falta();
  // Goes back to the client, from where the next of its sections is opened.
  await page.goBack();
  await boton(page, "Kardex").click();
  await falta();
  await sinEspera();
  await page.goBack();
  await boton(page, "Comentarios").click();
  await page.getByRole("textbox").fill("Abre a las nueve");
  await boton(page, "Comentar").click();
  // Looks in the list and not in the text box, so it finds the comment only once it has been added
  // to the log.
  await page.getByRole("listitem").getByText("Abre a las nueve").waitFor();
  await sinEspera();
});
