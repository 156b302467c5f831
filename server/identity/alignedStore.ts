import { passOn, readingsOf } from "../documents/passOn";
import type { DocumentStore, Transaction } from "../documents/transaction";
import { anotarEncargos } from "../steps/loQueDeja";
import { alignSignInEntries } from "./signInEntries";

/**
 * The store of a project, in which no transaction can leave a profile, its way to sign in and what its person can be given
 * to do apart.
 */
export function keepingPeopleInStep(store: DocumentStore, loginDomain: string): DocumentStore {
  return {
    project: store.project,
    ...readingsOf(store),
    figures: (statement) => store.figures(statement),
    commit: (work, needs) =>
      store.commit(async (tx) => {
        const [people, roles] = [new Set<string>(), new Set<string>()];
        const result = await work(noting(tx, people, roles));
        await alignSignInEntries(tx, people, loginDomain);
        await anotarEncargos(tx, people, roles);
        return result;
      }, needs),
  };
}

/** Notes whose profile or link is written, and which roles. */
function noting(tx: Transaction, people: Set<string>, roles: Set<string>): Transaction {
  const note = (collection: string, id: string) => {
    if (collection === "usuarios" || collection === "usuarios_secretos") people.add(id);
    if (collection === "roles") roles.add(id);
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
