/*
 * Puts a proxy between the store and a test database and cuts the connection at the moment a
 * transaction is to be stored, either before the order arrives or when the answer comes back. A
 * test sets the shared accident, the proxy takes it at the next matching message, and a counter
 * shows whether the repeated work took effect exactly once.
 */
import { connect, createServer, type Server } from "node:net";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type Database, openDatabase } from "../database/database";
import { openTestDatabase, type TestDatabase } from "../testing/testDatabase";
import { openStore, type ProjectStore } from "./store";

// No collections of the company: the store keeps whatever it is given.
const CONTADORES: string = "contadores";

/** What happens to the connection when the next transaction is to be stored. */
type Accident = "the order to store is lost" | "the confirmation is lost";

let accident: Accident | null = null;
let proxy: Server;
let direct: TestDatabase;
let database: Database;
let store: ProjectStore;

beforeAll(async () => {
  direct = await openTestDatabase();
  const url = new URL(direct.url);
  const port = Number(url.port);
  proxy = createServer((client) => {
    const server = connect(port, url.hostname);
    const end = () => {
      client.destroy();
      server.destroy();
    };
    client.on("error", end).on("close", end);
    server.on("error", end).on("close", end);
    server.on("data", (data) => client.write(data));
    client.on("data", (data) => {
      // The bytes from the client are searched for the name store between two zero bytes; other
      // messages pass even while an accident is waiting.
      const now = data.includes("\0store\0") ? accident : null;
      // Cleared before the cut, so that the order sent again gets through.
      if (now) accident = null;
      if (now === "the order to store is lost") {
        end();
        return;
      }
      // The order still goes to the database, but its first answer ends both connections instead
      // of reaching the client.
      if (now) server.removeAllListeners("data").on("data", end);
      server.write(data);
    });
  });
  await new Promise<void>((resolve) => proxy.listen(0, "127.0.0.1", resolve));
  const address = proxy.address();
  url.port = String(typeof address === "object" ? address?.port : 0);
  database = await openDatabase({ dataDir: "", databaseUrl: url.href });
  store = await openStore(database, "production");
});
afterAll(async () => {
  await store.close();
  await database.stop();
  proxy.close();
  await direct.stop();
});

test.each<Accident>(["the confirmation is lost", "the order to store is lost"])(
  "a transaction takes effect once when %s",
  async (next) => {
    const raise = () =>
      store.commit(async (transaction) => {
        const value = Number((await transaction.get(CONTADORES, next))?.value ?? 0) + 1;
        transaction.set(CONTADORES, next, { value });
        return value;
      });
    expect(await raise()).toBe(1);
    accident = next;
    // The counter stands at 1, so three raises must answer 2, 3 and 4; one applied twice would
    // push the last above 4.
    expect(await Promise.all([raise(), raise(), raise()])).toEqual([2, 3, 4]);
    // Null shows that the proxy did meet an order to store; without this the test could pass
    // undisturbed.
    expect(accident).toBeNull();
    expect(await store.get(CONTADORES, next)).toMatchObject({ value: 4 });
  },
);
