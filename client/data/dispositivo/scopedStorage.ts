import { enMinusculas } from "#domain/texto";
import { keepFromClearing } from "./guardadoAqui";
import { type DeviceStorages, deviceStorages, parseJson } from "./storages";

/**
 * Key-value entries kept apart by project mode and user, so that the demo company and another user of the same
 * device never see them. Entries that earlier versions left under plain keys move here when they are first read.
 * A device that refuses its storage never stops the application: reads give nothing, writes end silently.
 */
export type StorageScope = "global" | "runtime" | "runtime-user";

export interface ScopedStorageOptions {
  storage?: "local" | "session";
  scope?: StorageScope;
  /** Another user than the present one. Plain keys of earlier versions are not his, so they are not read. */
  scopeUser?: string;
  /** Plain keys of earlier versions besides the key itself. */
  legacyKeys?: readonly string[];
}

export const RUNTIME_MODE_KEY = "app_runtime_mode_v1";
export const STORED_SESSION_KEY = "app_session_secure_v1";

export function scopedStorageKey(
  key: string,
  scope: StorageScope = "runtime-user",
  scopeUser?: string,
): string {
  const name = key.trim();
  if (name === "") return "";
  const storages = deviceStorages();
  const mode = storedMode(storages);
  switch (scope) {
    case "global":
      return `app_scope:global:${name}`;
    case "runtime":
      return `app_scope:runtime:${mode}:${name}`;
    default:
      return `app_scope:runtime-user:${mode}:${segment(scopeUser) || currentUser(storages)}:${name}`;
  }
}

/**
 * What stands in the keys of all that this user keeps here, also in those that name him among other things. Without a
 * session it is nobody's.
 */
export function ownScope(): string {
  return scopedStorageKey("-").slice(0, -1);
}

/**
 * Whether an entry belongs to whom the device remembers and who isn't the one at work in this tab: he may be at work in
 * the next one. `evenAtTheDoor`: also where nobody is signed in here. His are kept of both companies, for the page may
 * show the other one by now.
 */
export function keepsRememberedOther({
  evenAtTheDoor,
}: {
  evenAtTheDoor: boolean;
}): (key: string) => boolean {
  const storages = deviceStorages();
  const [here, remembered] = [userOf(storages?.session), userOf(storages?.local)];
  const isOther = (here !== "" || evenAtTheDoor) && remembered !== "" && here !== remembered;
  if (!isOther) return () => false;
  return (key) => {
    const [, scope, , owner] = key.split(":");
    return key === STORED_SESSION_KEY || (scope === "runtime-user" && owner === remembered);
  };
}

export function readScopedItem(key: string, options: ScopedStorageOptions = {}): string | null {
  const entry = locate(key, options);
  if (!entry) return null;
  const { storage, scopedKey, plainKeys } = entry;
  try {
    const stored = storage.getItem(scopedKey);
    if (stored !== null || options.scopeUser !== undefined) return stored;
    for (const plainKey of plainKeys) {
      const legacy = storage.getItem(plainKey);
      if (legacy === null) continue;
      writeScopedItem(key, legacy, options);
      return legacy;
    }
  } catch {
    return null;
  }
  return null;
}

export function writeScopedItem(key: string, text: string, options: ScopedStorageOptions = {}): void {
  const entry = locate(key, options);
  if (!entry) return;
  try {
    entry.storage.setItem(entry.scopedKey, text);
    for (const plainKey of entry.plainKeys) entry.storage.removeItem(plainKey);
    keepFromClearing(key);
  } catch {
    // Storage is full or refused. The plain keys stay: they hold the only copy.
  }
}

export function removeScopedItem(key: string, options: ScopedStorageOptions = {}): void {
  const entry = locate(key, options);
  if (!entry) return;
  try {
    for (const name of [entry.scopedKey, ...entry.plainKeys]) entry.storage.removeItem(name);
  } catch {
    // Refused storage holds nothing to remove.
  }
}

/** What follows `prefix` in the keys of this user's entries that begin so. */
export function scopedItemsUnder(prefix: string): string[] {
  const begin = scopedStorageKey(prefix);
  try {
    const names = Object.keys(deviceStorages()?.local ?? {});
    return names.filter((name) => name.startsWith(begin)).map((name) => name.slice(begin.length));
  } catch {
    return []; // Refused storage holds none.
  }
}

/** Who else keeps an entry of this name on the device. */
export function othersWith(key: string): string[] {
  const own = scopedStorageKey(key);
  const begin = own.slice(0, own.lastIndexOf(":", own.length - key.length - 2) + 1);
  try {
    return Object.keys(deviceStorages()?.local ?? {})
      .filter((name) => name !== own && name.startsWith(begin) && name.endsWith(`:${key}`))
      .map((name) => name.slice(begin.length, -key.length - 1));
  } catch {
    return []; // Refused storage holds none.
  }
}

/** Removes every entry whose key begins so, but for one: of what is kept by the day, yesterday's would stay for ever. */
export function removeScopedItemsExcept(prefix: string, keptKey: string): void {
  for (const key of scopedItemsUnder(prefix).map((rest) => `${prefix}${rest}`)) {
    if (key !== keptKey) removeScopedItem(key);
  }
}

export function readScopedJson(key: string, options: ScopedStorageOptions = {}): unknown {
  return parseJson(readScopedItem(key, options));
}

export function writeScopedJson(key: string, value: unknown, options: ScopedStorageOptions = {}): void {
  let text: string | undefined;
  try {
    text = JSON.stringify(value);
  } catch {
    return; // A value that holds itself has no JSON.
  }
  if (text !== undefined) writeScopedItem(key, text, options);
}

function locate(key: string, { storage, scope, scopeUser, legacyKeys = [] }: ScopedStorageOptions) {
  const storages = deviceStorages();
  const scopedKey = scopedStorageKey(key, scope, scopeUser);
  if (!storages || scopedKey === "") return null;
  const plainKeys = new Set([key, ...legacyKeys].map((name) => name.trim()));
  plainKeys.delete("");
  plainKeys.delete(scopedKey);
  return { storage: storage === "session" ? storages.session : storages.local, scopedKey, plainKeys };
}

/** The company that the device has chosen last, unless this tab was at work in the other one then. */
export function storedMode(storages: DeviceStorages | null): "demo" | "production" {
  try {
    const mode = storages?.session.getItem(RUNTIME_MODE_KEY) ?? storages?.local.getItem(RUNTIME_MODE_KEY);
    return mode === "demo" ? "demo" : "production";
  } catch {
    return "production";
  }
}

/**
 * Another tab has gone to the other company. This one stays where it is, also when it is loaded again: else it would
 * mix the records of both on the device.
 */
function stayWithCompany({ key, oldValue }: StorageEvent): void {
  const session = deviceStorages()?.session;
  if (key !== RUNTIME_MODE_KEY || !session || session.getItem(RUNTIME_MODE_KEY) !== null) return;
  session.setItem(RUNTIME_MODE_KEY, oldValue === "demo" ? "demo" : "production");
}

if (typeof window !== "undefined") window.addEventListener("storage", stayWithCompany);

function currentUser(storages: DeviceStorages | null): string {
  try {
    return userOf(storages?.session) || userOf(storages?.local) || "anonymous";
  } catch {
    return "anonymous";
  }
}

function userOf(storage: Storage | undefined): string {
  const session = parseJson(storage?.getItem(STORED_SESSION_KEY) ?? null);
  return typeof session === "object" && session !== null && "user" in session ? segment(session.user) : "";
}

function segment(value: unknown): string {
  return enMinusculas(value)
    .replace(/[^a-z0-9._-]+/g, "_")
    .replace(/^_+|_+$/g, "");
}
