/*
 * Runs the first records and the categories against a test store, for a new company and for one
 * with data of its own. The last two tests share `base` and run in order, so the categories test
 * meets the records that the one before it left.
 */
import { expect, test } from "vitest";
import { forThisFile } from "../testing/forThisFile";
import { openTestStore } from "../testing/testDatabase";
import { ensureCategorias } from "./categoriesFromBefore";
import { ensureFirstRecords } from "./firstRecords";
import { FIRST_ROLES } from "./firstRoles";

const base = await forThisFile(openTestStore);

test("a company begins with a client for its counter, unless it has clients already", async () => {
  // A store of its own, because the clients put into `base` would keep the counter's client out.
  const nueva = await openTestStore();
  await ensureFirstRecords(nueva.store);
  expect(await nueva.store.query({ collection: "clientes" })).toMatchObject([
    { id: "MOSTRADOR", data: { nombre: "Consumidor final", activo: true } },
  ]);
  await nueva.stop();
});

test("an installation from before gets what it lacks, and keeps what it has changed or deleted", async () => {
  const { store } = base;
  const rutas = { items: [{ id: "r", nombre: "Centro" }] };
  await store.commit(async (tx) => {
    tx.create("roles", "vendedor", { nombre: "Asesora", permissions: ["pedidos:ver"] });
    tx.create("configuracion", "maestroRutas", rutas);
    tx.create("clientes", "C1", { nombre: "Tienda La Esquina" });
    tx.create("sys_kpi_definitions", "ventas-del-norte", { label: "Ventas del norte" });
  });
  await ensureFirstRecords(store);
  expect(await store.get("roles", "vendedor")).toMatchObject({ nombre: "Asesora" });
  expect(await store.get("configuracion", "maestroRutas")).toMatchObject(rutas);
  expect((await store.query({ collection: "clientes" })).map(({ id }) => id)).toEqual(["C1"]);
  // One card of its own is enough to keep out all of `FIRST_CARDS`.
  expect((await store.query({ collection: "sys_kpi_definitions" })).map(({ id }) => id)).toEqual([
    "ventas-del-norte",
  ]);
  const roles = (await store.query({ collection: "roles" })).map(({ id }) => id);
  expect(roles.sort()).toEqual(Object.keys(FIRST_ROLES).sort());

  // The role stays away because the first run noted its name in `primeros_registros`; the second
  // finds nothing left to give.
  await store.commit(async (tx) => tx.delete("roles", "mercaderista"));
  await ensureFirstRecords(store);
  expect(await store.get("roles", "mercaderista")).toBeNull();
});

test("an installation from before lists the categories that its products have", async () => {
  const { store } = base;
  await store.commit(async (tx) => {
    // "Granos" and "granos" must become one entry, in the first spelling, and the blank one none.
    // `ensureCategorias` itself passes on all four strings.
    for (const [sku, categoria] of Object.entries({ A: "Granos", B: "granos", C: "Aseo", D: "" })) {
      tx.create("productos", sku, { sku, categoria });
    }
  });
  await ensureCategorias(store);
  const lista = { items: [{ nombre: "Granos" }, { nombre: "Aseo" }] };
  expect(await store.get("configuracion", "maestroCategorias")).toMatchObject(lista);
});
