import { setImmediate as nextTurn } from "node:timers/promises";
import { type Client, DatabaseError, type QueryResult } from "pg";
import type { Project } from "#domain/protocol";
import type { Database } from "../database/database";
import type { JsonFields } from "./applyWrite";
import { STREAM_DOCUMENT } from "./ordersStream";
import type { Sql } from "./querySql";
import { ask } from "./readingSession";
import { OVERTAKEN } from "./schema";
import type { Clock, JournalRow, WrittenGroup } from "./storedGroup";

/** Where a project stands when a database transaction begins. */
export interface Beginning extends Clock {
  stream: JsonFields;
}

/** Another copy of the server has written since the group began: what it has read may be out of date. */
export class Overtaken extends Error {}

/** How the database knows a session. */
interface SessionIdentity {
  id: number;
  startedAt: string;
}

const END_LIMIT_MS = 10_000;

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
  async commit({ clock, parts }: WrittenGroup, from: number): Promise<void> {
    const begun = this.#begun;
    this.#begun = false;
    if (parts.length === 0) {
      if (begun) await this.#client.query("ROLLBACK");
      else await this.#requirePosition(from);
      return;
    }
    // A statement alone is a database transaction of its own.
    const isAlone = !begun && parts.length === 1;
    const statements = [
      ...(begun || isAlone ? [] : [() => this.#client.query("BEGIN")]),
      // The first one tells whether the project still stands there.
      ...parts.map(
        (rows, index) => () =>
          this.#store([index === 0 ? from : null, clock.position, clock.moment, ...rows]),
      ),
      ...(isAlone ? [] : [() => this.#client.query("COMMIT")]),
    ];
    const results = await (parts.length === 1
      ? this.#send(() => statements.map((start) => start()))
      : this.#sendOneByOne(statements));
    if (!isAlone && results.at(-1)?.command !== "COMMIT")
      throw new Error("The database did not keep the transaction.");
  }

  async #requirePosition(expected: number): Promise<void> {
    const { rows } = await this.#client.query<{ position: number }>({
      name: "position",
      text: "SELECT position::float8 FROM clock",
    });
    if (rows[0]?.position !== expected) throw new Overtaken();
  }

  async #store(values: (number | string | null)[]): Promise<QueryResult> {
    const text = "SELECT store_group($1, $2, $3, $4, $5, $6, $7)";
    try {
      return await this.#client.query({ name: "store", text, values });
    } catch (error) {
      if (error instanceof DatabaseError && error.code === OVERTAKEN) throw new Overtaken();
      throw error;
    }
  }

  /** Whether a group is stored whose confirmation was lost. To be asked when its session can't store it any more. */
  async isStored({ position, id }: Pick<JournalRow, "position" | "id">): Promise<boolean> {
    const text = "SELECT FROM journal WHERE position = $1 AND id = $2";
    return (await this.#client.query({ text, values: [position, id] })).rowCount !== 0;
  }

  async end(): Promise<void> {
    await this.#client.end();
  }

  /** Sends a great deal: the database begins with the first statement, and the server hears others between them. */
  async #sendOneByOne(statements: readonly (() => Promise<QueryResult>)[]): Promise<QueryResult[]> {
    const results: Promise<QueryResult>[] = [];
    for (const start of statements) {
      const result = start();
      // It is thrown when all have ended.
      result.catch(() => undefined);
      results.push(result);
      await nextTurn();
    }
    await Promise.allSettled(results);
    return Promise.all(results);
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
