import type { Query } from "#domain/protocol";
import type { JsonFields } from "./applyWrite";
import type { StoredVersion } from "./rawReader";

/** A document by id; null: there is none. */
export type States = Map<string, JsonFields | null>;

/**
 * What is known of the project's documents as long as nobody else writes to it: those that were read, and those
 * written by transactions that the database may not show yet.
 */
export class Uncommitted {
  readonly #read = new Map<string, States>();
  readonly #written = new Map<string, States>();
  /** What the database answered to searches that were made ahead. Only what was written since stands above. */
  readonly #found = new Map<string, readonly StoredVersion[]>();
  #former: Uncommitted | null = null;

  /** For the group that follows. What neither of two groups has needed is forgotten. */
  next(): Uncommitted {
    this.#former = null;
    const next = new Uncommitted();
    next.#former = this;
    return next;
  }

  get(collection: string, id: string): JsonFields | null | undefined {
    const written = this.#written.get(collection)?.get(id);
    const known = written === undefined ? this.#read.get(collection)?.get(id) : written;
    if (known !== undefined || !this.#former) return known;
    const before = this.#former.get(collection, id);
    if (before !== undefined) this.remember(collection, id, before);
    return before;
  }

  written(collection: string): States {
    const before = this.#former?.written(collection) ?? [];
    return new Map([...before, ...(this.#written.get(collection) ?? [])]);
  }

  /** Those that were written to. */
  collections(): Set<string> {
    return new Set([...(this.#former?.collections() ?? []), ...this.#written.keys()]);
  }

  /** The answer of the database to a whole search that was made ahead. */
  found(query: Query): readonly StoredVersion[] | undefined {
    return this.#found.size === 0 ? undefined : this.#found.get(keyOf(query));
  }

  rememberFound(query: Query, documents: readonly StoredVersion[]): void {
    this.#found.set(keyOf(query), documents);
  }

  remember(collection: string, id: string, data: JsonFields | null): void {
    put(this.#read, collection, id, data);
  }

  write(collection: string, id: string, data: JsonFields | null): void {
    put(this.#written, collection, id, data);
  }
}

function keyOf({ collection, filters, orderBy, limit, startAfter }: Query): string {
  return JSON.stringify([collection, filters, orderBy, limit, startAfter]);
}

function put(
  collections: Map<string, States>,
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
