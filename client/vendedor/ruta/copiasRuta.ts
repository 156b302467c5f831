import { esRegistro } from "#domain/registro";
import type { RutaConId } from "#domain/rutas/rutaVendedor";
import { aTexto } from "#domain/texto";
import type { Dia } from "#domain/tiempo";
import { readScopedItem, readScopedJson, removeScopedItemsExcept, writeScopedJson } from "../../data";

/** The routes of a seller's day on his device: he sees where he goes before anything has loaded. */

const PREFIJOS = {
  delDia: "app_cached_vendor_route_v1",
  repaso: "app_cached_vendor_review_route_v1",
  anterior: "app_cached_vendor_previous_route_v1",
} as const;

export type ClaseDeRuta = keyof typeof PREFIJOS;

/** What a route on the device is kept for. */
export interface Jornada {
  usuarioId: string;
  fecha: Dia;
}

const claveDe = (clase: ClaseDeRuta, { usuarioId, fecha }: Jornada) =>
  `${PREFIJOS[clase]}:${usuarioId}:${fecha}`;

export function leerCopia(clase: ClaseDeRuta, jornada: Jornada): RutaConId | null {
  const guardada = readScopedJson(claveDe(clase, jornada));
  return esRegistro(guardada) && aTexto(guardada.id) !== "" ? (guardada as RutaConId) : null;
}

/** Whether the server has said on that day that there is none. */
export function sinRutaConocida(jornada: Jornada): boolean {
  return readScopedItem(claveDe("delDia", jornada)) === "null";
}

/** Null is kept as well: on that day there is no such route. */
export function guardarCopia(clase: ClaseDeRuta, jornada: Jornada, ruta: RutaConId | null): void {
  const clave = claveDe(clase, jornada);
  removeScopedItemsExcept(PREFIJOS[clase], clave);
  writeScopedJson(clave, ruta);
}
