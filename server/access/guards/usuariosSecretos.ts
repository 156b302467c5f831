/*
 * Checks what the change itself shows before reading the profile and the linked account, and
 * answers each failure, a deletion included, with the same refusal.
 */
import { aTexto } from "#domain/texto";
import { ACCOUNTS, signsInAs } from "../../identity/accounts";
import { NO_PERMISSION } from "../../identity/actorOf";
import { Refusal } from "../../refusal";
import type { WriteGuard } from "../change";

/** The link between profile and account: written by the account itself, for itself, with its real id and e-mail. */
export const usuariosSecretos: WriteGuard = async ({ id, before, after, changed }, context) => {
  const { caller, tx, loginDomain } = context;
  const { account } = caller;
  const refused = new Refusal("permission-denied", NO_PERMISSION);
  if (!account || !after || after.authUid !== account.uid || after.authEmail !== account.email) throw refused;
  if ([...changed].some((field) => field !== "authUid" && field !== "authEmail")) throw refused;
  const profile = await tx.get("usuarios", id);
  // The stored entry is passed, not the one sent, so the new values can't vouch for themselves.
  if (!profile || !signsInAs(account.email, profile, before, loginDomain)) throw refused;
  const linked = aTexto(before?.authUid);
  // A link to another uid gives way only when that account is no longer found.
  if (linked && linked !== account.uid && (await tx.get(ACCOUNTS, linked))) throw refused;
  return after;
};
