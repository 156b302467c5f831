import type { Statement } from "./figures";
import type { DocumentStore, Reader, Transaction } from "./transaction";

/** What a store or a transaction can read, as a plain object. */
export function readingsOf(reader: Reader): Reader {
  return {
    get: (collection, id) => reader.get(collection, id),
    getMany: (collection, ids) => reader.getMany(collection, ids),
    query: (query) => reader.query(query),
    count: (collection, filters) => reader.count(collection, filters),
  };
}

/** A transaction as a plain object, for those who lay something of their own over it. */
export function passOn(tx: Transaction): Transaction {
  return {
    project: tx.project,
    moment: tx.moment,
    now: tx.now,
    readAhead: (needs) => tx.readAhead(needs),
    ...readingsOf(tx),
    create: (collection, id, data) => tx.create(collection, id, data),
    set: (collection, id, data) => tx.set(collection, id, data),
    merge: (collection, id, data) => tx.merge(collection, id, data),
    update: (collection, id, data) => tx.update(collection, id, data),
    delete: (collection, id) => tx.delete(collection, id),
  };
}

/** The same store, and how many documents and figures have been read through it outside of transactions. */
export function countingReadings(store: DocumentStore): {
  store: DocumentStore;
  documentsRead: () => number;
} {
  let read = 0;
  const count = async <Found>(reading: Promise<Found>, size: (found: Found) => number): Promise<Found> => {
    const found = await reading;
    read += size(found);
    return found;
  };
  return {
    documentsRead: () => read,
    store: {
      ...readingsOf(store),
      project: store.project,
      getMany: (collection, ids) => count(store.getMany(collection, ids), ({ size }) => size),
      query: (query) => count(store.query(query), ({ length }) => length),
      figures: <Row>(statement: Statement) => count(store.figures<Row>(statement), ({ length }) => length),
      commit: (work, needs) => store.commit(work, needs),
    },
  };
}
