import iconoMarca from "../../shell/brand/icon.svg?inline";
import marca from "../../shell/brand/wordmark.svg";

/** The brand shown until the company sets its own. The small icon travels with the code: it is the page's icon too. */
export const LOGO_MARCA_PREDETERMINADO: string = marca;
export const LOGO_MENU_EXPANDIDO_PREDETERMINADO: string = marca;
export const logoMenuColapsadoPredeterminado: string = iconoMarca;

/** A file name under which older settings hold the default logo. */
const NOMBRE_ANTERIOR = /^logo-normal(?:\.[0-9a-f]+)?\.png$/i;

/** Whether a stored logo only stands for the built-in one. */
export function esLogoPredeterminado(valor: unknown): boolean {
  const direccion = typeof valor === "string" ? valor.trim() : "";
  if (direccion === "") return true;
  if (/^(?:https?|data|blob):/i.test(direccion)) return false;
  const [ruta = ""] = direccion.split(/[?#]/);
  return NOMBRE_ANTERIOR.test(ruta.split("/").at(-1) ?? "");
}

export function logoConfigurado(valor: unknown, predeterminado: string): string {
  return typeof valor === "string" && !esLogoPredeterminado(valor) ? valor.trim() : predeterminado;
}
