import {
  type DocumentRecord,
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
import type { BackendDocuments, BackendFilter, BackendQuery, BackendTransaction, WriteBatch } from "./types";
import type { SendRequest } from "./wire";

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
  const get = async (collection: string, id: string, { once = false } = {}): Promise<Fields | null> => {
    const { document } = await request("get", { collection, id }, once ? {} : { persistMs: readMs });
    return document && decodeFields(document.data);
  };

  const send = (writes: Write[], expected?: Operations["write"]["request"]["expected"]): Promise<number> => {
    if (writes.length > MAX_WRITES) {
      throw new BackendError("invalid-argument", `Un lote admite hasta ${MAX_WRITES} cambios.`);
    }
    // The id stays the same however often the write is sent: it has one effect.
    const body = { requestId: newId(), writes, ...(expected ? { expected } : {}) };
    return pending.during(writes, async () => {
      const { moment } = await holdSessionDuring(() => request("write", body, { persistMs: writeMs }));
      return moment;
    });
  };

  const attempt = async <Result>(work: (transaction: BackendTransaction) => Promise<Result>) => {
    const { batch, writes } = collectWrites();
    const seen = new Map<string, { collection: string; id: string; version: number | null }>();
    const transaction: BackendTransaction = Object.assign(batch, {
      async get(collection: string, id: string) {
        const data = await get(collection, id);
        seen.set(`${collection}/${id}`, { collection, id, version: data && versionOf(data) });
        return data;
      },
    });
    const result = await work(transaction);
    if (writes.length > 0) await send(writes, [...seen.values()]);
    return result;
  };

  return {
    get,

    async query(query) {
      const { documents } = await request("query", toWire(query), { persistMs: readMs });
      return documents.map(({ id, data }) => ({ id, data: decodeFields(data) }));
    },

    async count(collection, filters) {
      const body = { collection, ...(filters ? { filters: filters.map(toWireFilter) } : {}) };
      const { count } = await request("count", body, { persistMs: readMs });
      return count;
    },

    listen: (query, onSnapshot, onError, options) =>
      listenQuery(connection, pending, toWire(query), onSnapshot, onError, options),

    listenDocument: (collection, id, onSnapshot, onError, options) => {
      const query: Query = { collection, filters: [{ field: DOCUMENT_ID, operator: "==", value: id }] };
      return listenQuery(
        connection,
        pending,
        query,
        ({ documents, fromCache, hasPendingWrites }) =>
          onSnapshot({ id, data: documents[0]?.data ?? null, fromCache, hasPendingWrites }),
        onError,
        options,
      );
    },

    async write(fill) {
      const { batch, writes } = collectWrites();
      fill(batch);
      if (writes.length === 0) throw new BackendError("invalid-argument", "No hay cambios para guardar.");
      return send(writes);
    },

    async transaction(work) {
      for (let attempts = 1; ; attempts += 1) {
        try {
          return await attempt(work);
        } catch (error) {
          const lostRace = error instanceof BackendError && error.code === "aborted";
          if (!lostRace || attempts === TRANSACTION_ATTEMPTS) throw error;
          await delay(Math.random() * 50 * 2 ** attempts);
        }
      }
    },

    newId,
  };
}

function collectWrites(): { batch: WriteBatch; writes: Write[] } {
  const writes: Write[] = [];
  const add = (type: "create" | "set" | "merge" | "update") => {
    return (collection: string, id: string, data: WriteFields): WriteBatch => {
      writes.push({ type, collection, id, data: encodeFields(data) });
      return batch;
    };
  };
  const batch: WriteBatch = {
    create: add("create"),
    set: add("set"),
    merge: add("merge"),
    update: add("update"),
    delete(collection, id) {
      writes.push({ type: "delete", collection, id });
      return batch;
    },
  };
  return { batch, writes };
}

function toWire({ collection, filters, orderBy, limit, startAfter }: BackendQuery): Query {
  const query: Query = { collection };
  if (filters) query.filters = filters.map(toWireFilter);
  if (orderBy) query.orderBy = { field: orderBy.field, direction: orderBy.direction ?? "asc" };
  if (limit !== undefined) query.limit = limit;
  if (startAfter) query.startAfter = positionOf(startAfter, orderBy?.field ?? DOCUMENT_ID);
  return query;
}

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
  while (letters.length < 20) {
    for (const byte of crypto.getRandomValues(new Uint8Array(24))) {
      // Four times all letters fit into a byte; what lies above would favour the first ones.
      if (byte < ID_LETTERS.length * 4) letters.push(ID_LETTERS.charAt(byte % ID_LETTERS.length));
    }
  }
  return letters.slice(0, 20).join("");
}
