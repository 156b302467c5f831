import type { Fields } from "#domain/documents";
import { aTexto } from "#domain/texto";
import type { Reader } from "../documents/transaction";
import { ACCOUNTS, signsInAs } from "./accounts";
import type { Actor } from "./actor";
import { actorOf } from "./actorOf";

/** Who sends a request. */
export interface Caller {
  /** Null: nobody is signed in, or the session has ended. */
  account: { uid: string; email: string } | null;
  /** The account's own profile and role, readable to it in any state: the sign-in explains refusals with them. */
  userId: string;
  roleId: string;
  /** Null unless account, sign-in entry, profile and role all stand and are active. */
  actor: Actor | null;
}

export const NOBODY: Caller = { account: null, userId: "", roleId: "", actor: null };

export type PlainReader = Pick<Reader, "get" | "query">;

/** Follows a session to its account, entry, profile and role. */
export async function readCaller(reader: PlainReader, session: Fields, loginDomain: string): Promise<Caller> {
  const uid = aTexto(session.uid);
  const [stored, entry] = await Promise.all([reader.get(ACCOUNTS, uid), reader.get("auth_users", uid)]);
  if (!stored) return NOBODY;

  const account = { uid, email: aTexto(stored.email) };
  const linked = aTexto(entry?.userId);
  const userId = linked || (await findOwnProfile(reader, account.email, loginDomain));
  const usuario = userId ? await reader.get("usuarios", userId) : null;
  const roleId = aTexto(usuario?.roleId);
  const rol = roleId ? await reader.get("roles", roleId) : null;
  const stands = linked !== "" && entry?.active !== false && usuario && usuario.activo !== false && rol;
  const actor = stands ? actorOf({ uid, userId, usuario, roleId, rol: { ...rol, id: roleId } }) : null;
  return { account, userId, roleId, actor };
}

/** The profile of an account that nothing links yet; empty when it has none. */
export async function findOwnProfile(
  reader: PlainReader,
  email: string,
  loginDomain: string,
): Promise<string> {
  const [secret] = await reader.query({
    collection: "usuarios_secretos",
    filters: [{ field: "authEmail", operator: "==", value: email }],
    limit: 1,
  });
  if (secret && (await reader.get("usuarios", secret.id))) return secret.id;
  const profiles = await reader.query({ collection: "usuarios" });
  return profiles.find(({ data }) => signsInAs(email, data, null, loginDomain))?.id ?? "";
}
