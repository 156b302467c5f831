import type { roleFromName } from "#domain/permisos/categoriaRol";
import { categoryOfRole } from "#domain/permisos/roles";
import { aTexto } from "#domain/texto";
import { NO_PERMISSION } from "../../identity/actorOf";
import { Refusal } from "../../refusal";
import { exigirFotosPropias } from "../../steps/fotos";
import { requireActor, type WriteGuard } from "../change";

const FIELD_ROLES: readonly ReturnType<typeof roleFromName>[] = ["vendedor", "mercaderista", "entregador"];

export const comentarios: WriteGuard = ({ before, after }, context) => {
  const actor = requireActor(context);
  if (before && !after) {
    if (before.origen === "CAMBIO_ESTADO_MANUAL") {
      throw new Refusal("permission-denied", "Este registro no se puede eliminar.");
    }
    if (before.usuarioId !== actor.userId) actor.require(["clientes:editar"]);
    return null;
  }
  if (!after) return null;
  if (before) throw new Refusal("permission-denied", NO_PERMISSION);
  exigirFotosPropias(null, after);
  const isField = FIELD_ROLES.includes(categoryOfRole(actor.rol));
  if (!isField) actor.require(["clientes:agregar_comentarios"]);
  // What files an entry in the log, and what it is about, only the server says: everybody's screens read it.
  const { clienteCodigo = "", clienteNombre = "", comentario = "", imageUrl } = after;
  const written = { clienteCodigo, clienteNombre, comentario, imageUrl: aTexto(imageUrl) || null };
  return { ...written, usuario: actor.nombre, usuarioId: actor.userId };
};
