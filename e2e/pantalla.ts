import type { Locator, Page } from "playwright-core";

/** What people press, by the whole of its name. */
export function boton(donde: Page | Locator, name: string | RegExp): Locator {
  return donde.getByRole("button", { name, exact: true });
}

/** A screen of the office, from its menu. */
export function irA(page: Page, modulo: string): Promise<void> {
  return boton(page.getByRole("navigation", { name: "Módulos" }), modulo).click();
}

export async function llenar(page: Page, campos: Readonly<Record<string, string>>): Promise<void> {
  for (const [campo, valor] of Object.entries(campos)) {
    await page.getByLabel(campo, { exact: true }).fill(valor);
  }
}
