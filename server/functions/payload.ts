import { z } from "zod";
import { esImporte, IMPORTE_NO_VALIDO } from "#domain/dinero";
import { ID_REFUSED, isDocumentId } from "#domain/documentId";
import { esRegistro } from "#domain/registro";
import { INVALID_REQUEST } from "./function";

/** Reading what pages send. */

/** What can be the id of no document is no record that is gone: whoever deletes it would hear that it is done. */
export const idSchema = z.string(INVALID_REQUEST).refine(isDocumentId, ID_REFUSED);

/** Empty where nothing is chosen. */
export const idOpcional = z.string(INVALID_REQUEST).refine((id) => id === "" || isDocumentId(id), ID_REFUSED);

/** An amount of money that a page says; pesos with at most two decimals, not below 0. */
export const importeSchema = z.custom<number>((valor) => esImporte(valor), IMPORTE_NO_VALIDO);

/** For payloads in which a field that is null counts as one that was not sent. */
export function sinNulos(valor: unknown): unknown {
  if (Array.isArray(valor)) return valor.map(sinNulos);
  if (!esRegistro(valor)) return valor;
  const presentes = Object.entries(valor).filter(([, miembro]) => miembro !== null);
  return Object.fromEntries(presentes.map(([campo, miembro]) => [campo, sinNulos(miembro)]));
}
