import type { Query } from "#domain/protocol";
import type { JsonFields } from "./applyWrite";
import { queryKey } from "./matchQuery";
import type { StoredVersion } from "./rawReader";
import { putState, RecentDocuments, type States, type StatesByCollection } from "./recentDocuments";

/**
 * What is known of the project's documents as long as nobody else writes to it: those that were read lately, and those
 * written by transactions that the database may not show yet.
 */
export class Uncommitted {
  readonly #stored: RecentDocuments;
  readonly #written: StatesByCollection = new Map();
  /** What the database answered to searches that were made ahead. Only what was written since stands above. */
  readonly #found = new Map<string, readonly StoredVersion[]>();
  #former: Uncommitted | null = null;
  /** The database shows all that was written here. What is still read for this group comes too late. */
  #isOver = false;

  constructor(stored = new RecentDocuments()) {
    this.#stored = stored;
  }

  /** For the group that follows. The one before this is stored by now. */
  next(): Uncommitted {
    if (this.#former) this.#former.#end();
    this.#former = null;
    const next = new Uncommitted(this.#stored);
    next.#former = this;
    return next;
  }

  #end(): void {
    this.#isOver = true;
    for (const [collection, states] of this.#written) {
      for (const [id, data] of states) this.#stored.change(collection, id, data);
    }
  }

  get(collection: string, id: string): JsonFields | null | undefined {
    const written = this.#written.get(collection)?.get(id);
    if (written !== undefined) return written;
    return this.#former ? this.#former.get(collection, id) : this.#stored.get(collection, id);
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
    return this.#found.size === 0 ? undefined : this.#found.get(queryKey(query));
  }

  rememberFound(query: Query, documents: readonly StoredVersion[]): void {
    this.#found.set(queryKey(query), documents);
  }

  /** What the database shows. */
  remember(collection: string, id: string, data: JsonFields | null): void {
    if (!this.#isOver) this.#stored.put(collection, id, data);
  }

  write(collection: string, id: string, data: JsonFields | null): void {
    putState(this.#written, collection, id, data);
  }
}
