/*
 * Checks that a history built in memory at chosen past times can replace what a store holds. The
 * first two tests share one store and run in order: the first leaves the client NEW in it, which
 * the second reads as its starting state. The third uses a history alone. Devices are represented
 * by two collections of events, one read for clients and one for orders, and both are queried
 * after the adoption.
 */
import { expect, test } from "vitest";
import { aMilisegundos } from "#domain/tiempo";
import { forThisFile } from "../testing/forThisFile";
import { openTestStore } from "../testing/testDatabase";
import { History } from "./history";

const company = await forThisFile(openTestStore);

const LAST_YEAR = Date.now() - 400 * 86_400_000;

test("what happened in a history keeps its times, and devices hear of it as of today", async () => {
  const { store } = company;
  await store.commit(async (tx) => {
    tx.set("clientes", "OLD", { nombre: "Antes" });
    tx.set("pedidos", "old", { total: 1 });
  });
  const history = new History("production");
  history.now = LAST_YEAR;
  await history.commit(async (tx) => tx.create("pedidos", "new", { total: 2 }));
  history.now = LAST_YEAR + 5000;
  await history.commit(async (tx) => tx.create("clientes", "NEW", { nombre: "Ahora" }));
  // Whoever sets the time back gets the next free moment.
  history.now = 0;
  // Zero lies before the last transaction, so this one takes place one millisecond after it, at
  // LAST_YEAR + 5001. The merge leaves `createdAt` at LAST_YEAR + 5000.
  await history.commit(async (tx) => tx.merge("clientes", "NEW", { ciudad: "Ibagué" }));
  expect(await history.query({ collection: "pedidos" })).toHaveLength(1);

  const adopted = Date.now();
  await store.adopt(history, async () => undefined);

  const client = await store.get("clientes", "NEW");
  expect(client).toMatchObject({ nombre: "Ahora", ciudad: "Ibagué" });
  expect(aMilisegundos(client?.createdAt)).toBe(LAST_YEAR + 5000);
  expect(aMilisegundos(client?.updatedAt)).toBe(LAST_YEAR + 5001);
  expect(await store.get("clientes", "OLD")).toBeNull();

  const events = await store.query({
    collection: "erp_sync_events",
    filters: [{ field: "collection", operator: "==", value: "clientes" }],
    orderBy: { field: "occurredAt", direction: "asc" },
  });
  // The first event is the creation of OLD by the store's own commit. The two others come from the
  // adoption and are sorted, so their order doesn't matter here.
  const told = events.slice(1).map(({ data }) => `${data.operation} ${data.documentId}`);
  expect(told.sort()).toEqual(["created NEW", "deleted OLD"]);
  expect(aMilisegundos(events.at(-1)?.data.occurredAt)).toBeGreaterThanOrEqual(adopted);

  const orders = await store.query({
    collection: "erp_sync_events_v2",
    orderBy: { field: "position.sequence", direction: "asc" },
  });
  // The first upsert is `old` from the store's commit. Adopting deletes it before `new` is
  // restored, hence delete, then upsert.
  expect(orders.map(({ data }) => data.operation)).toEqual(["upsert", "delete", "upsert"]);
  const version = aMilisegundos(orders.at(-1)?.data.sourceVersion);
  expect(aMilisegundos((await store.get("pedidos", "new"))?.syncV2Version)).toBe(version);
});

test("a refused history changes nothing", async () => {
  const { store } = company;
  const before = await store.query({ collection: "clientes" });
  // An empty history would delete every client, so finding NEW unchanged shows that the rejection
  // undid the whole adoption.
  const refused = store.adopt(new History("production"), async () => {
    throw new Error("No.");
  });
  await expect(refused).rejects.toThrow("No.");
  expect(await store.query({ collection: "clientes" })).toEqual(before);
});

test("orders are numbered after any number of documents that were only looked for", async () => {
  const history = new History("production");
  const ids = Array.from({ length: 10_100 }, (_, number) => `C${number}`);
  await history.getMany("clientes", ids);
  await history.commit(async (tx) => tx.create("pedidos", "first", { total: 1 }));
  expect(await history.get("pedidos", "first")).toMatchObject({ total: 1 });
});
