import { resolveUserDisplayNameFromList, type Usuario } from "../identidad/usuario";
import { moduloDeRol } from "../permisos/categoriaRol";
import { holds, type RegistroRol } from "../permisos/permisos";
import type { ManifiestoEntrega } from "./registros";

/**
 * Whether somebody can be given a route: he may deliver, and his role opens the panel in which routes are started and
 * closed. `rol` is null where it can't be read; then his place of work alone decides.
 */
export function puedeLlevarRutas(
  { activo, roleId }: Pick<Usuario, "activo" | "roleId">,
  rol: RegistroRol | null,
): boolean {
  if (activo === false || moduloDeRol(roleId) !== "entregador") return false;
  return rol === null || holds(rol, "entregas:registrar");
}

/** Who has a route, as he is called now: his name may have been corrected since. */
export function entregadorDe(
  { entregadorId, entregadorNombre }: Pick<ManifiestoEntrega, "entregadorId" | "entregadorNombre">,
  personas: readonly Usuario[],
): string {
  return resolveUserDisplayNameFromList(personas, entregadorId, entregadorNombre);
}
