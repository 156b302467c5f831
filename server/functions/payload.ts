import { z } from "zod";
import { esImporte, IMPORTE_NO_VALIDO } from "#domain/dinero";
import { esRegistro } from "#domain/registro";

/** Reading what pages send. */

/** An amount of money that a page says; pesos with at most two decimals, not below 0. */
export const importeSchema = z.custom<number>((valor) => esImporte(valor), IMPORTE_NO_VALIDO);

/** For payloads in which a field that is null counts as one that was not sent. */
export function sinNulos(valor: unknown): unknown {
  if (Array.isArray(valor)) return valor.map(sinNulos);
  if (!esRegistro(valor)) return valor;
  const presentes = Object.entries(valor).filter(([, miembro]) => miembro !== null);
  return Object.fromEntries(presentes.map(([campo, miembro]) => [campo, sinNulos(miembro)]));
}
