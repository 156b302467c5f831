import { type DBSchema, type IDBPDatabase, openDB } from "idb";
import { Chain } from "../base/chain";

/**
 * Structured values of any size under text keys, in the device's object database. All writes of the page run one
 * after another, so the later one always wins. Only a write that asks for it reports its failure.
 */
interface ArrayDatabase extends DBSchema {
  arrays: { key: string; value: unknown };
}

const DATABASE = "pelsun-app-array-cache";

const writes = new Chain();
let opening: Promise<IDBPDatabase<ArrayDatabase>> | null = null;

export async function readCachedValue(key: string): Promise<unknown> {
  try {
    return await (await openDatabase()).get("arrays", key);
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
  await updateCachedValue(key, () => value, options);
}

/**
 * Replaces a value by what `change` makes of the stored one, in one transaction: other tabs write to the same
 * database, and their writes must not be lost in between.
 */
export async function updateCachedValue(
  key: string,
  change: (stored: unknown) => unknown,
  { strict = false }: { strict?: boolean } = {},
): Promise<void> {
  try {
    await writes.run(async () => {
      const transaction = (await openDatabase()).transaction("arrays", "readwrite");
      const write = async () => transaction.store.put(change(await transaction.store.get(key)), key);
      await Promise.all([write(), transaction.done]);
    });
  } catch (error) {
    if (strict) throw error;
    console.warn(`[IndexedDBCache] No se pudo escribir ${key}:`, error);
  }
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

function openDatabase(): Promise<IDBPDatabase<ArrayDatabase>> {
  opening ??= openOnce().catch((error: unknown) => {
    opening = null;
    throw error ?? new Error("Error abriendo IndexedDB");
  });
  return opening;
}

async function openOnce(): Promise<IDBPDatabase<ArrayDatabase>> {
  if (typeof indexedDB === "undefined") throw new Error("IndexedDB no disponible");
  return openDB<ArrayDatabase>(DATABASE, 1, {
    upgrade: (database) => {
      if (!database.objectStoreNames.contains("arrays")) database.createObjectStore("arrays");
    },
    // Phones close databases of pages in the background.
    terminated: () => {
      opening = null;
    },
  });
}
