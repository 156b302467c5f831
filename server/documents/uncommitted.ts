import type { JsonFields } from "./applyWrite";

/** A document by id; null: there is none. */
export type States = Map<string, JsonFields | null>;

/**
 * What is known of the project's documents while this copy alone may write: those that were read, and those written
 * by transactions that the database does not show yet.
 */
export class Uncommitted {
  readonly #read = new Map<string, States>();
  readonly #written = new Map<string, States>();

  get(collection: string, id: string): JsonFields | null | undefined {
    const written = this.#written.get(collection)?.get(id);
    return written === undefined ? this.#read.get(collection)?.get(id) : written;
  }

  written(collection: string): ReadonlyMap<string, JsonFields | null> {
    return this.#written.get(collection) ?? new Map();
  }

  /** Those that were written to. */
  collections(): Iterable<string> {
    return this.#written.keys();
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
