import type { Browser, BrowserContext, Page } from "playwright-core";
import { DEFAULT_PAGE_SETTINGS } from "#domain/protocol";
import { changePassword } from "../server/identity/accounts";
import { hashPassword } from "../server/identity/passwords";
import { ensureAdministrator } from "../server/start/firstAdministrator";
import type { Person } from "../server/testing/testCompany";
import type { TestServer } from "../server/testing/testServer";
import { TELEFONO } from "./browser";
import type { Red } from "./copias/red";

export interface Credenciales {
  usuario: string;
  clave: string;
  recordar?: boolean;
}

/** From the login screen: the tile of one's work, name and password. */
export async function ingresar(
  page: Page,
  tarjeta: string,
  { usuario, clave, recordar = false }: Credenciales,
): Promise<void> {
  await page.getByRole("button", { name: tarjeta, exact: true }).click();
  await page.getByLabel("Usuario").fill(usuario);
  await page.getByLabel("Contraseña").fill(clave);
  if (recordar) await page.getByText("Mantener sesión iniciada").click();
  await page.getByRole("button", { name: "Entrar", exact: true }).click();
}

/** The login screen in a browser of one's own, by default on the wide screen of an office. */
export async function abrir(
  browser: Browser,
  { url }: TestServer,
  { width = 1440, height = 900 } = {},
): Promise<Page> {
  const context = await browser.newContext({
    viewport: { width, height },
    locale: "es-CO",
    // What moves is drawn sixty times a second, by the processor that all browsers share.
    reducedMotion: "reduce",
  });
  const page = await context.newPage();
  await page.goto(url);
  return page;
}

/** The installed application on somebody's phone, whose clock runs ahead by so much. */
export async function abrirInstalada(
  context: BrowserContext,
  { origin }: Red,
  { adelantadoMs = 0 } = {},
): Promise<Page> {
  const page = await context.newPage();
  await page.addInitScript((ahead) => {
    const now = Date.now.bind(Date);
    Date.now = () => now() + ahead;
  }, adelantadoMs);
  await page.goto(origin.replace("127.0.0.1", "talvo.localhost"));
  return page;
}

export async function entrar(
  browser: Browser,
  server: TestServer,
  tarjeta: string,
  quien: Credenciales,
  pantalla?: { width?: number; height?: number },
): Promise<Page> {
  const page = await abrir(browser, server, pantalla);
  await ingresar(page, tarjeta, quien);
  return page;
}

/** On a phone, in its browser: the application isn't installed there. */
export async function entrarEnTelefono(
  browser: Browser,
  { url }: TestServer,
  tarjeta: string,
  quien: Credenciales,
): Promise<Page> {
  const context = await browser.newContext(TELEFONO);
  const page = await context.newPage();
  await page.goto(url);
  await ingresar(page, tarjeta, quien);
  return page;
}

/** The first person of a company, who may do everything. Before all others: a company with people gets none. */
export async function crearAdministrador(server: TestServer): Promise<Credenciales> {
  const { loginDomain } = DEFAULT_PAGE_SETTINGS;
  const creado = await ensureAdministrator(server.host().store, loginDomain);
  if (!creado) throw new Error("The company has people already.");
  return { usuario: creado.username, clave: creado.password };
}

/** With it they may sign in. The sessions that they had are over. */
export async function ponerClave(
  server: TestServer,
  clave: string,
  ...personas: readonly Person[]
): Promise<void> {
  const passwordHash = await hashPassword(clave);
  await server.host().store.commit(async (tx) => {
    for (const { uid } of personas) await changePassword(tx, uid, passwordHash);
  });
}

/** Vera, who sells on the road. */
export async function contratarVendedora(
  server: TestServer,
  clave: string,
  permissions: readonly string[] = ["pedidos:ver", "pedidos:crear", "clientes:ver"],
): Promise<Person> {
  const vera = await server.addPerson({
    userId: "vera",
    roleId: "vendedor",
    permissions: [...permissions],
    profile: { displayName: "Vera Luna" },
  });
  await ponerClave(server, clave, vera);
  return vera;
}
