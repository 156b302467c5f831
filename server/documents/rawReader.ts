import type { Filter, Project, Query } from "#domain/protocol";
import type { StoredDocument } from "./matchQuery";
import { collectionsSql, countSql, idsSql, querySql, type Sql } from "./querySql";

export type RunSql = (sql: Sql) => Promise<{ rows: unknown[] }>;

/** A document as it lies in the database. */
export interface StoredVersion extends StoredDocument {
  /** Number of the transaction that wrote it last. */
  position: number;
}

/** Whoever answers what is stored, from wherever he knows it. */
export type StoredReader = Pick<RawReader, "getMany" | "query" | "count" | "collections">;

/** Reads documents as they are stored, in one session or over a pool of them. */
export class RawReader {
  readonly #project: Project;
  readonly #run: RunSql;

  constructor(project: Project, run: RunSql) {
    this.#project = project;
    this.#run = run;
  }

  async getMany(collection: string, ids: readonly string[]): Promise<StoredVersion[]> {
    // The database can't even be asked for these, and no document has such an id.
    const possible = ids.filter((id) => !/\0|\p{Cs}/u.test(id));
    return possible.length === 0 ? [] : this.#rows(idsSql(this.#project, collection, possible));
  }

  async query(query: Query): Promise<StoredVersion[]> {
    return this.#rows(querySql(this.#project, query));
  }

  /** Leaves out those of `except`. */
  async count(collection: string, filters: Filter[] = [], except: readonly string[] = []): Promise<number> {
    const [row] = await this.#rows<{ count: number }>(countSql(this.#project, collection, filters, except));
    return row?.count ?? 0;
  }

  /** The names of all collections that hold documents. */
  async collections(): Promise<string[]> {
    const rows = await this.#rows<{ collection: string }>(collectionsSql(this.#project));
    return rows.map(({ collection }) => collection);
  }

  /** The statements say what their rows hold. */
  async #rows<Row>(sql: Sql): Promise<Row[]> {
    return (await this.#run(sql)).rows as Row[];
  }
}
