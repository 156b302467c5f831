import type { Fields } from "#domain/documents";
import { DIA_MS } from "#domain/tiempo";
import type { DocumentStore } from "../documents/transaction";
import type { LiveQueries } from "../live/liveQueries";
import { ACCOUNTS, SESSIONS } from "./accounts";
import { type Caller, NOBODY, type PlainReader, readCaller } from "./readCaller";
import { SESSION_LIFE_MS, tokenDigest } from "./signIn";

export interface Callers {
  of(token: string | null): Promise<Caller>;
  /** The session behind the token has changed: what was known of it is void at once. */
  forget(token: string): void;
  close(): void;
}

/** What the answer to "who is it" rests on. */
const WATCHED = [SESSIONS, ACCOUNTS, "auth_users", "usuarios", "roles"];

const MOST_REMEMBERED = 10_000;
const LISTEN_AGAIN_MS = 1000;

/**
 * Tells who is behind a token. What it finds it remembers until one of the documents behind it changes, through
 * whatever copy of the server; while it can't hear of changes it remembers nothing.
 */
export function createCallers(store: DocumentStore, live: LiveQueries, loginDomain: string): Callers {
  const known = new Map<string, { caller: Caller; restsOn: Set<string> }>();
  const heard = new Set<string>();
  const stops = new Map<string, () => void>();
  let changes = 0;
  let closed = false;

  function forgetWhere(gone: (session: string, restsOn: Set<string>) => boolean): void {
    changes += 1;
    for (const [session, { restsOn }] of known) if (gone(session, restsOn)) known.delete(session);
  }

  function listen(collection: string): void {
    if (closed) return;
    const stop = live.listen(
      { collection },
      ({ reset, changes: changed }) => {
        heard.add(collection);
        if (reset) return forgetWhere(() => true);
        const keys = changed.map((change) => `${collection}/${idOf(change)}`);
        forgetWhere((_session, restsOn) => keys.some((key) => restsOn.has(key)));
      },
      () => {
        heard.delete(collection);
        forgetWhere(() => true);
        const timer = setTimeout(() => listen(collection), LISTEN_AGAIN_MS);
        stops.set(collection, () => clearTimeout(timer));
      },
    );
    stops.set(collection, stop);
  }
  for (const collection of WATCHED) listen(collection);

  return {
    async of(token) {
      if (!token) return NOBODY;
      const session = tokenDigest(token);
      const remembered = known.get(session);
      if (remembered) return remembered.caller;

      const before = changes;
      const restsOn = new Set<string>();
      const reader = noting(store, restsOn);
      const grant = await reader.get(SESSIONS, session);
      const age = Date.now() - Number(grant?.usada);
      if (!grant || age > SESSION_LIFE_MS) return NOBODY;
      if (age > DIA_MS) await noteUse(store, session);
      const caller = await readCaller(reader, grant, loginDomain);
      // An actor is found by ids alone; where something was searched for, a change could go unheard.
      if (caller.actor && changes === before && heard.size === WATCHED.length) {
        if (known.size >= MOST_REMEMBERED) known.clear();
        known.set(session, { caller, restsOn });
      }
      return caller;
    },
    forget(token) {
      const gone = tokenDigest(token);
      forgetWhere((session) => session === gone);
    },
    close() {
      closed = true;
      for (const stop of stops.values()) stop();
    },
  };
}

function idOf(change: { id: string } | { document: { id: string } }): string {
  return "document" in change ? change.document.id : change.id;
}

async function noteUse(store: DocumentStore, session: string): Promise<void> {
  await store.commit(async (tx) => {
    // Signed out meanwhile: it must not come back.
    if (await tx.get(SESSIONS, session)) tx.merge(SESSIONS, session, { usada: tx.moment });
  });
}

function noting(store: DocumentStore, seen: Set<string>): PlainReader {
  return {
    get: (collection: string, id: string): Promise<Fields | null> => {
      seen.add(`${collection}/${id}`);
      return store.get(collection, id);
    },
    query: (query) => store.query(query),
  };
}
