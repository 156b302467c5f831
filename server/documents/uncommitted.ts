import type { JsonFields } from "./applyWrite";

/** A document by id; null: there is none. */
export type States = Map<string, JsonFields | null>;

/**
 * What is known of the project's documents as long as nobody else writes to it: those that were read, and those
 * written by transactions that the database may not show yet.
 */
export class Uncommitted {
  readonly #read = new Map<string, States>();
  readonly #written = new Map<string, States>();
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

  remember(collection: string, id: string, data: JsonFields | null): void {
    put(this.#read, collection, id, data);
  }

  write(collection: string, id: string, data: JsonFields | null): void {
    put(this.#written, collection, id, data);
  }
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
