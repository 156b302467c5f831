/*
 * Opens live queries on two stores that share one database, writes through either of them and
 * checks what the listeners are told. Mostly a `Follower` listens: it builds its result from the
 * snapshots alone, so it matches the database only if no change is lost, doubled or misplaced.
 * Writes reach listeners some time after the commit, which is why expectations are polled. Where
 * something must not happen, the test waits a little and looks again.
 */
import { setTimeout as wait } from "node:timers/promises";
import { afterAll, expect, test } from "vitest";
import { azarCon } from "#domain/azar";
import type { LiveChange, Query, WireDocument } from "#domain/protocol";
import { openStore } from "../documents/store";
import { forThisFile } from "../testing/forThisFile";
import { randomQuery, randomRecord } from "../testing/randomRecords";
import { openTestDatabase } from "../testing/testDatabase";
import { type LiveQueries, openLiveQueries } from "./liveQueries";

// No collections of the company: the store keeps whatever it is given.
const REGISTROS: string = "registros";
const AVISOS: string = "avisos";
const TURNOS: string = "turnos";

const database = await forThisFile(openTestDatabase);
const stores = await Promise.all([openStore(database, "production"), openStore(database, "production")]);
/** Two copies of the server on one database. */
const copies = stores.map((store) => ({ store, live: openLiveQueries(store) }));
// The live queries let go of the journal first, then the store that it belongs to is closed.
afterAll(async () => {
  for (const { live, store } of copies) {
    live.close();
    await store.close();
  }
});

test("live results stay equal to the stored ones, whoever writes", async () => {
  const pick = azarCon(Number(process.env.SEED));
  const listeners: Follower[] = [];
  const writeSomething = (copy: number) =>
    copies[copy]?.store.commit(async (transaction) => {
      for (let i = pick(4); i >= 0; i--) {
        // The ids come from a small range, so transactions often meet the same document: it is
        // changed, deleted and added again, even twice in one transaction.
        const id = `R${pick(40)}`;
        if (pick(4) === 0) transaction.delete(REGISTROS, id);
        else transaction.set(REGISTROS, id, randomRecord(pick));
      }
    });
  for (let round = 0; round < 15; round++) {
    const writes: (Promise<unknown> | undefined)[] = [];
    for (let i = 0; i < 20; i++) {
      // Listeners come and go between the writes.
      const copy = copies[pick(2)];
      if (copy) listeners.push(new Follower(copy.live, randomQuery(pick, REGISTROS)));
      if (pick(3) === 0) listeners.splice(pick(listeners.length), 1)[0]?.stop();
      // Not awaited here, so transactions of both copies overlap with each other and with the
      // first reading of new listeners.
      writes.push(writeSomething(pick(2)));
      if (pick(4) === 0) await Promise.all(writes);
    }
    await Promise.all(writes);
    // Listeners that weren't stopped stay for the later rounds, so old results are compared again
    // after many more writes.
    for (const listener of listeners) {
      // Read once all writes of the round are committed. The first copy can answer for followers
      // of either one, as both stores have the same database.
      const expected = (await copies[0]?.store.queryRaw(listener.query))?.map(({ id, data }) => ({
        id,
        data,
      }));
      await expect
        .poll(() => listener.documents, { message: JSON.stringify(listener.query), timeout: 20_000 })
        .toEqual(expected);
      // A wrong step may be made good by a later one, so an equal result at the end isn't enough.
      expect(listener.contradictions, JSON.stringify(listener.query)).toEqual([]);
    }
  }
});

test("each transaction that changes a result gives one snapshot, the first one comes also when it is empty", async () => {
  const [here, there] = copies;
  if (!here || !there) throw new Error("Two copies are needed.");
  const query: Query = { collection: AVISOS, filters: [{ field: "para", operator: "==", value: "ana" }] };
  const followers = [new Follower(here.live, query), new Follower(there.live, query)];
  // The empty first result must have come before anything is written, or the first two documents
  // would already be part of it and the counts would differ.
  for (const follower of followers) await expect.poll(() => follower.snapshots).toEqual([0]);
  for (const para of ["ana", "luis", "ana"]) {
    await here.store.commit(async (transaction) => {
      transaction.set(AVISOS, `1-${para}`, { para });
      transaction.set(AVISOS, `2-${para}`, { para });
    });
  }
  await there.store.commit(async (transaction) => transaction.update(AVISOS, "2-ana", { para: "luis" }));
  // The first "ana" adds two documents, "luis" matches nothing and gives no snapshot, the second
  // "ana" writes both again as two modifications, and the update makes one leave: 0, 2, 2, 1.
  for (const follower of followers) await expect.poll(() => follower.snapshots).toEqual([0, 2, 2, 1]);
  await wait(50);
  for (const follower of followers) expect(follower.snapshots).toEqual([0, 2, 2, 1]);
});

test("the other copy hears at once, also after transactions that wrote nothing", async () => {
  const [here, there] = copies;
  if (!here || !there) throw new Error("Two copies are needed.");
  const follower = new Follower(there.live, { collection: TURNOS });
  const times: number[] = [];
  for (let turn = 1; turn <= 5; turn++) {
    // Only reads. If such a transaction disturbed the news between the copies, the write after it
    // would be noticed late.
    await here.store.commit(async (transaction) => transaction.get(TURNOS, "ninguno"));
    const began = performance.now();
    await here.store.commit(async (transaction) => transaction.set(TURNOS, `${turn}`, {}));
    // The short interval keeps the polling itself from adding much to the measured time.
    await expect.poll(() => follower.documents?.length, { interval: 5 }).toBe(turn);
    times.push(performance.now() - began);
  }
  // It looks by itself once a second: whoever is only heard then waits as long each time but the first.
  expect(Math.min(...times.slice(1))).toBeLessThan(500);
});

test("a listener hears of the change events of its collection", async () => {
  const [here, there] = copies;
  if (!here || !there) throw new Error("Two copies are needed.");
  const follower = new Follower(there.live, {
    collection: "erp_sync_events",
    filters: [{ field: "collection", operator: "==", value: "clientes" }],
    orderBy: { field: "occurredAt", direction: "asc" },
  });
  await here.store.commit(async (transaction) => {
    transaction.set("clientes", "C1", { nombre: "Tienda" });
    transaction.set("productos", "P1", { nombre: "Arroz" });
  });
  // The array must match in length too, so the event of "productos" may not be in it.
  await expect
    .poll(() => follower.documents?.map(({ data }) => data))
    .toMatchObject([{ documentId: "C1", operation: "created", document: { nombre: "Tienda" } }]);
});

test("who follows a feed in pieces hears of every change once and in order, also while others write", async () => {
  const feed: Query = {
    collection: "erp_sync_events",
    filters: [{ field: "collection", operator: "==", value: "facturas_compra" }],
    orderBy: { field: "occurredAt", direction: "asc" },
  };
  const heard = copies.map(({ live }, device) => {
    const ids: string[] = [];
    // Pieces of 3 for the first copy and 7 for the second, so the two are cut at different places
    // in the feed.
    const limit = 3 + device * 4;
    const listen = (startAfter?: Query["startAfter"]) => {
      let count = 0;
      const stop = live.listen(
        { ...feed, limit, ...(startAfter && { startAfter }) },
        ({ changes }) => {
          const documents = changes.flatMap((change) => (change.type === "added" ? change.document : []));
          ids.push(...documents.map(({ id }) => id));
          count += documents.length;
          const last = documents.at(-1);
          // The piece isn't full yet: the same listener goes on and hears of later events as they
          // are committed.
          if (!last || count < limit) return;
          // `stop` has its value only once `listen` has returned, so this relies on snapshots
          // coming later than that.
          stop();
          // The next piece starts behind the last event heard. The id goes along with the value
          // because several events may have the same `occurredAt`.
          listen({ id: last.id, value: last.data.occurredAt ?? null });
        },
        (failure) => {
          throw failure;
        },
        `device ${device}`,
      );
    };
    listen();
    return ids;
  });
  await Promise.all(
    Array.from({ length: 120 }, (_, i) =>
      copies[i % 2]?.store.commit(async (tx) => {
        // Writes one to five documents, 15 in every five transactions: 120 transactions make 24 ×
        // 15 = 360 events, though only five ids are ever used.
        for (let n = 0; n <= i % 5; n++) tx.set("facturas_compra", `F${n}`, { total: i });
      }),
    ),
  );
  const expected = (await copies[0]?.store.queryRaw(feed))?.map(({ id }) => id);
  expect(expected).toHaveLength(360);
  for (const ids of heard) await expect.poll(() => ids).toEqual(expected);
});

/** Keeps its result only by what it is told, as a device does. */
class Follower {
  readonly query: Query;
  readonly stop: () => void;
  /**
   * Null until the first snapshot, so that an empty result can be told from none at all.
   */
  documents: WireDocument[] | null = null;
  /** How many changes each snapshot had. */
  readonly snapshots: number[] = [];
  /** Changes that can't be meant for the result as it was told so far. */
  readonly contradictions: string[] = [];

  constructor(live: LiveQueries, query: Query) {
    this.query = query;
    this.stop = live.listen(
      query,
      ({ changes, reset }) => {
        // A reset brings the whole result as `added`, so whatever was held has to go first or each
        // document would count as a contradiction.
        if (reset) this.documents = [];
        else if (!this.documents) throw new Error("The whole result must come first.");
        // The order matters: each index holds for the result as the changes before it left it.
        for (const change of changes) this.#apply(change);
        this.snapshots.push(changes.length);
      },
      (failure) => {
        throw failure;
      },
      "ana",
    );
  }

  #apply(change: LiveChange): void {
    const id = change.type === "removed" ? change.id : change.document.id;
    const documents = this.documents ?? [];
    const present = documents.findIndex((document) => document.id === id);
    // An added document must not be held yet, a modified or removed one must be. "modified" for an
    // unknown id is noted, for example.
    if (present >= 0 !== (change.type !== "added")) this.contradictions.push(`${change.type} ${id}`);
    // A modified document is taken out before it is put back, as its index doesn't count its old
    // place. If a in [a, b, c] moves to the end, its index is 2: [b, c] becomes [b, c, a].
    if (present >= 0) documents.splice(present, 1);
    if (change.type !== "removed") documents.splice(change.index, 0, change.document);
  }
}

test("a result holds everything up to the moment that it names, also while others write", async () => {
  const [here] = copies;
  if (!here) throw new Error("A copy is needed.");
  const query: Query = {
    collection: "erp_sync_events",
    filters: [{ field: "collection", operator: "==", value: "productos" }],
    orderBy: { field: "occurredAt", direction: "asc" },
  };
  const results: { until: number; ids: Set<string> }[] = [];
  let writing = true;
  const listening = (async () => {
    while (writing) {
      const stop = here.live.listen(
        // Another one each time, which has to be read.
        { ...query, limit: 100_000 + results.length },
        ({ until, changes }) => {
          // One snapshot is enough: it is the first result, with the moment that it claims to be
          // complete up to.
          stop();
          results.push({
            until,
            ids: new Set(changes.map((one) => (one.type === "removed" ? "" : one.document.id))),
          });
        },
        (failure) => {
          throw failure;
        },
        "ana",
      );
      await wait(3);
    }
  })();
  await Promise.all(
    Array.from({ length: 60 }, (_, i) =>
      here.store.commit(async (tx) => {
        tx.set("productos", `P${i}`, { nombre: "Arroz" });
        // Keeps the transaction open for 0 to 9 ms after its write, so that results are read while
        // others are still uncommitted and may commit in another order than they began.
        await wait(i % 10);
      }),
    ),
  );
  writing = false;
  await listening;
  // Leaves time for the last listeners, whose results may still be on their way.
  await wait(100);
  const events = (await here.store.queryRaw(query)).map(({ id }) => ({
    id,
    moment: Number(id.split("-")[0]),
  }));
  // An event is missing if its moment, the part of its id before the dash, isn't after `until` and
  // yet the result lacks it. Later events may be in the result or not.
  const missing = results.flatMap(({ until, ids }) =>
    events.filter(({ id, moment }) => moment <= until && !ids.has(id)),
  );
  // With hardly any results the check below would prove nothing.
  expect(results.length).toBeGreaterThan(10);
  expect(missing).toEqual([]);
});
