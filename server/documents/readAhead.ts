/*
 * Fills `known` before anybody asks for the needs one by one. A need without ids becomes a query
 * of its own, while wanted ids are gathered by collection and read with a single `getEach`. All
 * reads run side by side, and one that fails leaves its part of `known` unfilled without stopping
 * the others.
 */
import type { WantedIds } from "./querySql";
import type { StoredReader } from "./rawReader";
import type { AnyNeed } from "./transaction";
import type { Uncommitted } from "./uncommitted";

/** Reads in one go what is going to be asked for. Whoever needs what can't be read asks himself, and hears why. */
export async function readAhead(
  needs: readonly AnyNeed[],
  reader: StoredReader,
  known: Uncommitted,
): Promise<void> {
  const missing = new Map<string, Set<string>>();
  const reads: Promise<void>[] = [];
  for (const need of needs) {
    if (!("ids" in need)) {
      if (known.found(need)) continue;
      reads.push(reader.query(need).then((found) => known.rememberFound(need, found)));
      continue;
    }
    const ids = missing.get(need.collection) ?? new Set();
    missing.set(need.collection, ids);
    // Only undefined means unknown: an id already known as null is not read again.
    for (const id of need.ids) if (id && known.get(need.collection, id) === undefined) ids.add(id);
  }
  const wanted = new Map([...missing].flatMap(([name, ids]) => (ids.size > 0 ? [[name, [...ids]]] : [])));
  if (wanted.size > 0) reads.push(readDocuments(wanted, reader, known));
  await Promise.allSettled(reads);
}

async function readDocuments(wanted: WantedIds, reader: StoredReader, known: Uncommitted): Promise<void> {
  const found = await reader.getEach(wanted);
  for (const [collection, ids] of wanted) {
    const documents = new Map(found.get(collection)?.map(({ id, data }) => [id, data]));
    // An id that came back without a row is remembered as null.
    for (const id of ids) known.remember(collection, id, documents.get(id) ?? null);
  }
}
