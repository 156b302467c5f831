import { esRegistro } from "#domain/registro";
import { readScopedJson, writeScopedJson } from "../../data";
import { type AppSettings, normalizarAjustesApp } from "./ajustesApp";

/** The settings on the device, shared by its users, so that the next start shows the company's brand at once. */
const CLAVE = "app_settings_cache_v1";

export function leerAjustesCacheados(): AppSettings | null {
  // Earlier versions kept one copy for each user.
  const guardados = readScopedJson(CLAVE, { scope: "runtime" }) ?? readScopedJson(CLAVE);
  return esRegistro(guardados) ? normalizarAjustesApp({ settings: guardados }) : null;
}

export function guardarAjustesEnCache(ajustes: AppSettings): void {
  const { resolvedInterfaceBranding: _, ...guardados } = ajustes;
  writeScopedJson(CLAVE, guardados, { scope: "runtime" });
}
