import { type Client, DatabaseError, type QueryResult } from "pg";
import type { Project } from "#domain/protocol";
import type { Database } from "../database/database";
import type { JsonFields } from "./applyWrite";
import type { JournalEntry } from "./changeEvents";
import { STREAM_DOCUMENT } from "./ordersStream";
import type { Sql } from "./querySql";
import { ask } from "./readingSession";

/** The moment and the number of a project's last transaction. */
export interface Clock {
  moment: number;
  position: number;
}

/** Where a project stands when a database transaction begins. */
export interface Beginning extends Clock {
  stream: JsonFields;
}

/** What is stored in one go. */
export interface StoredGroup {
  created: readonly StoredRow[];
  changed: readonly StoredRow[];
  journal: readonly JournalRow[];
  clock: Clock;
}

/** Another copy of the server has written since the group began: what it has read may be out of date. */
export class Overtaken extends Error {}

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

/** The most rows of one statement: a value has a largest size. */
const STATEMENT_ROWS = 200;

const COLUMNS = {
  documents: "collection text, id text, position bigint, data jsonb",
  journal: "position bigint, ordinal int, moment bigint, collection text, id text, data jsonb",
};

const END_LIMIT_MS = 10_000;
const NOT_NULL_VIOLATION = "23502";

/** Lets a session that lost its server free the project for the other copies. */
const SESSION_SETTINGS = {
  idle_in_transaction_session_timeout: "30s",
  lock_timeout: "20s",
  statement_timeout: "60s",
  tcp_keepalives_idle: "5",
  tcp_keepalives_interval: "2",
  tcp_keepalives_count: "3",
};

/**
 * The database session through which a copy of the server stores what it has written. Statements are sent without
 * waiting in between.
 */
export class WriterSession {
  readonly #client: Client;
  #identity: SessionIdentity = { id: 0, startedAt: "" };
  /** In a database transaction that `begin` has opened. */
  #begun = false;

  private constructor(client: Client) {
    this.#client = client;
  }

  /** `former` is a session that was lost: it may still have something to store, or keep everybody waiting. */
  static async open(
    database: Database,
    project: Project,
    former: WriterSession | null,
  ): Promise<WriterSession> {
    const client = await database.connect({ pipeline: true });
    const session = new WriterSession(client);
    const settings = Object.entries({ search_path: project, ...SESSION_SETTINGS });
    try {
      await Promise.all(settings.map((setting) => client.query("SELECT set_config($1, $2, false)", setting)));
      const { rows } = await client.query<SessionIdentity>(
        `SELECT pid AS id, backend_start::text AS "startedAt" FROM pg_stat_activity WHERE pid = pg_backend_pid()`,
      );
      if (rows[0]) session.#identity = rows[0];
      if (former) await session.#outlive(former.#identity);
      return session;
    } catch (error) {
      await session.end();
      throw error;
    }
  }

  async #outlive({ id, startedAt }: SessionIdentity): Promise<void> {
    const { rows } = await this.#client.query<{ ended: boolean }>(
      `SELECT pg_terminate_backend(pid, ${END_LIMIT_MS}) AS ended FROM pg_stat_activity
       WHERE pid = $1 AND backend_start::text = $2`,
      [id, startedAt],
    );
    if (rows[0]?.ended === false) throw new Error("A lost session of the database has not ended yet.");
  }

  /** Not inside a database transaction, which a read that fails would end. */
  get isIdle(): boolean {
    return !this.#begun;
  }

  read(sql: Sql): Promise<{ rows: unknown[] }> {
    return ask(this.#client, sql);
  }

  /** Keeps all other copies of the server from writing to the project until `commit`. */
  async begin(): Promise<Beginning> {
    this.#begun = true;
    const [, , { rows }] = await this.#send(() => [
      this.#client.query("BEGIN"),
      this.#client.query("SELECT FROM clock FOR UPDATE"),
      this.#client.query<Beginning>(
        `SELECT moment::float8, position::float8,
            (SELECT data FROM documents
              WHERE collection = '${STREAM_DOCUMENT.collection}' AND id = '${STREAM_DOCUMENT.id}') AS stream
          FROM clock`,
      ),
    ]);
    const beginning = rows[0];
    if (!beginning) throw new Error("The project's clock is missing.");
    return beginning;
  }

  /**
   * Stores a group durably that began at a position. Throws `Overtaken` when the project does not stand there any more;
   * nothing is stored then.
   */
  async commit(group: StoredGroup, from: number): Promise<void> {
    const begun = this.#begun;
    this.#begun = false;
    if (group.journal.length === 0) {
      if (begun) await this.#client.query("ROLLBACK");
      else await this.#requirePosition(from);
      return;
    }
    const results = await this.#send(() => [
      ...(begun ? [] : [this.#client.query("BEGIN")]),
      this.#advance(group.clock, from),
      ...this.#store(group),
      this.#client.query("COMMIT"),
    ]);
    if (results.at(-1)?.command !== "COMMIT") throw new Error("The database did not keep the transaction.");
  }

  async #requirePosition(expected: number): Promise<void> {
    const { rows } = await this.#client.query<{ position: number }>({
      name: "position",
      text: "SELECT position::float8 FROM clock",
    });
    if (rows[0]?.position !== expected) throw new Overtaken();
  }

  /** First of all statements: it waits for another copy that is just writing, and fails when that was faster. */
  async #advance({ moment, position }: Clock, from: number): Promise<QueryResult> {
    const statement = {
      name: "clock",
      text: "UPDATE clock SET moment = $1, position = CASE position WHEN $2 THEN $3::bigint END",
      values: [moment, from, position],
    };
    try {
      return await this.#client.query(statement);
    } catch (error) {
      if (error instanceof DatabaseError && error.code === NOT_NULL_VIOLATION) throw new Overtaken();
      throw error;
    }
  }

  #store({ created, changed, journal }: StoredGroup): Promise<QueryResult>[] {
    const kept = changed.filter(({ data }) => data !== null);
    const deleted = changed.filter(({ data }) => data === null);
    const replacing =
      "ON CONFLICT (collection, id) DO UPDATE SET position = excluded.position, data = excluded.data";
    return [
      ...this.#insert("documents", created),
      ...this.#insert("documents", kept, replacing),
      ...this.#delete(deleted),
      ...this.#insert("journal", journal),
    ];
  }

  /** Whether a group is stored whose confirmation was lost. To be asked when its session can't store it any more. */
  async isStored({ position, id }: Pick<JournalRow, "position" | "id">): Promise<boolean> {
    const text = "SELECT FROM journal WHERE position = $1 AND id = $2";
    return (await this.#client.query({ text, values: [position, id] })).rowCount !== 0;
  }

  async end(): Promise<void> {
    await this.#client.end();
  }

  /** All rows as one value: the database then needs one plan for any number of them. */
  #insert(table: keyof typeof COLUMNS, rows: readonly object[], conflict = ""): Promise<QueryResult>[] {
    const statements: Promise<QueryResult>[] = [];
    for (let next = 0; next < rows.length; next += STATEMENT_ROWS) {
      const part =
        next === 0 && rows.length <= STATEMENT_ROWS ? rows : rows.slice(next, next + STATEMENT_ROWS);
      const text = `INSERT INTO ${table} SELECT * FROM jsonb_to_recordset($1) AS row (${COLUMNS[table]}) ${conflict}`;
      statements.push(
        this.#client.query({ name: `${table} ${conflict.length}`, text, values: [JSON.stringify(part)] }),
      );
    }
    return statements;
  }

  #delete(rows: readonly StoredRow[]): Promise<QueryResult>[] {
    if (rows.length === 0) return [];
    const text = `DELETE FROM documents USING unnest($1::text[], $2::text[]) AS gone (collection, id)
      WHERE documents.collection = gone.collection AND documents.id = gone.id`;
    return [
      this.#client.query({ text, values: [rows.map((row) => row.collection), rows.map((row) => row.id)] }),
    ];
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
