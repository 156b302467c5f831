import type { DocumentRecord, Fields } from "#domain/documents";
import { type FeedKey, SYNC_FEED_COLLECTIONS } from "#domain/feeds";
import { aTexto, compararTextos } from "#domain/texto";
import { readCachedArray, writeCachedArray } from "../dispositivo/arrayCache";
import { applyPendingMutations } from "../dispositivo/mutationLedger";
import { readScopedJson, scopedStorageKey } from "../dispositivo/scopedStorage";
import { getRuntimeMode } from "../runtimeMode";
import { type DeviceCopy, deviceCopy, type KnownList } from "./deviceCopy";
import { sortedBy } from "./listOrder";
import { type ListDefinition, listStore } from "./listStore";
import type { LocalCollection } from "./localCollection";
import { writeWhenIdle } from "./writeSchedule";

/** Clients and products: the two large lists that almost every screen needs, sorted by name. */
export type CoreCollectionKey = Extract<FeedKey, "clientes" | "productos">;

export interface CoreCollectionDefinition<Item extends object> {
  collectionName: CoreCollectionKey;
  cacheKey: string;
  transform: (record: Fields & { id: string }) => Item;
  resolveId: (item: Item) => string;
}

const CHECKPOINT_KEY = "app_core_feed_checkpoint_v2";
const PROJECTION_SUFFIX = ":analytics-projection-v1";

const newestBases = new Map<string, Promise<KnownList | null>>();

/** Kept on the device and followed by its changes. */
export function coreCollection<Item extends object>(
  definition: CoreCollectionDefinition<Item>,
  onItems: (items: Item[]) => void,
): LocalCollection {
  const { collectionName } = definition;
  return {
    feedKey: collectionName,
    store: listStore(coreList(definition), onItems),
    uncertified: `No fue posible certificar una base local completa para ${collectionName}.`,
  };
}

/**
 * Only for showing figures: records that came with them, or else the server's file, without following changes. It
 * has a copy of its own, because its records hold less.
 */
export function coreProjection<Item extends object>(
  definition: CoreCollectionDefinition<Item>,
  records: readonly DocumentRecord[],
  onItems: (items: Item[]) => void,
): LocalCollection {
  const copy = baseCopy(definition, `${definition.cacheKey}${PROJECTION_SUFFIX}`, null);
  return {
    ...coreCollection(definition, onItems),
    store: listStore({ ...coreList(definition), copy }, onItems),
    follow: () => () => undefined,
    ...(records.length > 0
      ? { loadSnapshot: async () => ({ documents: [...records], checkpointMillis: 0 }) }
      : {}),
  };
}

function coreList<Item extends object>(definition: CoreCollectionDefinition<Item>): ListDefinition<Item> {
  return {
    toItem: ({ id, data }) => definition.transform({ ...data, id }),
    toRecord: (item) => ({ id: definition.resolveId(item), data: fieldsOf(item) }),
    order: sortedBy<Item, string>(nameOf, compararTextos),
    copy: baseCopy(definition, definition.cacheKey, `${CHECKPOINT_KEY}:${definition.collectionName}`),
  };
}

/** The list as the device has it, with what was written since: what a page shows before the network answers. */
export async function reconstruirBaseDesdeCache<Item extends object>(
  collectionName: CoreCollectionKey,
  cacheKey: string,
  transform: CoreCollectionDefinition<Item>["transform"],
  resolveId: CoreCollectionDefinition<Item>["resolveId"],
): Promise<Item[]> {
  const definition = { collectionName, cacheKey, transform, resolveId };
  const { copy, toItem, toRecord } = coreList(definition);
  const records = ((await copy.read())?.items ?? []).map(toRecord);
  return (await applyPendingMutations(SYNC_FEED_COLLECTIONS[collectionName], records)).map(toItem);
}

/** One plain key for all users of the device, as ever; the demo company's lists lie apart from the real ones. */
function sharedKey(cacheKey: string): string {
  return getRuntimeMode() === "demo" ? `${cacheKey}:demo` : cacheKey;
}

/** Whether a value of the array cache belongs to such a list of the present company. */
export function isOfSharedList(key: string): boolean {
  return key.startsWith("app_cached_") && /:demo(:|$)/.test(key) === (getRuntimeMode() === "demo");
}

/**
 * A list that all users of the device share; undefined where none was ever kept. Earlier versions may still hold it in
 * local storage.
 */
export async function leerArregloCacheado(cacheKey: string): Promise<unknown[] | undefined> {
  const key = sharedKey(cacheKey);
  return (await readCachedArray(key)) ?? (await moveFromLocalStorage(key));
}

export async function guardarArregloCacheado(cacheKey: string, list: unknown): Promise<void> {
  await writeCachedArray(sharedKey(cacheKey), list);
}

async function moveFromLocalStorage(key: string): Promise<unknown[] | undefined> {
  const stored = readScopedJson(key);
  if (!Array.isArray(stored)) return undefined;
  await writeCachedArray(key, stored);
  return stored;
}

function baseCopy<Item extends object>(
  { transform, resolveId }: CoreCollectionDefinition<Item>,
  cacheKey: string,
  checkpointKey: string | null,
): DeviceCopy<Item> {
  const key = sharedKey(cacheKey);
  const scope = scopedStorageKey(cacheKey);
  return deviceCopy({
    key,
    checkpointKey,
    newest: newestBases,
    schedule: writeWhenIdle,
    isCurrent: () => scopedStorageKey(cacheKey) === scope,
    readElsewhere: () => moveFromLocalStorage(key),
    fromStored: (stored) =>
      stored.filter(isObject).map((item) => transform({ ...fieldsOf(item), id: idOfStored(item) })),
  });

  /** Stored records are the screen's own: they know their id by the same rule. */
  function idOfStored(item: object): string {
    return resolveId(item as Item);
  }
}

function fieldsOf(item: object): Fields {
  return Object.fromEntries(Object.entries(item));
}

function isObject(value: unknown): value is object {
  return typeof value === "object" && value !== null;
}

function nameOf(item: object): string {
  return "nombre" in item ? aTexto(item.nombre) : "";
}
