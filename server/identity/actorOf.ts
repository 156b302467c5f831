/*
 * Builds an `Actor` from a person's profile and role, with each permission check going through
 * `holds` on that one role.
 */
import type { Fields } from "#domain/documents";
import { holds } from "#domain/permisos/permisos";
import { primerTexto } from "#domain/texto";
import { Refusal } from "../refusal";
import type { Actor } from "./actor";

export const NO_PERMISSION = "No tienes permiso para realizar esta operación.";

export function actorOf(person: {
  uid: string;
  userId: string;
  usuario: Fields;
  roleId: string;
  rol: Fields;
}): Actor {
  const { rol, usuario, userId } = person;
  const holdsAny = (permissions: readonly string[]) => permissions.some((id) => holds(rol, id));
  return {
    ...person,
    nombre: primerTexto(usuario, ["displayName", "name", "nombre", "username"]) || userId,
    holds: (permission) => holds(rol, permission),
    holdsAny,
    // An empty list always refuses, since `some` finds nothing in it; `NO_PERMISSION` is the text
    // unless the caller words his own.
    require: (permissions, message = NO_PERMISSION) => {
      if (!holdsAny(permissions)) throw new Refusal("permission-denied", message);
    },
  };
}
