import type { Fields } from "#domain/documents";
import { FULL_ACCESS } from "#domain/permisos/permisos";
import { aTexto } from "#domain/texto";
import { signsInAs } from "../../identity/accounts";
import { requireOwnName } from "../../identity/signInEntries";
import { type Change, requireActor, type WriteContext, type WriteGuard } from "../change";
import { orderCopy } from "../readers";
import { notGrantable, requireGrantable, requireNameGrantable } from "./roles";

/** What never stands in a profile that everybody reads. */
const SECRETS = ["password", "authUid", "authEmail"];

export const usuarios: WriteGuard = async (change, context) => {
  if (await isAfterSignIn(change, context)) return withoutSecrets(change.after ?? {});
  const actor = requireActor(context);
  const { id, before, after, changed } = change;
  if (!after) {
    actor.require(["usuarios:eliminar"]);
    return null;
  }
  actor.require([before ? "usuarios:editar" : "usuarios:crear"]);
  if (changed.has("username")) {
    await requireOwnName(context.tx, id, aTexto(after.username), context.loginDomain);
  }
  if (changed.has("roleId")) {
    const roleId = aTexto(after.roleId);
    const rol = roleId ? await context.tx.get("roles", roleId) : null;
    requireGrantable(actor, null, rol);
    requireNameGrantable(actor, roleId, null, rol);
  }
  const opensOrders = changed.has("puede_ver_todos_pedidos") && after.puede_ver_todos_pedidos === true;
  if (opensOrders && !actor.holds(FULL_ACCESS) && !orderCopy(actor)) throw notGrantable();
  return withoutSecrets(after);
};

/** Every sign-in that found its entry out of step tidies its own profile: secrets out, active as it is. */
async function isAfterSignIn(change: Change, { caller, tx, loginDomain }: WriteContext): Promise<boolean> {
  const { id, before, after, changed } = change;
  const tidies = [...changed].every((field) => ["activo", "authUid", "authEmail"].includes(field));
  if (!before || !after || !tidies || after.authUid !== undefined || after.authEmail !== undefined)
    return false;
  const secret = await tx.get("usuarios_secretos", id);
  const own = id === caller.userId || signsInAs(caller.account?.email ?? "", before, secret, loginDomain);
  // Nobody switches himself on again.
  return own && before.activo !== false && after.activo === true;
}

function withoutSecrets(profile: Fields): Fields {
  return Object.fromEntries(Object.entries(profile).filter(([field]) => !SECRETS.includes(field)));
}
