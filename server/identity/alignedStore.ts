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
  const noted =
    <Rest extends unknown[]>(write: (collection: string, id: string, ...rest: Rest) => void) =>
    (collection: string, id: string, ...rest: Rest) => {
      if (collection === "usuarios" || collection === "usuarios_secretos") people.add(id);
      write(collection, id, ...rest);
    };
  const plain = passOn(tx);
  return {
    ...plain,
    create: noted(plain.create),
    set: noted(plain.set),
    merge: noted(plain.merge),
    update: noted(plain.update),
    delete: noted(plain.delete),
  };
}
