import type { Coleccion } from "#domain/colecciones";
import { type DocumentRecord, type Fields, sameValue } from "#domain/documents";
import { DIA_MS } from "#domain/tiempo";
import { Chain } from "../../base/chain";
import { InFlight } from "../../base/inFlight";
import { notify } from "../../base/notify";
import { serverNow } from "../backendSession";
import type { ChangeRecord } from "../feeds/changes";
import { OVERLAP_MS } from "../feeds/checkpoint";
import { readCachedArray, updateCachedValue } from "./arrayCache";
import { scopedStorageKey } from "./scopedStorage";

/**
 * What this device has written and the server has confirmed shows at once, and stays in force until the change
 * event of the write has arrived: it is laid over everything that is loaded meanwhile.
 */
export interface LocalMutation {
  collection: Coleccion;
  id: string;
  type: "upsert" | "removed";
  data?: object;
  /** Lay the fields over the document (by default), or replace it by them. */
  merge?: boolean;
  /** The `updatedAtMs` that the server answered. */
  versionMillis?: number;
}

export interface ConfirmedMutation {
  collection: string;
  id: string;
  type: "upsert" | "removed";
  data: Fields;
  merge: boolean;
  versionMillis: number;
  touchedAtMillis: number;
  /** False: a write of this device that waits for its event. True: the server's own version. */
  acknowledged: boolean;
}

type MutationListener = (mutation: ConfirmedMutation) => void;

const LEDGER_KEY = "app_confirmed_mutations_v1";
/**
 * Some writes belong to collections that this device never follows, and no event answers them. After so long no copy is
 * trusted that lacks them.
 */
const KEPT_MS = 7 * DIA_MS;
/** Fields that the server sets on every write: they tell nothing about whose write it was. */
const UNCOMPARED_FIELDS = new Set(["id", "createdAt", "updatedAt"]);

/** One a project mode and user. */
const ledgers = new Map<string, Ledger>();

function currentLedger(): Ledger {
  const key = scopedStorageKey(LEDGER_KEY);
  const ledger = ledgers.get(key) ?? new Ledger(key);
  ledgers.set(key, ledger);
  return ledger;
}

export async function recordLocalMutation(mutation: LocalMutation): Promise<void> {
  const collection = mutation.collection.trim();
  const id = mutation.id.trim();
  if (collection === "" || id === "") return;
  await currentLedger().record({
    collection,
    id,
    type: mutation.type,
    data: mutation.type === "removed" ? {} : presentFields(mutation.data ?? {}),
    merge: mutation.merge !== false,
    versionMillis: versionOr(mutation.versionMillis),
    touchedAtMillis: serverNow(),
    acknowledged: false,
  });
}

/** The records with what has been written meanwhile. `sinceMillis`: up to when they hold every change. */
export function applyPendingMutations(
  collection: string,
  records: DocumentRecord[],
  sinceMillis = 0,
): Promise<DocumentRecord[]> {
  return currentLedger().layOver(collection, records, sinceMillis);
}

/**
 * The changes that the caller is to apply: an older state than the one in force is left out. Call it after the
 * ledger was loaded by one of the other operations.
 */
export function acknowledgeServerChanges(
  collection: string,
  changes: readonly ChangeRecord[],
): ChangeRecord[] {
  return currentLedger().acknowledge(collection, changes);
}

export function subscribeConfirmedMutations(collection: Coleccion, listener: MutationListener): () => void {
  return currentLedger().subscribe(collection.trim(), listener);
}

/** Completes when the stored entries are in memory; every entry of the collection, in ledger order. */
export function readConfirmedMutations(collection: string): Promise<ConfirmedMutation[]> {
  return currentLedger().entriesOf(collection);
}

/**
 * Whether records that are complete up to a moment hold this write. Laid over them all the same it would hide what
 * others have made of the document since.
 */
export function isHeldBy(sinceMillis: number, { versionMillis, acknowledged }: ConfirmedMutation): boolean {
  return versionMillis <= (acknowledged ? sinceMillis : sinceMillis - OVERLAP_MS);
}

export function toConfirmedChange({ id, data, type, versionMillis }: ConfirmedMutation): ChangeRecord {
  return { id, data, type: type === "removed" ? "removed" : "modified", versionMillis };
}

class Ledger {
  private readonly entries = new Map<string, ConfirmedMutation>();
  private readonly listeners = new Map<string, Set<MutationListener>>();
  private readonly saves = new Chain();
  private readonly loading = new InFlight<void>();
  private loaded = false;
  /** The documents whose entries are stored: those that this device has written. */
  private readonly own = new Set<string>();
  /** What the next save has to tell: the entries that were set, and those that were dropped. */
  private unsaved = new Map<string, { entry: ConfirmedMutation; dropped: boolean }>();

  constructor(private readonly storageKey: string) {}

  async record(entry: ConfirmedMutation): Promise<void> {
    await this.load();
    const key = keyOf(entry);
    const current = this.entries.get(key);
    if (current && current.versionMillis > entry.versionMillis) return;
    this.own.add(key);
    this.set(key, entry);
    for (const listener of [...(this.listeners.get(entry.collection) ?? [])]) notify(() => listener(entry));
    await this.save();
  }

  async layOver(
    collection: string,
    records: DocumentRecord[],
    sinceMillis: number,
  ): Promise<DocumentRecord[]> {
    const kept: ConfirmedMutation[] = [];
    for (const entry of await this.entriesOf(collection)) {
      if (isHeldBy(sinceMillis, entry)) this.drop(entry);
      else kept.push(entry);
    }
    if (this.unsaved.size > 0) void this.save();
    if (kept.length === 0) return records;
    const byId = new Map(records.map((record) => [record.id, record]));
    for (const { id, type, data, merge } of kept) {
      if (type === "removed") byId.delete(id);
      else byId.set(id, { id, data: merge ? { ...byId.get(id)?.data, ...data } : { ...data } });
    }
    return [...byId.values()];
  }

  acknowledge(collection: string, changes: readonly ChangeRecord[]): ChangeRecord[] {
    const accepted = changes.filter((change) => {
      const versionMillis = versionOr(change.versionMillis);
      const key = keyOf({ collection, id: change.id });
      const current = this.entries.get(key);
      const overtaken = current !== undefined && versionMillis < current.versionMillis;
      if (overtaken && (current.acknowledged || !confirms(change, current))) return false;
      const removed = change.type === "removed";
      this.set(key, {
        collection,
        id: change.id,
        type: removed ? "removed" : "upsert",
        data: removed ? {} : { ...change.data },
        merge: false,
        versionMillis,
        touchedAtMillis: serverNow(),
        acknowledged: true,
      });
      return true;
    });
    if (this.unsaved.size > 0) void this.save();
    return accepted;
  }

  subscribe(collection: string, listener: MutationListener): () => void {
    const listeners = this.listeners.get(collection) ?? new Set();
    this.listeners.set(collection, listeners);
    listeners.add(listener);
    void this.load();
    return () => {
      listeners.delete(listener);
      if (listeners.size === 0 && this.listeners.get(collection) === listeners) {
        this.listeners.delete(collection);
      }
    };
  }

  async entriesOf(collection: string): Promise<ConfirmedMutation[]> {
    await this.load();
    return [...this.entries.values()].filter((entry) => entry.collection === collection);
  }

  private async load(): Promise<void> {
    if (this.loaded) return;
    await this.loading.share("", async () => {
      for (const entry of readEntries(await readCachedArray(this.storageKey))) {
        const key = keyOf(entry);
        const current = this.entries.get(key);
        this.own.add(key);
        if (!current || current.versionMillis < entry.versionMillis) this.entries.set(key, entry);
      }
      this.loaded = true;
    });
  }

  /** What only others have written is not stored: the next page hears of it again, and there is much of it. */
  private set(key: string, entry: ConfirmedMutation): void {
    this.entries.set(key, entry);
    if (this.own.has(key)) this.unsaved.set(key, { entry, dropped: false });
  }

  private drop(entry: ConfirmedMutation): void {
    const key = keyOf(entry);
    this.entries.delete(key);
    if (this.own.delete(key)) this.unsaved.set(key, { entry, dropped: true });
  }

  /** Changes the stored list instead of replacing it: another tab of the same user saves into it as well. */
  private save(): Promise<void> {
    return this.saves.run(async () => {
      if (this.unsaved.size === 0) return;
      const changes = this.unsaved;
      this.unsaved = new Map();
      try {
        await updateCachedValue(this.storageKey, (stored) => mergeEntries(stored, changes), { strict: true });
      } catch (error) {
        this.unsaved = new Map([...changes, ...this.unsaved]);
        console.warn(`[IndexedDBCache] No se pudo escribir ${this.storageKey}:`, error);
      }
    });
  }
}

function mergeEntries(
  stored: unknown,
  changes: ReadonlyMap<string, { entry: ConfirmedMutation; dropped: boolean }>,
): ConfirmedMutation[] {
  const merged = new Map(readEntries(stored).map((entry) => [keyOf(entry), entry]));
  for (const [key, { entry, dropped }] of changes) {
    const current = merged.get(key);
    const newer = current && current.versionMillis > entry.versionMillis;
    if (newer) continue;
    if (dropped) merged.delete(key);
    else merged.set(key, entry);
  }
  return [...merged.values()];
}

/** What stands in the ledger was written here; entries that name no document, or are out of date, are passed over. */
function readEntries(stored: unknown): ConfirmedMutation[] {
  if (!Array.isArray(stored)) return [];
  const oldest = serverNow() - KEPT_MS;
  return stored.filter(
    (entry: Partial<ConfirmedMutation> | null) =>
      entry?.collection && entry.id && (entry.touchedAtMillis ?? 0) >= oldest,
  );
}

/** Whether an older server change carries what this device has written: then it is that write. */
function confirms(change: ChangeRecord, pending: ConfirmedMutation): boolean {
  if (pending.type === "removed" || change.type === "removed") {
    return pending.type === "removed" && change.type === "removed";
  }
  const compared = Object.keys(pending.data).filter(
    (field) => !UNCOMPARED_FIELDS.has(field) && Object.hasOwn(change.data, field),
  );
  return compared.length > 0 && compared.every((field) => sameValue(pending.data[field], change.data[field]));
}

function presentFields(data: object): Fields {
  return Object.fromEntries(Object.entries(data).filter(([, value]) => value !== undefined));
}

function versionOr(versionMillis: number | undefined): number {
  return Math.max(1, versionMillis || serverNow());
}

function keyOf({ collection, id }: { collection: string; id: string }): string {
  return `${collection}:${id}`;
}
