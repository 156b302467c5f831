import { enCifras } from "#domain/numero";
import type { Query } from "#domain/protocol";
import { Refusal } from "../refusal";

/** Nobody can use more at once. A few who asked for all orders together would end the server for everybody. */
const MOST_DOCUMENTS = 5000;

/** Reads what a page asks for, and refuses what would be too much for the page and for everybody else. */
export async function readBounded<Result>(
  query: Query,
  read: (bounded: Query) => Promise<Result>,
  documentsOf: (result: Result) => readonly unknown[],
): Promise<Result> {
  const limit = Math.min(query.limit ?? Number.POSITIVE_INFINITY, MOST_DOCUMENTS + 1);
  const result = await read({ ...query, limit });
  if (documentsOf(result).length <= MOST_DOCUMENTS) return result;
  throw new Refusal(
    "resource-exhausted",
    `Hay más de ${enCifras(MOST_DOCUMENTS)} registros. Elige un periodo más corto o busca algo más preciso.`,
  );
}
