import { aTexto } from "#domain/texto";
import { signsInAs } from "../../identity/accounts";
import { NO_PERMISSION } from "../../identity/actorOf";
import { Refusal } from "../../refusal";
import type { WriteGuard } from "../change";

const FIELDS = ["userId", "roleId", "username", "authEmail", "active"];

/**
 * After a first sign-in the page links its account to the profile it found. This decides who the account is: only
 * the profile that signs in with the account's own e-mail passes, and only with what that profile says.
 */
export const authUsers: WriteGuard = async ({ id, before, after, changed }, { caller, tx, loginDomain }) => {
  const { account } = caller;
  const refused = new Refusal("permission-denied", NO_PERMISSION);
  if (!account || id !== account.uid || !after) throw refused;
  if ([...changed].some((field) => !FIELDS.includes(field))) throw refused;
  if (before?.active === false || after.active !== true) throw refused;

  const userId = aTexto(after.userId);
  const profile = userId ? await tx.get("usuarios", userId) : null;
  const secret = userId ? await tx.get("usuarios_secretos", userId) : null;
  if (!profile || profile.activo === false) throw refused;
  if (!signsInAs(account.email, profile, secret, loginDomain)) throw refused;
  if (aTexto(after.roleId) !== aTexto(profile.roleId)) throw refused;
  // A profile without a name takes the one that was typed.
  const username = aTexto(profile.username) || aTexto(after.username);
  if (aTexto(after.username) !== username || after.authEmail !== account.email) throw refused;
  return { userId, roleId: aTexto(profile.roleId), username, authEmail: account.email, active: true };
};
