import type { StoredReader } from "./rawReader";
import type { Need } from "./transaction";
import type { Uncommitted } from "./uncommitted";

/** Reads in one go what is going to be asked for. Whoever needs what can't be read asks himself, and hears why. */
export async function readAhead(
  needs: readonly Need[],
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
    for (const id of need.ids) if (id && known.get(need.collection, id) === undefined) ids.add(id);
  }
  for (const [collection, ids] of missing) {
    if (ids.size > 0) reads.push(readDocuments(collection, [...ids], reader, known));
  }
  await Promise.allSettled(reads);
}

async function readDocuments(
  collection: string,
  ids: readonly string[],
  reader: StoredReader,
  known: Uncommitted,
): Promise<void> {
  const found = new Map((await reader.getMany(collection, ids)).map(({ id, data }) => [id, data]));
  for (const id of ids) known.remember(collection, id, found.get(id) ?? null);
}
