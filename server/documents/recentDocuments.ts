import type { JsonFields } from "./applyWrite";

/** A document by id; null: there is none. */
export type States = Map<string, JsonFields | null>;

export type StatesByCollection = Map<string, States>;

/** So many that were asked for last are kept at least, and twice as many at most. */
const KEPT = 5_000;

/** Documents as the database shows them. Those that nobody has asked for in a long time are forgotten. */
export class RecentDocuments {
  #recent: StatesByCollection = new Map();
  #older: StatesByCollection = new Map();
  #count = 0;
  readonly #kept: number;

  constructor(kept = KEPT) {
    this.#kept = kept;
  }

  get(collection: string, id: string): JsonFields | null | undefined {
    const recent = this.#recent.get(collection)?.get(id);
    if (recent !== undefined) return recent;
    const older = this.#older.get(collection)?.get(id);
    if (older !== undefined) this.put(collection, id, older);
    return older;
  }

  /** It was written to. A new one is kept once somebody has read it: most are not read again soon. */
  change(collection: string, id: string, data: JsonFields | null): void {
    for (const documents of [this.#recent, this.#older]) {
      const states = documents.get(collection);
      const before = states?.get(id);
      if (before) states?.set(id, data);
      else if (before === null) states?.delete(id);
    }
  }

  put(collection: string, id: string, data: JsonFields | null): void {
    if (this.#count >= this.#kept) {
      this.#older = this.#recent;
      this.#recent = new Map();
      this.#count = 0;
    }
    this.#count += 1;
    putState(this.#recent, collection, id, data);
  }
}

export function putState(
  collections: StatesByCollection,
  collection: string,
  id: string,
  data: JsonFields | null,
): void {
  let states = collections.get(collection);
  if (!states) {
    states = new Map();
    collections.set(collection, states);
  }
  states.set(id, data);
}
