/*
 * Turns typed calls on documents into requests to the server, and its answers back into decoded
 * records. Single reads, queries and counts go out as requests, while listeners are handed to the
 * live connection. Batches and transactions both gather encoded writes in a list and end in the
 * same sending step, which marks those documents as pending so that live queries can tell. A
 * transaction also sends the versions that it read, and runs again from the start when the server
 * answers that it was aborted.
 */
import type { CollectionName, StoredIn, WrittenTo } from "#domain/colecciones";
import {
  type DocumentRecord,
  decodeDocuments,
  decodeFields,
  encodeFields,
  encodeValue,
  type Fields,
  valueAt,
  versionOf,
  type WriteFields,
} from "#domain/documents";
import { DOCUMENT_ID, type Filter, type Operations, type Query, type Write } from "#domain/protocol";
import { delay } from "../base/waiting";
import { holdSessionDuring } from "../shell/busySession";
import type { LiveConnection } from "./connection";
import { BackendError } from "./failure";
import { listenQuery } from "./liveQuery";
import type { PendingWrites } from "./pendingWrites";
import type {
  BackendDocuments,
  BackendFailure,
  BackendFilter,
  BackendQuery,
  BackendTransaction,
  DocumentSnapshot,
  ListenOptions,
  QuerySnapshot,
  Unsubscribe,
  WriteBatch,
} from "./types";
import type { SendRequest } from "./wire";

/**
 * The limit holds for one request, so for a whole batch or transaction: 500 writes pass, 501 are
 * refused before anything is sent.
 */
const MAX_WRITES = 500;
const TRANSACTION_ATTEMPTS = 5;

/** How long an operation is asked for again while the server can't be reached. */
export interface Patience {
  readMs: number;
  writeMs: number;
}

export const PATIENCE: Patience = { readMs: 5000, writeMs: 30_000 };

export function createDocuments(
  request: SendRequest,
  connection: LiveConnection,
  pending: PendingWrites,
  { readMs, writeMs }: Patience = PATIENCE,
): BackendDocuments {
  function get<C extends string>(
    collection: CollectionName<C>,
    id: string,
    options?: { once?: boolean },
  ): Promise<StoredIn<C> | null>;
  // With `once` no `persistMs` is passed along. A document that doesn't exist gives null, not an
  // empty object.
  async function get(collection: string, id: string, { once = false } = {}): Promise<Fields | null> {
    const { document } = await request("get", { collection, id }, once ? {} : { persistMs: readMs });
    return document && decodeFields(document.data);
  }

  function query<C extends string>(asked: BackendQuery<C>): Promise<DocumentRecord<StoredIn<C>>[]>;
  async function query(asked: BackendQuery): Promise<DocumentRecord[]> {
    const { documents } = await request("query", toWire(asked), { persistMs: readMs });
    return decodeDocuments(documents);
  }

  function count<C extends string>(
    collection: CollectionName<C>,
    filters?: BackendFilter<C>[],
  ): Promise<number>;
  async function count(collection: string, filters?: BackendFilter[]): Promise<number> {
    // The key is left out when no filters are given; an empty list is still sent as an empty list.
    const body = { collection, ...(filters ? { filters: filters.map(toWireFilter) } : {}) };
    const answer = await request("count", body, { persistMs: readMs });
    return answer.count;
  }

  function listen<C extends string>(
    asked: BackendQuery<C>,
    onSnapshot: (snapshot: QuerySnapshot<StoredIn<C>>) => void,
    onError?: (failure: BackendFailure) => void,
    options?: ListenOptions,
  ): Unsubscribe;
  function listen(
    asked: BackendQuery,
    onSnapshot: (snapshot: QuerySnapshot) => void,
    onError?: (failure: BackendFailure) => void,
    options?: ListenOptions,
  ): Unsubscribe {
    return listenQuery(connection, pending, toWire(asked), onSnapshot, onError, options);
  }

  function listenDocument<C extends string>(
    collection: CollectionName<C>,
    id: string,
    onSnapshot: (snapshot: DocumentSnapshot<StoredIn<C>>) => void,
    onError?: (failure: BackendFailure) => void,
    options?: ListenOptions,
  ): Unsubscribe;
  function listenDocument(
    collection: string,
    id: string,
    onSnapshot: (snapshot: DocumentSnapshot) => void,
    onError?: (failure: BackendFailure) => void,
    options?: ListenOptions,
  ): Unsubscribe {
    // One document is watched as a query on its id, so the result holds one record or none. None
    // becomes `data: null`, and since listeners hear nothing before the server's first answer,
    // that null means absent and not merely unknown.
    return listen(
      { collection, filters: [{ field: DOCUMENT_ID, operator: "==", value: id }] },
      ({ documents, fromCache, hasPendingWrites }) =>
        onSnapshot({ id, data: documents[0]?.data ?? null, fromCache, hasPendingWrites }),
      onError,
      options,
    );
  }

  // Resolves to the moment that the server gives the write, which pending writes compare with the
  // versions of the documents shown. It throws directly when there are too many writes; its
  // callers are async, so theirs becomes a rejected promise.
  const send = (writes: Write[], expected?: Operations["write"]["request"]["expected"]): Promise<number> => {
    if (writes.length > MAX_WRITES) {
      throw new BackendError("invalid-argument", `Un lote admite hasta ${MAX_WRITES} cambios.`);
    }
    // The id stays the same however often the write is sent: it has one effect.
    const body = { requestId: newId(), writes, ...(expected ? { expected } : {}) };
    // The documents count as pending before the request leaves, and stop doing so at once if it
    // fails.
    return pending.during(writes, async () => {
      const { moment } = await holdSessionDuring(() => request("write", body, { persistMs: writeMs }));
      return moment;
    });
  };

  // Each run gets a new transaction, so neither writes nor versions of a lost run reach the next
  // one. If the work only reads, nothing is sent.
  const attempt = async <Result>(work: (transaction: BackendTransaction) => Promise<Result>) => {
    const transaction = new WireTransaction(get);
    const result = await work(transaction);
    if (transaction.writes.length > 0) await send(transaction.writes, [...transaction.seen.values()]);
    return result;
  };

  return {
    get,

    query,

    count,

    listen,

    listenDocument,

    async write(fill) {
      // `fill` is not awaited: its writes must be in the batch by the time it returns, because the
      // empty check follows immediately.
      const batch = new WireBatch();
      fill(batch);
      if (batch.writes.length === 0) {
        throw new BackendError("invalid-argument", "No hay cambios para guardar.");
      }
      return send(batch.writes);
    },

    // The work may run up to five times, so whatever it does besides reading and writing through
    // its transaction is repeated too.
    async transaction(work) {
      for (let attempts = 1; ; attempts += 1) {
        try {
          return await attempt(work);
        } catch (error) {
          // Only "aborted" leads to another run; other errors, including those thrown by the work
          // itself, go straight to the caller.
          const lostRace = error instanceof BackendError && error.code === "aborted";
          if (!lostRace || attempts === TRANSACTION_ATTEMPTS) throw error;
          // The random wait keeps rivals from meeting again in step, and its ceiling doubles:
          // below 100 ms after the first attempt, below 800 ms after the fourth. The fifth failure
          // is thrown without waiting.
          await delay(Math.random() * 50 * 2 ** attempts);
        }
      }
    },

    newId,
  };
}

/** Writes as they go over the wire. */
class WireBatch implements WriteBatch {
  /**
   * Kept in the order of the calls, and sent in that order.
   */
  readonly writes: Write[] = [];

  create<C extends string, Data extends object>(
    collection: CollectionName<C>,
    id: string,
    data: WrittenTo<C, Data>,
  ): this;
  /**
   * The data are encoded when the write is added, not when the batch is sent. The four writes with
   * data differ here only in their `type`; whether the document exists is not checked on this
   * side.
   */
  create(collection: string, id: string, data: WriteFields): this {
    return this.#add({ type: "create", collection, id, data: encodeFields(data) });
  }

  set<C extends string, Data extends object>(
    collection: CollectionName<C>,
    id: string,
    data: WrittenTo<C, Data>,
  ): this;
  set(collection: string, id: string, data: WriteFields): this {
    return this.#add({ type: "set", collection, id, data: encodeFields(data) });
  }

  merge<C extends string, Data extends object>(
    collection: CollectionName<C>,
    id: string,
    data: WrittenTo<C, Data>,
  ): this;
  merge(collection: string, id: string, data: WriteFields): this {
    return this.#add({ type: "merge", collection, id, data: encodeFields(data) });
  }

  update<C extends string, Data extends object>(
    collection: CollectionName<C>,
    id: string,
    data: WrittenTo<C, Data>,
  ): this;
  update(collection: string, id: string, data: WriteFields): this {
    return this.#add({ type: "update", collection, id, data: encodeFields(data) });
  }

  delete(collection: string, id: string): this {
    return this.#add({ type: "delete", collection, id });
  }

  /**
   * Returns the batch itself so that calls can be chained. Size is not checked here but when
   * sending.
   */
  #add(write: Write): this {
    this.writes.push(write);
    return this;
  }
}

/**
 * Writes are only collected while the work runs. Reads go to the server meanwhile, so they don't
 * show what this transaction has written so far.
 */
class WireTransaction extends WireBatch implements BackendTransaction {
  /** What it has read, and in which version. */
  readonly seen = new Map<string, { collection: string; id: string; version: number | null }>();
  readonly #read: BackendDocuments["get"];

  constructor(read: BackendDocuments["get"]) {
    super();
    this.#read = read;
  }

  get<C extends string>(collection: CollectionName<C>, id: string): Promise<StoredIn<C> | null>;
  async get(collection: string, id: string): Promise<Fields | null> {
    const data = await this.#read(collection, id);
    // A missing document is recorded as well, with version null, so its absence is among the
    // things the write expects.
    this.seen.set(`${collection}/${id}`, { collection, id, version: data && versionOf(data) });
    return data;
  }
}

/**
 * Optional parts are left out rather than sent as undefined. The limit is compared with undefined,
 * so a limit of 0 is sent too.
 */
function toWire({ collection, filters, orderBy, limit, startAfter }: BackendQuery): Query {
  const query: Query = { collection };
  if (filters) query.filters = filters.map(toWireFilter);
  if (orderBy) query.orderBy = { field: orderBy.field, direction: orderBy.direction ?? "asc" };
  if (limit !== undefined) query.limit = limit;
  // The position must be expressed in the field that the query is ordered by; without an order
  // that is the document's id.
  if (startAfter) query.startAfter = positionOf(startAfter, orderBy?.field ?? DOCUMENT_ID);
  return query;
}

/**
 * The id goes along because several records can share a value. Ordered by "total", a record "a1"
 * with total 30 gives id "a1" and the encoded 30; ordered by id, both parts are "a1".
 */
function positionOf({ id, data }: DocumentRecord, field: string): Query["startAfter"] {
  return { id, value: field === DOCUMENT_ID ? id : encodeValue(valueAt(data, field)) };
}

function toWireFilter({ field, operator, value }: BackendFilter): Filter {
  return { field, operator, value: encodeValue(value) };
}

const ID_LETTERS = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789";

/** Twenty random letters and digits: never the same twice, on any device. */
function newId(): string {
  const letters: string[] = [];
  // A block of 24 bytes nearly always suffices, since 248 of the 256 byte values are accepted.
  // Byte 247 gives 247 % 62 = 61, the last character "9"; 248 is dropped. Another block is drawn
  // if fewer than twenty remain.
  while (letters.length < 20) {
    for (const byte of crypto.getRandomValues(new Uint8Array(24))) {
      // Four times all letters fit into a byte; what lies above would favour the first ones.
      if (byte < ID_LETTERS.length * 4) letters.push(ID_LETTERS.charAt(byte % ID_LETTERS.length));
    }
  }
  // One block can yield up to 24 letters, so the surplus is cut off.
  return letters.slice(0, 20).join("");
}
