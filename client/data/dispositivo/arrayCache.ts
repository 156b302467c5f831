import { type DBSchema, type IDBPObjectStore, openDB } from "idb";
import { Chain } from "../../base/chain";
import { abortQuietly, heldDatabase } from "../../base/database";

/**
 * Structured values of any size under text keys, in the device's object database. All writes of the page run one
 * after another, so the later one always wins. Only a write that asks for it reports its failure.
 */
interface ArrayDatabase extends DBSchema {
  arrays: { key: string; value: unknown };
}

type ArrayStore = IDBPObjectStore<ArrayDatabase, ["arrays"], "arrays", "readwrite">;

const DATABASE = "pelsun-app-array-cache";

const writes = new Chain();

export async function readCachedValue(key: string): Promise<unknown> {
  return readInCache((store) => store.get(key));
}

/** Several values as they were at one moment. */
export async function readCachedValues(keys: readonly string[]): Promise<unknown[]> {
  const values = await readInCache((store) => Promise.all(keys.map((key) => store.get(key))));
  return values ?? keys.map(() => undefined);
}

/** What `read` finds at one moment; undefined for a device that refuses. */
export async function readInCache<Result>(
  read: (store: IDBPObjectStore<ArrayDatabase, ["arrays"], "arrays", "readonly">) => Promise<Result>,
): Promise<Result | undefined> {
  try {
    const { store, done } = (await openDatabase()).transaction("arrays", "readonly");
    const [found] = await Promise.all([read(store), done]);
    return found;
  } catch {
    return undefined; // A device without its database has no copies: they are loaded again.
  }
}

export async function readCachedArray(key: string): Promise<unknown[] | undefined> {
  const value = await readCachedValue(key);
  return Array.isArray(value) ? value : undefined;
}

export async function writeCachedValue(
  key: string,
  value: unknown,
  options: { strict?: boolean } = {},
): Promise<void> {
  await writeCachedValues([[key, value]], options);
}

/** Several values that belong together: all are written, or none. */
export async function writeCachedValues(
  entries: readonly (readonly [key: string, value: unknown])[],
  options: { strict?: boolean } = {},
): Promise<void> {
  const keys = entries.map(([key]) => key).join(", ");
  await inTransaction(keys, options, (store) =>
    Promise.all(entries.map(([key, value]) => store.put(value, key))),
  );
}

/**
 * Replaces a value by what `change` makes of the stored one, in one transaction: other tabs write to the same
 * database, and their writes must not be lost in between.
 */
export async function updateCachedValue(
  key: string,
  change: (stored: unknown) => unknown,
  options: { strict?: boolean } = {},
): Promise<void> {
  await updateCachedValues([key], ([stored]) => [change(stored)], options);
}

/** As `updateCachedValue`, for values that belong together. */
export async function updateCachedValues(
  keys: readonly string[],
  change: (stored: unknown[]) => unknown[],
  options: { strict?: boolean } = {},
): Promise<void> {
  await inTransaction(keys.join(", "), options, async (store) => {
    const changed = change(await Promise.all(keys.map((key) => store.get(key))));
    await Promise.all(keys.map((key, index) => store.put(changed[index], key)));
  });
}

async function inTransaction(
  keys: string,
  { strict = false }: { strict?: boolean },
  write: (store: ArrayStore) => Promise<unknown>,
): Promise<void> {
  try {
    await writeInCache(write);
  } catch (error) {
    if (strict) throw error;
    console.warn(`[IndexedDBCache] No se pudo escribir ${keys}:`, error);
  }
}

/** All that `write` writes, or nothing of it. It may wait for the store only. */
export function writeInCache<Result>(write: (store: ArrayStore) => Promise<Result>): Promise<Result> {
  return writes.run(async () => {
    const transaction = (await openDatabase()).transaction("arrays", "readwrite");
    const done = transaction.done.catch((error: unknown) => error ?? new Error("Abortado"));
    let result: Result;
    try {
      result = await write(transaction.store);
    } catch (error) {
      abortQuietly(transaction);
      await done;
      throw error;
    }
    const failure = await done;
    if (failure) throw failure;
    return result;
  });
}

export async function writeCachedArray(key: string, value: unknown): Promise<void> {
  await writeCachedValue(key, Array.isArray(value) ? value : []);
}

export async function deleteCachedValue(key: string): Promise<void> {
  try {
    await (await openDatabase()).delete("arrays", key);
  } catch {
    // What can't be opened can't be cleaned up either; nobody reads it.
  }
}

/** After what is being written now. */
export async function deleteCachedValues(isForgotten: (key: string) => boolean): Promise<void> {
  await writeInCache(async (store) => {
    const keys = (await store.getAllKeys()).filter(isForgotten);
    await Promise.all(keys.map((key) => store.delete(key)));
  });
}

const openDatabase = heldDatabase(async (forget) => {
  if (typeof indexedDB === "undefined") throw new Error("IndexedDB no disponible");
  const opening = openDB<ArrayDatabase>(DATABASE, 1, {
    upgrade: (database) => {
      if (!database.objectStoreNames.contains("arrays")) database.createObjectStore("arrays");
    },
    // Phones close databases of pages in the background.
    terminated: forget,
  });
  return opening.catch((error: unknown) => {
    throw error ?? new Error("Error abriendo IndexedDB");
  });
});
