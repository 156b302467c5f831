import { setTimeout as wait } from "node:timers/promises";
import type { Client, QueryConfig, QueryResult, QueryResultRow } from "pg";
import type { Project } from "#domain/protocol";
import type { Database } from "../database/database";
import type { JsonFields } from "./applyWrite";
import type { JournalEntry } from "./changeEvents";
import { STREAM_DOCUMENT } from "./ordersStream";
import { RawReader } from "./rawReader";

/** Where a project stands when a database transaction begins. */
export interface Beginning {
  moment: number;
  position: number;
  stream: JsonFields;
  /** Names the database transaction, to ask later what became of it. */
  transactionId: string;
}

export interface StoredRow {
  collection: string;
  id: string;
  position: number;
  /** Null: deleted. */
  data: JsonFields | null;
}

export interface JournalRow extends JournalEntry {
  position: number;
  ordinal: number;
  moment: number;
}

/** The most rows of one statement. The database keeps the plan of a statement for each number of rows. */
const STATEMENT_ROWS = 64;

/** Lets a session that lost its server free the project for the other copies. */
const SESSION_SETTINGS = {
  idle_in_transaction_session_timeout: "30s",
  lock_timeout: "20s",
  statement_timeout: "60s",
  tcp_keepalives_idle: "5",
  tcp_keepalives_interval: "2",
  tcp_keepalives_count: "3",
};

/** The database session through which a copy of the server writes. Statements are sent without waiting in between. */
export class WriterSession {
  readonly reader: RawReader;
  readonly #client: Client;
  readonly #project: Project;
  #processId = 0;
  #failure: Error | null = null;

  private constructor(client: Client, project: Project) {
    this.#client = client;
    this.#project = project;
    this.reader = new RawReader(project, (sql) => this.#query(sql));
  }

  static async open(database: Database, project: Project): Promise<WriterSession> {
    const client = await database.connect({ pipeline: true });
    const session = new WriterSession(client, project);
    const settings = Object.entries({ search_path: project, ...SESSION_SETTINGS });
    await Promise.all(settings.map((setting) => client.query("SELECT set_config($1, $2, false)", setting)));
    const { rows } = await client.query<{ id: number }>("SELECT pg_backend_pid() AS id");
    session.#processId = rows[0]?.id ?? 0;
    return session;
  }

  get processId(): number {
    return this.#processId;
  }

  /** Why the running database transaction can't be stored any more: its first statement that failed. */
  get failure(): Error | null {
    return this.#failure;
  }

  /** Waits until no other copy of the server is writing to the project. */
  async begin(): Promise<Beginning> {
    const [, , { rows }] = await this.#send(() => [
      this.#query({ text: "BEGIN" }),
      this.#query({
        name: "lock",
        text: "SELECT pg_advisory_xact_lock(hashtext('talvo writer'), hashtext($1))",
        values: [this.#project],
      }),
      this.#query<Beginning>({
        name: "begin",
        text: `SELECT moment::float8, position::float8, pg_current_xact_id()::text AS "transactionId",
            (SELECT data FROM documents
              WHERE collection = '${STREAM_DOCUMENT.collection}' AND id = '${STREAM_DOCUMENT.id}') AS stream
          FROM clock`,
      }),
    ]);
    const beginning = rows[0];
    if (!beginning) throw new Error("The project's clock is missing.");
    return beginning;
  }

  /** Stores everything durably, tells all copies of the server, and ends the database transaction. */
  async commit(
    documents: readonly StoredRow[],
    journal: readonly JournalRow[],
    clock: { moment: number; position: number },
    sender: string,
  ): Promise<void> {
    const kept = documents.flatMap(({ collection, id, position, data }) =>
      data ? [[collection, id, position, JSON.stringify(data)]] : [],
    );
    const deleted = documents.filter(({ data }) => data === null);
    const entries = journal.map(({ position, ordinal, moment, collection, id, data }) => [
      ...[position, ordinal, moment, collection, id],
      JSON.stringify(data),
    ]);
    const results = await this.#send(() => [
      ...this.#insert(
        "documents",
        kept,
        `ON CONFLICT (collection, id)
        DO UPDATE SET position = excluded.position, data = excluded.data`,
      ),
      ...this.#delete(deleted),
      ...this.#insert("journal", entries),
      this.#query({
        name: "clock",
        text: `WITH advanced AS (UPDATE clock SET moment = $1, position = $2 RETURNING position)
          SELECT pg_notify($3, position || ' ' || $4) FROM advanced`,
        values: [clock.moment, clock.position, `talvo_${this.#project}`, sender],
      }),
      this.#query({ text: "COMMIT" }),
    ]);
    if (results.at(-1)?.command !== "COMMIT") throw new Error("The database did not keep the transaction.");
  }

  async rollback(): Promise<void> {
    await this.#client.query("ROLLBACK");
    this.#failure = null;
  }

  /** What became of a database transaction whose session was lost. One that still hangs is ended. */
  async wasStored(transactionId: string, processId: number): Promise<boolean> {
    for (;;) {
      const { rows } = await this.#client.query<{ status: string }>(
        "SELECT pg_xact_status($1::xid8) AS status",
        [transactionId],
      );
      if (rows[0]?.status !== "in progress") return rows[0]?.status === "committed";
      await this.#client.query("SELECT pg_terminate_backend($1)", [processId]);
      await wait(20);
    }
  }

  async end(): Promise<void> {
    await this.#client.end();
  }

  async #query<Row extends QueryResultRow>(statement: QueryConfig): Promise<QueryResult<Row>> {
    try {
      return await this.#client.query<Row>(statement);
    } catch (error) {
      this.#failure ??= error instanceof Error ? error : new Error(String(error));
      throw error;
    }
  }

  #insert(table: string, rows: readonly unknown[][], conflict = ""): Promise<QueryResult>[] {
    const statements: Promise<QueryResult>[] = [];
    for (let next = 0; next < rows.length; next += STATEMENT_ROWS) {
      const part = rows.slice(next, next + STATEMENT_ROWS);
      const text = `INSERT INTO ${table} VALUES ${placeholders(part)} ${conflict}`;
      statements.push(this.#query({ name: `${table} ${part.length}`, text, values: part.flat() }));
    }
    return statements;
  }

  #delete(rows: readonly StoredRow[]): Promise<QueryResult>[] {
    if (rows.length === 0) return [];
    const text = `DELETE FROM documents USING unnest($1::text[], $2::text[]) AS gone (collection, id)
      WHERE documents.collection = gone.collection AND documents.id = gone.id`;
    return [this.#query({ text, values: [rows.map((row) => row.collection), rows.map((row) => row.id)] })];
  }

  /** Sends statements in one go. The first failure is the cause of those that follow it: it is the one thrown. */
  async #send<Results extends readonly Promise<unknown>[]>(
    start: () => readonly [...Results],
  ): Promise<{ -readonly [Index in keyof Results]: Awaited<Results[Index]> }> {
    const { stream } = this.#client.connection;
    stream.cork();
    const results = start();
    stream.uncork();
    await Promise.allSettled(results);
    return Promise.all(results);
  }
}

/** ($1, $2), ($3, $4) … */
function placeholders(rows: readonly unknown[][]): string {
  let next = 1;
  return rows.map((row) => `(${row.map(() => `$${next++}`).join(", ")})`).join(", ");
}
