import { randomUUID } from "node:crypto";
import { Client } from "pg";
import { inject } from "vitest";
import type { Project } from "#domain/protocol";
import { type Database, openDatabase } from "../database/database";
import { openStore, type ProjectStore } from "../documents/store";

export interface TestDatabase extends Database {
  /** For further servers (copies) on the same database. */
  readonly url: string;
}

/** A fresh database, empty or a copy of `template`. `stop` drops it. */
export async function openTestDatabase(template?: string): Promise<TestDatabase> {
  const name = `test_${randomUUID().replaceAll("-", "")}`;
  await onServer((run) => run(`CREATE DATABASE ${name} ${template ? `TEMPLATE ${template}` : ""}`));
  const url = new URL(inject("postgresUrl"));
  url.pathname = name;
  const database = await openDatabase({ dataDir: "", databaseUrl: url.href });
  return {
    ...database,
    url: url.href,
    async stop() {
      await database.stop();
      await onServer((run) => run(`DROP DATABASE ${name} WITH (FORCE)`));
    },
  };
}

export interface TestStore {
  store: ProjectStore;
  database: TestDatabase;
  stop(): Promise<void>;
}

/** An empty project on a database of its own: `const testStore = await forThisFile(openTestStore)`. */
export async function openTestStore(project: Project = "production"): Promise<TestStore> {
  const database = await openTestDatabase();
  const store = await openStore(database, project);
  return {
    store,
    database,
    async stop() {
      await store.close();
      await database.stop();
    },
  };
}

/** The name of a database that all tests of a run copy. Whoever needs it first fills it. */
export function templateOf(name: string, fill: (url: string) => Promise<void>): Promise<string> {
  return onServer(async (run) => {
    // One after the other, over all processes of the run; ends with this connection.
    await run("SELECT pg_advisory_lock(1)");
    if ((await run(`SELECT FROM pg_database WHERE datname = '${name}'`)) === 0) {
      const filling = `${name}_filling`;
      await run(`DROP DATABASE IF EXISTS ${filling} WITH (FORCE)`);
      await run(`CREATE DATABASE ${filling}`);
      const url = new URL(inject("postgresUrl"));
      url.pathname = filling;
      await fill(url.href);
      await run(`ALTER DATABASE ${filling} RENAME TO ${name}`);
    }
    return name;
  });
}

/** `run` answers the number of rows. */
async function onServer<Result>(
  work: (run: (statement: string) => Promise<number>) => Promise<Result>,
): Promise<Result> {
  const client = new Client({ connectionString: inject("postgresUrl") });
  await client.connect();
  try {
    return await work(async (statement) => (await client.query(statement)).rowCount ?? 0);
  } finally {
    await client.end();
  }
}
