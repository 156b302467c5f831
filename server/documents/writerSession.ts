import { type Client, DatabaseError, type QueryResult } from "pg";
import type { Project } from "#domain/protocol";
import type { Database } from "../database/database";
import type { JsonFields } from "./applyWrite";
import type { JournalEntry } from "./changeEvents";
import { STREAM_DOCUMENT } from "./ordersStream";
import type { Sql } from "./querySql";
import { ask } from "./readingSession";
import { OVERTAKEN } from "./schema";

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

type Rows = Omit<StoredGroup, "clock">;

/** The most rows of one kind in a statement: a value has a largest size. */
const STATEMENT_ROWS = 200;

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
  async commit(group: StoredGroup, from: number): Promise<void> {
    const begun = this.#begun;
    this.#begun = false;
    if (group.journal.length === 0) {
      if (begun) await this.#client.query("ROLLBACK");
      else await this.#requirePosition(from);
      return;
    }
    const parts = partsOf(group);
    // A statement alone is a database transaction of its own.
    const isAlone = !begun && parts.length === 1;
    const results = await this.#send(() => [
      ...(begun || isAlone ? [] : [this.#client.query("BEGIN")]),
      ...parts.map((part, index) => this.#store({ ...part, clock: group.clock }, index === 0 ? from : null)),
      ...(isAlone ? [] : [this.#client.query("COMMIT")]),
    ]);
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

  /** `from` goes with the first statement of a database transaction. */
  async #store(
    { clock, ...rows }: Partial<Rows> & Pick<StoredGroup, "clock">,
    from: number | null,
  ): Promise<QueryResult> {
    const { created = [], changed = [], journal = [] } = rows;
    const kept = changed.filter(({ data }) => data !== null);
    const deleted = changed.flatMap(({ collection, id, data }) =>
      data === null ? [{ collection, id }] : [],
    );
    const values = [created, kept, deleted, journal].map((list) =>
      list.length > 0 ? JSON.stringify(list) : null,
    );
    try {
      return await this.#client.query({
        name: "store",
        text: "SELECT store_group($1, $2, $3, $4, $5, $6, $7)",
        values: [from, clock.position, clock.moment, ...values],
      });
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

/** What goes in one statement each. New documents come first: some of them have changed since. */
function partsOf({ created, changed, journal }: Rows): Partial<Rows>[] {
  if (Math.max(created.length, changed.length, journal.length) <= STATEMENT_ROWS)
    return [{ created, changed, journal }];
  return [
    ...inParts(created).map((part) => ({ created: part })),
    ...inParts(changed).map((part) => ({ changed: part })),
    ...inParts(journal).map((part) => ({ journal: part })),
  ];
}

function inParts<Row>(rows: readonly Row[]): Row[][] {
  const parts: Row[][] = [];
  for (let next = 0; next < rows.length; next += STATEMENT_ROWS)
    parts.push(rows.slice(next, next + STATEMENT_ROWS));
  return parts;
}
