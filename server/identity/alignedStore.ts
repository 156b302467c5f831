import { passOn, readingsOf } from "../documents/passOn";
import type { DocumentStore, Transaction } from "../documents/transaction";
import { alignSignInEntries } from "./signInEntries";

/** The store of a project, in which no transaction can leave a profile and its way to sign in apart. */
export function keepingSignInEntries(store: DocumentStore, loginDomain: string): DocumentStore {
  return {
    project: store.project,
    ...readingsOf(store),
    figures: (statement) => store.figures(statement),
    commit: (work, needs) =>
      store.commit(async (tx) => {
        const people = new Set<string>();
        const result = await work(noting(tx, people));
        await alignSignInEntries(tx, people, loginDomain);
        return result;
      }, needs),
  };
}

/** Notes whose profile or link is written. */
function noting(tx: Transaction, people: Set<string>): Transaction {
  const note = (collection: string, id: string) => {
    if (collection === "usuarios" || collection === "usuarios_secretos") people.add(id);
  };
  return {
    ...passOn(tx),
    create(collection, id, data) {
      note(collection, id);
      tx.create(collection, id, data);
    },
    set(collection, id, data) {
      note(collection, id);
      tx.set(collection, id, data);
    },
    merge(collection, id, data) {
      note(collection, id);
      tx.merge(collection, id, data);
    },
    update(collection, id, data) {
      note(collection, id);
      tx.update(collection, id, data);
    },
    delete(collection, id) {
      note(collection, id);
      tx.delete(collection, id);
    },
  };
}
