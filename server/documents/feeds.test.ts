/*
 * Tests the change events that commits write: what each feed tells, how events are found by time,
 * and which of them pruning leaves. All tests share one store and build on each other in order;
 * the pruning test, for one, looks for the customer events that the first test left. Feeds are
 * read back by query, oldest first, and the orders' events are held against the stream document
 * that records their range.
 */
import { expect, test } from "vitest";
import { decodeValue, encodeValue, Timestamp, valueAt } from "#domain/documents";
import type { Query } from "#domain/protocol";
import { forThisFile } from "../testing/forThisFile";
import { openTestStore } from "../testing/testDatabase";
import { matchesQuery } from "./matchQuery";
import { startStreamAnew } from "./ordersStream";
import { dropOvertakenEvents, pruneEvents } from "./pruneEvents";

const DAY = 24 * 60 * 60 * 1000;

const testStore = await forThisFile(() => openTestStore("demo"));

/**
 * All followed collections share one collection of events, so a feed is a filter on the name
 * inside the event.
 */
const feedOf = (collection: string): Query => ({
  collection: "erp_sync_events",
  filters: [{ field: "collection", operator: "==", value: collection }],
  orderBy: { field: "occurredAt", direction: "asc" },
});
const ORDER_EVENTS: Query = {
  collection: "erp_sync_events_v2",
  orderBy: { field: "position.sequence", direction: "asc" },
};

// Only the difference between before and after counts. C1 is created and updated but told as
// "created" with its last name; C2 comes and goes within the transaction and leaves no event.
test("a document changed several times in a transaction gives one event with its final state", async () => {
  const { store } = testStore;
  const moment = await store.commit(async (transaction) => {
    transaction.create("clientes", "C1", { nombre: "Tienda" });
    transaction.update("clientes", "C1", { nombre: "Tienda La Esquina" });
    transaction.create("clientes", "C2", {});
    transaction.delete("clientes", "C2");
    transaction.set("usuarios", "U1", { nombre: "nobody follows users" });
    // The commit hands back what its function returns, here the time that the event must bear.
    return transaction.moment;
  });
  await store.commit(async (transaction) => transaction.delete("clientes", "C1"));

  const events = (await store.query(feedOf("clientes"))).map(({ data }) => data);
  expect(events).toEqual([
    {
      collection: "clientes",
      documentId: "C1",
      operation: "created",
      occurredAt: Timestamp.fromMillis(moment),
      document: withTimes({ nombre: "Tienda La Esquina" }, moment),
    },
    { collection: "clientes", documentId: "C1", operation: "deleted", occurredAt: expect.any(Timestamp) },
  ]);
  // A collection that nobody follows is journalled without the name of a feed, so this query can't
  // find it.
  expect(await store.query(feedOf("usuarios"))).toEqual([]);
});

// The database may compare times by a column of the journal. matchesQuery goes by the event alone,
// so its answer is the measure for the database's.
test("events are found by their time as by going through all of them", async () => {
  const { store } = testStore;
  // Both documents of a transaction get the same time: eight events in four pairs, so that ties
  // are tried too.
  for (let i = 0; i < 4; i++) {
    await store.commit(async (tx) => {
      for (const id of ["V1", "V2"]) tx.merge("devoluciones", id, { i });
    });
  }
  // Raw, because matchesQuery is to see the values as they are stored.
  const all = await store.queryRaw(feedOf("devoluciones"));
  expect(all).toHaveLength(8);
  const { occurredAt } = all[3]?.data ?? {};
  const time = decodeValue(occurredAt ?? null) as Timestamp;
  // The event's own time, one a nanosecond later, which rounding to milliseconds would make equal
  // to it, and a text and a number, which aren't times at all.
  const values = [time, new Timestamp(time.seconds, time.nanoseconds + 1), String(time), time.toMillis()];
  for (const value of values.map(encodeValue)) {
    // Five operators and a starting point, with four values each: 24 queries.
    const byTime: Query[] = [
      ...(["==", ">=", ">", "<=", "<"] as const).map((operator) => ({
        ...feedOf("devoluciones"),
        filters: [...(feedOf("devoluciones").filters ?? []), { field: "occurredAt", operator, value }],
      })),
      { ...feedOf("devoluciones"), startAfter: { id: all[3]?.id ?? "", value } },
    ];
    for (const query of byTime) {
      const found = (await store.queryRaw(query)).map(({ id }) => id);
      // Filtering keeps the order of the whole feed, so the comparison covers order as well as
      // membership.
      const expected = all.filter((event) => matchesQuery(query, event)).map(({ id }) => id);
      expect(found, JSON.stringify(query)).toEqual(expected);
    }
  }
});

// The first write belongs to 5105, trimmed of its spaces, and 5110. The second puts 5120 in the
// place of 5105 and leaves 5110 alone.
test("an expense tells each of its accounts, and the one that it leaves", async () => {
  const { store } = testStore;
  await store.commit(async (transaction) =>
    transaction.set("gastos_generales", "G1", { cuentaContable: " 5105 ", codigoCuentaContable: "5110" }),
  );
  await store.commit(async (transaction) =>
    transaction.merge("gastos_generales", "G1", { cuentaContable: "5120" }),
  );
  const events = await store.query({
    collection: "erp_sync_events_expenses_scoped",
    filters: [
      { field: "collection", operator: "==", value: "gastos_generales" },
      { field: "audienceAccountKey", operator: "in", value: ["5105", "5110", "5120"] },
    ],
    orderBy: { field: "occurredAt", direction: "asc" },
  });
  // The operation is that of the expense, not of the account: 5120 hears "updated" although the
  // expense is new to it. 5105 hears a deletion without the document.
  const told = events.map(({ data }) => `${data.audienceAccountKey} ${data.operation} ${"document" in data}`);
  // Sorted, since events of one transaction share their time and their order among themselves
  // isn't what is tested.
  expect(told.sort()).toEqual([
    "5105 created true",
    "5105 deleted false",
    "5110 created true",
    "5110 updated true",
    "5120 updated true",
  ]);
});

test("orders are told in a stream without a gap; a refused transaction takes no number", async () => {
  const { store } = testStore;
  await store.commit(async (transaction) => {
    transaction.set("pedidos", "P1", { items: [] });
    transaction.set("pedidos", "P2", { items: [] });
  });
  // P3 is written before the transaction fails at P1, which exists. Had it used up a number, P1
  // and P2 would lie further below the last one than expected.
  await expect(
    store.commit(async (transaction) => {
      transaction.set("pedidos", "P3", {});
      transaction.create("pedidos", "P1", {});
    }),
  ).rejects.toMatchObject({ code: "already-exists" });
  await store.commit(async (transaction) => transaction.delete("pedidos", "P2"));

  const events = (await store.query(ORDER_EVENTS)).map(({ data }) => data);
  const stream = await store.get("sistema_sync", "pedidos_v2_stream");
  const last = Number(stream?.lastSequence);
  expect(events).toMatchObject([
    { entityId: "P1", operation: "upsert", position: { streamId: stream?.streamId, sequence: last - 2 } },
    { entityId: "P2", operation: "upsert", position: { sequence: last - 1 } },
    { entityId: "P2", operation: "delete", position: { sequence: last }, environment: "demo" },
  ]);
  expect(events[0]).toMatchObject({ payload: { items: [], syncV2Version: events[0]?.sourceVersion } });
  // A deletion names the order but carries no content.
  expect(events[2]).not.toHaveProperty("payload");
});

test("old events go, but the newest thousand orders and those after the snapshot stay", async () => {
  const { store, database } = testStore;
  // Twelve transactions with 100 orders each give 1200 events, more than the thousand that stay in
  // any case.
  for (let i = 0; i < 12; i++) {
    await store.commit(async (transaction) => {
      for (let order = 0; order < 100; order++) transaction.set("pedidos", `N${order}`, { total: i });
    });
  }
  const last = Number((await store.get("sistema_sync", "pedidos_v2_stream"))?.lastSequence);
  // Gives how far the oldest event lies below the last number, so a result of 999 means that 1000
  // events are left. It also checks that the stream document names this oldest event as its first.
  const first = async () => {
    const [event] = await store.query({ ...ORDER_EVENTS, limit: 1 });
    const stream = await store.get("sistema_sync", "pedidos_v2_stream");
    expect(event?.data.position).toMatchObject({ sequence: stream?.firstAvailableSequence });
    return last - Number(stream?.firstAvailableSequence);
  };
  const young = await first();
  // After 29 days nothing is old enough to go, though the snapshot covers every order.
  await pruneEvents(database, store, { ordersSnapshot: last, now: Date.now() + 29 * DAY });
  expect(await first()).toBe(young);
  expect(await store.query(feedOf("clientes"))).not.toEqual([]);
  // Now age no longer protects them, but the snapshot does: the 1100 events after it stay, from
  // last - 1099 on.
  await pruneEvents(database, store, { ordersSnapshot: last - 1100, now: Date.now() + 31 * DAY });
  expect(await first()).toBe(1099);
  // With the snapshot at the last number, only the rule of the newest thousand still holds events
  // back.
  await pruneEvents(database, store, { ordersSnapshot: last, now: Date.now() + 31 * DAY });
  expect(await first()).toBe(999);
  expect(await store.query(feedOf("clientes"))).toEqual([]);
});

test("of each document the last event stays, and all of the last ten minutes", async () => {
  const { store, database } = testStore;
  const cambiar = (id: string, n: number) =>
    store.commit(async (tx) => tx.set("productos", id, { costo: n }));
  // With the deletion below, seven events for two products, of which only the last of each is
  // still needed.
  for (let n = 1; n <= 3; n++) for (const id of ["P1", "P2"]) await cambiar(id, n);
  await store.commit(async (tx) => tx.delete("productos", "P2"));
  const events = async () =>
    (await store.query(feedOf("productos"))).map(
      ({ data }) => `${data.documentId} ${valueAt(data, "document.costo") ?? "deleted"}`,
    );
  const all = await events();
  // All are younger than ten minutes, so even the overtaken ones stay.
  await dropOvertakenEvents(database, store, Date.now());
  expect(await events()).toEqual(all);
  // A minute past the limit. The deletion of P2 is its last event and must remain, or nothing
  // would tell that the product is gone.
  await dropOvertakenEvents(database, store, Date.now() + 11 * 60_000);
  expect((await events()).slice(-2)).toEqual(["P1 3", "P2 deleted"]);
  expect((await events()).filter((event) => /^P[12] /.test(event))).toHaveLength(2);
});

test("a stream that starts anew goes on above all numbers and tells an order", async () => {
  const { store } = testStore;
  const before = await store.get("sistema_sync", "pedidos_v2_stream");
  const now = Date.now();
  await startStreamAnew(store);
  const after = await store.get("sistema_sync", "pedidos_v2_stream");
  expect(after?.streamId).not.toBe(before?.streamId);
  // The new stream begins with a single event, which is both its first and its last.
  expect(after?.firstAvailableSequence).toBe(after?.lastSequence);
  // More than the next number: the stream leaps ahead instead of counting on.
  expect(Number(after?.lastSequence)).toBeGreaterThan(Number(before?.lastSequence) + 1);
  // Also above those that were used after the backup from which this database was restored.
  expect(Number(after?.lastSequence)).toBeGreaterThan(now);
  // Everything above the old stream's last number, which must be just that one event, under the
  // new stream's id.
  const events = await store.query({
    ...ORDER_EVENTS,
    filters: [{ field: "position.sequence", operator: ">", value: Number(before?.lastSequence) }],
  });
  expect(events).toMatchObject([{ data: { operation: "upsert", position: { streamId: after?.streamId } } }]);
});

/**
 * The store adds both times itself. In a document just created they equal the moment of its
 * transaction.
 */
function withTimes(fields: { nombre: string }, moment: number) {
  const time = Timestamp.fromMillis(moment);
  return { ...fields, createdAt: time, updatedAt: time };
}
