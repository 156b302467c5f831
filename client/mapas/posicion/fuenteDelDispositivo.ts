/*
 * Chooses the phone's own positioning where the native wrapper offers it, and the browser's
 * otherwise, also in a wrapper without `geolocation`.
 */
import { isNativeWrapper } from "../../ui/platform";
import type { FuentePosicion } from "./fuente";
import { posicionNavegador } from "./navegador";
import { posicionTelefono } from "./telefono";

export function fuenteDelDispositivo(): FuentePosicion {
  const nativa = isNativeWrapper() ? window.TalvoNative?.geolocation : undefined;
  return nativa ? posicionTelefono(nativa) : posicionNavegador(navigator.geolocation);
}
