import { type DBSchema, type IDBPTransaction, openDB } from "idb";
import type { Fields } from "#domain/documents";
import { plegarEstado as normalizeClientKey } from "#domain/texto";
import { Chain } from "../../base/chain";
import { heldDatabase } from "../../base/database";
import type { ChangeRecord } from "../feeds/changes";
import { type FeedCheckpoint, parseCheckpoint } from "../feeds/checkpoint";

/**
 * What was done with clients (visits, comments, deliveries, returns), found by any identifier that a record carries
 * without going through whole lists. A source is one collection of one user.
 */
export type ActivityRecord = Fields & { id: string };

interface StoredActivity {
  source: string;
  id: string;
  /** Null: removed. The entry stays, so that an older change doesn't bring the record back. */
  record: ActivityRecord | null;
  versionMillis: number;
  /** JSON of [source, client key] for each identifier. */
  aliases: string[];
}

interface ActivityDatabase extends DBSchema {
  records: {
    key: [source: string, id: string];
    value: StoredActivity;
    indexes: { by_source: string; by_client: string };
  };
  checkpoints: { key: string; value: FeedCheckpoint };
}

type StoreNames = ("records" | "checkpoints")[];
type Writing = IDBPTransaction<ActivityDatabase, StoreNames, "readwrite">;

const CLIENT_FIELDS = [
  "clienteCodigo",
  "clienteId",
  "cliente_id",
  "codigoCliente",
  "nit",
  "clienteNit",
] as const;

const writes = new Chain();

export { normalizeClientKey };

/** `clientKeys`: as `normalizeClientKey` gives them. */
export function isOfClients(record: object, clientKeys: ReadonlySet<string>): boolean {
  return clientKeysOf(record).some((key) => clientKeys.has(key));
}

function clientKeysOf(record: object): string[] {
  return CLIENT_FIELDS.map((field) => normalizeClientKey(Reflect.get(record, field))).filter(
    (key) => key !== "",
  );
}

/** The records of these clients; without client keys all of the source. */
export async function readClientActivityRecords(
  source: string,
  clientKeys?: readonly string[],
): Promise<ActivityRecord[]> {
  const { store, done } = (await openDatabase()).transaction("records");
  const keys = clientKeys && new Set(clientKeys.map(normalizeClientKey).filter((key) => key !== ""));
  const found = keys
    ? await Promise.all([...keys].map((key) => store.index("by_client").getAll(aliasOf(source, key))))
    : [await store.index("by_source").getAll(source)];
  await done;
  const byId = new Map<string, ActivityRecord>();
  for (const { id, record } of found.flat()) if (record) byId.set(id, record);
  return [...byId.values()];
}

export async function readClientActivityCheckpoint(source: string): Promise<FeedCheckpoint | null> {
  return parseCheckpoint(await (await openDatabase()).get("checkpoints", source));
}

export function replaceClientActivitySource(
  source: string,
  records: readonly ActivityRecord[],
  { confirmedAt }: Pick<FeedCheckpoint, "confirmedAt">,
): Promise<void> {
  return write(async (transaction) => {
    const store = transaction.objectStore("records");
    for (const key of await store.index("by_source").getAllKeys(source)) await store.delete(key);
    const byId = new Map(records.map((record) => [record.id, record]));
    for (const record of byId.values()) await store.put(entryOf(source, record.id, record, confirmedAt));
    const checkpoint = { version: 1 as const, count: byId.size, confirmedAt };
    await transaction.objectStore("checkpoints").put(checkpoint, source);
  });
}

export function forgetClientActivity(isForgotten: (source: string) => boolean): Promise<void> {
  return write(async (transaction) => {
    const checkpoints = transaction.objectStore("checkpoints");
    for (const source of (await checkpoints.getAllKeys()).filter(isForgotten)) {
      await transaction.objectStore("records").delete(IDBKeyRange.bound([source], [source, []]));
      await checkpoints.delete(source);
    }
  });
}

/**
 * Applies what is not older than the stored records. `advance`: the source then counts as complete up to its newest
 * change.
 */
export function applyClientActivityChanges(
  source: string,
  changes: readonly ChangeRecord[],
  confirmedAt: number,
  advance = true,
): Promise<void> {
  return write(async (transaction) => {
    const checkpoints = transaction.objectStore("checkpoints");
    const checkpoint = parseCheckpoint(await checkpoints.get(source));
    if (!checkpoint) throw new Error("Client activity transaction aborted.");
    let { count } = checkpoint;
    for (const change of changes) count += await applyChange(transaction, source, change);
    const newest = advance ? Math.max(0, ...changes.map(({ versionMillis }) => versionMillis)) : 0;
    await checkpoints.put(
      { version: 1, count, confirmedAt: Math.max(checkpoint.confirmedAt, newest, confirmedAt) },
      source,
    );
  });
}

/** Answers by how many records the source has grown. */
async function applyChange(transaction: Writing, source: string, change: ChangeRecord): Promise<number> {
  const { id, type, data, merge, versionMillis } = change;
  const store = transaction.objectStore("records");
  const stored = await store.get([source, id]);
  if (stored && versionMillis !== 0 && versionMillis < stored.versionMillis) return 0;
  const record = type === "removed" ? null : { ...(merge ? stored?.record : {}), ...data, id };
  await store.put(entryOf(source, id, record, versionMillis || (stored?.versionMillis ?? 0)));
  return Number(record !== null) - Number(Boolean(stored?.record));
}

function entryOf(
  source: string,
  id: string,
  record: ActivityRecord | null,
  versionMillis: number,
): StoredActivity {
  const aliases = [...new Set(record ? clientKeysOf(record) : [])].map((key) => aliasOf(source, key));
  return { source, id, record, versionMillis, aliases };
}

function aliasOf(source: string, clientKey: string): string {
  return JSON.stringify([source, clientKey]);
}

/** All of it, or nothing. */
function write(work: (transaction: Writing) => Promise<void>): Promise<void> {
  return writes.run(async () => {
    const transaction = (await openDatabase()).transaction(["records", "checkpoints"], "readwrite");
    const done = transaction.done.catch(() => undefined); // Its reason is that of `work`, or comes below.
    try {
      await work(transaction);
    } catch (error) {
      transaction.abort();
      await done;
      throw error;
    }
    await transaction.done;
  });
}

const openDatabase = heldDatabase((forget) =>
  openDB<ActivityDatabase>("talvo-client-activity-v1", 1, {
    upgrade(database) {
      const records = database.createObjectStore("records", { keyPath: ["source", "id"] });
      records.createIndex("by_source", "source");
      records.createIndex("by_client", "aliases", { multiEntry: true });
      database.createObjectStore("checkpoints");
    },
    blocking(_currentVersion, _blockedVersion, event) {
      // A newer page wants to change the database: this one lets go and opens it again when needed.
      forget();
      if (event.target instanceof IDBDatabase) event.target.close();
    },
    terminated: forget,
  }),
);
