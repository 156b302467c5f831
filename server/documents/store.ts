import type { CollectionName, FilterOf, QueryOf, StoredIn } from "#domain/colecciones";
import { type DocumentRecord, decodeDocuments, decodeFields, type Fields } from "#domain/documents";
import type { Filter, Project, Query } from "#domain/protocol";
import type { Database } from "../database/database";
import { migrate } from "../database/migrations";
import { checkFilters, checkQuery } from "./checkQuery";
import { patiently } from "./databaseFailure";
import { figuresSql, type Statement } from "./figures";
import { adoptHistory, type History } from "./history";
import { Journal } from "./journal";
import { KeptCollections } from "./keptCollections";
import { RawReader, type StoredVersion } from "./rawReader";
import { arrangeTables, DOCUMENT_MIGRATIONS } from "./schema";
import type { AnyNeed, DocumentStore, Transaction } from "./transaction";
import { Writer } from "./writer";

/** The documents of a project on a database, its tables made when they are missing. */
export async function openStore(database: Database, project: Project): Promise<ProjectStore> {
  await patiently(() => ensureTables(database, project));
  const journal = new Journal(database, project);
  await patiently(() => journal.open());
  return new ProjectStore(database, project, journal);
}

async function ensureTables(database: Database, project: Project): Promise<void> {
  const client = await database.connect();
  try {
    await migrate(client, project, DOCUMENT_MIGRATIONS, arrangeTables);
  } finally {
    await client.end();
  }
}

/** A result with the transaction that it shows. */
export interface PlacedResult {
  /** All transactions up to this one are inside, no later one. */
  position: number;
  moment: number;
  documents: StoredVersion[];
}

export class ProjectStore implements DocumentStore {
  readonly project: Project;
  /** Tells of every committed transaction, of all copies of the server. */
  readonly journal: Journal;
  readonly #database: Database;
  readonly #reader: RawReader;
  readonly #kept: KeptCollections;
  readonly #writer: Writer;

  constructor(database: Database, project: Project, journal: Journal) {
    this.project = project;
    this.journal = journal;
    this.#database = database;
    this.#reader = new RawReader(project, (sql) => patiently(() => database.pool.query(sql)));
    this.#kept = new KeptCollections(journal, (query) => this.queryPlaced(query));
    this.#writer = new Writer(database, project, journal, this.#kept);
  }

  get<C extends string>(collection: CollectionName<C>, id: string): Promise<StoredIn<C> | null>;
  async get(collection: string, id: string): Promise<Fields | null> {
    return (await this.getMany(collection, [id])).get(id) ?? null;
  }

  getMany<C extends string>(
    collection: CollectionName<C>,
    ids: Iterable<string>,
  ): Promise<Map<string, StoredIn<C>>>;
  async getMany(collection: string, ids: Iterable<string>): Promise<Map<string, Fields>> {
    const documents = await this.#reader.getMany(collection, [...new Set(ids)]);
    return new Map(documents.map(({ id, data }) => [id, decodeFields(data)]));
  }

  query<C extends string>(query: QueryOf<C>): Promise<DocumentRecord<StoredIn<C>>[]>;
  async query(query: Query): Promise<DocumentRecord[]> {
    return decodeDocuments(await this.queryRaw(query));
  }

  /** The documents as they are stored and sent, for those who only pass them on. */
  async queryRaw(query: Query): Promise<StoredVersion[]> {
    checkQuery(query);
    return this.#reader.query(query);
  }

  count<C extends string>(collection: CollectionName<C>, filters?: FilterOf<C>[]): Promise<number>;
  async count(collection: string, filters: Filter[] = []): Promise<number> {
    checkFilters(filters);
    return this.#reader.count(collection, filters);
  }

  async figures<Row>(statement: Statement): Promise<Row[]> {
    const { rows } = await patiently(() => this.#database.pool.query(figuresSql(this.project, statement)));
    // The statement says what its rows hold.
    return rows as Row[];
  }

  async queryPlaced(query: Query): Promise<PlacedResult> {
    checkQuery(query);
    return patiently(() => this.#readPlaced(query));
  }

  async #readPlaced(query: Query): Promise<PlacedResult> {
    const client = await this.#database.pool.connect();
    try {
      const reader = new RawReader(this.project, (sql) => client.query(sql));
      await client.query("BEGIN ISOLATION LEVEL REPEATABLE READ READ ONLY");
      const [{ rows }, documents] = await Promise.all([
        client.query<{ position: number; moment: number }>(
          `SELECT position::float8, moment::float8 FROM ${this.project}.clock`,
        ),
        reader.query(query),
      ]);
      await client.query("COMMIT");
      client.release();
      return { position: 0, moment: 0, ...rows[0], documents };
    } catch (error) {
      client.release(true);
      throw error;
    }
  }

  /** What happened up to this moment through this copy of the server is stored: no earlier one will be added. */
  get settledUntil(): number {
    return this.#writer.settledUntil;
  }

  commit<Result>(
    work: (transaction: Transaction) => Promise<Result>,
    needs?: readonly AnyNeed[],
  ): Promise<Result> {
    return this.#writer.commit(work, needs);
  }

  /**
   * Puts what a history has led to in the place of all that the project holds, in one transaction: nobody meets it
   * half-done. `check` refuses by throwing.
   */
  adopt(history: History, check: (transaction: Transaction) => Promise<void>): Promise<void> {
    return this.#writer.commit(async (copy) => {
      await check(copy);
      await adoptHistory(copy, history);
    });
  }

  async close(): Promise<void> {
    await this.#writer.close();
    this.#kept.close();
    await this.journal.close();
  }
}
