import { afterAll, beforeAll, expect, test } from "vitest";
import { Timestamp } from "#domain/documents";
import { openTestStore, type TestStore } from "../testing/testDatabase";

let testStore: TestStore;
beforeAll(async () => {
  testStore = await openTestStore();
});
afterAll(() => testStore.stop());

test("a transaction stores its writes with its moment as their version", async () => {
  const { store } = testStore;
  const first = await store.commit(async (transaction) => {
    transaction.create("clientes", "C001", { nombre: "Tienda", createdAt: "sent by somebody" });
    return transaction.moment;
  });
  const second = await store.commit(async (transaction) => {
    transaction.update("clientes", "C001", {
      "direccion.barrio": "Centro",
      createdAt: Timestamp.fromMillis(5),
    });
    return transaction.moment;
  });
  expect(second).toBeGreaterThan(first);
  expect(await store.get("clientes", "C001")).toEqual({
    nombre: "Tienda",
    direccion: { barrio: "Centro" },
    createdAt: Timestamp.fromMillis(first),
    updatedAt: Timestamp.fromMillis(second),
  });
});
