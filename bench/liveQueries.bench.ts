import { setTimeout as wait } from "node:timers/promises";
import { afterAll, beforeAll, test } from "vitest";
import { type Database, openDatabase } from "../server/database/database";
import { openStore, type ProjectStore } from "../server/documents/store";
import { type LiveQueries, openLiveQueries } from "../server/live/liveQueries";
import { makeFolder, removeFolder } from "../server/testing/folder";
import { expectAtMost } from "./limits";

const LISTENERS = 500;
const WRITES_A_SECOND = 200;
const SECONDS = 10;

let dataDir: string;
let database: Database;
/** One copy of the server writes, another one has the listeners. */
let writing: ProjectStore;
let listening: ProjectStore;
let live: LiveQueries;

beforeAll(async () => {
  dataDir = await makeFolder("bench");
  database = await openDatabase({ dataDir });
  writing = await openStore(database, "production");
  listening = await openStore(database, "production");
  live = openLiveQueries(listening);
});
afterAll(async () => {
  live.close();
  await listening.close();
  await writing.close();
  await database.stop();
  await removeFolder(dataDir);
});

test("a listener hears of a commit at once, while many listen and write", async () => {
  const committedAt = new Map<string, number>();
  const heardAt = new Map<string, number>();
  let ready = 0;
  for (let listener = 0; listener < LISTENERS; listener++) {
    live.listen(
      {
        collection: "crm_notificaciones",
        filters: [{ field: "userId", operator: "==", value: `U${listener}` }],
        orderBy: { field: "createdAt", direction: "desc" },
        limit: 200,
      },
      ({ changes, reset }) => {
        if (reset) ready += 1;
        for (const change of changes) {
          if (change.type === "added") heardAt.set(change.document.id, performance.now());
        }
      },
      (failure) => {
        throw failure;
      },
      `U${listener}`,
    );
  }
  while (ready < LISTENERS) await wait(10);

  const writes: Promise<void>[] = [];
  const start = performance.now();
  for (let number = 0; number < WRITES_A_SECOND * SECONDS; number++) {
    await wait(start + (number * 1000) / WRITES_A_SECOND - performance.now());
    const id = `N${number}`;
    const write = writing.commit(async (transaction) => {
      transaction.create("crm_notificaciones", id, {
        userId: `U${number % LISTENERS}`,
        read: false,
        titulo: "Visita",
      });
      transaction.merge("clientes", `C${number % 300}`, { numeroFacturas: number });
    });
    writes.push(write.then(() => void committedAt.set(id, performance.now())));
  }
  await Promise.all(writes);
  while (heardAt.size < writes.length) await wait(10);

  const delays = [...committedAt].map(
    ([id, committed]) => (heardAt.get(id) ?? Number.POSITIVE_INFINITY) - committed,
  );
  delays.sort((a, b) => a - b);
  const slowest = delays[Math.floor(delays.length * 0.95)] ?? Number.POSITIVE_INFINITY;
  expectAtMost("from commit to the listeners of another copy, 95 of 100 within", slowest, 50, " ms");
});
