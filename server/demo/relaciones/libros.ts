import type { Coleccion, Colecciones } from "#domain/colecciones";
import type { DocumentRecord } from "#domain/documents";
import { comoRegistro } from "#domain/registro";
import type { Reader } from "../../documents/transaction";

/** The records of a company, each collection read once. Nobody may write meanwhile. */
export class Libros {
  readonly #reader: Reader;
  readonly #leidos = new Map<string, Promise<DocumentRecord[]>>();

  constructor(reader: Reader) {
    this.#reader = reader;
  }

  documentos<C extends Coleccion>(collection: C): Promise<DocumentRecord<Colecciones[C]>[]>;
  documentos(collection: string): Promise<DocumentRecord[]> {
    let leidos = this.#leidos.get(collection);
    if (!leidos) {
      leidos = this.#reader.query({ collection });
      this.#leidos.set(collection, leidos);
    }
    return leidos;
  }

  async todos<C extends Coleccion>(collection: C): Promise<(Colecciones[C] & { id: string })[]> {
    return (await this.documentos(collection)).map(({ id, data }) => comoRegistro(id, data));
  }

  async porId<C extends Coleccion>(collection: C): Promise<Map<string, Colecciones[C] & { id: string }>> {
    return new Map((await this.todos(collection)).map((registro) => [registro.id, registro]));
  }

  async ids(collection: Coleccion): Promise<Set<string>> {
    return new Set((await this.documentos(collection)).map(({ id }) => id));
  }
}

/** A relation between the records of a company: every place where it is broken, as a sentence. */
export type Relacion = (libros: Libros) => Promise<string[]>;

/** Both as numbers with at most six decimals: sums of decimals drift. */
export function iguales(uno: number, otro: number): boolean {
  return Math.abs(uno - otro) < 1e-6;
}
