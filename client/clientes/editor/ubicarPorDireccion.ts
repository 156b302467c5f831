import type { FormularioCliente } from "#domain/clientes/formulario";
import { camposDePosicion } from "#domain/mapas/enlaceMapa";
import { showSuccess, showWait } from "../../ui/notifier";

/** Links of this kind were made by hand for a while and open no map. */
const ENLACE_MUERTO = /^\s*$|0,0|http:\/\/[\w.-]*usercontent\./;

function faltaUbicacion({ gps_url: enlace, direccion, ciudad }: FormularioCliente): boolean {
  return Boolean(direccion && ciudad) && ENLACE_MUERTO.test(enlace ?? "");
}

/** Completes the position from the address when that is quick: nobody waits longer than this to save a client. */
export async function ubicarPorDireccion(
  formulario: FormularioCliente,
  limiteMs: number,
): Promise<FormularioCliente> {
  if (!faltaUbicacion(formulario)) return formulario;
  const terminar = showWait("Verificando ubicación exacta con Google...");
  const lugar = await Promise.race([
    geocodificar(formulario),
    new Promise<null>((resolve) => setTimeout(() => resolve(null), limiteMs)),
  ]).finally(terminar);
  if (!lugar) return formulario;
  showSuccess("Ubicación Exacta corregida automaticamente.");
  return { ...formulario, ...camposDePosicion(lugar), gps_url: lugar.url };
}

async function geocodificar({ direccion, barrio, ciudad }: FormularioCliente) {
  try {
    const { geocodificarDireccion } = await import("../../mapas");
    return await geocodificarDireccion(direccion, barrio, ciudad);
  } catch {
    return null; // On a weak network the module itself may not come, and the client is saved without a position.
  }
}
