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

/** Reads what the dialog says, and answers it. */
export async function responder(page: Page, texto: string | RegExp, respuesta: string): Promise<void> {
  const dialogo = page.getByRole("alertdialog");
  await dialogo.getByText(texto).waitFor();
  // As slowly as a person reads: of two successes within a second only the first is shown, and a dialog takes the
  // second tap of a double tap for none.
  await page.waitForTimeout(respuesta === "Entendido" ? 1000 : 300);
  await dialogo.getByRole("button", { name: respuesta }).click();
  await dialogo.getByText(texto).waitFor({ state: "detached" });
  // Nor does what lies under it.
  await page.waitForTimeout(300);
}

/** Somebody who works here from now on. */
export async function crearPersona(oficina: Page, nombre: string, rol: string, clave: string): Promise<void> {
  await boton(oficina, "Nueva persona").click();
  await oficina.getByLabel(/^Nombre y apellido/).fill(nombre);
  await oficina.getByLabel(/^Rol/).selectOption(rol);
  await oficina.getByRole("textbox", { name: /^Contraseña/ }).fill(clave);
  await boton(oficina, "Crear persona").click();
  await responder(oficina, "Persona creada.", "Entendido");
}

/** An order that the office enters, with a first product; answers the part in which its conditions stand. */
export async function empezarPedido(page: Page, cliente: string, producto: string): Promise<Locator> {
  await irA(page, "Pedidos");
  await boton(page, "Nuevo pedido").click();
  const condiciones = page.getByRole("region", { name: "Condiciones del pedido" });
  await condiciones.getByRole("combobox").first().fill(cliente);
  await page.getByRole("option", { name: new RegExp(cliente) }).click();
  await condiciones.getByLabel(/^Vendedor/).selectOption("Administrativo (Manual)");
  await page.getByRole("searchbox", { name: "Buscar productos" }).fill(producto);
  await page.getByRole("checkbox", { name: new RegExp(producto) }).click();
  await boton(page, "Agregar").first().click();
  return condiciones;
}
