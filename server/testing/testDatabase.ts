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

/** A fresh, empty database. `stop` drops it. */
export async function openTestDatabase(): Promise<TestDatabase> {
  const name = `test_${randomUUID().replaceAll("-", "")}`;
  await runOnServer(`CREATE DATABASE ${name}`);
  const url = new URL(inject("postgresUrl"));
  url.pathname = name;
  const database = await openDatabase({ dataDir: "", databaseUrl: url.href });
  return {
    ...database,
    url: url.href,
    async stop() {
      await database.stop();
      await runOnServer(`DROP DATABASE ${name} WITH (FORCE)`);
    },
  };
}

export interface TestStore {
  store: ProjectStore;
  database: TestDatabase;
  stop(): Promise<void>;
}

/** An empty project on a database of its own: `beforeAll(openTestStore)`, `afterAll(() => test.stop())`. */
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

async function runOnServer(statement: string): Promise<void> {
  const client = new Client({ connectionString: inject("postgresUrl") });
  await client.connect();
  try {
    await client.query(statement);
  } finally {
    await client.end();
  }
}
