import type { Page } from "playwright-core";

interface Credenciales {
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
