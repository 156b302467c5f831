/*
 * Decides whether a role may be created, edited or deleted, and returns the fields to store, or
 * null for a deletion. Creating and editing pass through a chain of checks that throw at the first
 * failure, so the final return is reached only when they have all held. The refusal built here
 * also serves the guard of user profiles.
 */
import type { Fields } from "#domain/documents";
import { alcanzaRol, concedeDescuento, concedeNombre, concedePermisos } from "#domain/permisos/concesion";
import { FULL_ACCESS } from "#domain/permisos/permisos";
import { aTexto } from "#domain/texto";
import type { Actor } from "../../identity/actor";
import { Refusal } from "../../refusal";
import { isEdit, requireActor, type WriteContext, type WriteGuard } from "../change";

export const roles: WriteGuard = async (change, context) => {
  const { id, before, after } = change;
  const actor = requireActor(context);
  if (!after) {
    actor.require(["roles:eliminar"]);
    await requireUnused(id, context);
    return null;
  }
  actor.require([isEdit(change) ? "roles:editar" : "roles:crear"]);
  // Tested against the stored role, not the one sent: otherwise a role beyond the actor could be
  // edited by sending a smaller one.
  if (!alcanzaRol((permission) => actor.holds(permission), before)) actor.require([FULL_ACCESS]);
  requireGrantable(actor, before, after);
  if (!concedeNombre(actor, id, before, after) || !concedeDescuento(actor, before, after))
    throw notGrantable();
  return after;
};

/** Without his role nobody can sign in. */
async function requireUnused(roleId: string, { tx }: WriteContext): Promise<void> {
  const filters = [{ field: "roleId", operator: "==", value: roleId } as const];
  // One holder is enough to block the deletion, and the message names that person.
  const [person] = await tx.query({ collection: "usuarios", filters, limit: 1 });
  if (!person) return;
  const name = aTexto(person.data.displayName) || aTexto(person.data.username);
  throw new Refusal("failed-precondition", `${name} tiene este rol. Dale antes otro.`);
}

export function requireGrantable(actor: Actor, before: Fields | null, after: Fields | null): void {
  if (!concedePermisos(actor, before, after)) throw notGrantable();
}

export function notGrantable(): Refusal {
  return new Refusal("permission-denied", "No puedes conceder permisos que no tienes.");
}
