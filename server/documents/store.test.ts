/*
 * Runs the store against a real database, mostly through `commit`, and checks what holds when
 * transactions run side by side, fail, or meet a broken database. Many tests start several commits
 * without awaiting them, so that they overlap, and then look at both the answers and what is
 * stored. The later tests cover how values are checked and merged, and how many rows the database
 * has to read.
 */
import { randomBytes } from "node:crypto";
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from "vitest";
import { removeField, Timestamp, type WriteFields, type WriteValue } from "#domain/documents";
import { forThisFile } from "../testing/forThisFile";
import { openTestStore } from "../testing/testDatabase";
import { OUTAGE_LIMIT_MS } from "./databaseFailure";
import { openStore } from "./store";
import type { DocumentStore, Transaction } from "./transaction";

// No collections of the company: the store keeps whatever it is given.
const PARES: string = "pares";
const COSAS: string = "cosas";
const CONTADORES: string = "contadores";

const testStore = await forThisFile(openTestStore);

test("a transaction stores its writes with its moment as their version", async () => {
  const { store } = testStore;
  const first = await store.commit(async (transaction) => {
    transaction.create("clientes", "C001", { nombre: "Tienda", createdAt: "sent by somebody" });
    return transaction.moment;
  });
  const second = await store.commit(async (transaction) => {
    // The dotted name is a path and makes a nested map. The `createdAt` sent along is ignored here
    // just as in the create above: it stays the moment of the first transaction.
    transaction.update("clientes", "C001", {
      "direccion.barrio": "Centro",
      createdAt: Timestamp.fromMillis(5),
    });
    return transaction.moment;
  });
  // Must hold even for commits that follow each other within the same millisecond.
  expect(second).toBeGreaterThan(first);
  expect(await store.get("clientes", "C001")).toEqual({
    nombre: "Tienda",
    direccion: { barrio: "Centro" },
    createdAt: Timestamp.fromMillis(first),
    updatedAt: Timestamp.fromMillis(second),
  });
});

test("a transaction that fails leaves no trace and does not hold up those beside it", async () => {
  const { store } = testStore;
  const write = (id: string, sku: string) => store.commit(async (tx) => tx.set("productos", id, { sku }));
  // Too long for the index of the field, which only shows when all of them are stored together.
  const tooLong = randomBytes(20_000).toString("hex");
  // Started together, so that good and bad writes can end up in the same group. P2 fails in the
  // database, P3 in its own callback after it has already written, and the update because there is
  // no such document.
  const results = await Promise.allSettled([
    write("P1", "1"),
    write("P2", tooLong),
    store.commit(async (tx) => {
      tx.set("productos", "P3", { sku: "3" });
      throw new Error("changed its mind");
    }),
    store.commit(async (tx) => tx.update("productos", "missing", {})),
    write("P5", "5"),
  ]);
  expect(results).toMatchObject([
    { status: "fulfilled" },
    { reason: { code: "invalid-argument" } },
    { reason: { message: "changed its mind" } },
    { reason: { code: "not-found" } },
    { status: "fulfilled" },
  ]);
  expect((await store.query({ collection: "productos" })).map(({ id }) => id)).toEqual(["P1", "P5"]);
});

test("nobody is answered what a transaction has written that can't be stored", async () => {
  const { store } = testStore;
  await store.commit(async (tx) => tx.create(PARES, "uno", {}));
  // "uno" exists already, which makes the whole transaction fail. "dos" would be fine by itself,
  // but has to vanish with it.
  const failing = store.commit(async (tx) => {
    tx.create(PARES, "uno", {});
    tx.set(PARES, "dos", { de: "failing" });
  });
  // They run while the first one is on its way to the database.
  const seen = Array.from({ length: 5 }, () => store.commit(async (tx) => tx.get(PARES, "dos")));
  const counted = store.commit(async (tx) => tx.count(PARES));
  await expect(failing).rejects.toMatchObject({ code: "already-exists" });
  // Nobody saw "dos", and only "uno" is counted.
  expect(await Promise.all([...seen, counted])).toEqual([null, null, null, null, null, 1]);
});

test("a transaction of many statements that can't be stored leaves nothing, and holds nobody up", async () => {
  const { store } = testStore;
  // Lies in the middle of the ids below, so 300 creates come before the one that clashes.
  await store.commit(async (tx) => tx.create(PARES, "300", {}));
  const many = store.commit(async (tx) => {
    for (let id = 0; id < 900; id++) tx.create(PARES, String(id), {});
  });
  const beside = store.commit(async (tx) => tx.create(PARES, "otro", {}));
  await expect(many).rejects.toMatchObject({ code: "already-exists" });
  await beside;
  // Of the three only "otro" is there.
  expect((await store.getMany(PARES, ["0", "899", "otro"])).size).toBe(1);
});

describe("a full disk", () => {
  // A sequence keeps counting when its transaction is rolled back, which a table would not. It
  // shows 1 both before and after the first try, so only values from 2 on prove that something was
  // tried again.
  const triedSoOften = async () => {
    const { rows } = await testStore.database.pool.query("SELECT last_value::int AS tries FROM tries");
    return rows[0].tries;
  };
  beforeEach(async () => {
    await testStore.database.pool.query(`
      CREATE SEQUENCE tries;
      CREATE FUNCTION fill_disk() RETURNS trigger LANGUAGE plpgsql AS $$ BEGIN
        PERFORM nextval('public.tries');
        RAISE EXCEPTION 'disk full' USING ERRCODE = 'disk_full';
      END $$;
      CREATE TRIGGER disk BEFORE INSERT ON production.journal FOR EACH STATEMENT EXECUTE FUNCTION fill_disk()`);
  });
  // Runs once more after each test, even if the test has already called it, hence IF EXISTS.
  // CASCADE takes the trigger away with its function.
  const makeRoom = () =>
    testStore.database.pool.query("DROP FUNCTION IF EXISTS fill_disk CASCADE; DROP SEQUENCE IF EXISTS tries");
  afterEach(makeRoom);

  test("is tried again in peace, until there is room", async () => {
    const { store } = testStore;
    const began = performance.now();
    const written = store.commit(async (tx) => tx.set(COSAS, "tarde", { llega: true }));
    // At least six tries, with five pauses between them: about 500 ms at ten a second, of which
    // the check below asks for 450.
    await expect.poll(triedSoOften).toBeGreaterThan(5);
    // Ten a second, and not as many as it can.
    expect(performance.now() - began).toBeGreaterThan(450);
    await makeRoom();
    await written;
    expect(await store.get(COSAS, "tarde")).toMatchObject({ llega: true });
  });

  test("lets only the first ones wait in vain, and work goes on once there is room", async () => {
    const { store } = testStore;
    const write = (id: string) => store.commit(async (tx) => tx.set(COSAS, id, {}));
    vi.spyOn(console, "error").mockImplementation(() => undefined);
    onTestFinished(() => void vi.restoreAllMocks());
    const first = write("primera");
    await expect.poll(triedSoOften).toBeGreaterThan(1);
    // Bound before the spy is set, or the replacement would call itself.
    const now = performance.now.bind(performance);
    // Moves the clock on by the whole limit, so that the first write gives up without the test
    // having to wait that long.
    vi.spyOn(performance, "now").mockImplementation(() => now() + OUTAGE_LIMIT_MS);
    await expect(first).rejects.toMatchObject({ code: "unavailable" });
    for (const id of ["segunda", "tercera"]) {
      // Reading needs no room, and says nothing about it.
      await store.commit(async (tx) => tx.get(COSAS, id));
      const before = await triedSoOften();
      await expect(write(id)).rejects.toMatchObject({ code: "unavailable" });
      // One try and no more: while the disk is known to be full, a write is refused at once
      // instead of waiting for the limit again.
      expect(await triedSoOften()).toBe(before + 1);
    }
    // Whoever makes room starts the database again, and nobody has written since.
    await makeRoom();
    await store.commit(async (tx) => tx.get(COSAS, "cuarta"));
    // Ends every session of this database but the one that asks, so the next write has to do with
    // connections that were lost.
    await testStore.database.pool.query(
      "SELECT pg_terminate_backend(pid) FROM pg_stat_activity WHERE datname = current_database() AND pid <> pg_backend_pid()",
    );
    await write("cuarta");
    const stored = await store.getMany(COSAS, ["primera", "segunda", "tercera", "cuarta"]);
    // Writes that were refused must not turn up later.
    expect([...stored.keys()]).toEqual(["cuarta"]);
  });
});

test("copies of the server that write at the same moment never overwrite each other", async () => {
  const { store, database } = testStore;
  // A second store on the same project, which learns of the first one's writes only through the
  // database.
  const other = await openStore(database, "production");
  const raise = async (copy: DocumentStore) => {
    for (let time = 0; time < 20; time++) {
      await copy.commit(async (tx) => {
        const value = Number((await tx.get(CONTADORES, "comun"))?.value ?? 0);
        tx.set(CONTADORES, "comun", { value: value + 1 });
      });
    }
  };
  // Each copy runs two loops at once, so they compete within a copy as well as between copies.
  // Four loops of 20 make 80; a single lost update would leave less.
  await Promise.all([store, other, store, other].map(raise));
  expect(await store.get(CONTADORES, "comun")).toMatchObject({ value: 80 });
  await other.close();
});

// The brackets around `__proto__` make it a real field, where the plain spelling would mean the
// object's prototype. The last case wraps the number 1 in 60 lists.
test.each([
  ["a field name that programs stumble over", { ["__proto__"]: 1 }],
  ["an empty field name", { a: [{ "": 1 }] }],
  ["a text with a zero character", { a: "\0" }],
  ["half a character", { a: "\ud800" }],
  ["endless nesting", { a: Array.from({ length: 60 }).reduce<WriteValue>((inner) => [inner], 1) }],
])("refuses %s", async (_what, data: WriteFields) => {
  for (const type of ["set", "merge", "create"] as const) {
    const write = testStore.store.commit(async (tx) => tx[type](COSAS, "una", data));
    await expect(write, type).rejects.toMatchObject({ code: "invalid-argument" });
  }
});

test("merging joins maps, updating follows paths, and both can take fields away", async () => {
  const { store } = testStore;
  const start = {
    mapa: { a: 1, b: { c: 1, d: 2 } },
    lista: [1, 2],
    cuando: Timestamp.fromMillis(1),
    resto: true,
  };
  // Each change starts from the same document, since `set` replaces whatever the one before has
  // left. The two times are taken out because they differ from run to run.
  const after = async (change: (tx: Transaction) => void) => {
    await store.commit(async (tx) => tx.set(COSAS, "una", start));
    await store.commit(async (tx) => change(tx));
    const { createdAt, updatedAt, ...data } = (await store.get(COSAS, "una")) ?? {};
    return data;
  };
  // Only maps are joined: `c` survives beside the new `d`, while the list and the timestamp are
  // replaced whole. A dot in a name means nothing to `merge`, so "p.q" stays one field.
  expect(
    await after((tx) =>
      tx.merge(COSAS, "una", {
        mapa: { b: { d: 3 }, a: removeField },
        lista: [3],
        cuando: { x: 1 },
        "p.q": 1,
      }),
    ),
  ).toEqual({ mapa: { b: { c: 1, d: 3 } }, lista: [3], cuando: { x: 1 }, resto: true, "p.q": 1 });
  // What lies at the path is replaced, so `mapa.b` loses `c` and `d`. Maps on the way to a new
  // value are made, but removing "mapa.no.hay" must not leave an empty `no` behind. `toEqual`
  // takes an undefined `resto` as missing.
  expect(
    await after((tx) =>
      tx.update(COSAS, "una", {
        "mapa.b": { e: 1 },
        "nuevo.dentro": 1,
        resto: removeField,
        "mapa.no.hay": removeField,
      }),
    ),
  ).toEqual({ ...start, mapa: { a: 1, b: { e: 1 } }, nuevo: { dentro: 1 }, resto: undefined });
});

test("documents are found by their ids without reading the collection that has grown around them", async () => {
  const { database } = testStore;
  const store = await openStore(database, "demo");
  // 300 rounds of 10 documents. Reading the whole collection in each would add up 0, 10, 20 and so
  // on to 2,990, which is 448,500 rows.
  for (let next = 0; next < 3000; next += 10) {
    await store.commit(async (tx) => {
      const ids = Array.from({ length: 10 }, (_, i) => `C${next + i}`);
      // None of these exist yet, nor does the query below find anything: the cost of looking is
      // what counts.
      await tx.getMany("clientes", ids);
      const filters = [{ field: "codigoClave", operator: "==", value: `c${next}` } as const];
      await tx.query({ collection: "clientes", filters });
      for (const id of ids) tx.set("clientes", id, { codigoClave: id.toLowerCase() });
    });
  }
  await store.close();
  const counted = async () => {
    // Adds the rows read by going through the table to those fetched by way of an index.
    const { rows } = await database.pool.query(
      "SELECT n_tup_ins::int AS written, (seq_tup_read + idx_tup_fetch)::int AS read FROM pg_stat_user_tables WHERE schemaname = 'demo' AND relname = 'documents_clientes'",
    );
    return rows[0];
  };
  // The database counts what a session has done when that ends.
  await expect.poll(counted).toMatchObject({ written: 3000 });
  // A small collection may be read whole. Reading all of it each time would make 450,000.
  expect((await counted()).read).toBeLessThan(150_000);
});
