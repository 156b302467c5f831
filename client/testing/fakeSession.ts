/*
 * Stands in for the backend with plain objects in memory. All that a test sets or looks at lies in
 * the one shared object `fake`: reads take from its `documents`, and function calls are noted down
 * before its `answer` is asked. A write first gathers its steps in a list; `commit` then checks
 * the whole list, records it and applies it, so that a refused batch changes nothing. Call
 * `resetFake` before a test that must not see what an earlier one stored.
 */
import { type DocumentRecord, type Fields, Timestamp, type WriteFields } from "#domain/documents";
import { DOCUMENT_ID } from "#domain/protocol";
import { aMilisegundos } from "#domain/tiempo";
import type { BackendFiles, BackendFunctions, BackendQuery } from "../backend";
import type { PlainBatch, PlainDocuments } from "./plainDocuments";

/**
 * A backend that fits into a test, in place of the page's own:
 * `vi.mock("../data/backendSession", () => import("../testing/fakeSession"))`.
 */
interface FakeBackend {
  /**
   * The empty text stands for nobody signed in: `backendAuth.currentUser` is then null.
   */
  uid: string;
  /** How far the device's clock is behind the server's. */
  clockBehindMs: number;
  documents: { [collection: string]: { [id: string]: Fields } };
  /** What the named functions were asked, in order. */
  calls: { name: string; request: { [field: string]: unknown } }[];
  /** Answers a call, or throws what the server would refuse it with. */
  answer: (name: string, request: { [field: string]: unknown }) => unknown;
  /** Every write that was made, one list a batch. */
  writes: { path: string; data: WriteFields }[][];
  /** With this every write fails. */
  refuse: Error | null;
  /** The next write is made, and fails with this. */
  loseAnswer: Error | null;
  /** Stores a picture under its path, or throws. */
  upload: (path: string) => void;
}

/**
 * A function, not a constant: each call makes new objects and lists, or the documents stored by
 * one test would still be there after the reset.
 */
const EMPTY = (): FakeBackend => ({
  uid: "uid-1",
  clockBehindMs: 0,
  documents: {},
  calls: [],
  answer: () => ({}),
  writes: [],
  refuse: null,
  loseAnswer: null,
  upload: () => undefined,
});

export const fake: FakeBackend = EMPTY();

/**
 * Fills the same object anew, since whoever imported `fake` holds on to that one. Its lists are
 * replaced, though: a `fake.calls` that a test put aside before the reset no longer grows.
 */
export function resetFake(): void {
  Object.assign(fake, EMPTY());
}

/** A failure as the backend reports it. */
export function failure(code: string, message = "no"): Error {
  // With an empty code the error gets no `code` property at all, like one that doesn't come from
  // the backend.
  return Object.assign(new Error(message), code === "" ? {} : { code });
}

export const backendProjectId = "empresa";
/**
 * A getter, so that a test may change `fake.uid` at any moment and the next read follows.
 */
export const backendAuth = {
  get currentUser() {
    return fake.uid === "" ? null : { uid: fake.uid };
  },
};
/**
 * With `clockBehindMs` at 5000 the server's time is five seconds later than the device's.
 */
export const serverNow = () => Date.now() + fake.clockBehindMs;
export const confirmedNow = async () => serverNow();
export const waitForAuthReady = async () => undefined;
export const requireAuthenticatedUser = async () => ({ uid: fake.uid, getToken: async () => "token" });
export const configureAuthPersistence = async () => undefined;
export const signOutBackend = async () => undefined;

/** What the page's own backend offers and this one lacks fails only where a test comes to it: the compiler asks for it here. */
type Missing = Exclude<keyof typeof import("../data/backendSession"), keyof typeof import("./fakeSession")>;
/**
 * When a name is missing, the type becomes that name instead of `true`; the assignment no longer
 * compiles, and the error says which one it is.
 */
export const isWhole: [Missing] extends [never] ? true : Missing = true;

export const backendFunctions: BackendFunctions = {
  async call(name, payload) {
    const request = payload as { [field: string]: unknown };
    // Noted before the answer, so a call that `answer` refuses by throwing is in the list too.
    fake.calls.push({ name, request });
    return fake.answer(name, request);
  },
};

export const cloudStorage: Pick<BackendFiles, "upload"> = {
  async upload(path) {
    fake.upload(path);
    return `https://archivos/${path}`;
  },
};

let ids = 0;

export const backendDb: Pick<
  PlainDocuments,
  "get" | "query" | "count" | "listen" | "listenDocument" | "write" | "transaction" | "newId"
> = {
  /** Answers once: nothing changes meanwhile. */
  listen(consulta, onSnapshot) {
    // The query answers only after `listen` has returned. Whoever unsubscribes before that gets no
    // snapshot.
    let listens = true;
    void backendDb.query(consulta).then((documents) => {
      if (!listens) return;
      const changes = documents.map((document) => ({ type: "added" as const, document }));
      onSnapshot({ documents, changes, completeUntil: 0, fromCache: false, hasPendingWrites: false });
    });
    return () => {
      listens = false;
    };
  },
  listenDocument: () => () => undefined,
  get: async (collection, id) => fake.documents[collection]?.[id] ?? null,
  // A document must pass every filter, and the limit cuts what is left: if three of five pass, a
  // limit of 2 gives the first two of those three. Without a limit all of them stay. They come in
  // the order of the object's keys.
  query: async ({ collection, filters = [], limit }: BackendQuery) =>
    Object.entries(fake.documents[collection] ?? {})
      .map(([id, data]): DocumentRecord => ({ id, data }))
      .filter((record) => filters.every((filter) => passes(record, filter)))
      .slice(0, limit),
  count: async (collection, filters = []) => (await backendDb.query({ collection, filters })).length,
  // Nothing is stored until `fill` has returned; if it throws, its writes are dropped.
  async write(fill) {
    const { batch, writes } = collect();
    fill(batch);
    return commit(writes);
  },
  // `work` runs once. Its `get` reads what is stored, not what the same transaction has gathered
  // so far. Without writes there is no commit: nothing is recorded, and `refuse` and `loseAnswer`
  // don't come into play.
  async transaction(work) {
    const { batch, writes } = collect();
    const result = await work(Object.assign(batch, { get: backendDb.get }));
    if (writes.length > 0) commit(writes);
    return result;
  },
  // The counter isn't part of `fake` and goes on after a reset, so a test can't count on
  // `nuevo-1`.
  newId: () => `nuevo-${++ids}`,
};

function passes(
  { id, data }: DocumentRecord,
  { field, operator, value }: { field: string; operator: string; value: unknown },
): boolean {
  const found = field === DOCUMENT_ID ? id : data[field];
  // Both sides are turned into milliseconds, so this operator is for moments in time.
  if (operator === ">=") return aMilisegundos(found) >= aMilisegundos(value);
  return operator === "in" && Array.isArray(value) ? value.includes(found) : found === value;
}

interface Write {
  path: string;
  data: WriteFields;
  kind: "create" | "replace" | "merge" | "update" | "delete";
}

/**
 * The batch only notes its writes in the list, in order; `commit` gets the same list. Collection
 * and id must hold no slash, because the path is split at it again later.
 */
function collect(): { batch: PlainBatch; writes: Write[] } {
  const writes: Write[] = [];
  // May name `batch` before it is declared: the inner function runs only once the batch exists.
  const add = (kind: Write["kind"]) => (collection: string, id: string, data: WriteFields) => {
    writes.push({ path: `${collection}/${id}`, data, kind });
    return batch;
  };
  const batch: PlainBatch = {
    create: add("create"),
    set: add("replace"),
    merge: add("merge"),
    update: add("update"),
    delete: (collection, id) => add("delete")(collection, id, {}),
  };
  return { batch, writes };
}

/** Stores plain fields only: server times and removals are looked at in `writes`. */
function commit(writes: readonly Write[]): number {
  // Stays set until the test clears it or resets the fake. The refused batch isn't recorded.
  if (fake.refuse) throw fake.refuse;
  // A create fails on a document that exists, unless an earlier write of the same batch deletes
  // it: delete and then create passes, create and then delete doesn't.
  const isThere = ({ path, kind }: Write, index: number) => {
    const [collection = "", id = ""] = path.split("/");
    const deleted = writes.slice(0, index).some((write) => write.kind === "delete" && write.path === path);
    return kind === "create" && !deleted && fake.documents[collection]?.[id] !== undefined;
  };
  if (writes.some(isThere)) throw failure("already-exists", "El registro ya existe.");
  const isGone = ({ path, kind }: Write) => {
    const [collection = "", id = ""] = path.split("/");
    return kind === "update" && fake.documents[collection]?.[id] === undefined;
  };
  if (writes.some(isGone)) throw failure("not-found", "El registro ya no existe.");
  const moment = Date.now();
  // After the checks and before the lost answer: `writes` holds what was really stored, even if
  // the caller is told of a failure.
  fake.writes.push(writes.map(({ path, data }) => ({ path, data })));
  for (const { path, data, kind } of writes) {
    const [collection = "", id = ""] = path.split("/");
    const documents = fake.documents[collection] ?? {};
    fake.documents[collection] = documents;
    if (kind === "delete") {
      delete documents[id];
      continue;
    }
    // A merge into a document that doesn't exist creates it, as spreading undefined adds nothing.
    // Fields are merged at the top level only; a nested object is replaced whole.
    const before = kind === "merge" || kind === "update" ? documents[id] : {};
    documents[id] = { ...before, ...(data as Fields), updatedAt: Timestamp.fromMillis(moment) };
  }
  // Cleared before it is thrown, so it hits one write only. The documents have changed by now: a
  // caller that repeats the same create gets "already-exists".
  const lost = fake.loseAnswer;
  fake.loseAnswer = null;
  if (lost) throw lost;
  return moment;
}
