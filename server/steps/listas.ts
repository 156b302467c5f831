/*
 * Reads the price lists kept in one settings document and turns their entries into options with an
 * id and a name.
 */
import type { OpcionMaestro } from "#domain/configuracion/maestros";
import { recordsIn, type Value } from "#domain/documents";
import { aTexto } from "#domain/texto";
import type { Reader } from "../documents/transaction";

export async function leerListasDePrecios(reader: Reader): Promise<OpcionMaestro[]> {
  return opcionesDe((await reader.get("configuracion", "listasPrecios"))?.items);
}

/** The entries of a list of the settings, however old they are. */
export function opcionesDe(items: Value | undefined): OpcionMaestro[] {
  // Empty text counts as missing, so the name falls back from nombre to label to id.
  return recordsIn(items).map(({ id, nombre, label }) => ({
    id: aTexto(id),
    nombre: aTexto(nombre) || aTexto(label) || aTexto(id),
  }));
}
