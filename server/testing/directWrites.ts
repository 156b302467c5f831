/*
 * Starts a test server and offers two ways into its store: write sends a batch through the server
 * in a person's name, while seed and read go to the store directly. Tests seed what should exist,
 * build batches with set, merge, update and remove, and compare the answer of write. The builders
 * only make plain values; nothing is stored until write sends them.
 */
import type { Fields, Json, WriteFields } from "#domain/documents";
import type { Write } from "#domain/protocol";
import type { NewPerson, Person } from "./testCompany";
import { startTestServer, type TestServer } from "./testServer";

/** A server with the documents of a company, to be written to as pages do it. */
export interface WritingServer extends TestServer {
  admin: Person;
  somebody(permissions: string[], rest?: NewPerson): Promise<Person>;
  /** Writes as that person, all or nothing; answers "ok" or the code of the refusal. */
  write(person: Person, ...writes: Write[]): Promise<string>;
  read(collection: string, id: string): Promise<Fields | null>;
  /** Puts records there past all guards. */
  seed(collection: string, records: { [id: string]: WriteFields }): Promise<void>;
}

export async function openWritingServer(): Promise<WritingServer> {
  const server = await startTestServer();
  const { store } = server.host();
  // Gives each write of this server an id of its own (r1, r2 and so on), so that a second write
  // with the same content isn't taken for a repeat of the first.
  let requests = 0;
  // rest is spread last, so permissions given there replace the first argument.
  const somebody = (permissions: string[], rest: NewPerson = {}) =>
    server.addPerson({ permissions, ...rest });
  return {
    ...server,
    somebody,
    admin: await somebody(["admin:full_access"]),
    read: (collection, id) => store.get(collection, id),
    async write(person, ...writes) {
      requests += 1;
      // A refusal becomes a plain answer and doesn't throw, so a test that expects success has to
      // compare with "ok".
      return server.ask("write", { requestId: `r${requests}`, writes }, person.token).then(
        () => "ok",
        (failure) => failure.code,
      );
    },
    seed: (collection, records) =>
      store.commit(async (tx) => {
        // One commit for all records: they appear together or not at all.
        for (const [id, data] of Object.entries(records)) tx.set(collection, id, data);
      }),
  };
}

export type Data = { [field: string]: Json };

export const set = (collection: string, id: string, data: Data): Write => ({
  type: "set",
  collection,
  id,
  data,
});
export const merge = (collection: string, id: string, data: Data): Write => ({
  type: "merge",
  collection,
  id,
  data,
});
export const update = (collection: string, id: string, data: Data): Write => ({
  type: "update",
  collection,
  id,
  data,
});
/**
 * Named remove because delete is a reserved word; the type it sends is still "delete".
 */
export const remove = (collection: string, id: string): Write => ({ type: "delete", collection, id });
