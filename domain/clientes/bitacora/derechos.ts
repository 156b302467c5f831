import { isMerchandiserRoleName, roleFromName } from "../../permisos/categoriaRol";
import type { EntradaBitacoraCliente } from "./reconstruccion";

/** Whoever stands before a client's log. */
export interface LectorDeBitacora {
  userId: string;
  roleId: string;
  permite: (permiso: string) => boolean;
}

/** Whoever is with clients all day writes what he sees there, and whoever reports visits; others need the right. */
export function puedeComentar({ roleId, permite }: Omit<LectorDeBitacora, "userId">): boolean {
  return (
    ["vendedor", "entregador"].includes(roleFromName(roleId)) ||
    isMerchandiserRoleName(roleId) ||
    ["clientes:agregar_comentarios", "visitas:finalizar", "visitas:editar"].some(permite)
  );
}

/** What somebody wrote himself, or may put right for others. The trail of orders stays. */
export function puedeEliminarEntrada(
  { origen, usuarioId }: Pick<EntradaBitacoraCliente, "origen" | "usuarioId">,
  { userId, permite }: LectorDeBitacora,
): boolean {
  if (origen === "CAMBIO_ESTADO_MANUAL") return false;
  return (userId !== "" && usuarioId === userId) || permite("clientes:editar");
}
