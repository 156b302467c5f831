/*
 * Defines the stores and indexes of the local database, as types for idb and as the key paths that
 * really create them, and carries older databases over. The upgrade creates missing stores, drops
 * indexes that are out of use or must be rebuilt, rewrites records whose derived keys are old, and
 * then adds the missing indexes. Types and key paths are not tied to each other by the compiler,
 * so a change to one has to be made in the other as well.
 */
import { type DBSchema, type IDBPDatabase, type IDBPTransaction, type StoreNames, unwrap } from "idb";
import { keyText, upperKey } from "#domain/pedidos/aliasCliente";
import { aliasRecordsOf, deriveHeaderKeys } from "./claves";
import { PEDIDOS } from "./contrato";
import type {
  AppliedSyncEvent,
  GenerationKey,
  OrderClientAliasRecord,
  OrderHeaderRecord,
  OrderLineRecord,
  StoredOrderHeader,
  SyncCheckpoint,
  SyncGeneration,
  SyncMetadata,
  ViewStateRecord,
} from "./registros";

/**
 * The device's object database of orders. Every key of the three order stores begins with the copy's digest, the
 * domain and the generation, so that a whole copy or generation is one key range.
 */

export const LOCAL_FIRST_DB = "talvo-local-first-v2";
/**
 * IndexedDB runs the upgrade only when this number rises, so a new store or index reaches existing
 * devices only together with a higher version.
 */
export const LOCAL_FIRST_DB_VERSION = 7;

export const HEADERS = "pedidos_encabezados";
export const LINES = "pedidos_lineas";
export const ALIASES = "pedidos_clientes";

/**
 * The order of the parts matters: IndexedDB compares array keys from the left, and a range over
 * one generation works only while these come first.
 */
const GENERATION = ["scopeHash", "domain", "generationId"];

type CatalogueRecord = GenerationKey & { id: string };

interface CatalogueStore {
  key: [string, string, string, string];
  value: CatalogueRecord;
  indexes: { by_scope: string; by_generation: [string, string, string] };
}

export interface LocalFirstSchema extends DBSchema {
  sync_metadata: { key: string; value: SyncMetadata; indexes: { by_scope: string } };
  sync_generations: {
    key: [string, string, string];
    value: SyncGeneration;
    indexes: { by_scope: string };
  };
  sync_checkpoints: { key: [string, string]; value: SyncCheckpoint; indexes: { by_scope: string } };
  sync_events_applied: {
    key: [string, string, string];
    value: AppliedSyncEvent;
    indexes: { by_scope: string };
  };
  pedidos_encabezados: {
    key: [string, string, string, string];
    value: OrderHeaderRecord;
    indexes: {
      by_date: string[];
      by_created: (string | number)[];
      by_client_date: string[];
      by_seller_date: string[];
      by_status_date: string[];
      by_invoice: string[];
      by_attention_date: string[];
    };
  };
  pedidos_lineas: {
    key: [string, string, string, string];
    value: OrderLineRecord;
    indexes: { by_order: string[]; by_sku_date: string[] };
  };
  /**
   * The alias comes before the order in the key, so an order can have several aliases and several
   * orders can share one.
   */
  pedidos_clientes: {
    key: [string, string, string, string, string];
    value: OrderClientAliasRecord;
    indexes: { by_alias_date: string[]; by_order: string[] };
  };
  clientes: CatalogueStore;
  productos: CatalogueStore;
  visitas: CatalogueStore;
  rutas: CatalogueStore;
  view_state: { key: [string, string]; value: ViewStateRecord; indexes: { by_scope: string } };
  pending_local_mutations: {
    key: [string, string];
    value: { scopeHash: string; mutationId: string };
    indexes: { by_scope: string };
  };
}

export type LocalFirstStore = StoreNames<LocalFirstSchema>;
export type LocalFirstDb = IDBPDatabase<LocalFirstSchema>;

export const ORDER_STORES = [HEADERS, LINES, ALIASES] as const;
const CATALOGUE_STORES = ["clientes", "productos", "visitas", "rutas"] as const;
/** The stores that a generation's records may lie in, besides the aliases that follow from the orders. */
export const GENERATION_STORES = [HEADERS, LINES, ...CATALOGUE_STORES] as const;

/** The store whose record count certifies a generation of the domain. */
export function primaryStoreOf(domain: string): (typeof GENERATION_STORES)[number] | null {
  // Orders are counted by their headers, not by their lines or aliases. A domain without a store
  // gives null.
  if (domain === PEDIDOS) return HEADERS;
  return CATALOGUE_STORES.find((store) => store === domain) ?? null;
}

/**
 * IndexedDB leaves a record out of an index when a field of its key path is missing. The header
 * kept for a deleted order has none of the fields named here, so it appears in none of these
 * indexes.
 */
const HEADER_INDEXES = {
  by_date: ["date"],
  by_created: ["createdKey"],
  by_client_date: ["clientId", "date"],
  by_seller_date: ["sellerKey", "date"],
  by_status_date: ["statusKey", "date"],
  by_invoice: ["invoiceKey"],
  by_attention_date: ["attentionKey", "date"],
} as const;
const LINE_INDEXES = { by_order: ["orderId"], by_sku_date: ["skuKey", "date"] } as const;
const ALIAS_INDEXES = { by_alias_date: ["alias", "date"], by_order: ["orderId"] } as const;

type Upgrade = IDBPTransaction<LocalFirstSchema, LocalFirstStore[], "versionchange">;

/** Brings a database of any earlier version to the schema above; orders keep everything but get today's keys. */
export async function upgradeLocalFirstDb(db: LocalFirstDb, old: number, upgrade: Upgrade): Promise<void> {
  // A new database comes with version 0 and passes through both creations; version 1 gets only the
  // alias store, later ones neither. The objectStore calls below would throw if these stores
  // didn't exist yet.
  if (old < 1) createStores(db);
  if (old < 2) db.createObjectStore(ALIASES, { keyPath: [...GENERATION, "alias", "orderId"] });
  const headers = unwrap(upgrade.objectStore(HEADERS));
  const lines = unwrap(upgrade.objectStore(LINES));
  const aliases = unwrap(upgrade.objectStore(ALIASES));

  // addIndexes goes by the name alone, so these indexes must be dropped first to be built again
  // with the paths above.
  if (old === 1) {
    dropIndexes(headers, ["by_seller_date", "by_status_date", "by_invoice"]);
    dropIndexes(lines, ["by_sku_date"]);
  }
  dropIndexes(lines, ["by_client_date", "by_client_sku_date", "by_movement_date"]);
  for (const store of [headers, lines, aliases]) dropIndexes(store, ["by_scope", "by_generation"]);

  // Version 0 has no records to rewrite, and from version 6 on they are left as they are. From
  // version 4, for instance, the headers are rewritten; from version 1, the lines too.
  if (old >= 1 && old < 6) {
    const dates = await rewriteHeaders(upgrade);
    if (old < 2) await rewriteLines(upgrade, dates);
  }
  // Last: an index is filled in one pass, which is cheaper than keeping it while every record is rewritten.
  addIndexes(headers, HEADER_INDEXES);
  addIndexes(lines, LINE_INDEXES);
  addIndexes(aliases, ALIAS_INDEXES);
}

function createStores(db: LocalFirstDb): void {
  const byScope = { by_scope: "scopeHash" };
  addIndexes(unwrap(db.createObjectStore("sync_metadata", { keyPath: "key" })), byScope);
  addIndexes(unwrap(db.createObjectStore("sync_generations", { keyPath: GENERATION })), byScope);
  addIndexes(unwrap(db.createObjectStore("sync_checkpoints", { keyPath: ["scopeHash", "domain"] })), byScope);
  addIndexes(
    unwrap(db.createObjectStore("sync_events_applied", { keyPath: ["scopeHash", "domain", "eventId"] })),
    byScope,
  );
  addIndexes(unwrap(db.createObjectStore("view_state", { keyPath: ["scopeHash", "view"] })), byScope);
  addIndexes(
    unwrap(db.createObjectStore("pending_local_mutations", { keyPath: ["scopeHash", "mutationId"] })),
    byScope,
  );
  for (const name of CATALOGUE_STORES) {
    const store = unwrap(db.createObjectStore(name, { keyPath: [...GENERATION, "id"] }));
    addIndexes(store, byScope);
    store.createIndex("by_generation", GENERATION);
  }
  // The order stores start without indexes; the end of the upgrade adds them, for new and old
  // databases alike.
  db.createObjectStore(HEADERS, { keyPath: [...GENERATION, "id"] });
  db.createObjectStore(LINES, { keyPath: [...GENERATION, "id"] });
}

/** Paths given as a list belong to a generation's records and begin with its three parts. */
function addIndexes(store: IDBObjectStore, indexes: Record<string, string | readonly string[]>): void {
  for (const [name, path] of Object.entries(indexes)) {
    if (store.indexNames.contains(name)) continue;
    // A list such as ["date"] becomes [scopeHash, domain, generationId, date], while a plain
    // string is taken as the whole path.
    store.createIndex(name, typeof path === "string" ? path : [...GENERATION, ...path]);
  }
}

function dropIndexes(store: IDBObjectStore, names: readonly string[]): void {
  // deleteIndex throws for a name that isn't there, and which of them exist depends on the version
  // the database comes from.
  for (const name of names) if (store.indexNames.contains(name)) store.deleteIndex(name);
}

/** Answers the day of every order by its key. */
async function rewriteHeaders(upgrade: Upgrade): Promise<Map<string, string>> {
  const dates = new Map<string, string>();
  const headers = unwrap(upgrade.objectStore(HEADERS));
  const aliases = unwrap(upgrade.objectStore(ALIASES));
  let cursor = await upgrade.objectStore(HEADERS).openCursor();
  while (cursor) {
    const header = cursor.value;
    // Deleted orders keep their bare header: derived keys would bring them back into the indexes,
    // and they need no aliases.
    if (!header.deleted) {
      const current: StoredOrderHeader = { ...header, ...deriveHeaderKeys(header) };
      // A Map compares arrays by identity, so the key is turned into text for rewriteLines to find
      // it again.
      dates.set(JSON.stringify(cursor.primaryKey), current.date);
      // The record keeps its primary key, and the cursor walks in that order, so it doesn't meet
      // the same header twice.
      headers.put(current);
      for (const record of aliasRecordsOf(current)) aliases.put(record);
    }
    // Nothing but the cursor is awaited. A wait for something outside the database would let the
    // upgrade transaction commit in the middle.
    cursor = await cursor.continue();
  }
  return dates;
}

async function rewriteLines(upgrade: Upgrade, dates: Map<string, string>): Promise<void> {
  const lines = unwrap(upgrade.objectStore(LINES));
  let cursor = await upgrade.objectStore(LINES).openCursor();
  while (cursor) {
    const line = cursor.value;
    const { scopeHash, domain, generationId, orderId } = line;
    // The parts must stand in the order of the header's primary key, or no day is found. A line
    // whose order is absent or deleted falls back on its own date.
    const date = dates.get(JSON.stringify([scopeHash, domain, generationId, orderId])) ?? keyText(line.date);
    lines.put({ ...line, skuKey: upperKey(line.sku), date });
    cursor = await cursor.continue();
  }
}
