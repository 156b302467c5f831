/*
 * Gives the stored shape of a counter offer, with the versions of its challenges, and reads the
 * whole collection into it.
 */
import type { OfertaPos } from "#domain/ofertas/ofertaPos";
import type { Call } from "../function";
import { leerRegistro } from "./caja";

/** An offer of the counter as it is stored. */
export type OfertaGuardada = OfertaPos & { versionesRetos?: { cajero?: number; cliente?: number } };

export async function leerOfertas(call: Call): Promise<OfertaGuardada[]> {
  const guardadas = await call.query({ collection: "pos_ofertas" });
  return guardadas.map(({ id, data }) => leerRegistro<OfertaGuardada>(id, data));
}
