import type { PedidoRuta } from "#domain/entregas/pedidoRuta";
import { esRegistro } from "#domain/registro";
import { deleteCachedValue, readCachedValue, scopedStorageKey, writeCachedValue } from "../data";
import type { Manifiesto } from "./entregas";

/** The route in course as the server confirmed it last: phones close pages by themselves, also far from any signal. */
export interface RutaGuardada {
  manifiesto: Manifiesto;
  pedidos: readonly PedidoRuta[];
  confirmadaEn: number;
}

const clave = () => scopedStorageKey("app_delivery_route_v1");

export function guardarRuta(ruta: RutaGuardada): Promise<void> {
  return writeCachedValue(clave(), ruta);
}

export async function leerRutaGuardada(): Promise<RutaGuardada | null> {
  const guardada = await readCachedValue(clave());
  // Only this file writes under the key.
  return esRegistro(guardada) ? (guardada as unknown as RutaGuardada) : null;
}

export function olvidarRuta(): Promise<void> {
  return deleteCachedValue(clave());
}
