import type { Fields } from "#domain/documents";
import {
  EXPENSE_ACCOUNT_PREFIX,
  effectivePosPermissions,
  expenseAccountsOfRole,
  permissionsOfRole,
} from "#domain/permisos/permisos";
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
  const held = new Set([...grantedBy(before), ...grantedBy(actor.rol)]);
  const opened = new Set([...expenseAccountsOfRole(before), ...expenseAccountsOfRole(actor.rol)]);
  const grantable =
    [...grantedBy(after)].every((id) => held.has(id) || actor.holds(id)) &&
    (actor.holds("gastos:ver") || expenseAccountsOfRole(after).every((account) => opened.has(account)));
  if (!grantable) throw notGrantable();
}

export function notGrantable(): Refusal {
  return new Refusal("permission-denied", "No puedes conceder permisos que no tienes.");
}

/** Expense accounts aside, which a role may also name in a list of their own. */
function grantedBy(rol: Fields | null): string[] {
  const permissions = permissionsOfRole(rol).filter((id) => !id.startsWith(EXPENSE_ACCOUNT_PREFIX));
  return [...permissions, ...effectivePosPermissions(permissions, rol?.posVersion)];
}
