import { openDB } from "idb";
import { OPENED_WITHIN_MS } from "../../base/database";
import {
  LOCAL_FIRST_DB,
  LOCAL_FIRST_DB_VERSION,
  type LocalFirstDb,
  type LocalFirstSchema,
  upgradeLocalFirstDb,
} from "./esquema";

/** The page's one connection to the order copy. */

let held: Promise<LocalFirstDb> | null = null;
const lossListeners = new Set<() => void>();

/** Tells when the device has closed the database by itself: with it the orders may be gone. */
export function onDatabaseTakenAway(listener: () => void): () => void {
  lossListeners.add(listener);
  return () => {
    lossListeners.delete(listener);
  };
}

export function openLocalFirstDb(): Promise<LocalFirstDb> {
  if (held) return held;
  const opening = open(() => forget(opening));
  held = opening;
  opening.catch(() => forget(opening));
  return opening;
}

function forget(connection: Promise<LocalFirstDb>): void {
  if (held === connection) held = null;
}

async function open(onClosed: () => void): Promise<LocalFirstDb> {
  if (!globalThis.indexedDB) throw new Error("IndexedDB no está disponible.");
  return new Promise((resolve, reject) => {
    let refused = false;
    const refuse = (reason: string) => {
      refused = true;
      reject(new Error(reason));
    };
    const unanswered = setTimeout(() => refuse("No se pudo abrir IndexedDB v2."), OPENED_WITHIN_MS);
    let opened: LocalFirstDb | null = null;
    openDB<LocalFirstSchema>(LOCAL_FIRST_DB, LOCAL_FIRST_DB_VERSION, {
      upgrade(db, oldVersion, _newVersion, upgrade) {
        clearTimeout(unanswered); // It answers, and may have much to rewrite.
        // Half an upgrade must not stay: the next opening would take it for a whole one.
        upgradeLocalFirstDb(db, oldVersion, upgrade).catch(() => upgrade.abort());
      },
      blocked() {
        refuse("Otra pestaña bloquea la apertura de IndexedDB v2.");
      },
      blocking() {
        onClosed();
        opened?.close();
      },
      terminated() {
        onClosed();
        for (const listener of [...lossListeners]) listener();
      },
    }).then(
      (db) => {
        clearTimeout(unanswered);
        opened = db;
        if (refused) db.close();
        else resolve(db);
      },
      (error: unknown) => {
        clearTimeout(unanswered);
        reject(error ?? new Error("No se pudo abrir IndexedDB v2."));
      },
    );
  });
}

const CLOSED = /(connection|conexión).*(closed|closing|cerrad)/is;

export function isLostConnection(error: unknown): boolean {
  if (!(error instanceof Error)) return false;
  return error.name === "InvalidStateError" || error.name === "UnknownError" || CLOSED.test(error.message);
}

/** Lets a lost connection go, so that the next operation opens a new one. */
export async function handleLocalDbError(db: LocalFirstDb | undefined, error: unknown): Promise<void> {
  if (!db || !held || !isLostConnection(error)) return;
  const connection = held;
  if ((await connection.catch(() => null)) !== db) return;
  forget(connection);
  db.close();
}
