import { randomUUID } from "node:crypto";
import type { Fields, WriteFields } from "#domain/documents";
import { buildLoginEmail } from "#domain/permisos/correoIngreso";
import { aTexto, enMinusculas } from "#domain/texto";
import type { Reader, Transaction } from "../documents/transaction";
import { Refusal } from "../refusal";

/**
 * What a person signs in with: {`email`, `passwordHash`} under the account's uid. No client reads this collection or
 * that of the sessions; passwords stand nowhere else.
 */
export const ACCOUNTS = "cuentas_ingreso";
/** {`uid`, `usada`} under the digest of the session's token. */
export const SESSIONS = "sesiones_ingreso";

export interface NewUser {
  /** Made when absent. */
  userId?: string;
  username: string;
  /** From `hashPassword`; hash before the transaction begins, it takes a while. */
  passwordHash: string;
  roleId: string;
  /** Further fields of the profile: `displayName`, `accesoPos` … */
  profile?: WriteFields;
}

/** A person who can sign in: profile, account and what links them. Refuses a name that is taken. */
export async function createUser(
  tx: Transaction,
  loginDomain: string,
  user: NewUser,
): Promise<{ userId: string; uid: string }> {
  const userId = user.userId ?? randomUUID();
  const username = user.username.trim();
  tx.create("usuarios", userId, { activo: true, ...user.profile, username, roleId: user.roleId });
  const uid = await createAccount(tx, loginDomain, { userId, username, passwordHash: user.passwordHash });
  return { userId, uid };
}

/** The account of a profile that exists already. Its sign-in entry follows when the transaction ends. */
export async function createAccount(
  tx: Transaction,
  loginDomain: string,
  { userId, username, passwordHash }: { userId: string; username: string; passwordHash: string },
): Promise<string> {
  const email = buildLoginEmail(username, loginDomain);
  await requireFreeEmail(tx, email);
  const uid = randomUUID();
  tx.create(ACCOUNTS, uid, { email, passwordHash });
  tx.merge("usuarios_secretos", userId, { authUid: uid, authEmail: email });
  return uid;
}

/** A password for somebody who is entered already, whether he has ever had a way to sign in or not. */
export async function givePassword(
  tx: Transaction,
  loginDomain: string,
  person: { userId: string; username: string; passwordHash: string },
): Promise<void> {
  const uid = aTexto((await tx.get("usuarios_secretos", person.userId))?.authUid);
  if (uid && (await tx.get(ACCOUNTS, uid))) await changePassword(tx, uid, person.passwordHash);
  else await createAccount(tx, loginDomain, person);
}

/** Ends every session of the account: whoever knew the old password is out. */
export async function changePassword(tx: Transaction, uid: string, passwordHash: string): Promise<void> {
  tx.update(ACCOUNTS, uid, { passwordHash });
  await endSessions(tx, uid);
}

export async function endSessions(tx: Transaction, uid: string): Promise<void> {
  const sessions = await tx.query({
    collection: SESSIONS,
    filters: [{ field: "uid", operator: "==", value: uid }],
  });
  for (const { id } of sessions) tx.delete(SESSIONS, id);
}

export async function findAccount(
  reader: Reader,
  email: string,
): Promise<{ uid: string; passwordHash: string } | null> {
  const [account] = await reader.query({
    collection: ACCOUNTS,
    filters: [{ field: "email", operator: "==", value: email }],
    limit: 1,
  });
  return account ? { uid: account.id, passwordHash: aTexto(account.data.passwordHash) } : null;
}

/** Two people must never sign in with one name, however differently it is written. */
export async function requireFreeEmail(reader: Reader, email: string, ownUid?: string): Promise<void> {
  const owner = await findAccount(reader, email);
  if (owner && owner.uid !== ownUid) throw nameTaken();
}

export function nameTaken(): Refusal {
  return new Refusal("already-exists", "Ya existe un usuario con ese nombre de ingreso.");
}

/** Whether a profile belongs to who signs in with this e-mail: built from its name, or stored with it. */
export function signsInAs(
  email: string,
  profile: Fields,
  secret: Fields | null | undefined,
  loginDomain: string,
): boolean {
  if (email === "") return false;
  if (enMinusculas(secret?.authEmail) === email) return true;
  const username = aTexto(profile.username);
  return username.trim() !== "" && buildLoginEmail(username, loginDomain) === email;
}
