import type { roleFromName } from "#domain/permisos/categoriaRol";
import { categoryOfRole } from "#domain/permisos/roles";
import { NO_PERMISSION } from "../../identity/actorOf";
import { Refusal } from "../../refusal";
import { keepingFields, requireActor, type WriteGuard } from "../change";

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
  const isField = FIELD_ROLES.includes(categoryOfRole(actor.rol));
  if (!isField) actor.require(["clientes:agregar_comentarios"]);
  // The origin files an entry in the client log; only the server writes what people didn't.
  const entry = keepingFields(after, null, ["origen"]);
  return { ...entry, usuario: actor.nombre, usuarioId: actor.userId };
};
