import type { Filter, Project, Query } from "#domain/protocol";
import type { StoredDocument } from "./matchQuery";
import { collectionsSql, countSql, idsSql, querySql, type Sql, type WantedIds } from "./querySql";

export type RunSql = (sql: Sql) => Promise<{ rows: unknown[] }>;

/** A document as it lies in the database. */
export interface StoredVersion extends StoredDocument {
  /** Number of the transaction that wrote it last. */
  position: number;
}

/** Whoever answers what is stored, from wherever he knows it. */
export type StoredReader = Pick<RawReader, "getMany" | "getEach" | "query" | "count" | "collections">;

/** Reads documents as they are stored, in one session or over a pool of them. */
export class RawReader {
  readonly #project: Project;
  readonly #run: RunSql;

  constructor(project: Project, run: RunSql) {
    this.#project = project;
    this.#run = run;
  }

  async getMany(collection: string, ids: readonly string[]): Promise<StoredVersion[]> {
    return (await this.getEach(new Map([[collection, ids]]))).get(collection) ?? [];
  }

  /** Documents of several collections in one go; one of which nothing is found may be missing. */
  async getEach(wanted: WantedIds): Promise<Map<string, StoredVersion[]>> {
    // The database can't even be asked for some, and no document has such an id.
    const possible = [...wanted].map(
      ([collection, ids]) => [collection, ids.filter((id) => !/\0|\p{Cs}/u.test(id))] as const,
    );
    const asked = new Map(possible.filter(([, ids]) => ids.length > 0));
    if (asked.size === 0) return new Map();
    const rows = await this.#rows<StoredVersion & { collection: string }>(idsSql(this.#project, asked));
    const found = new Map([...asked.keys()].map((collection): [string, StoredVersion[]] => [collection, []]));
    for (const { collection, ...document } of rows) found.get(collection)?.push(document);
    return found;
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
