import { type DocumentRecord, decodeFields, type Fields } from "#domain/documents";
import type { Filter, Project, Query } from "#domain/protocol";
import type { Database } from "../database/database";
import { migrate } from "../database/migrations";
import { RawReader } from "./rawReader";
import { arrangeTables, DOCUMENT_MIGRATIONS } from "./schema";
import type { DocumentStore, Transaction } from "./transaction";
import { Writer } from "./writer";

/** The documents of a project on a database, its tables made when they are missing. */
export async function openStore(database: Database, project: Project): Promise<ProjectStore> {
  const client = await database.connect();
  try {
    await migrate(client, project, DOCUMENT_MIGRATIONS, arrangeTables);
  } finally {
    await client.end();
  }
  return new ProjectStore(database, project);
}

export class ProjectStore implements DocumentStore {
  readonly project: Project;
  readonly #reader: RawReader;
  readonly #writer: Writer;

  constructor(database: Database, project: Project) {
    this.project = project;
    this.#reader = new RawReader(project, ({ text, values }) => database.pool.query(text, values));
    this.#writer = new Writer(database, project, () => undefined);
  }

  async get(collection: string, id: string): Promise<Fields | null> {
    return (await this.getMany(collection, [id])).get(id) ?? null;
  }

  async getMany(collection: string, ids: Iterable<string>): Promise<Map<string, Fields>> {
    const documents = await this.#reader.getMany(collection, [...new Set(ids)]);
    return new Map(documents.map(({ id, data }) => [id, decodeFields(data)]));
  }

  async query(query: Query): Promise<DocumentRecord[]> {
    const documents = await this.#reader.query(query);
    return documents.map(({ id, data }) => ({ id, data: decodeFields(data) }));
  }

  count(collection: string, filters?: Filter[]): Promise<number> {
    return this.#reader.count(collection, filters);
  }

  commit<Result>(work: (transaction: Transaction) => Promise<Result>): Promise<Result> {
    return this.#writer.commit(work);
  }

  async close(): Promise<void> {
    await this.#writer.close();
  }
}
