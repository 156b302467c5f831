/*
 * Checks the shared connection against an in-memory IndexedDB: upgrading databases of earlier
 * versions, being blocked by another holder, and replacing a connection that was closed. Old
 * databases are built by hand with openOld and then opened through openLocalFirstDb. The module
 * under test keeps its connection between calls, so it must be released before each test gets a
 * fresh factory.
 */
import { IDBFactory } from "fake-indexeddb";
import "fake-indexeddb/auto";
import { beforeEach, expect, test } from "vitest";
import { readActiveGeneration } from "./almacen";
import { handleLocalDbError, openLocalFirstDb } from "./conexion";
import { LOCAL_FIRST_DB } from "./esquema";

const KEY = ["scopeHash", "domain", "generationId"];
const OWNER = { scopeHash: "a".repeat(64), domain: "pedidos", generationId: "g-1" };

beforeEach(async () => {
  const db = await openLocalFirstDb().catch(() => undefined);
  // An InvalidStateError counts as a lost connection, which makes the module close and forget the
  // one it holds. Without this the next test would still talk to the previous factory's database.
  await handleLocalDbError(db, new DOMException("", "InvalidStateError"));
  globalThis.indexedDB = new IDBFactory();
});

/** A database as an earlier version of the application left it. */
function openOld(version: number, fill: (upgrade: IDBTransaction) => void): Promise<IDBDatabase> {
  return new Promise((resolve, reject) => {
    const request = indexedDB.open(LOCAL_FIRST_DB, version);
    request.onupgradeneeded = () => {
      const db = request.result;
      for (const name of ["pedidos_encabezados", "pedidos_lineas"]) {
        const store = db.createObjectStore(name, { keyPath: [...KEY, "id"] });
        store.createIndex("by_scope", "scopeHash");
        store.createIndex("by_generation", KEY);
        store.createIndex("by_client_date", [...KEY, "clientId", "date"]);
      }
      if (version >= 2) db.createObjectStore("pedidos_clientes", { keyPath: [...KEY, "alias", "orderId"] });
      // Records go in through the upgrade transaction, since no other transaction can run until
      // the upgrade has finished.
      if (request.transaction) fill(request.transaction);
    };
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}

// The old records carry no derived keys, so finding them by day, state, alias or sku proves that
// the upgrade computed these from data.
test.each([1, 2, 5])("orders stored by version %i are found by today's keys", async (version) => {
  const old = await openOld(version, (upgrade) => {
    const headers = upgrade.objectStore("pedidos_encabezados");
    headers.put({ ...OWNER, id: "A", data: { clienteId: "c-1", fecha: "2026-03-05", estado: "Anulado" } });
    // A deleted order has no data to derive keys from. It must survive the upgrade, hence the
    // count of 2 below, but adds no alias.
    headers.put({ ...OWNER, id: "B", deleted: true, sourceVersion: { seconds: 1, nanoseconds: 0 } });
    upgrade.objectStore("pedidos_lineas").put({ ...OWNER, id: "A:0", orderId: "A", sku: "x", data: {} });
  });
  // An open old connection would block the upgrade, as the next test shows.
  old.close();
  const db = await openLocalFirstDb();
  expect([...db.objectStoreNames].filter((name) => name.startsWith("pedidos"))).toHaveLength(3);
  const headers = db.transaction("pedidos_encabezados").store;
  expect([...headers.indexNames].sort()).toEqual([
    "by_attention_date",
    "by_client_date",
    "by_created",
    "by_date",
    "by_invoice",
    "by_seller_date",
    "by_status_date",
  ]);
  const keys = Object.values(OWNER);
  expect(await headers.index("by_attention_date").getAllKeys([...keys, "Y", "2026-03-05"])).toEqual([
    [...keys, "A"],
  ]);
  expect(await headers.count()).toBe(2);
  const aliases = await db.getAllKeysFromIndex("pedidos_clientes", "by_alias_date");
  expect(aliases.map(([, , , alias]) => alias)).toEqual(["C-1", "C1"]);
  if (version === 1) {
    // The stored line has sku x and no day of its own; the key needs the sku in upper case and the
    // day of order A.
    const lines = await db.getAllKeysFromIndex("pedidos_lineas", "by_sku_date", [...keys, "X", "2026-03-05"]);
    expect(lines).toEqual([[...keys, "A:0"]]);
  }
  expect([...db.transaction("pedidos_lineas").store.indexNames]).toEqual(["by_order", "by_sku_date"]);
});

test("a page that holds an older version keeps the database closed until it lets go", async () => {
  const old = await openOld(1, () => undefined);
  // The old connection ignores the request to close, so the blocked event refuses the opening. The
  // refusal also clears the held promise, which lets the later call try again.
  await expect(openLocalFirstDb()).rejects.toThrow("Otra pestaña bloquea la apertura de IndexedDB v2.");
  old.close();
  const db = await openLocalFirstDb();
  expect(await openLocalFirstDb()).toBe(db);
});

test("a connection that another page needs closed is opened anew", async () => {
  const db = await openLocalFirstDb();
  await new Promise((resolve) => {
    // The deletion asks open connections to close. The module does so and forgets its own,
    // otherwise the deletion would never succeed.
    indexedDB.deleteDatabase(LOCAL_FIRST_DB).onsuccess = resolve;
  });
  const next = await openLocalFirstDb();
  expect(next).not.toBe(db);
  // An unrelated error must leave the connection in place; the next one is recognised by its
  // message alone.
  await handleLocalDbError(next, new Error("otra cosa"));
  expect(await openLocalFirstDb()).toBe(next);
  await handleLocalDbError(next, new Error("La conexión está cerrada."));
  expect(await openLocalFirstDb()).not.toBe(next);
});

test("a database that the phone has taken away is there again for the next question", async () => {
  const db = await openLocalFirstDb();
  // No event tells of it.
  db.close();
  const ask = () => readActiveGeneration(OWNER.scopeHash, OWNER.domain);
  await expect(ask()).rejects.toThrow();
  expect(await ask()).toBeNull();
});
