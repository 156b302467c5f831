import type { Fields } from "#domain/documents";
import { aTexto } from "#domain/texto";
import { DIA_MS } from "#domain/tiempo";
import type { DocumentStore, Reader } from "../documents/transaction";
import { ACCOUNTS, SESSIONS, signsInAs } from "./accounts";
import type { Actor } from "./actor";
import { actorOf } from "./actorOf";
import { SESSION_LIFE_MS, tokenDigest } from "./signIn";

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

/** Whoever was read longer ago is read again, also when no change was heard of: the notice may be lost. */
const TRUSTED_MS = 5000;
const MOST_REMEMBERED = 10_000;

export interface Callers {
  of(token: string | null): Promise<Caller>;
  /** A document has changed: whoever rests on it is read again. */
  changed(collection: string, id: string): void;
}

type PlainReader = Pick<Reader, "get" | "query">;

interface Known {
  caller: Caller;
  readAt: number;
  restsOn: Set<string>;
}

/** Tells who is behind a token. Remembers it shortly, and never past a change of what it rests on. */
export function createCallers(store: DocumentStore, loginDomain: string): Callers {
  const known = new Map<string, Known>();
  let changes = 0;

  async function read(session: string): Promise<Caller> {
    const before = changes;
    const restsOn = new Set<string>();
    const reader = recording(store, restsOn);
    const grant = await reader.get(SESSIONS, session);
    const age = Date.now() - Number(grant?.usada);
    const caller = grant && age < SESSION_LIFE_MS ? await readCaller(reader, grant, loginDomain) : NOBODY;
    if (caller.account && age > DIA_MS) await noteUse(store, session);
    if (known.size >= MOST_REMEMBERED) known.clear();
    // An actor is found by ids alone; what else was searched for could change unheard.
    if (caller.actor && changes === before) known.set(session, { caller, readAt: Date.now(), restsOn });
    else known.delete(session);
    return caller;
  }

  return {
    async of(token) {
      if (!token) return NOBODY;
      const session = tokenDigest(token);
      const remembered = known.get(session);
      if (remembered && Date.now() - remembered.readAt < TRUSTED_MS) return remembered.caller;
      return read(session);
    },
    changed(collection, id) {
      if (!WATCHED.has(collection)) return;
      changes += 1;
      const key = `${collection}/${id}`;
      for (const [session, entry] of known) if (entry.restsOn.has(key)) known.delete(session);
    },
  };
}

const WATCHED = new Set([SESSIONS, ACCOUNTS, "auth_users", "usuarios", "roles"]);

async function noteUse(store: DocumentStore, session: string): Promise<void> {
  await store.commit(async (tx) => {
    // Signed out meanwhile: it must not come back.
    if (await tx.get(SESSIONS, session)) tx.merge(SESSIONS, session, { usada: tx.moment });
  });
}

async function readCaller(reader: PlainReader, grant: Fields, loginDomain: string): Promise<Caller> {
  const uid = aTexto(grant.uid);
  const [stored, entry] = await Promise.all([reader.get(ACCOUNTS, uid), reader.get("auth_users", uid)]);
  if (!stored) return NOBODY;

  const account = { uid, email: aTexto(stored.email) };
  const linked = aTexto(entry?.userId);
  const userId = linked || (await findOwnProfile(reader, account.email, loginDomain));
  const usuario = userId ? await reader.get("usuarios", userId) : null;
  const roleId = aTexto(usuario?.roleId);
  const rol = roleId ? await reader.get("roles", roleId) : null;
  const stands = linked !== "" && entry?.active !== false && usuario && usuario.activo !== false && rol;
  const actor = stands ? actorOf({ uid, userId, usuario, roleId, rol }) : null;
  return { account, userId, roleId, actor };
}

/** The profile of an account that nothing links yet: the first sign-in writes the link. */
async function findOwnProfile(reader: PlainReader, email: string, loginDomain: string): Promise<string> {
  const [secret] = await reader.query({
    collection: "usuarios_secretos",
    filters: [{ field: "authEmail", operator: "==", value: email }],
    limit: 1,
  });
  if (secret && (await reader.get("usuarios", secret.id))) return secret.id;
  const profiles = await reader.query({ collection: "usuarios" });
  return profiles.find(({ data }) => signsInAs(email, data, null, loginDomain))?.id ?? "";
}

function recording(store: DocumentStore, seen: Set<string>): PlainReader {
  return {
    get: (collection: string, id: string): Promise<Fields | null> => {
      seen.add(`${collection}/${id}`);
      return store.get(collection, id);
    },
    query: (query) => store.query(query),
  };
}
