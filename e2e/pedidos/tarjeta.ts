/*
 * Works the order screen for the tests through its dialogs: adding a product, setting its units,
 * taking goods back. The functions expect an order to be open already and leave it unsaved.
 */
import type { Page } from "playwright-core";

/** Puts a product on the order that is open on a phone. */
export async function agregarProducto(page: Page, nombre: string): Promise<void> {
  // Pressing this field opens a dialog with a search field of its own, so the rest is looked up
  // inside the panel.
  await page.getByRole("searchbox", { name: "Buscar productos" }).click();
  const panel = page.getByRole("dialog", { name: "Buscar productos" });
  await panel.getByRole("searchbox").fill(nombre);
  await panel.getByRole("checkbox").first().click();
  await panel.getByRole("button", { name: "Agregar" }).click();
  // Until the panel is gone, the caller's next press could still meet it.
  await panel.waitFor({ state: "detached" });
}

/** On the first line of a product. */
export async function escribirUnidades(page: Page, producto: string, unidades: number): Promise<void> {
  await page
    .getByRole("button", { name: new RegExp(`^Unidades de ${producto}`) })
    .first()
    .click();
  const dialogo = page.getByRole("dialog", { name: "Editar Cantidad" });
  await dialogo.getByRole("spinbutton").fill(String(unidades));
  await dialogo.getByRole("button", { name: "Guardar" }).click();
}

/** Goods that the client gives back, on the order that is open. */
export async function devolver(
  page: Page,
  como: "Devolución" | "Cambio",
  producto: string,
  motivo: string,
  { cuantas = 1, deFactura = "FV-" } = {},
): Promise<void> {
  await page.getByRole("button", { name: como, exact: true }).click();
  const dialogo = page.getByRole("dialog", { name: como });
  const factura = dialogo.getByRole("button", { name: new RegExp(`^${deFactura}`) });
  const unidades = dialogo.getByRole("spinbutton", { name: new RegExp(producto) });
  // The dialog shows either invoices to choose from or the units at once. count() doesn't wait, so
  // without this line it could answer 0 before the invoices appear, and the choice would be
  // skipped.
  await factura.or(unidades).first().waitFor();
  if (await factura.count()) await factura.first().click();
  await unidades.fill(String(cuantas));
  await dialogo.getByLabel("Motivo").selectOption(motivo);
  await dialogo.getByRole("button", { name: "Agregar al pedido" }).click();
}
