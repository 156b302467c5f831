import { afterAll, beforeAll, expect, test } from "vitest";
import { openTestStore, type TestStore } from "../testing/testDatabase";
import { ensureFirstRecords } from "./firstRecords";
import { FIRST_ROLES } from "./firstRoles";

let base: TestStore;
beforeAll(async () => {
  base = await openTestStore();
});
afterAll(() => base.stop());

test("an installation from before gets what it lacks, and keeps what it has changed or deleted", async () => {
  const { store } = base;
  const rutas = { items: [{ id: "r", nombre: "Centro" }] };
  await store.commit(async (tx) => {
    tx.create("roles", "vendedor", { nombre: "Asesora", permissions: ["pedidos:ver"] });
    tx.create("configuracion", "maestroRutas", rutas);
  });
  await ensureFirstRecords(store);
  expect(await store.get("roles", "vendedor")).toMatchObject({ nombre: "Asesora" });
  expect(await store.get("configuracion", "maestroRutas")).toMatchObject(rutas);
  const roles = (await store.query({ collection: "roles" })).map(({ id }) => id);
  expect(roles.sort()).toEqual(Object.keys(FIRST_ROLES).sort());

  await store.commit(async (tx) => tx.delete("roles", "mercaderista"));
  await ensureFirstRecords(store);
  expect(await store.get("roles", "mercaderista")).toBeNull();
});
