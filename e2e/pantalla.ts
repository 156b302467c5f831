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

/** An order that the office enters, with a first product; answers the part in which its conditions stand. */
export async function empezarPedido(page: Page, cliente: string, producto: string): Promise<Locator> {
  await irA(page, "Pedidos");
  await boton(page, "Nuevo pedido").click();
  const condiciones = page.getByRole("region", { name: "Condiciones del pedido" });
  await condiciones.getByRole("combobox").first().fill(cliente);
  await page.getByRole("option", { name: cliente }).click();
  await condiciones.getByLabel(/^Vendedor/).selectOption("Administrativo (Manual)");
  await page.getByRole("searchbox", { name: "Buscar productos" }).fill(producto);
  await page.getByRole("checkbox", { name: producto }).click();
  await boton(page, "Agregar").first().click();
  return condiciones;
}
