import { tryNetworkNow } from "../../base/network";
import { showWarning } from "../../ui/notifier";
import { rutaConfirmadaPorServidor } from "./estado";
import type { Panel } from "./panel";

/** Who holds the phone. */
export interface Entregador {
  id: string;
  nombre: string;
  /** Holds the right to start routes, deliver and close the day. */
  puedeRegistrar: boolean;
}

export const RUTA_SIN_CONFIRMAR = "Espera la confirmación de todos los pedidos de tu ruta antes de operar.";

export const OTRA_EN_CAMINO = "Espera un momento: todavía se envía la entrega anterior.";

/**
 * Asked before every operation on the route, and again when its question is answered: the route may have changed
 * while the question was open.
 */
export function exigirRutaConfirmada(panel: Panel): boolean {
  const confirmada = rutaConfirmadaPorServidor(panel.estado());
  if (!confirmada) {
    showWarning(RUTA_SIN_CONFIRMAR);
    tryNetworkNow();
  }
  return confirmada;
}

/** As `exigirRutaConfirmada`, and the right to do it. */
export function puedeOperar(panel: Panel, quien: Entregador, sinPermiso: string): boolean {
  return exigirRutaConfirmada(panel) && tienePermiso(quien, sinPermiso);
}

export function tienePermiso(quien: Entregador, sinPermiso: string): boolean {
  if (!quien.puedeRegistrar) showWarning(sinPermiso);
  return quien.puedeRegistrar;
}

export function mensajeDe(error: unknown): string {
  return error instanceof Error ? error.message : "";
}
