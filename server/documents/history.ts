import type { CollectionName, FilterOf, QueryOf, StoredIn } from "#domain/colecciones";
import type { DocumentRecord, Fields } from "#domain/documents";
import type { Filter, Project, Query } from "#domain/protocol";
import type { JsonFields } from "./applyWrite";
import { STREAM_DOCUMENT } from "./ordersStream";
import { RawReader } from "./rawReader";
import type { DocumentStore, Transaction } from "./transaction";
import { TransactionGroup } from "./transactionGroup";
import { Uncommitted } from "./uncommitted";
import type { WorkingCopy } from "./workingCopy";

/**
 * The past of a company that begins with one. Its transactions are those of any project, but they run in memory, on an
 * empty project of their own, and at times that the writer chooses: a project that is in use can't go back in time, for
 * its devices would never hear of what is written there. `ProjectStore.adopt` makes it the present of a project.
 */
export class History implements DocumentStore {
  readonly project: Project;
  /** Epoch ms: when the next transaction takes place, unless the last one was later. */
  now = 0;
  readonly #group: TransactionGroup;
  #last: Promise<unknown> = Promise.resolve();

  constructor(project: Project) {
    this.project = project;
    const nothing = new RawReader(project, async () => ({ rows: [] }));
    const stream = { streamId: "history", firstAvailableSequence: 1, lastSequence: 0 };
    const before = { moment: 0, position: 0, shown: 0, stream, known: new Uncommitted() };
    this.#group = new TransactionGroup(project, before, nothing, () => this.now);
  }

  /** As they stand at the end. */
  get documents(): { collection: string; id: string; data: JsonFields }[] {
    return this.#group.documents.flatMap(({ collection, id, data }) =>
      data && collection !== STREAM_DOCUMENT.collection ? [{ collection, id, data }] : [],
    );
  }

  commit<Result>(work: (transaction: Transaction) => Promise<Result>): Promise<Result> {
    const result = this.#last.then(() => this.#run(work));
    this.#last = result.catch(() => undefined);
    return result;
  }

  async #run<Result>(work: (transaction: Transaction) => Promise<Result>): Promise<Result> {
    const result = await this.#group.run(work);
    // Nobody has followed what happened here, and nobody will.
    this.#group.journal.length = 0;
    this.#group.committed.length = 0;
    return result;
  }

  get<C extends string>(collection: CollectionName<C>, id: string): Promise<StoredIn<C> | null>;
  get(collection: string, id: string): Promise<Fields | null> {
    return this.commit((tx) => tx.get(collection, id));
  }

  getMany<C extends string>(
    collection: CollectionName<C>,
    ids: Iterable<string>,
  ): Promise<Map<string, StoredIn<C>>>;
  getMany(collection: string, ids: Iterable<string>): Promise<Map<string, Fields>> {
    return this.commit((tx) => tx.getMany(collection, ids));
  }

  query<C extends string>(query: QueryOf<C>): Promise<DocumentRecord<StoredIn<C>>[]>;
  query(query: Query): Promise<DocumentRecord[]> {
    return this.commit((tx) => tx.query(query));
  }

  count<C extends string>(collection: CollectionName<C>, filters?: FilterOf<C>[]): Promise<number>;
  count(collection: string, filters?: Filter[]): Promise<number> {
    return this.commit((tx) => tx.count(collection, filters));
  }

  async figures(): Promise<never> {
    throw new Error("A history lies in no database that could work out figures.");
  }
}

/** Everything goes that the history doesn't know. Devices that follow the project hear of both. */
export async function adoptHistory(copy: WorkingCopy, history: History): Promise<void> {
  for (const collection of await copy.collections()) {
    if (collection === STREAM_DOCUMENT.collection) continue;
    for (const { id } of await copy.query({ collection })) copy.delete(collection, id);
  }
  for (const { collection, id, data } of history.documents) copy.restore(collection, id, data);
}
