import type { Client } from "pg";
import type { Colecciones } from "#domain/colecciones";
import type { Fields } from "#domain/documents";
import type { DirectorioDeAportes } from "#domain/kpi/resumenes/aporte";
import {
  directorioDeAportes,
  type ListasDeEmpresa,
  nombresDe,
  rasgosDe,
} from "#domain/kpi/resumenes/directorio";
import { comoRegistro } from "#domain/registro";
import type { DocumentStore } from "../documents/transaction";
import type { Changes } from "./changes";

/** The lists that contributions rest on, by collection. */
export const LISTS = {
  clientes: "clientes",
  usuarios: "usuarios",
  productos: "productos",
  zonas_distribucion: "zonas",
} as const satisfies Record<string, keyof ListasDeEmpresa>;

type ListCollection = keyof typeof LISTS;
const COLLECTIONS = Object.keys(LISTS) as ListCollection[];

/** Whose contributions a change of the lists has made wrong: those of records that know one of these names. */
export interface Affected {
  /** Orders may lie in another zone now. */
  zones: boolean;
  names: { [Collection in ListCollection]: string[] };
}

/** What the contributions that are stored have read of a record. */
interface Entry {
  collection: ListCollection;
  id: string;
  traits: string;
  names: string[];
}

/** The company's lists in memory. Reading thousands of clients after each sale would cost more than all the rest. */
export class Directory {
  readonly #store: DocumentStore;
  readonly #lists = new Map<ListCollection, Map<string, Fields>>();
  #current: DirectorioDeAportes | null = null;

  constructor(store: DocumentStore) {
    this.#store = store;
  }

  async load(): Promise<void> {
    for (const collection of COLLECTIONS) {
      const documents = await this.#store.query({ collection });
      this.#lists.set(collection, new Map(documents.map(({ id, data }) => [id, data])));
    }
    this.#current = null;
  }

  get current(): DirectorioDeAportes {
    this.#current ??= directorioDeAportes({
      clientes: this.#records("clientes"),
      usuarios: this.#records("usuarios"),
      productos: this.#records("productos"),
      zonas: this.#records("zonas_distribucion"),
    });
    return this.#current;
  }

  /** Notes everything as it is: for contributions that are all made from it. */
  async begin(session: Client): Promise<void> {
    await this.load();
    await session.query("DELETE FROM kpi_directory");
    for (const [collection, documents] of this.#lists) {
      await store(
        session,
        [...documents].map(([id, data]) => entryOf(collection, id, data)),
      );
    }
  }

  /** Takes changed documents in. Most changes are none to a contribution: then nothing is worked out anew. */
  async take(session: Client, changes: Changes): Promise<Affected> {
    const names = { clientes: [], usuarios: [], productos: [], zonas_distribucion: [] };
    const affected: Affected = { zones: false, names };
    for (const collection of COLLECTIONS) {
      const ids = [...(changes.get(collection) ?? [])];
      if (ids.length === 0) continue;
      const documents = await this.#store.getMany(collection, ids);
      const { rows } = await session.query<Entry>(
        "SELECT collection, id, traits, names FROM kpi_directory WHERE collection = $1 AND id = ANY($2)",
        [collection, ids],
      );
      const earlier = new Map(rows.map((entry) => [entry.id, entry]));
      const present = new Map([...documents].map(([id, data]) => [id, entryOf(collection, id, data)]));
      const different = ids.filter((id) => earlier.get(id)?.traits !== present.get(id)?.traits);
      if (different.length === 0) continue;

      affected.zones ||= collection === "zonas_distribucion";
      for (const id of different) {
        affected.names[collection].push(...(earlier.get(id)?.names ?? []), ...(present.get(id)?.names ?? []));
        const data = documents.get(id);
        if (data) this.#lists.get(collection)?.set(id, data);
        else this.#lists.get(collection)?.delete(id);
      }
      this.#current = null;
      await session.query("DELETE FROM kpi_directory WHERE collection = $1 AND id = ANY($2)", [
        collection,
        different,
      ]);
      await store(
        session,
        different.flatMap((id) => present.get(id) ?? []),
      );
    }
    return affected;
  }

  /** By id: of two clients under one name the later counts, whenever either was entered. */
  #records<C extends ListCollection>(collection: C): (Colecciones[C] & { id: string })[];
  #records(collection: ListCollection): { id: string }[] {
    return [...(this.#lists.get(collection) ?? [])]
      .sort(([a], [b]) => (a < b ? -1 : 1))
      .map(([id, data]) => comoRegistro(id, data));
  }
}

function entryOf(collection: ListCollection, id: string, data: Fields): Entry {
  const record = { ...data, id };
  const list = LISTS[collection];
  return { collection, id, traits: rasgosDe(list, record), names: nombresDe(list, record) };
}

async function store(session: Client, entries: readonly Entry[]): Promise<void> {
  await session.query(
    "INSERT INTO kpi_directory SELECT * FROM jsonb_populate_recordset(NULL::kpi_directory, $1)",
    [JSON.stringify(entries)],
  );
}
