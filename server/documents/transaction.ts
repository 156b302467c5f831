import type { Coleccion, CollectionName, FilterOf, QueryOf, StoredIn, WrittenTo } from "#domain/colecciones";
import type { DocumentRecord } from "#domain/documents";
import type { Project, Query } from "#domain/protocol";
import type { TiempoDeVersion } from "#domain/tiempo";
import type { Statement } from "./figures";

export interface Reader {
  get<C extends string>(collection: CollectionName<C>, id: string): Promise<StoredIn<C> | null>;
  /** The documents that exist, by id. */
  getMany<C extends string>(
    collection: CollectionName<C>,
    ids: Iterable<string>,
  ): Promise<Map<string, StoredIn<C>>>;
  query<C extends string>(query: QueryOf<C>): Promise<DocumentRecord<StoredIn<C>>[]>;
  count<C extends string>(collection: CollectionName<C>, filters?: FilterOf<C>[]): Promise<number>;
}

/** Sums, ages and ranks over many documents, worked out where they lie. */
export interface Figures {
  /**
   * The rows of a statement on the stored documents, all of one moment. Not for what a transaction decides by: it
   * would miss what the transactions before it are just storing.
   */
  figures<Row>(statement: Statement): Promise<Row[]>;
}

/**
 * One transaction on the documents of a project. Writes are gathered and stored together at its end, with their
 * versions and change events; reads see what the transaction has written so far. Transactions of a project run
 * one after another, so what was read cannot change before the end.
 */
export interface Transaction extends Reader {
  readonly project: Project;
  /** Reads in one go what is going to be asked for, when that only became known now. */
  readAhead(needs: readonly Need[]): Promise<void>;
  /** The version of everything this transaction writes: epoch ms, greater than that of any transaction before it. */
  readonly moment: TiempoDeVersion;
  /** The time by the clock: for days, hours and limits. */
  readonly now: number;
  /** Refuses with `already-exists` when the document is there. */
  create<C extends string, Data extends object>(
    collection: CollectionName<C>,
    id: string,
    data: WrittenTo<C, Data>,
  ): void;
  set<C extends string, Data extends object>(
    collection: CollectionName<C>,
    id: string,
    data: WrittenTo<C, Data>,
  ): void;
  merge<C extends string, Data extends object>(
    collection: CollectionName<C>,
    id: string,
    data: WrittenTo<C, Data>,
  ): void;
  /** Field names are paths. Refuses with `not-found` when the document is missing. */
  update<C extends string, Data extends object>(
    collection: CollectionName<C>,
    id: string,
    data: WrittenTo<C, Data>,
  ): void;
  delete<C extends string>(collection: CollectionName<C>, id: string): void;
}

/** Documents by their ids, those that are not empty, or all that a search finds. */
export type Need = { [C in Coleccion]: Named<C> | Searched<QueryOf<C>> }[Coleccion];

/** The same of a collection that is only known when the program runs. */
export type AnyNeed = Named<string> | Searched<Query>;

interface Named<Name extends string> {
  collection: Name;
  ids: readonly (string | undefined)[];
}

type Searched<Whole extends Query> = Pick<Whole, "collection" | "filters" | "orderBy">;

/** The documents of one project: the only door to them, for functions, direct writes and jobs alike. */
export interface DocumentStore extends Reader, Figures {
  readonly project: Project;
  /**
   * Runs `work` in a transaction and stores its writes durably before it answers; a failure of `work` leaves
   * nothing behind. `work` may run again when the database was lost half-way: it must have no effect outside.
   *
   * What `work` is going to read can be named in `needs`. It is then read in one go, together with what the others in
   * line need, and nobody waits while `work` asks for it piece by piece. Naming too much or too little changes nothing
   * but the time that it takes.
   */
  commit<Result>(
    work: (transaction: Transaction) => Promise<Result>,
    needs?: readonly AnyNeed[],
  ): Promise<Result>;
}
