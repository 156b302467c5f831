/*
 * Queues the writes of one transaction as functions, one queue for each document, and answers
 * reads by running them over the state from before. That state comes from what earlier
 * transactions left in memory or, when it is unknown there, from the database, so a write by
 * itself never waits for a read. `finish` loads what is still missing, settles the written
 * documents and hands over the changes to be numbered and stored. After `finish` or `close`,
 * further calls throw.
 */
import type { CollectionName, FilterOf, QueryOf, StoredIn, WrittenTo } from "#domain/colecciones";
import {
  type DocumentRecord,
  decodeDocuments,
  decodeFields,
  encodeValue,
  type Fields,
  Timestamp,
  type WriteFields,
} from "#domain/documents";
import type { Filter, Project, Query } from "#domain/protocol";
import type { TiempoDeVersion } from "#domain/tiempo";
import { Refusal } from "../refusal";
import { applyMerge, applySet, applyUpdate, copyWrite, type JsonFields } from "./applyWrite";
import { checkFilters, checkQuery } from "./checkQuery";
import { checkId } from "./checks";
import { isEventCollection } from "./collectionIndexes";
import { matchesQuery, type StoredDocument, sortResult } from "./matchQuery";
import { ORDERS } from "./ordersStream";
import type { StoredReader } from "./rawReader";
import { readAhead } from "./readAhead";
import type { States } from "./recentDocuments";
import type { Need, Transaction } from "./transaction";
import type { Uncommitted } from "./uncommitted";

/** What a transaction did to a document. */
export interface Change {
  collection: string;
  id: string;
  /** Null: there was none. */
  before: JsonFields | null;
  /** Null: deleted. */
  after: JsonFields | null;
  /** Nobody has looked whether the document was there already: storing it has to show. */
  unseen: boolean;
}

/**
 * Gets the state that the write before it left, null for no document, and returns the next one. It
 * runs in `settle`, not at the call, so a refusal comes out of a later read or of `finish`.
 */
type PendingWrite = (stored: JsonFields | null) => JsonFields | null;

interface Entry {
  collection: string;
  id: string;
  /** Undefined until it is read. */
  before: JsonFields | null | undefined;
  /** Null: there is no such document. Only meaningful once `before` is known. */
  now: JsonFields | null;
  /**
   * In the order of the calls. They may run only once `before` is known.
   */
  pending: PendingWrite[];
  /**
   * Set by writes alone: documents that were only read never reach `finish` or `#touched`.
   */
  written: boolean;
  unseen: boolean;
}

/**
 * A transaction at work: it gathers writes in memory and reads through them. `earlier` holds what the transactions
 * before it wrote that the database does not show yet.
 */
export class WorkingCopy implements Transaction {
  readonly project: Project;
  readonly moment: TiempoDeVersion;
  readonly now: number;
  readonly #reader: StoredReader;
  readonly #earlier: Uncommitted;
  /**
   * By collection, then by id. One entry for each document, so all reads and writes of it share
   * one queue.
   */
  readonly #entries = new Map<string, Map<string, Entry>>();
  #closed = false;

  constructor(
    project: Project,
    times: Pick<Transaction, "moment" | "now">,
    reader: StoredReader,
    earlier: Uncommitted,
  ) {
    this.project = project;
    this.moment = times.moment;
    this.now = times.now;
    this.#reader = reader;
    this.#earlier = earlier;
  }

  async readAhead(needs: readonly Need[]): Promise<void> {
    this.#requireOpen();
    await readAhead(needs, this.#reader, this.#earlier);
  }

  get<C extends string>(collection: CollectionName<C>, id: string): Promise<StoredIn<C> | null>;
  async get(collection: string, id: string): Promise<Fields | null> {
    this.#requireOpen();
    const entry = this.#entry(collection, id);
    // A document known to be missing has null here, not undefined, and costs no journey.
    if (entry.before === undefined) await this.#load([entry]);
    const data = settle(entry);
    return data && decodeFields(data);
  }

  getMany<C extends string>(
    collection: CollectionName<C>,
    ids: Iterable<string>,
  ): Promise<Map<string, StoredIn<C>>>;
  async getMany(collection: string, ids: Iterable<string>): Promise<Map<string, Fields>> {
    this.#requireOpen();
    // An id that is named twice is looked up once; ids without a document are left out of the
    // result.
    const entries = [...new Set(ids)].map((id) => this.#entry(collection, id));
    await this.#load(entries);
    const found = new Map<string, Fields>();
    for (const entry of entries) {
      const data = settle(entry);
      if (data) found.set(entry.id, decodeFields(data));
    }
    return found;
  }

  query<C extends string>(query: QueryOf<C>): Promise<DocumentRecord<StoredIn<C>>[]>;
  async query(query: Query): Promise<DocumentRecord[]> {
    this.#requireOpen();
    checkQuery(query);
    const touched = await this.#touched(query.collection);
    // The database may still list documents that have changed: ask for that many more, then put the changed ones in.
    const limit = query.limit === undefined ? undefined : query.limit + touched.size;
    // With a limit of 10 and 3 touched documents this asks for 13: at most 3 fall away below, so
    // 10 untouched ones remain if there are that many.
    const stored = this.#earlier.found(query) ?? (await this.#reader.query({ ...query, limit }));
    const documents: StoredDocument[] = stored.filter(({ id }) => !touched.has(id));
    for (const [id, data] of touched) {
      // A touched document is judged by its present state, so it can enter or leave the result
      // through a write that isn't stored yet.
      if (data && matchesQuery(query, { id, data })) documents.push({ id, data });
    }
    // The touched ones were added at the end. Without any, the order of the database stands.
    if (touched.size > 0) sortResult(query, documents);
    // Cut only after sorting, or a changed document that belongs near the top could be lost.
    return decodeDocuments(documents.slice(0, query.limit));
  }

  count<C extends string>(collection: CollectionName<C>, filters?: FilterOf<C>[]): Promise<number>;
  async count(collection: string, filters: Filter[] = []): Promise<number> {
    this.#requireOpen();
    checkFilters(filters);
    const touched = await this.#touched(collection);
    const query = { collection, filters };
    const changed = [...touched].filter(([id, data]) => data && matchesQuery(query, { id, data })).length;
    // The database leaves out the touched ones, which are counted here by their present state: 2
    // matching among 3 touched and 40 others make 42.
    return changed + (await this.#reader.count(collection, filters, [...touched.keys()]));
  }

  create<C extends string, Data extends object>(
    collection: CollectionName<C>,
    id: string,
    data: WrittenTo<C, Data>,
  ): void;
  create(collection: string, id: string, data: WriteFields): void {
    const created = applySet(data, this.moment);
    const entry = this.#entry(collection, id);
    // Asking first would cost every new document a journey to the database.
    if (entry.before === undefined && entry.pending.length === 0) {
      // Only for a document of which nothing is known. After a `delete` still in the queue, the
      // stored state is loaded as usual and the check below judges by what the delete left.
      entry.before = null;
      entry.unseen = true;
    }
    this.#write(collection, id, (stored) => {
      if (stored) throw new Refusal("already-exists", "El registro ya existe.");
      return created;
    });
  }

  set<C extends string, Data extends object>(
    collection: CollectionName<C>,
    id: string,
    data: WrittenTo<C, Data>,
  ): void;
  set(collection: string, id: string, data: WriteFields): void {
    const whole = applySet(data, this.moment);
    this.#write(collection, id, () => whole);
  }

  merge<C extends string, Data extends object>(
    collection: CollectionName<C>,
    id: string,
    data: WrittenTo<C, Data>,
  ): void;
  merge(collection: string, id: string, data: WriteFields): void {
    const sent = copyWrite(data);
    this.#write(collection, id, (stored) => applyMerge(stored, sent, this.moment));
  }

  update<C extends string, Data extends object>(
    collection: CollectionName<C>,
    id: string,
    data: WrittenTo<C, Data>,
  ): void;
  update(collection: string, id: string, data: WriteFields): void {
    const sent = copyWrite(data);
    this.#write(collection, id, (stored) => {
      // A document that this transaction deleted earlier counts as missing too.
      if (!stored) throw new Refusal("not-found", "El registro ya no existe.");
      return applyUpdate(stored, sent, this.moment);
    });
  }

  delete<C extends string>(collection: CollectionName<C>, id: string): void;
  delete(collection: string, id: string): void {
    this.#write(collection, id, () => null);
  }

  /** Puts a document here as it was elsewhere, with the times that it has. Orders get their place in the stream of here. */
  restore(collection: string, id: string, data: JsonFields): void {
    this.#requireOpen();
    const entry = this.#entry(collection, id);
    const version = encodeValue(Timestamp.fromMillis(this.moment));
    // Goes past `#write`, which would stamp new times on the document and refuse event
    // collections.
    entry.written = true;
    entry.pending.push(() => (collection === ORDERS ? { ...data, syncV2Version: version } : data));
  }

  /** The collections that hold documents. */
  async collections(): Promise<Set<string>> {
    this.#requireOpen();
    // Collections that only this transaction has written to are not among them.
    return new Set([...(await this.#reader.collections()), ...this.#earlier.collections()]);
  }

  /** Ends the transaction: what it changed, each document once with its final state. */
  async finish(): Promise<Change[]> {
    this.#requireOpen();
    // Closed before the loading below, so that work still running can't add writes while the
    // changes are being collected.
    this.#closed = true;
    const written = this.#allEntries().filter((entry) => entry.written);
    await this.#load(written);
    const changes: Change[] = [];
    for (const entry of written) {
      const { collection, id, unseen } = entry;
      const after = settle(entry);
      const before = entry.before ?? null;
      // Created and deleted again in here, or deleted without ever having been there: nothing to
      // store and no event.
      if (before || after) changes.push({ collection, id, before, after, unseen });
    }
    return changes;
  }

  /** Nothing more can be read or written: its time is over. */
  close(): void {
    // Work that exceeds its time limit isn't interrupted by this, but its next call here throws.
    this.#closed = true;
  }

  #requireOpen(): void {
    if (this.#closed) throw new Error("The transaction has ended.");
  }

  #write(collection: string, id: string, write: PendingWrite): void {
    this.#requireOpen();
    if (isEventCollection(collection))
      throw new Error(`Nobody writes to ${collection} but the commit itself.`);
    checkId(id);
    const entry = this.#entry(collection, id);
    entry.written = true;
    // `stored` is the state at this write's turn, with the earlier writes of this transaction in
    // it. A deletion gives null and gets no stamp.
    entry.pending.push((stored) => {
      const data = write(stored);
      return data && stamp(collection, data, stored, this.moment);
    });
  }

  #entry(collection: string, id: string): Entry {
    let entries = this.#entries.get(collection);
    if (!entries) {
      entries = new Map();
      this.#entries.set(collection, entries);
    }
    let entry = entries.get(id);
    if (!entry) {
      const before = this.#earlier.get(collection, id);
      // An undefined `before` means unknown and null means known to be missing. `now` can't tell
      // the two apart, so look at `before` first.
      entry = { collection, id, before, now: before ?? null, pending: [], written: false, unseen: false };
      entries.set(id, entry);
    }
    return entry;
  }

  #allEntries(): Entry[] {
    return [...this.#entries.values()].flatMap((entries) => [...entries.values()]);
  }

  async #load(entries: readonly Entry[]): Promise<void> {
    const missing = new Map<string, Entry[]>();
    for (const entry of entries) {
      if (entry.before !== undefined) continue;
      const others = missing.get(entry.collection);
      if (others) others.push(entry);
      else missing.set(entry.collection, [entry]);
    }
    // One read for each collection, all at the same time; entries that are already known cause
    // none.
    await Promise.all([...missing].map(([collection, wanted]) => this.#loadFrom(collection, wanted)));
  }

  async #loadFrom(collection: string, entries: Entry[]): Promise<void> {
    const ids = entries.map((entry) => entry.id);
    const stored = new Map((await this.#reader.getMany(collection, ids)).map(({ id, data }) => [id, data]));
    for (const entry of entries) {
      // Another read of the same transaction may have been faster.
      if (entry.before !== undefined) continue;
      // An id that the database didn't return is settled as missing. Setting this twice would also
      // reset `now` and lose writes that have left the queue.
      entry.before = stored.get(entry.id) ?? null;
      entry.now = entry.before;
      // Spares later transactions the same read.
      this.#earlier.remember(collection, entry.id, entry.before);
    }
  }

  /** The collection's documents whose state differs from the database's. */
  async #touched(collection: string): Promise<States> {
    // A new map at each call, so the own writes added below don't leak into what other
    // transactions see.
    const touched = this.#earlier.written(collection);
    const written = [...(this.#entries.get(collection)?.values() ?? [])].filter((entry) => entry.written);
    await this.#load(written);
    // Own writes come last and replace what earlier transactions left for the same id.
    for (const entry of written) touched.set(entry.id, settle(entry));
    return touched;
  }
}

/** Carries out the writes that waited for the stored document. */
function settle(entry: Entry): JsonFields | null {
  while (entry.pending[0]) {
    entry.now = entry.pending[0](entry.now);
    // Removed only after it has succeeded. A write that refuses stays first in the queue and
    // refuses again in `finish`, so catching the error at a read doesn't let the transaction
    // commit.
    entry.pending.shift();
  }
  return entry.now;
}

/** The versions are the server's, whatever was written. */
function stamp(collection: string, data: JsonFields, stored: JsonFields | null, moment: number): JsonFields {
  // Created at moment 1000 and updated at 2000, a document has `createdAt` 1000 and `updatedAt`
  // 2000. A `createdAt` that was sent along is dropped, and a stored document without one stays
  // without.
  const now = encodeValue(Timestamp.fromMillis(moment));
  const { createdAt: _sent, ...rest } = data;
  const createdAt = stored ? stored.createdAt : now;
  if (collection === ORDERS) rest.syncV2Version = now;
  return { ...rest, updatedAt: now, ...(createdAt !== undefined && { createdAt }) };
}
