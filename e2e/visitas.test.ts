import type { Browser, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { DEFAULT_PAGE_SETTINGS } from "#domain/protocol";
import { createUser } from "../server/identity/accounts";
import { hashPassword } from "../server/identity/passwords";
import { startTestServer, type TestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { responder } from "./entregas/telefono";
import { crearAdministrador, ingresar } from "./ingresar";

/** A seller asks for a merchandiser, the office sends one, and he tells what he found. */

const CLAVE = "la de todos";

let browser: Browser;
let server: TestServer;
let oficina: Page;

beforeAll(async () => {
  browser = await launchBrowser();
  server = await startTestServer();
  const { store } = server.host();
  const administrador = await crearAdministrador(server);
  const passwordHash = await hashPassword(CLAVE);
  await store.commit(async (tx) => {
    for (const [username, roleId] of [
      ["vera", "vendedor"],
      ["mera", "mercaderista"],
    ] as const) {
      const persona = {
        userId: username,
        username,
        roleId,
        passwordHash,
        profile: { displayName: username },
      };
      await createUser(tx, DEFAULT_PAGE_SETTINGS.loginDomain, persona);
    }
    for (const [codigo, nombre] of [
      ["C1", "Tienda El Ocobo"],
      ["C2", "Tienda Que Cerró"],
    ] as const) {
      tx.create("clientes", codigo, {
        codigo,
        nombre,
        nombre_negocio: nombre,
        activo: true,
        celular: "3120000000",
        direccion: "Cra 5 # 37-08",
        gps_lat: 4.44,
        gps_lon: -75.22,
        vendedor_id: "vera",
      });
    }
  });
  oficina = await entrar("Administrativo", "administrador", administrador.clave);
});
afterAll(async () => {
  await browser?.close();
  await server?.stop();
});

async function entrar(tarjeta: string, usuario: string, clave = CLAVE, width = 1440): Promise<Page> {
  const context = await browser.newContext({ viewport: { width, height: 800 }, locale: "es-CO" });
  const page = await context.newPage();
  await page.goto(server.url);
  await ingresar(page, tarjeta, { usuario, clave });
  return page;
}

const boton = (page: Page, name: string) => page.getByRole("button", { name, exact: true });
const modulo = (page: Page, name: string) =>
  page.getByRole("navigation", { name: "Módulos" }).getByRole("button", { name, exact: true }).click();

async function elegirCliente(page: Page, nombre: string): Promise<void> {
  await page.getByRole("combobox").first().fill(nombre);
  await page.getByRole("option", { name: new RegExp(nombre) }).click();
}

test("a visit is asked for, given to a merchandiser and completed by her", async () => {
  const vera = await entrar("Vendedor", "vera", CLAVE, 375);
  await vera.getByRole("button", { name: /Visitas de mercaderista/ }).click();
  await boton(vera, "Pedir visita").click();
  await elegirCliente(vera, "Ocobo");
  await vera.getByLabel(/^Motivo/).selectOption("Montar oferta");
  await vera.getByLabel("Comentario").fill("Hay espacio junto a la caja");
  await vera.getByLabel("Foto").setInputFiles("docs/entrega.webp");
  await boton(vera, "Pedir visita").click();
  await responder(vera, /pendiente de asignación/, "Entendido");
  await vera.getByText("Por asignar").waitFor();

  await modulo(oficina, "Notificaciones");
  await oficina.getByText(/vera solicitó una visita a Tienda El Ocobo/).waitFor();
  await boton(oficina, "Marcar leídas").click();
  await oficina.getByText("Estás al día").waitFor();
  await boton(oficina, "Eliminar: Visita solicitada").click();
  await oficina.getByText("No tienes avisos sin leer.").waitFor();

  await modulo(oficina, "Visitas");
  await boton(oficina, "Asignar la visita a Tienda El Ocobo").click();
  await oficina.getByText("Hay espacio junto a la caja").last().waitFor();
  await oficina.getByRole("img", { name: "Foto de la solicitud" }).waitFor();
  await oficina.getByLabel(/^Mercaderista/).selectOption("mera");
  await boton(oficina, "Asignar").last().click();
  await responder(oficina, "Visita asignada.", "Entendido");

  const mera = await entrar("Mercaderista", "mera", CLAVE, 375);
  await mera.getByRole("main").getByRole("button", { name: "Visitas", exact: true }).click();
  await mera.getByRole("img", { name: "Foto de la solicitud" }).waitFor();
  await mera.getByRole("link", { name: "Llamar a Tienda El Ocobo: 3120000000" }).waitFor();
  await boton(mera, "Ver Tienda El Ocobo en el mapa").click();
  await mera.getByRole("dialog", { name: /Tienda El Ocobo/ }).waitFor();
  await mera.keyboard.press("Escape");
  await boton(mera, "Completar la visita a Tienda El Ocobo").click();
  await mera.getByLabel(/^Qué hiciste/).fill("Quedó montada la oferta");
  await boton(mera, "Completar").last().click();
  await responder(mera, "Visita completada.", "Entendido");
  const [visita] = await server.host().store.query({ collection: "clientes_visitas" });
  expect(visita?.data).toMatchObject({ estado: "Finalizada", completedById: "mera", usuarioId: "vera" });
  const actividades = await server.host().store.query({ collection: "crm_actividades" });
  expect(actividades.map(({ data }) => data.completada)).toEqual([true]);
  await vera.getByText("Hecha", { exact: true }).waitFor();
});

test("a visit is planned, called off and deleted, and a client without orders too", async () => {
  await boton(oficina, "Programar visita").click();
  await elegirCliente(oficina, "Cerró");
  await oficina.getByLabel(/^Mercaderista/).selectOption("mera");
  await oficina.getByLabel(/^Motivo/).selectOption("Capacitar");
  await boton(oficina, "Programar").click();
  await responder(oficina, /Visita registrada/, "Entendido");
  await boton(oficina, "Cancelar la visita a Tienda Que Cerró").click();
  await responder(oficina, /¿Cancelar la visita/, "Confirmar");
  await responder(oficina, "Estado: Cancelada", "Entendido");
  await oficina.getByRole("button", { name: /^Canceladas/ }).click();
  await boton(oficina, "Eliminar la visita a Tienda Que Cerró").click();
  await responder(oficina, /¿Eliminar esta visita/, "Confirmar");
  await responder(oficina, "Visita eliminada.", "Entendido");
  expect(await server.host().store.count("clientes_visitas")).toBe(1);

  await modulo(oficina, "Por visitar");
  await oficina.getByRole("row", { name: /Tienda Que Cerró/ }).waitFor();

  await modulo(oficina, "Clientes");
  const descarga = oficina.waitForEvent("download");
  await boton(oficina, "Descargar").click();
  expect((await descarga).suggestedFilename()).toMatch(/^clientes_.*\.csv$/);
  await oficina.getByRole("button", { name: /Tienda Que Cerró/ }).click();
  await boton(oficina, "Eliminar cliente").click();
  await responder(oficina, /eliminar este cliente/, "Confirmar");
  await responder(oficina, /eliminado exitosamente/, "Entendido");
  await oficina.getByRole("button", { name: /Tienda El Ocobo/ }).waitFor();
  expect(await server.host().store.get("clientes", "C2")).toBeNull();
});
