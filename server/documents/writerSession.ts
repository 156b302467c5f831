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
}

/** What is stored in one go. */
export interface StoredGroup {
  created: readonly StoredRow[];
  changed: readonly StoredRow[];
  journal: readonly JournalRow[];
  clock: { moment: number; position: number };
}

/** How the database knows a session. */
interface SessionIdentity {
  id: number;
  startedAt: string;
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
  #identity: SessionIdentity = { id: 0, startedAt: "" };
  #failure: Error | null = null;

  private constructor(client: Client, project: Project) {
    this.#client = client;
    this.#project = project;
    this.reader = new RawReader(project, (sql) => this.#query(sql));
  }

  /** `former` is a session that was lost: when it still hangs, it would keep everybody waiting. */
  static async open(
    database: Database,
    project: Project,
    former: WriterSession | null,
  ): Promise<WriterSession> {
    const client = await database.connect({ pipeline: true });
    const session = new WriterSession(client, project);
    const settings = Object.entries({ search_path: project, ...SESSION_SETTINGS });
    try {
      await Promise.all(settings.map((setting) => client.query("SELECT set_config($1, $2, false)", setting)));
      const { rows } = await client.query<SessionIdentity>(
        `SELECT pid AS id, backend_start::text AS "startedAt" FROM pg_stat_activity WHERE pid = pg_backend_pid()`,
      );
      if (rows[0]) session.#identity = rows[0];
      if (former) {
        await client.query(
          "SELECT pg_terminate_backend(pid) FROM pg_stat_activity WHERE pid = $1 AND backend_start::text = $2",
          [former.#identity.id, former.#identity.startedAt],
        );
      }
      return session;
    } catch (error) {
      await session.end();
      throw error;
    }
  }

  /** Why the running database transaction can't be stored any more: its first statement that failed. */
  get failure(): Error | null {
    return this.#failure;
  }

  /** Waits until no other copy of the server is writing to the project. */
  async begin(): Promise<Beginning> {
    const [, { rows }] = await this.#send(() => [
      this.#query({
        text: `BEGIN; SELECT pg_advisory_xact_lock(hashtext('talvo writer'), hashtext('${this.#project}'))`,
      }),
      this.#query<Beginning>({
        name: "begin",
        text: `SELECT moment::float8, position::float8,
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
  async commit({ created, changed, journal, clock }: StoredGroup, sender: string): Promise<void> {
    const kept = changed.filter(({ data }) => data !== null);
    const deleted = changed.filter(({ data }) => data === null);
    const entries = journal.map(({ position, ordinal, moment, collection, id, data }) => [
      ...[position, ordinal, moment, collection, id],
      JSON.stringify(data),
    ]);
    const replacing =
      "ON CONFLICT (collection, id) DO UPDATE SET position = excluded.position, data = excluded.data";
    const results = await this.#send(() => [
      ...this.#insert("documents", created.map(columnsOf)),
      ...this.#insert("documents", kept.map(columnsOf), replacing),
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

  /** Whether a group is stored whose confirmation was lost. To be asked when its session can't store it any more. */
  async isStored({ position, id }: Pick<JournalRow, "position" | "id">): Promise<boolean> {
    const text = "SELECT FROM journal WHERE position = $1 AND id = $2";
    return (await this.#query({ text, values: [position, id] })).rowCount !== 0;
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
      const name = `${table} ${part.length} ${conflict.length}`;
      statements.push(this.#query({ name, text, values: part.flat() }));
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

function columnsOf({ collection, id, position, data }: StoredRow): unknown[] {
  return [collection, id, position, JSON.stringify(data)];
}

/** ($1, $2), ($3, $4) … */
function placeholders(rows: readonly unknown[][]): string {
  let next = 1;
  return rows.map((row) => `(${row.map(() => `$${next++}`).join(", ")})`).join(", ");
}
