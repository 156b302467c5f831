import type { Client } from "pg";
import type { Database } from "../database/database";
import { causedByData, patiently } from "./databaseFailure";
import type { Sql } from "./querySql";

/**
 * A database session for the reads of transactions, which hold each other up: they must not queue behind what pages
 * and files ask for. It is opened when it is needed, and anew when it was lost.
 */
export class ReadingSession {
  readonly #database: Database;
  #client: Promise<Client> | null = null;

  constructor(database: Database) {
    this.#database = database;
  }

  query(sql: Sql): Promise<{ rows: unknown[] }> {
    return patiently(async () => {
      this.#client ??= this.#database.connect({ pipeline: true, statement_timeout: 60_000 });
      const client = this.#client;
      try {
        return await ask(await client, sql);
      } catch (error) {
        if (!causedByData(error) && this.#client === client) await this.end();
        throw error;
      }
    });
  }

  async end(): Promise<void> {
    const client = this.#client;
    this.#client = null;
    // A session that never came about needs no end.
    await client?.then((opened) => opened.end()).catch(() => undefined);
  }
}

/** What is asked in the same moment leaves in one go: each journey of its own wakes both sides. */
export function ask(client: Client, sql: Sql): Promise<{ rows: unknown[] }> {
  const { stream } = client.connection;
  stream.cork();
  process.nextTick(() => stream.uncork());
  return client.query(sql);
}
