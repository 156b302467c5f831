import { z } from "zod";
import type { Fields } from "#domain/documents";
import { buildLoginEmail } from "#domain/permisos/correoIngreso";
import { aTexto } from "#domain/texto";
import type { Transaction } from "../documents/transaction";
import { ACCOUNTS, endSessions, findAccount, nameTaken, requireFreeEmail } from "./accounts";

const USERNAME_REFUSED = "El usuario de ingreso debe tener entre 1 y 80 caracteres.";

export const usernameSchema = z
  .string(USERNAME_REFUSED)
  .trim()
  .min(1, USERNAME_REFUSED)
  .max(80, USERNAME_REFUSED);

/**
 * Brings accounts and sign-in entries (`auth_users`) into line with the profiles that a transaction has changed, by
 * whatever door the change came: a name, role or active flag that differs between them locks a person out, or lets
 * one in who should be out.
 */
export async function alignSignInEntries(
  tx: Transaction,
  userIds: Iterable<string>,
  loginDomain: string,
): Promise<void> {
  for (const userId of new Set(userIds)) {
    const [profile, secret] = await Promise.all([
      tx.get("usuarios", userId),
      tx.get("usuarios_secretos", userId),
    ]);
    const linked = await tx.query({
      collection: "auth_users",
      filters: [{ field: "userId", operator: "==", value: userId }],
    });
    const uid = aTexto(secret?.authUid) || (linked[0]?.id ?? "");
    for (const entry of linked) {
      if (entry.id !== uid || !profile) await retire(tx, entry.id);
    }
    if (profile && uid) await align(tx, { uid, userId, profile, loginDomain });
  }
}

async function align(
  tx: Transaction,
  person: { uid: string; userId: string; profile: Fields; loginDomain: string },
): Promise<void> {
  const { uid, userId, profile, loginDomain } = person;
  const account = await tx.get(ACCOUNTS, uid);
  if (!account) return;
  const entry = await tx.get("auth_users", uid);
  const username = aTexto(profile.username);

  // People sign in with their present name; an address of one's own is left as it is.
  let email = aTexto(account.email);
  const before = aTexto(entry?.username);
  const wanted = buildLoginEmail(username, loginDomain);
  const renamed = entry !== null && username.trim() !== "" && before !== username;
  if (renamed && email === buildLoginEmail(before, loginDomain) && email !== wanted) {
    await requireFreeEmail(tx, wanted, uid);
    email = wanted;
    tx.update(ACCOUNTS, uid, { email });
    tx.merge("usuarios_secretos", userId, { authEmail: email });
  }

  const aligned = {
    userId,
    roleId: aTexto(profile.roleId),
    username,
    authEmail: email,
    active: profile.activo !== false,
  };
  // Whoever is let in again signs in again: a device that was lost meanwhile must not open by itself.
  if (entry?.active === false && aligned.active) await endSessions(tx, uid);
  const differs = Object.entries(aligned).some(([field, value]) => entry?.[field] !== value);
  if (differs) tx.merge("auth_users", uid, aligned);
}

/** The person is gone: open sessions learn it from the entry, and the name is free again. */
async function retire(tx: Transaction, uid: string): Promise<void> {
  tx.merge("auth_users", uid, { active: false });
  if (await tx.get(ACCOUNTS, uid)) tx.update(ACCOUNTS, uid, { email: "", passwordHash: "" });
}

/**
 * Two profiles must not share a sign-in name, also while one of them has no account yet. Nor may a profile take the one
 * of somebody else's account: that person could then sign in as this profile.
 */
export async function requireOwnName(
  tx: Transaction,
  userId: string,
  username: string,
  loginDomain: string,
): Promise<void> {
  if (username.trim() === "") return;
  const email = buildLoginEmail(username, loginDomain);
  const account = await findAccount(tx, email);
  const entry = account && (await tx.get("auth_users", account.uid));
  if (entry && entry.userId !== userId) throw nameTaken();
  const profiles = await tx.query({ collection: "usuarios" });
  const taken = profiles.some(
    ({ id, data }) =>
      id !== userId &&
      aTexto(data.username).trim() !== "" &&
      buildLoginEmail(aTexto(data.username), loginDomain) === email,
  );
  if (taken) throw nameTaken();
}
