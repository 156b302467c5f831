import { passOn } from "../documents/passOn";
import type { DocumentStore, Transaction } from "../documents/transaction";
import { alignSignInEntries } from "./signInEntries";

/** The store of a project, in which no transaction can leave a profile and its way to sign in apart. */
export function keepingSignInEntries(store: DocumentStore, loginDomain: string): DocumentStore {
  return {
    project: store.project,
    get: (collection, id) => store.get(collection, id),
    getMany: (collection, ids) => store.getMany(collection, ids),
    query: (query) => store.query(query),
    count: (collection, filters) => store.count(collection, filters),
    commit: (work) =>
      store.commit(async (tx) => {
        const people = new Set<string>();
        const result = await work(noting(tx, people));
        await alignSignInEntries(tx, people, loginDomain);
        return result;
      }),
  };
}

/** Notes whose profile or link is written. */
function noting(tx: Transaction, people: Set<string>): Transaction {
  const note = (collection: string, id: string) => {
    if (collection === "usuarios" || collection === "usuarios_secretos") people.add(id);
  };
  const plain = passOn(tx);
  return {
    ...plain,
    create: (collection, id, data) => {
      note(collection, id);
      plain.create(collection, id, data);
    },
    set: (collection, id, data) => {
      note(collection, id);
      plain.set(collection, id, data);
    },
    merge: (collection, id, data) => {
      note(collection, id);
      plain.merge(collection, id, data);
    },
    update: (collection, id, data) => {
      note(collection, id);
      plain.update(collection, id, data);
    },
    delete: (collection, id) => {
      note(collection, id);
      plain.delete(collection, id);
    },
  };
}
