import { randomBytes } from "node:crypto";
import type { Project } from "#domain/protocol";
import { tiempoDeVersion } from "#domain/tiempo";
import { Refusal } from "../refusal";
import { serverTime } from "../serverClock";
import type { JsonFields } from "./applyWrite";
import { type CommittedTransaction, journalEntries } from "./changeEvents";
import { ORDERS, type OrdersStream, readStream, STREAM_DOCUMENT } from "./ordersStream";
import type { StoredReader } from "./rawReader";
import { readAhead } from "./readAhead";
import type { Clock, JournalRow, StoredRow } from "./storedGroup";
import type { AnyNeed } from "./transaction";
import type { Uncommitted } from "./uncommitted";
import { type Change, WorkingCopy } from "./workingCopy";

/** A transaction that takes longer holds up everybody. */
const WORK_LIMIT_MS = 15_000;

/** Where a project stands between two groups. */
export interface Standing extends Clock {
  /** The database shows everything up to this transaction; what was written after it stands in `known`. */
  shown: number;
  stream: JsonFields;
  known: Uncommitted;
}

/**
 * Transactions that run one after another in memory and are stored together. One that fails leaves no trace; the
 * others see what those before them wrote.
 */
export class TransactionGroup {
  /** What the database has to store. */
  readonly journal: JournalRow[] = [];
  readonly committed: CommittedTransaction[] = [];
  readonly #project: Project;
  readonly #reader: StoredReader;
  readonly #clock: () => number;
  readonly #from: number;
  readonly #uncommitted: Uncommitted;
  /** The document of the orders stream. Every transaction needs it, and what is known of others may be forgotten. */
  #stream: JsonFields;
  /** New documents as they were created. If one of them was there already, the group can't be stored. */
  readonly #created = new Map<string, StoredRow>();
  /** All others as the last transaction left them, and new ones that have changed since. */
  readonly #changed = new Map<string, StoredRow>();
  /** Tells the journal entries of this group from those of any other that was meant for the same place. */
  readonly #tag = randomBytes(6).toString("base64url");
  #moment: number;
  #position: number;

  constructor(project: Project, before: Standing, reader: StoredReader, clock: () => number = serverTime) {
    this.#project = project;
    this.#reader = reader;
    this.#clock = clock;
    this.#moment = before.moment;
    this.#position = before.position;
    this.#from = before.position;
    this.#uncommitted = before.known;
    this.#stream = before.stream;
  }

  get clock(): Clock {
    return { moment: this.#moment, position: this.#position };
  }

  /** Ends the group: what the next one begins from, also while this one is still being stored; those before it are. */
  end(): Standing {
    return { ...this.clock, shown: this.#from, stream: this.#stream, known: this.#uncommitted.next() };
  }

  get created(): StoredRow[] {
    return [...this.#created.values()];
  }

  get changed(): StoredRow[] {
    return [...this.#changed.values()];
  }

  /** Each document once, as the last transaction left it. */
  get documents(): StoredRow[] {
    return [...new Map([...this.#created, ...this.#changed]).values()];
  }

  /** Reads in one go what transactions are going to ask for. */
  readAhead(needs: readonly AnyNeed[]): Promise<void> {
    return readAhead(needs, this.#reader, this.#uncommitted);
  }

  async run<Result>(work: (transaction: WorkingCopy) => Promise<Result>): Promise<Result> {
    const now = this.#clock();
    this.#moment = Math.max(now, this.#moment + 1);
    const times = { moment: tiempoDeVersion(this.#moment), now };
    const copy = new WorkingCopy(this.#project, times, this.#reader, this.#uncommitted);
    try {
      const result = await withinLimit(work(copy));
      this.#keep(await copy.finish());
      return result;
    } finally {
      copy.close();
    }
  }

  #keep(written: readonly Change[]): void {
    if (written.length === 0) return;
    const moment = this.#moment;
    const { changes, stream } = this.#numberOrders(written);
    const entries = journalEntries(changes, { project: this.#project, moment, stream, tag: this.#tag });
    this.#position += 1;
    const position = this.#position;
    for (const [ordinal, entry] of entries.entries())
      this.journal.push({ ...entry, position, ordinal, moment });
    for (const { collection, id, after, unseen } of changes) {
      this.#uncommitted.write(collection, id, after);
      const rows = unseen ? this.#created : this.#changed;
      rows.set(`${collection}/${id}`, { collection, id, position, data: after });
    }
    const documents = changes.map(({ collection, id, after }) => ({ collection, id, data: after }));
    const events = entries.filter((entry) => entry.collection !== "");
    this.committed.push({ position, moment, changes: [...documents, ...events] });
  }

  /** Raises the last number of the orders stream by the orders that changed; `stream` is its state before. */
  #numberOrders(written: readonly Change[]): { changes: readonly Change[]; stream: OrdersStream } {
    const { collection, id } = STREAM_DOCUMENT;
    const own = written.find((change) => change.collection === collection && change.id === id);
    const before = own ? (own.after ?? {}) : this.#stream;
    const stream = readStream(before);
    const orders = written.filter((change) => change.collection === ORDERS).length;
    this.#stream = { ...before, lastSequence: stream.lastSequence + orders };
    if (orders === 0) return { changes: written, stream };
    const others = written.filter((change) => change !== own);
    return { changes: [...others, { collection, id, before, after: this.#stream, unseen: false }], stream };
  }
}

async function withinLimit<Result>(work: Promise<Result>): Promise<Result> {
  let timer: NodeJS.Timeout | undefined;
  const limit = new Promise<never>((_, reject) => {
    timer = setTimeout(() => {
      reject(new Refusal("unavailable", "La operación tardó demasiado. Intenta de nuevo."));
    }, WORK_LIMIT_MS);
  });
  try {
    return await Promise.race([work, limit]);
  } finally {
    clearTimeout(timer);
  }
}
