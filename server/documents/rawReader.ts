import type { Filter, Query } from "#domain/protocol";
import type { JsonFields } from "./applyWrite";
import type { StoredDocument } from "./matchQuery";
import { countSql, querySql, type Sql } from "./querySql";

export type RunSql = (sql: Sql) => Promise<{ rows: unknown[] }>;

/** Reads documents as they are stored, in one session or over a pool of them. */
export class RawReader {
  readonly #run: RunSql;

  constructor(run: RunSql) {
    this.#run = run;
  }

  async getMany(
    keys: readonly { collection: string; id: string }[],
  ): Promise<(StoredDocument & { collection: string })[]> {
    if (keys.length === 0) return [];
    return this.#rows({
      text: `SELECT collection, id, data FROM documents
        JOIN unnest($1::text[], $2::text[]) AS wanted (collection, id) USING (collection, id)`,
      values: [keys.map((key) => key.collection), keys.map((key) => key.id)],
    });
  }

  async query(query: Query): Promise<StoredDocument[]> {
    return this.#rows(querySql(query));
  }

  async count(collection: string, filters: Filter[] = []): Promise<number> {
    const [row] = await this.#rows<{ count: number }>(countSql(collection, filters));
    return row?.count ?? 0;
  }

  /** The statements above say what their rows hold. */
  async #rows<Row>(sql: Sql): Promise<Row[]> {
    return (await this.#run(sql)).rows as Row[];
  }
}

export type { JsonFields };
