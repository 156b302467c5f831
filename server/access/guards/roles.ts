import type { Fields } from "#domain/documents";
import { mayHoldOrderCopy } from "#domain/permisos/copiaPedidos";
import {
  EXPENSE_ACCOUNT_PREFIX,
  effectivePosPermissions,
  expenseAccountsOfRole,
  FULL_ACCESS,
  permissionsOfRole,
} from "#domain/permisos/permisos";
import { isOfficeRole } from "#domain/permisos/roles";
import { aTexto } from "#domain/texto";
import type { Actor } from "../../identity/actor";
import { Refusal } from "../../refusal";
import { requireActor, type WriteContext, type WriteGuard } from "../change";
import { orderCopy } from "../readers";

export const roles: WriteGuard = async ({ id, before, after }, context) => {
  const actor = requireActor(context);
  if (!after) {
    actor.require(["roles:eliminar"]);
    await requireUnused(id, context);
    return null;
  }
  actor.require([before ? "roles:editar" : "roles:crear"]);
  // What can't be given can't be taken away either: else one edit would undo all administrators.
  if (permissionsOfRole(before).includes(FULL_ACCESS)) actor.require([FULL_ACCESS]);
  requireGrantable(actor, before, after);
  requireNameGrantable(actor, id, before, after);
  return after;
};

/** Without his role nobody can sign in. */
async function requireUnused(roleId: string, { tx }: WriteContext): Promise<void> {
  const filters = [{ field: "roleId", operator: "==", value: roleId } as const];
  const [person] = await tx.query({ collection: "usuarios", filters, limit: 1 });
  if (!person) return;
  const name = aTexto(person.data.displayName) || aTexto(person.data.username);
  throw new Refusal("failed-precondition", `${name} tiene este rol. Dale antes otro.`);
}

/** Nobody gives away a right that he doesn't have: else the right to edit roles would be every right. */
export function requireGrantable(actor: Actor, before: Fields | null, after: Fields | null): void {
  const held = new Set([...grantedBy(before), ...grantedBy(actor.rol)]);
  const opened = new Set([...expenseAccountsOfRole(before), ...expenseAccountsOfRole(actor.rol)]);
  const grantable =
    [...grantedBy(after)].every((id) => held.has(id) || actor.holds(id)) &&
    (actor.holds("gastos:ver") || expenseAccountsOfRole(after).every((account) => opened.has(account)));
  if (!grantable) throw notGrantable();
}

/** Names open doors, too: a seller may hold all orders on his device, and the office sells where others can't. */
export function requireNameGrantable(
  actor: Actor,
  id: string,
  before: Fields | null,
  after: Fields | null,
): void {
  if (!after || actor.holds(FULL_ACCESS)) return;
  const doors = [
    { isOpenTo: (rol: Fields) => mayHoldOrderCopy({}, id, rol), isOpenToActor: orderCopy(actor) },
    {
      isOpenTo: (rol: Fields) => isOfficeRole({ ...rol, id }),
      isOpenToActor: isOfficeRole(actor.rol),
    },
  ];
  const opensOne = doors.some(
    ({ isOpenTo, isOpenToActor }) => isOpenTo(after) && !isOpenToActor && !(before && isOpenTo(before)),
  );
  if (opensOne) throw notGrantable();
}

export function notGrantable(): Refusal {
  return new Refusal("permission-denied", "No puedes conceder permisos que no tienes.");
}

/** Expense accounts aside, which a role may also name in a list of their own. */
function grantedBy(rol: Fields | null): string[] {
  const permissions = permissionsOfRole(rol).filter((id) => !id.startsWith(EXPENSE_ACCOUNT_PREFIX));
  return [...permissions, ...effectivePosPermissions(permissions, rol?.posVersion)];
}
