import type { ListaCargada, ResultadoDeCargue } from "#domain/cargue/funciones";
import type { Tabla } from "#domain/cargue/tabla";
import { RuleFailure } from "#domain/ruleFailure";
import { callServer } from "./callServer";

/** What the server takes at once, with room for what there was of each product. */
const BYTES_POR_CARGUE = 850_000;

/** What would become of a list. Nothing is stored. */
export async function revisarLista(lista: ListaCargada, tabla: Tabla): Promise<ResultadoDeCargue> {
  exigirTamano(tabla);
  return callServer("cargarListaSeguro", { lista, tabla, soloRevisar: true });
}

/**
 * Stores a list as it was reviewed, all of it or nothing. Sent again with the same id after a lost answer, it is stored
 * once.
 */
export async function cargarLista(
  lista: ListaCargada,
  tabla: Tabla,
  { requestId, resultado: { habia } }: { requestId: string; resultado: ResultadoDeCargue },
): Promise<ResultadoDeCargue> {
  exigirTamano(tabla);
  return callServer("cargarListaSeguro", { lista, tabla, requestId, habia });
}

function exigirTamano(tabla: Tabla): void {
  if (new Blob([JSON.stringify(tabla)]).size <= BYTES_POR_CARGUE) return;
  throw new RuleFailure(
    "La lista es muy grande. Deja solo las columnas que se cargan, o cárgala por partes.",
  );
}
