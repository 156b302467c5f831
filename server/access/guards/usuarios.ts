import { type Fields, Timestamp } from "#domain/documents";
import { etapasTras } from "#domain/identidad/etapasDeVenta";
import { CAMPOS_ID_USUARIO, USER_SECRET_FIELDS, type Usuario } from "#domain/identidad/usuario";
import { puedeAbrirPedidos, puedeCambiarA, puedeDarRol } from "#domain/permisos/concesion";
import { comoRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";
import { diaEnBogota } from "#domain/tiempo";
import type { Transaction } from "../../documents/transaction";
import { signsInAs } from "../../identity/accounts";
import type { Actor } from "../../identity/actor";
import { requireOwnName } from "../../identity/signInEntries";
import { Refusal } from "../../refusal";
import {
  type Change,
  isEdit,
  keepingFields,
  requireActor,
  type WriteContext,
  type WriteGuard,
} from "../change";
import { notGrantable } from "./roles";

/** What the server notes, and his ids: under that of a colleague he would sell what she sells, and be paid for it. */
const KEPT = ["inactivoDesde", "etapasDeVenta", "encargos", ...CAMPOS_ID_USUARIO];

export const usuarios: WriteGuard = async (change, context) => {
  if (await isAfterSignIn(change, context)) return withoutSecrets(change.after ?? {});
  const actor = requireActor(context);
  const { id, before, after, changed } = change;
  if (!after) {
    actor.require(["usuarios:eliminar"]);
    if (before) await requireNotAbove(actor, before, context.tx);
    return null;
  }
  actor.require([isEdit(change) ? "usuarios:editar" : "usuarios:crear"]);
  if (before) await requireNotAbove(actor, before, context.tx);
  if (changed.has("username")) {
    await requireOwnName(context.tx, id, aTexto(after.username), context.loginDomain);
  }
  if (changed.has("roleId")) {
    const role = await roleOf(after, context.tx);
    if (!puedeDarRol(actor, aTexto(after.roleId), role)) throw notGrantable();
    // It may have been deleted while the form was open, and without a role nobody can sign in.
    if (!role) throw new Refusal("failed-precondition", "Elige un rol que exista.");
  }
  const opensOrders = changed.has("puede_ver_todos_pedidos") && after.puede_ver_todos_pedidos === true;
  if (opensOrders && !puedeAbrirPedidos(actor)) throw notGrantable();
  const stored = withoutSecrets(keepingFields(after, before, KEPT));
  if (!before) return stored;
  const [antes, ahora] = [comoRegistro<Usuario>(id, before), comoRegistro<Usuario>(id, after)];
  const { moment, now } = context.tx;
  // Pay and goals of the days until now stay as they were.
  const etapasDeVenta = etapasTras(antes, ahora, diaEnBogota(now));
  const isSwitchedOff = before.activo !== false && after.activo === false;
  return {
    ...stored,
    ...(etapasDeVenta && { etapasDeVenta }),
    ...(isSwitchedOff && { inactivoDesde: Timestamp.fromMillis(moment) }),
  };
};

export async function requireNotAbove(actor: Actor, profile: Fields, tx: Transaction): Promise<void> {
  if (puedeCambiarA(actor, profile, await roleOf(profile, tx))) return;
  throw new Refusal(
    "permission-denied",
    "Esta persona puede hacer más que tú. Pide el cambio a quien tenga sus mismos permisos.",
  );
}

/** Nobody makes a profile that may do more than he. */
export async function requirePersonGrantable(actor: Actor, profile: Fields, tx: Transaction): Promise<void> {
  if (!puedeCambiarA(actor, profile, await roleOf(profile, tx))) throw notGrantable();
}

async function roleOf({ roleId }: Fields, tx: Transaction): Promise<Fields | null> {
  const id = aTexto(roleId);
  return id ? tx.get("roles", id) : null;
}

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
  return Object.fromEntries(Object.entries(profile).filter(([field]) => !USER_SECRET_FIELDS.includes(field)));
}
