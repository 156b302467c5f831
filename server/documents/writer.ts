import type { Client } from "pg";
import type { Project } from "#domain/protocol";
import type { Database } from "../database/database";
import { RawReader } from "./rawReader";
import type { Transaction } from "./transaction";
import { type Change, Overlay, WorkingCopy } from "./workingCopy";

/** Runs the transactions of a project one after another. */
export class Writer {
  readonly #database: Database;
  readonly #project: Project;
  #client: Promise<Client> | null = null;
  #last: Promise<unknown> = Promise.resolve();

  constructor(database: Database, project: Project) {
    this.#database = database;
    this.#project = project;
  }

  commit<Result>(work: (transaction: Transaction) => Promise<Result>): Promise<Result> {
    const result = this.#last.then(() => this.#run(work));
    this.#last = result.catch(() => undefined);
    return result;
  }

  async close(): Promise<void> {
    await this.#last;
    await (await this.#client)?.end();
  }

  async #run<Result>(work: (transaction: Transaction) => Promise<Result>): Promise<Result> {
    this.#client ??= this.#database.connect({ options: `-c search_path=${this.#project}` });
    const client = await this.#client;
    await client.query("BEGIN");
    try {
      const { rows } = await client.query<{ moment: string }>("SELECT moment FROM clock FOR UPDATE");
      const moment = Math.max(Date.now(), Number(rows[0]?.moment) + 1);
      const reader = new RawReader(({ text, values }) => client.query(text, values));
      const transaction = new WorkingCopy(this.#project, moment, reader, new Overlay());
      const result = await work(transaction);
      const changes = await transaction.finish();
      await store(client, changes);
      await client.query("UPDATE clock SET moment = $1, position = position + 1", [moment]);
      await client.query("COMMIT");
      return result;
    } catch (error) {
      await client.query("ROLLBACK");
      throw error;
    }
  }
}

async function store(client: Client, changes: Change[]): Promise<void> {
  for (const { collection, id, after } of changes) {
    if (after) {
      await client.query(
        `INSERT INTO documents VALUES ($1, $2, $3)
         ON CONFLICT (collection, id) DO UPDATE SET data = excluded.data`,
        [collection, id, JSON.stringify(after)],
      );
    } else {
      await client.query("DELETE FROM documents WHERE collection = $1 AND id = $2", [collection, id]);
    }
  }
}
