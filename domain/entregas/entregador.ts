import { resolveUserDisplayNameFromList, type Usuario } from "../identidad/usuario";
import type { ManifiestoEntrega } from "./registros";

/** Who has a route, as he is called now: his name may have been corrected since. */
export function entregadorDe(
  { entregadorId, entregadorNombre }: Pick<ManifiestoEntrega, "entregadorId" | "entregadorNombre">,
  personas: readonly Usuario[],
): string {
  return resolveUserDisplayNameFromList(personas, entregadorId, entregadorNombre);
}
