import { randomUUID } from "node:crypto";
import type { Client } from "pg";
import type { Project } from "#domain/protocol";
import type { Database } from "../database/database";
import {
  type ChangedDocument,
  type CommittedTransaction,
  changedDocuments,
  MOVEMENTS,
  type ReadEntry,
} from "./changeEvents";

/** A notice that got lost is made up for after this time at the latest. */
const LOOK_EVERY_MS = 1000;
const ROWS_AT_ONCE = 2000;

export interface JournalListener {
  /** Called for each committed transaction of the project in order, each once. */
  onTransaction(transaction: CommittedTransaction): void;
  /** Transactions were missed for good: what rests on them has to be read anew. */
  onGap(): void;
}

interface JournalRow extends ReadEntry {
  position: number;
  moment: number;
}

/**
 * Follows the committed transactions of a project, of whatever copy of the server. Those of this copy are handed over
 * as they are; for the others the database sends a notice, and they are read from the journal.
 */
export class Journal {
  readonly #database: Database;
  readonly #project: Project;
  readonly #listeners = new Set<JournalListener>();
  /** Everything up to here was passed on; nothing is, before it is known where to begin. */
  #position = Number.POSITIVE_INFINITY;
  #session: Client | null = null;
  #reading: Promise<void> | null = null;
  #readAgain = false;
  #timer: NodeJS.Timeout | null = null;
  #closed = false;
  #waiting: { position: number; resolve: () => void }[] = [];

  /** Whether other copies follow the project. One that has just begun looks by itself until it is noticed. */
  #others = true;
  /** Marks the notices of this copy, which needs none. */
  readonly #sender = randomUUID();
  /** The last position that the other copies have not been told of. */
  #untold: number | null = null;
  #telling: Promise<void> | null = null;

  constructor(database: Database, project: Project) {
    this.#database = database;
    this.#project = project;
  }

  /** Number of the last transaction that was passed on. */
  get position(): number {
    return this.#position;
  }

  /** Answers how to stop. */
  follow(listener: JournalListener): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  async open(): Promise<void> {
    if (!this.#session) await this.#listenForNotices();
    this.#position = (await this.#look()).position;
    this.#lookRegularly();
  }

  async close(): Promise<void> {
    this.#closed = true;
    if (this.#timer) clearTimeout(this.#timer);
    await this.#reading;
    await this.#telling;
    await this.#session?.end();
  }

  /** Transactions that this copy has just committed. */
  handOver(transactions: readonly CommittedTransaction[]): void {
    const last = transactions.at(-1);
    if (!last) return;
    if (this.#others) {
      this.#untold = last.position;
      this.#telling ??= this.#tellOthers();
    }
    if (this.#reading) {
      this.#readAgain = true;
      return;
    }
    for (const transaction of transactions) {
      if (transaction.position <= this.#position) continue;
      // Another copy committed something in between: the journal has both in order.
      if (transaction.position !== this.#position + 1) {
        this.#read();
        return;
      }
      this.#pass(transaction);
    }
  }

  /** Waits until everything up to a position was passed on. */
  async reached(position: number): Promise<void> {
    if (this.#position >= position || this.#closed) return;
    await new Promise<void>((resolve) => this.#waiting.push({ position, resolve }));
  }

  async #tellOthers(): Promise<void> {
    while (this.#untold !== null) {
      const notice = `${this.#untold} ${this.#sender}`;
      this.#untold = null;
      // Not a part of the transaction, which would take longer for it: the others also look by themselves.
      await this.#database.pool
        .query({ name: "tell", text: "SELECT pg_notify($1, $2)", values: [`talvo_${this.#project}`, notice] })
        .catch(() => undefined);
    }
    this.#telling = null;
  }

  #pass(transaction: CommittedTransaction): void {
    this.#position = transaction.position;
    for (const listener of this.#listeners) {
      try {
        listener.onTransaction(transaction);
      } catch (error) {
        console.error("A listener failed and begins anew.", error);
        listener.onGap();
      }
    }
    this.#releaseWaiting();
  }

  #releaseWaiting(): void {
    if (this.#waiting.length === 0) return;
    const reached = this.#waiting.filter(({ position }) => position <= this.#position);
    this.#waiting = this.#waiting.filter(({ position }) => position > this.#position);
    for (const { resolve } of reached) resolve();
  }

  #read(): void {
    this.#readAgain = true;
    this.#reading ??= this.#readAll().catch(() => {
      // The regular look tries again.
      this.#reading = null;
    });
  }

  async #readAll(): Promise<void> {
    while (this.#readAgain && !this.#closed) {
      this.#readAgain = false;
      const { rows } = await this.#database.pool.query<JournalRow>(
        `SELECT position::float8, moment::float8, collection, id, data, CASE WHEN data ? 'documentIds' THEN (
             SELECT coalesce(jsonb_object_agg(added.id, added.data), '{}') FROM ${this.#project}.documents_${MOVEMENTS} AS added
             WHERE added.collection = '${MOVEMENTS}'
               AND added.id = ANY(ARRAY(SELECT jsonb_array_elements_text(journal.data -> 'documentIds')))
           ) END AS movements
         FROM ${this.#project}.journal
         WHERE journal.position > $1 ORDER BY journal.position, ordinal LIMIT ${ROWS_AT_ONCE}`,
        [this.#position],
      );
      if (rows.length === 0) continue;
      const transactions = transactionsOf(rows);
      if (rows.length === ROWS_AT_ONCE) {
        this.#readAgain = true;
        // The last one may go on behind the limit.
        if (transactions.length > 1) transactions.pop();
        else await this.#skip();
      }
      for (const transaction of transactions) {
        if (transaction.position <= this.#position) continue;
        if (transaction.position === this.#position + 1) this.#pass(transaction);
        else await this.#skip();
      }
    }
    this.#reading = null;
  }

  /** Old entries are gone, or one transaction is too long to be passed on. */
  async #skip(): Promise<void> {
    this.#position = (await this.#look()).position;
    for (const listener of this.#listeners) listener.onGap();
    this.#releaseWaiting();
  }

  async #look(): Promise<{ position: number; copies: number }> {
    const { rows } = await this.#database.pool.query<{ position: number; copies: number }>(
      `SELECT position::float8, (SELECT count(*)::int FROM pg_locks WHERE locktype = 'advisory'
           AND classid = hashtext('talvo journal')::oid AND objid = hashtext('${this.#project}')::oid) AS copies
         FROM ${this.#project}.clock`,
    );
    return rows[0] ?? { position: 0, copies: 0 };
  }

  async #listenForNotices(): Promise<void> {
    const session = await this.#database.connect({ keepAlive: true });
    session.on("notification", ({ payload }) => {
      const [position, sender] = (payload ?? "").split(" ");
      if (sender !== this.#sender && Number(position) > this.#position) this.#read();
    });
    session.once("end", () => {
      if (this.#session === session) this.#session = null;
    });
    await session.query(`LISTEN talvo_${this.#project}`);
    // By this lock, which is in nobody's way, the copies count each other.
    await session.query(
      `SELECT pg_advisory_lock_shared(hashtext('talvo journal'), hashtext('${this.#project}'))`,
    );
    this.#session = session;
  }

  #lookRegularly(): void {
    this.#timer = setTimeout(async () => {
      // While the database is away both fail; the next look tries again.
      if (!this.#session) await this.#listenForNotices().catch(() => undefined);
      const found = await this.#look().catch(() => null);
      if (found) this.#others = found.copies > 1;
      if (found && found.position > this.#position) this.#read();
      if (!this.#closed) this.#lookRegularly();
    }, LOOK_EVERY_MS).unref();
  }
}

function transactionsOf(rows: readonly JournalRow[]): CommittedTransaction[] {
  const transactions: (CommittedTransaction & { changes: ChangedDocument[] })[] = [];
  for (const row of rows) {
    let transaction = transactions.at(-1);
    if (transaction?.position !== row.position) {
      transaction = { position: row.position, moment: row.moment, changes: [] };
      transactions.push(transaction);
    }
    transaction.changes.push(...changedDocuments(row));
    if (row.collection !== "")
      transaction.changes.push({ collection: row.collection, id: row.id, data: row.data });
  }
  return transactions;
}
