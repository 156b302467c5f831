import type { Browser, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { COMPLETA } from "../server/demo/datos/completa";
import { type Acceso, llenarProyecto } from "../server/demo/llenar";
import { startTestServer, type TestServer } from "../server/testing/testServer";
import { findCutTexts, findings } from "./aLaVista";
import { launchBrowser } from "./browser";
import { ingresar } from "./ingresar";

/** Every module of the office and of the field, as its people find it in a company that has worked for months. */

let browser: Browser;
let server: TestServer;
let accesos: Acceso[];

beforeAll(async () => {
  browser = await launchBrowser();
  server = await startTestServer();
  accesos = await llenarProyecto(server.host(), COMPLETA, { reemplazar: false });
}, 120_000);
afterAll(async () => {
  await browser?.close();
  await server?.stop();
});

/** What no person should read: values that have no words, and days as programs write them. */
const SIN_PALABRAS = "undefined|NaN|\\[object|\\bnull\\b|\\b20\\d\\d-\\d\\d-\\d\\d\\b";

function textosSinPalabras(patron: string): string[] {
  const malos = new RegExp(patron);
  const textos: string[] = [];
  const nodos = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  for (let nodo = nodos.nextNode(); nodo; nodo = nodos.nextNode()) {
    if (nodo.parentElement?.checkVisibility()) textos.push(nodo.textContent ?? "");
  }
  for (const elemento of document.querySelectorAll("[aria-label], [title]")) {
    textos.push(elemento.getAttribute("aria-label") ?? "", elemento.getAttribute("title") ?? "");
  }
  return textos.filter((texto) => malos.test(texto));
}

/** The colours of buttons and cards are settled for the whole product, and browsers let keys scroll what scrolls. */
const SETTLED = /^(color-contrast|scrollable-region-focusable)/;

/** What is wrong with what is on the screen. */
async function faltas(page: Page, width: number): Promise<string[]> {
  const ancho = await page.evaluate(() => document.documentElement.scrollWidth);
  return [
    ...(await page.evaluate(textosSinPalabras, SIN_PALABRAS)),
    ...(await page.evaluate(findCutTexts)).map((texto) => `cut: ${texto}`),
    ...(ancho > width ? [`${ancho} px wide`] : []),
    ...(await findings(page.locator("body"))).filter((falta) => !SETTLED.test(falta)),
  ];
}

/** The ways from a person's first screen, each one press away and back; the office's menu stays. */
async function caminos(page: Page, width: number): Promise<(() => Promise<string>)[]> {
  const menu = page.getByRole("navigation", { name: "Módulos" });
  const tableta = width < 769 && (await page.getByRole("button", { name: "Abrir menu lateral" }).count()) > 0;
  const abrirMenu = () => tableta && page.getByRole("button", { name: "Abrir menu lateral" }).click();
  await abrirMenu();
  const modulos = await menu.getByRole("button").evaluateAll(nombres);
  if (tableta) await page.keyboard.press("Escape");
  const pantallas = page.getByRole("navigation", { name: "Pantallas" }).getByRole("button");
  const deVenta = await pantallas.evaluateAll(nombres);
  return [
    ...modulos
      .filter((nombre) => !/menu|APK|sesi/i.test(nombre))
      .map((nombre) => async () => {
        await abrirMenu();
        await menu.getByRole("button", { name: nombre, exact: true }).click();
        return nombre;
      }),
    ...deVenta.map((nombre) => async () => {
      const alInicio = page.getByRole("button", { name: "Volver al inicio" });
      if (await alInicio.count()) await alInicio.click();
      await pantallas.filter({ hasText: nombre }).first().click();
      return nombre;
    }),
  ];
}

const nombres = (botones: Element[]) =>
  botones.map((boton) => boton.getAttribute("aria-label") || boton.textContent || "");

test.each(
  [375, 1440].flatMap((width) =>
    [
      { rol: "Administrador", tarjeta: "Administrativo" },
      { rol: "Vendedor", tarjeta: "Vendedor" },
      { rol: "Entregador", tarjeta: "Entregador" },
      { rol: "Cajero", tarjeta: "Punto de venta" },
      { rol: "Contabilidad", tarjeta: "Cartera" },
    ].map((quien) => ({ ...quien, width })),
  ),
)("$rol finds every screen whole at $width px", { timeout: 120_000 }, async ({ rol, tarjeta, width }) => {
  const acceso = accesos.find((uno) => uno.rol === rol && uno.activo);
  const context = await browser.newContext({
    viewport: { width, height: 900 },
    locale: "es-CO",
    reducedMotion: "reduce",
  });
  const page = await context.newPage();
  const halladas: string[] = [];
  let donde = tarjeta;
  const anotar = (falta: string) => halladas.push(`${donde}: ${falta}`);
  page.on("pageerror", ({ message }) => anotar(message));
  page.on("console", (mensaje) => mensaje.type() === "error" && anotar(mensaje.text()));

  await page.goto(server.url);
  await ingresar(page, tarjeta, { usuario: acceso?.usuario ?? "", clave: acceso?.clave ?? "" });
  await page.getByLabel("Contraseña").waitFor({ state: "detached" });
  // Lists and figures come in their own time, and what moves comes to rest.
  await page.waitForTimeout(2500);
  for (const falta of await faltas(page, width)) anotar(falta);
  for (const ir of await caminos(page, width)) {
    donde = await ir();
    await page.waitForTimeout(700);
    for (const falta of await faltas(page, width)) anotar(falta);
  }
  expect(halladas).toEqual([]);
  await context.close();
});
