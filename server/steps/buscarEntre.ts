import type { DocumentRecord } from "#domain/documents";
import type { Reader } from "../documents/transaction";

/** The documents that hold one of these values in a field. However many they are, it is one question: others wait for it. */
export async function buscarEntre(
  reader: Reader,
  collection: string,
  field: string,
  valores: readonly string[],
): Promise<DocumentRecord[]> {
  const value = [...new Set(valores)];
  if (value.length === 0) return [];
  return reader.query({ collection, filters: [{ field, operator: "in", value }] });
}
