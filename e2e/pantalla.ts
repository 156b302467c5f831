import type { Locator, Page } from "playwright-core";

/** What people press, by the whole of its name. */
export function boton(donde: Page | Locator, name: string | RegExp): Locator {
  return donde.getByRole("button", { name, exact: true });
}

/** "$ 13.800" as a number. */
export function soloCifras(texto: string): number {
  return Number(texto.replace(/\D/g, ""));
}

/** Whole inside the window, and nothing lies over it. */
export function estaALaVista(parte: Locator): Promise<boolean> {
  return parte.evaluate((element) => {
    const { left, top, width, bottom } = element.getBoundingClientRect();
    return [top + 1, bottom - 1].every((y) =>
      element.contains(document.elementFromPoint(left + width / 2, y)),
    );
  });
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

/** Reads what the dialog says, and answers it: with one of its buttons, or as this person does. */
export async function responder(
  page: Page,
  texto: string | RegExp,
  respuesta: string | ((dialogo: Locator) => Promise<void>),
): Promise<void> {
  const dialogo = page.getByRole("alertdialog");
  await dialogo.getByText(texto).waitFor();
  const desde = Date.now();
  if (typeof respuesta === "string") await boton(dialogo, respuesta).click();
  else await respuesta(dialogo);
  await dialogo.getByText(texto).waitFor({ state: "detached" });
  // Whoever reads a notice doesn't press again within a second: the press would count as half of a double tap, and of two
  // successes only the first is shown.
  const esPregunta = respuesta === "Confirmar" || respuesta === "Cancelar";
  if (!esPregunta) await page.waitForTimeout(Math.max(0, desde + 1000 - Date.now()));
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
