import type { Transaction } from "./transaction";

/** A transaction as a plain object, for those who lay something of their own over it. */
export function passOn(tx: Transaction): Transaction {
  return {
    project: tx.project,
    moment: tx.moment,
    now: tx.now,
    readAhead: (needs) => tx.readAhead(needs),
    get: (collection, id) => tx.get(collection, id),
    getMany: (collection, ids) => tx.getMany(collection, ids),
    query: (query) => tx.query(query),
    count: (collection, filters) => tx.count(collection, filters),
    create: (collection, id, data) => tx.create(collection, id, data),
    set: (collection, id, data) => tx.set(collection, id, data),
    merge: (collection, id, data) => tx.merge(collection, id, data),
    update: (collection, id, data) => tx.update(collection, id, data),
    delete: (collection, id) => tx.delete(collection, id),
  };
}
