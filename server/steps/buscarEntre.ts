import type { DocumentRecord } from "#domain/documents";
import type { Reader } from "../documents/transaction";

/** As many values as one filter takes. */
const POR_FILTRO = 30;

/** The documents that hold one of these values in a field, however many values there are. */
export async function buscarEntre(
  reader: Reader,
  collection: string,
  field: string,
  valores: readonly string[],
): Promise<DocumentRecord[]> {
  const distintos = [...new Set(valores)];
  const encontrados: DocumentRecord[] = [];
  for (let desde = 0; desde < distintos.length; desde += POR_FILTRO) {
    const value = distintos.slice(desde, desde + POR_FILTRO);
    encontrados.push(...(await reader.query({ collection, filters: [{ field, operator: "in", value }] })));
  }
  return encontrados;
}
