import { z } from "zod";
import type { QueryOf, StoredIn } from "#domain/colecciones";
import { type DocumentRecord, encodeValue, type Json, valueAt } from "#domain/documents";
import { DOCUMENT_ID } from "#domain/protocol";
import type { Reader } from "../documents/transaction";
import { Refusal } from "../refusal";

/** Devices keep no page that is longer. */
export const FILAS_POR_PAGINA = 50;

/** What a page ends with, so that the next one can begin after it; empty for the first page and after the last. */
export function escribirCursor(lugar: Json): string {
  return Buffer.from(JSON.stringify(lugar)).toString("base64url");
}

/** Null for the first page. */
export function leerCursor<Lugar>(cursor: string, lugarSchema: z.ZodType<Lugar>): Lugar | null {
  if (cursor === "") return null;
  const leido = lugarSchema.safeParse(leerJson(Buffer.from(cursor, "base64url").toString()));
  if (leido.success) return leido.data;
  throw new Refusal("invalid-argument", "La página solicitada no es válida.");
}

function leerJson(texto: string): unknown {
  try {
    return JSON.parse(texto);
  } catch {
    return undefined;
  }
}

/** A text that the database can compare with. */
export const textoDeCursor = z.string().refine((texto) => !/\0|\p{Cs}/u.test(texto));

const lugarSchema = z.object({
  id: textoDeCursor,
  value: z.union([
    textoDeCursor,
    z.strictObject({
      __snapshotType: z.literal("timestamp"),
      seconds: z.int(),
      nanoseconds: z.int(),
    }),
  ]),
});

/** One page of a query's result, and the cursor of the next one. */
export async function leerPagina<C extends string>(
  reader: Reader,
  query: QueryOf<C>,
  cursor: string,
  filas = FILAS_POR_PAGINA,
): Promise<{ documentos: DocumentRecord<StoredIn<C>>[]; siguiente: string }> {
  const startAfter = leerCursor(cursor, lugarSchema) ?? undefined;
  const leidos = await reader.query({ ...query, startAfter, limit: filas + 1 });
  const documentos = leidos.slice(0, filas);
  const ultimo = documentos.at(-1);
  if (leidos.length <= filas || !ultimo) return { documentos, siguiente: "" };
  const campo = query.orderBy?.field ?? DOCUMENT_ID;
  const value = campo === DOCUMENT_ID ? ultimo.id : encodeValue(valueAt(ultimo.data, campo));
  return { documentos, siguiente: escribirCursor({ id: ultimo.id, value }) };
}
