import type { Page } from "playwright-core";
import { contestar, reposar } from "./explorar";

export interface Entrada {
  nombre: string;
  ir: (page: Page) => Promise<void>;
}

/** The ways from a person's first screen: the office's menu, or what the seller's first screen offers. */
export async function entradas(page: Page, inicio: string): Promise<Entrada[]> {
  const pantallas = (una: Page) => una.getByRole("navigation", { name: "Pantallas" }).getByRole("button");
  await abrirMenu(page);
  const modulos = await menu(page).getByRole("button").evaluateAll(nombres);
  const deVenta = await pantallas(page).evaluateAll(nombres);
  const todas: Entrada[] = [
    ...modulos
      .filter((nombre) => !/menu|APK|sesi/i.test(nombre))
      .map((nombre) => ({
        nombre,
        async ir(una: Page) {
          await elegirModulo(una, nombre);
          await reposar(una);
          await contestar(una);
        },
      })),
    ...deVenta.map((nombre) => ({
      nombre,
      async ir(una: Page) {
        const alInicio = una.getByRole("button", { name: "Volver al inicio" });
        if (await alInicio.count()) await alInicio.click();
        await reposar(una);
        await contestar(una);
        await pantallas(una).filter({ hasText: nombre }).first().click();
        await reposar(una);
        await contestar(una);
      },
    })),
  ];
  return todas.length > 0 ? todas : [{ nombre: inicio, ir: async () => {} }];
}

/** Until the first screen of who has signed in before is there. */
export async function llegar(page: Page): Promise<void> {
  await page
    .locator("nav[aria-label='Módulos'], nav[aria-label='Pantallas']")
    // The counter has no other screens.
    .or(page.getByRole("heading", { name: "Punto de venta" }))
    .first()
    .waitFor({ state: "attached" });
  await reposar(page, 10_000);
}

/** On a phone it lies behind a button, and stays open until somebody chooses. */
async function abrirMenu(page: Page, timeout = 12_000): Promise<void> {
  const boton = page.getByRole("button", { name: "Abrir menu lateral" });
  if ((await boton.count()) > 0 && (await menu(page).count()) === 0) await boton.click({ timeout });
}

/** What still lies over the menu keeps the press from it: then the page begins anew. */
async function elegirModulo(page: Page, nombre: string): Promise<void> {
  const modulo = menu(page).getByRole("button", { name: nombre, exact: true });
  // On a busy machine the menu itself takes its time: each attempt waits for longer.
  for (const timeout of [3000, 6000, 12_000, 24_000]) {
    try {
      await abrirMenu(page, timeout);
      return await modulo.click({ timeout });
    } catch {
      await page.reload();
      await llegar(page);
    }
  }
  throw new Error(`The menu doesn't open ${nombre}.`);
}

const menu = (page: Page) => page.locator("nav[aria-label='Módulos']:not([inert])");

const nombres = (botones: Element[]) =>
  botones.map((boton) => boton.getAttribute("aria-label") || boton.textContent || "");
