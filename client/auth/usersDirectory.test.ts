/*
 * Checks the directory against an in-memory backend whose documents are set anew before each test.
 * Reads and queries look into those documents, while writes are only recorded and never change
 * them, so a test judges a save by its list of paths and data. The tests cover the shared listener
 * with its separate orders, the search by criteria, and the splitting of a saved person between
 * two collections.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { type Fields, RemoveField, Timestamp, type WriteFields } from "#domain/documents";
import type { BackendQuery, QuerySnapshot } from "../backend";
import type { PlainBatch, PlainDocuments } from "../testing/plainDocuments";
import { findUserProfile, saveUserProfile, subscribeMergedUsers } from "./usersDirectory";

const backend = vi.hoisted(() => ({
  documents: {} as { [collection: string]: { [id: string]: Fields } },
  listeners: 0,
  writes: [] as { path: string; data: WriteFields }[],
}));

vi.mock("../data/backendSession", () => {
  const all = (collection: string) =>
    Object.entries(backend.documents[collection] ?? {}).map(([id, data]) => ({ id, data }));
  // Each kind of write is recorded alike: the list shows where the data went, not whether it was
  // merged or set.
  const record = (collection: string, id: string, data: WriteFields = {}) => {
    backend.writes.push({ path: `${collection}/${id}`, data });
    return batch;
  };
  const batch: PlainBatch = {
    create: record,
    set: record,
    merge: record,
    update: record,
    delete: record,
  };
  const backendDb: Pick<PlainDocuments, "get" | "query" | "listen" | "write"> = {
    get: async (collection, id) => backend.documents[collection]?.[id] ?? null,
    query: async ({ collection, filters = [] }: BackendQuery) =>
      all(collection).filter(({ data }) => filters.every(({ field, value }) => data[field] === value)),
    listen: ({ collection }, onSnapshot) => {
      backend.listeners += 1;
      const snapshot: QuerySnapshot = {
        documents: all(collection),
        changes: [],
        fromCache: false,
        hasPendingWrites: false,
        completeUntil: 0,
      };
      // The snapshot arrives after the listen call has returned, as from a real server, which
      // gives the second screen time to join the same source.
      queueMicrotask(() => onSnapshot(snapshot));
      return () => undefined;
    },
    write: async (fill) => {
      fill(batch);
      return 1;
    },
  };
  return { backendDb, backendAuth: { currentUser: null }, backendProjectId: "empresa", serverNow: Date.now };
});

beforeEach(() => {
  backend.writes = [];
  backend.listeners = 0;
  backend.documents = {
    usuarios: {
      a: { username: "Bruno", ingreso: "2026-03-01T00:00:00Z" },
      b: { username: "álvaro", ingreso: Timestamp.fromMillis(Date.parse("2026-01-01T00:00:00Z")) },
      c: { username: "Alba", ingreso: "2026-02-01T00:00:00Z" },
    },
    usuarios_secretos: { b: { authUid: "uid-b", authEmail: "alvaro@empresa.test" } },
  };
});

test("screens share one listener and each has its own order", async () => {
  const lists: string[][] = [];
  const follow = (orderByField: string, limitNum?: number) =>
    subscribeMergedUsers(
      (user) => user,
      (users) => lists.push(users.map(({ id }) => id)),
      undefined,
      { orderByField, ...(limitNum && { limitNum }) },
    );
  const stops = [follow("username"), follow("ingreso", 2)];
  // Lets the queued snapshot reach both screens.
  await Promise.resolve();
  // By name, "álvaro" stands between Alba and Bruno, where plain character codes would put it
  // last. By date, a Timestamp of January comes before the text of February, and the limit of 2
  // then cuts off March.
  expect(lists).toEqual([
    ["c", "b", "a"],
    ["b", "c"],
  ]);
  expect(backend.listeners).toBe(1);
  for (const stop of stops) stop();
});

// The address is found in spite of its spaces and capitals, and leads from the link to profile b.
// A blank uid is skipped, so the next criterion decides.
test.each<[criteria: { field: string; value: unknown }[], id: string | undefined]>([
  [[{ field: "authEmail", value: " Alvaro@Empresa.test " }], "b"],
  [
    [
      { field: "authUid", value: " " },
      { field: "username", value: "Alba" },
    ],
    "c",
  ],
  [[{ field: "username", value: "nadie" }], undefined],
])("%j finds %j", async (criteria, id) => {
  expect((await findUserProfile(criteria))?.id).toBe(id);
});

test("what links a person to his account is never saved in his public profile, and a password nowhere", async () => {
  // The address is trimmed and put in lower case for the link. In the public profile each of the
  // three fields becomes a removal, which also clears a value stored there earlier.
  await saveUserProfile("b", { activo: true, authUid: "uid-b", authEmail: " B@X.test ", password: "clave" });
  const remove = expect.any(RemoveField);
  expect(backend.writes).toEqual([
    { path: "usuarios/b", data: { activo: true, authUid: remove, authEmail: remove, password: remove } },
    { path: "usuarios_secretos/b", data: { authUid: "uid-b", authEmail: "b@x.test" } },
  ]);
});
