import type { Coleccion } from "#domain/colecciones";
import type { Query } from "#domain/protocol";
import type { CommittedTransaction } from "./changeEvents";
import type { Journal } from "./journal";
import { matchesQuery, sortResult } from "./matchQuery";
import type { StoredReader, StoredVersion } from "./rawReader";
import type { PlacedResult } from "./store";

/** Small ones that many functions read and few change. */
const KEPT: readonly Coleccion[] = [
  "configuracion",
  "roles",
  "usuarios",
  "secuencias",
  "inventario_bodegas",
  "tesoreria_cuentas",
  "fidelizacion_programas",
  "ofertas",
  "pos_cajas",
  "pos_catalogo",
  "pos_ofertas",
  "cartera_config",
];

/**
 * Collections that are kept in memory whole, for transactions. The journal brings them every change, of whatever copy
 * of the server. Each is read from the database when it is first asked for.
 */
export class KeptCollections {
  readonly #journal: Journal;
  readonly #collections: Map<string, KeptCollection>;
  readonly #unfollow: () => void;

  constructor(journal: Journal, read: (query: Query) => Promise<PlacedResult>) {
    this.#journal = journal;
    this.#collections = new Map(
      KEPT.map((collection) => [collection, new KeptCollection(() => read({ collection }))]),
    );
    this.#unfollow = journal.follow({
      onTransaction: (transaction) => this.#take(transaction),
      onGap: () => {
        for (const kept of this.#collections.values()) kept.forget();
      },
    });
  }

  close(): void {
    this.#unfollow();
  }

  /**
   * Reads from memory what is known there up to the transaction `position` at least, and all else through `reader`: as
   * with the database, a reader may see later transactions, but must miss none before.
   */
  readerFrom(position: number, reader: StoredReader): StoredReader {
    const known = (collection: string) =>
      this.#collections.get(collection)?.documentsAt(position, this.#journal.position) ?? null;
    return {
      getMany: async (collection, ids) => {
        const documents = known(collection);
        if (!documents) return reader.getMany(collection, ids);
        return ids.flatMap((id) => documents.get(id) ?? []);
      },
      getEach: async (wanted) => {
        const found = new Map<string, StoredVersion[]>();
        const others = new Map<string, readonly string[]>();
        for (const [collection, ids] of wanted) {
          const documents = known(collection);
          if (documents)
            found.set(
              collection,
              ids.flatMap((id) => documents.get(id) ?? []),
            );
          else others.set(collection, ids);
        }
        return others.size === 0 ? found : new Map([...found, ...(await reader.getEach(others))]);
      },
      query: async (query) => {
        const documents = known(query.collection);
        return documents ? search(documents, query) : reader.query(query);
      },
      count: async (collection, filters, except = []) => {
        const documents = known(collection);
        if (!documents) return reader.count(collection, filters, except);
        const left = new Set(except);
        return search(documents, { collection, filters }).filter(({ id }) => !left.has(id)).length;
      },
      collections: () => reader.collections(),
    };
  }

  #take({ position, changes }: CommittedTransaction): void {
    for (const { collection, id, data } of changes) {
      this.#collections.get(collection)?.take({ id, data, position });
    }
  }
}

type Documents = ReadonlyMap<string, StoredVersion>;

interface KeptChange {
  id: string;
  /** Null: deleted. */
  data: StoredVersion["data"] | null;
  position: number;
}

class KeptCollection {
  readonly #read: () => Promise<PlacedResult>;
  #documents: Map<string, StoredVersion> | null = null;
  /** The transactions up to this one were inside when it was read. */
  #position = 0;
  /** What is passed on while it is being read. */
  #backlog: KeptChange[] | null = null;

  constructor(read: () => Promise<PlacedResult>) {
    this.#read = read;
  }

  /** Null: it is not known up to there. `passedOn` is how far the journal has come. */
  documentsAt(position: number, passedOn: number): Documents | null {
    if (!this.#documents) this.#load();
    return Math.max(passedOn, this.#position) >= position ? this.#documents : null;
  }

  take(change: KeptChange): void {
    this.#backlog?.push(change);
    if (!this.#documents || change.position <= this.#position) return;
    const { id, data, position } = change;
    if (data) this.#documents.set(id, { id, data, position });
    else this.#documents.delete(id);
  }

  forget(): void {
    this.#documents = null;
    // What is being read now may lack what was missed.
    this.#backlog = null;
  }

  #load(): void {
    if (this.#backlog) return;
    const backlog: KeptChange[] = [];
    this.#backlog = backlog;
    this.#read().then(
      ({ position, documents }) => {
        if (this.#backlog !== backlog) return;
        this.#backlog = null;
        this.#position = position;
        this.#documents = new Map(documents.map((document) => [document.id, document]));
        for (const change of backlog) this.take(change);
      },
      // The next one who needs it tries again.
      () => {
        if (this.#backlog === backlog) this.#backlog = null;
      },
    );
  }
}

function search(documents: Documents, query: Query): StoredVersion[] {
  const found = [...documents.values()].filter((document) => matchesQuery(query, document));
  sortResult(query, found);
  return found.slice(0, query.limit);
}
