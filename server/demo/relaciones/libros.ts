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

  documentos(collection: string): Promise<DocumentRecord[]> {
    let leidos = this.#leidos.get(collection);
    if (!leidos) {
      leidos = this.#reader.query({ collection });
      this.#leidos.set(collection, leidos);
    }
    return leidos;
  }

  async todos<Registro extends object>(collection: string): Promise<(Registro & { id: string })[]> {
    return (await this.documentos(collection)).map(({ id, data }) => comoRegistro<Registro>(id, data));
  }

  async porId<Registro extends object>(collection: string): Promise<Map<string, Registro & { id: string }>> {
    return new Map((await this.todos<Registro>(collection)).map((registro) => [registro.id, registro]));
  }

  async ids(collection: string): Promise<Set<string>> {
    return new Set((await this.documentos(collection)).map(({ id }) => id));
  }
}

/** A relation between the records of a company: every place where it is broken, as a sentence. */
export type Relacion = (libros: Libros) => Promise<string[]>;

/** Both as numbers with at most six decimals: sums of decimals drift. */
export function iguales(uno: number, otro: number): boolean {
  return Math.abs(uno - otro) < 1e-6;
}
