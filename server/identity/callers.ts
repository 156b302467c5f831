import { DIA_MS } from "#domain/tiempo";
import type { Journal } from "../documents/journal";
import type { DocumentStore } from "../documents/transaction";
import { ACCOUNTS, SESSIONS } from "./accounts";
import { type Caller, NOBODY, type PlainReader, readCaller } from "./readCaller";
import { SESSION_LIFE_MS, tokenDigest } from "./signIn";
import { amongStrangers } from "./strangers";

/** What the answer to "who is it" rests on. */
const WATCHED = new Set([SESSIONS, ACCOUNTS, "auth_users", "usuarios", "roles"]);

export interface Callers {
  of(token: string | null, address: string): Promise<Caller>;
  /** The same where it is known without asking the database; null where it isn't. */
  known(token: string | null): Caller | null;
  /** The session behind the token has changed: what was known of it is void at once. */
  forget(token: string): void;
  close(): void;
}

const MOST_REMEMBERED = 10_000;

/**
 * Tells who is behind a token. What it finds it remembers until one of the documents behind it changes, through
 * whatever copy of the server.
 */
export function createCallers(store: DocumentStore, journal: Journal, loginDomain: string): Callers {
  const known = new Map<string, { caller: Caller; restsOn: Set<string>; until: number }>();
  let changes = 0;

  const unfollow = journal.follow({
    onTransaction({ changes: changed }) {
      const keys = changed
        .filter(({ collection }) => WATCHED.has(collection))
        .map(({ collection, id }) => `${collection}/${id}`);
      if (keys.length > 0) forgetWhere(({ restsOn }) => keys.some((key) => restsOn.has(key)));
    },
    onGap: () => forgetWhere(() => true),
  });

  function forgetWhere(isVoid: (entry: { restsOn: Set<string> }, session: string) => boolean): void {
    changes += 1;
    for (const [session, entry] of known) if (isVoid(entry, session)) known.delete(session);
  }

  function recall(session: string): Caller | null {
    const remembered = known.get(session);
    return remembered && Date.now() < remembered.until ? remembered.caller : null;
  }

  async function lookUp(session: string): Promise<Caller> {
    const before = changes;
    const restsOn = new Set<string>();
    const reader = noting(store, restsOn);
    const grant = await reader.get(SESSIONS, session);
    const age = Date.now() - Number(grant?.usada);
    if (!grant || age > SESSION_LIFE_MS) return NOBODY;
    if (age > DIA_MS) await noteUse(store, session);
    const caller = await readCaller(reader, grant, loginDomain);
    // An actor is found by ids alone; where something was searched for, a change could go unheard.
    if (caller.actor && changes === before) {
      if (known.size >= MOST_REMEMBERED) known.clear();
      // Looked at again by then, or nobody would note that the session is in use.
      known.set(session, { caller, restsOn, until: Date.now() + DIA_MS });
    }
    return caller;
  }

  return {
    known: (token) => (token ? recall(tokenDigest(token)) : null),
    async of(token, address) {
      if (!token) return NOBODY;
      const session = tokenDigest(token);
      return recall(session) ?? amongStrangers(address, async () => recall(session) ?? lookUp(session));
    },
    forget(token) {
      const gone = tokenDigest(token);
      forgetWhere((_entry, session) => session === gone);
    },
    close: unfollow,
  };
}

async function noteUse(store: DocumentStore, session: string): Promise<void> {
  await store.commit(async (tx) => {
    // Signed out meanwhile: it must not come back.
    if (await tx.get(SESSIONS, session)) tx.merge(SESSIONS, session, { usada: tx.now });
  });
}

function noting(store: DocumentStore, seen: Set<string>): PlainReader {
  return {
    get: (collection, id) => {
      seen.add(`${collection}/${id}`);
      return store.get(collection, id);
    },
    query: (query) => store.query(query),
  };
}
