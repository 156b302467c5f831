import type { Fields } from "#domain/documents";
import { effectivePosPermissions, permissionsOfRole } from "#domain/permisos/permisos";
import type { Actor } from "../../identity/actor";
import { Refusal } from "../../refusal";
import { requireActor, type WriteGuard } from "../change";

export const roles: WriteGuard = ({ before, after }, context) => {
  const actor = requireActor(context);
  if (!after) {
    actor.require(["roles:eliminar"]);
    return null;
  }
  actor.require([before ? "roles:editar" : "roles:crear"]);
  requireGrantable(actor, before, after);
  return after;
};

/** Nobody gives away a right that he doesn't have: else the right to edit roles would be every right. */
export function requireGrantable(actor: Actor, before: Fields | null, after: Fields | null): void {
  const had = grantedBy(before);
  const own = grantedBy(actor.rol);
  const beyond = [...grantedBy(after)].filter((id) => !had.has(id) && !own.has(id) && !actor.holds(id));
  if (beyond.length > 0) {
    throw new Refusal("permission-denied", "No puedes conceder permisos que no tienes.");
  }
}

function grantedBy(rol: Fields | null): Set<string> {
  const permissions = permissionsOfRole(rol);
  return new Set([...permissions, ...effectivePosPermissions(permissions, rol?.posVersion)]);
}
