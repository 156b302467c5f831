import type { Browser, BrowserContext, CDPSession, Page } from "playwright-core";
import type { Person } from "../../server/testing/testCompany";
import { type Red, tenderRed } from "../copias/red";
import { ingresar } from "../ingresar";
import { boton, responder } from "../pantalla";
import { CLAVE, type Tienda } from "./tienda";

/** The computer at the counter, with a scanner, and the cashier's hands on it. */
export interface Puesto {
  page: Page;
  context: BrowserContext;
  red: Red;
  cerrar: () => Promise<void>;
}

interface Equipo {
  width?: number;
  height?: number;
  userAgent?: string;
  clave?: string;
  /** Runs in every page before the application does. */
  preparar?: (page: Page) => Promise<void>;
}

export async function sentarse(
  browser: Browser,
  { server }: Tienda,
  quien: Person,
  { width = 1440, height = 900, userAgent, clave = CLAVE, preparar }: Equipo = {},
): Promise<Puesto> {
  const red = await tenderRed(server.url);
  const context = await browser.newContext({
    viewport: { width, height },
    hasTouch: width < 800,
    isMobile: width < 800,
    userAgent,
    locale: "es-CO",
    timezoneId: "America/Bogota",
    reducedMotion: "reduce",
  });
  const page = await context.newPage();
  await page.addInitScript(ponerPapel);
  await preparar?.(page);
  await page.goto(red.origin);
  await ingresar(page, "Punto de venta", { usuario: quien.userId, clave });
  await page.getByRole("heading", { name: "Punto de venta" }).waitFor();
  return {
    page,
    context,
    red,
    async cerrar() {
      await context.close();
      await red.cerrar();
    },
  };
}

const ocupados = new Map<Person, Puesto>();

/** Where somebody works at the counter: he sits down once, and stays until `cerrarPuestos`. */
export async function atender(browser: Browser, tienda: Tienda, quien: Person): Promise<Page> {
  const puesto = ocupados.get(quien) ?? (await sentarse(browser, tienda, quien));
  ocupados.set(quien, puesto);
  return puesto.page;
}

export async function cerrarPuestos(): Promise<void> {
  for (const puesto of ocupados.values()) await puesto.cerrar();
  ocupados.clear();
}

/** What came out of a printer. */
export interface Impreso {
  trabajo: string;
  texto: string;
}

declare global {
  interface Window {
    impresos?: Impreso[];
  }
}

/** The dialog of the browser prints on this paper: in each frame, because each has a `print` of its own. */
function ponerPapel(): void {
  window.print = () => {
    const hoja = window.top ?? window;
    hoja.impresos = [
      ...(hoja.impresos ?? []),
      { trabajo: document.title, texto: document.body.textContent.replace(/\s+/g, " ") },
    ];
    window.dispatchEvent(new Event("afterprint"));
  };
}

/** What was printed since this was asked last. */
export async function recogerImpresos(page: Page, cuantos = 1): Promise<Impreso[]> {
  await page.waitForFunction((esperados) => (window.impresos?.length ?? 0) >= esperados, cuantos);
  return page.evaluate(() => window.impresos?.splice(0) ?? []);
}

const buscador = (page: Page) => page.getByRole("searchbox", { name: "Buscar o escanear producto" });

const lectores = new WeakMap<Page, CDPSession>();

/**
 * As a scanner does: into whatever has the focus, ending with Enter. It is sent whole, each key with its own time: the till
 * knows a scanner by its pace, and a busy machine would hold this one up in the middle of a code.
 */
export async function escanear(page: Page, codigo: string, cadaMs = 2): Promise<void> {
  const lector = lectores.get(page) ?? (await page.context().newCDPSession(page));
  lectores.set(page, lector);
  const teclas = [...codigo].map((key) => ({ key, text: key }));
  const enter = { key: "Enter", code: "Enter", text: "\r", windowsVirtualKeyCode: 13 };
  const desde = Date.now();
  await Promise.all(
    [...teclas, enter].flatMap((tecla, lugar) => {
      const timestamp = (desde + lugar * cadaMs) / 1000;
      return [
        lector.send("Input.dispatchKeyEvent", { type: "keyDown", ...tecla, timestamp }),
        lector.send("Input.dispatchKeyEvent", { type: "keyUp", key: tecla.key, timestamp }),
      ];
    }),
  );
  // Nobody types before the scanner has ended.
  await page.waitForTimeout(Math.max(0, desde + teclas.length * cadaMs - Date.now()));
}

export async function buscar(page: Page, texto: string): Promise<void> {
  await buscador(page).fill(texto);
  await buscador(page).press("Enter");
}

export async function tocar(page: Page, producto: string): Promise<void> {
  await page
    .getByRole("region", { name: "Catálogo de productos" })
    .getByRole("button", { name: producto })
    .click();
}

export async function cantidad(page: Page, producto: string, unidades: string): Promise<void> {
  await page.getByLabel(`Cantidad de ${producto}`, { exact: true }).fill(unidades);
  await page.keyboard.press("Enter");
}

export async function ofrecer(page: Page, oferta: string): Promise<void> {
  await page.getByRole("group", { name: "Ofertas exclusivas del POS" }).getByText(oferta).click();
}

/** What the screen asks the customer for, in pesos. */
export async function totalDeVenta(page: Page): Promise<number> {
  return pesos(await page.getByRole("complementary", { name: "Venta actual" }).locator("output").innerText());
}

/** "$ 12.345,60" */
export function pesos(texto: string): number {
  return Number(texto.replace(/[^\d,-]/g, "").replace(",", "."));
}

/** Reads what the dialog says, and puts it away. */
export function leer(page: Page, texto: string | RegExp): Promise<void> {
  return responder(page, texto, "Entendido");
}

/** With the notes that lie in it: `{ "$ 50.000,00": 2 }`. */
export async function abrirCaja(page: Page, billetes: Readonly<Record<string, number>> = {}): Promise<void> {
  await boton(page, "Abrir caja").click();
  const conteo = page.getByRole("dialog");
  for (const [valor, cuantos] of Object.entries(billetes)) {
    await conteo.getByLabel(`Cantidad de ${valor}`).fill(String(cuantos));
  }
  await conteo.getByRole("button", { name: "Abrir caja" }).click();
  await leer(page, "Operación de caja confirmada.");
}

export async function abrirOperacion(page: Page, entrada: string): Promise<void> {
  await page.locator("[data-pos-action=operaciones-caja]").click();
  await page.getByRole("menuitem", { name: entrada }).click();
}

export async function cobrarEnEfectivo(page: Page, recibido: string): Promise<void> {
  await boton(page, "Cobrar venta").click();
  await page.getByLabel("Efectivo recibido").fill(recibido);
  await page.getByRole("button", { name: /^Confirmar cobro/ }).click();
}

export async function elegirCliente(page: Page, nombre: string): Promise<void> {
  const campo = page.getByRole("combobox", { name: "Buscar o seleccionar cliente" });
  await campo.fill(nombre);
  await campo.press("Enter");
}
