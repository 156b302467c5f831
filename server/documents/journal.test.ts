/*
 * Compares what two stores on one database pass on to those who follow their journals. The writing
 * store hands its transactions over directly, while the other reads them back from the journal
 * table, so both ways must yield equal records. Followers are attached before the first commit,
 * and the other journal must catch up before anything is compared. One test reads the table itself
 * to see what is stored there.
 */
import { expect, test } from "vitest";
import { openTestStore } from "../testing/testDatabase";
import { type CommittedTransaction, MOVEMENTS } from "./changeEvents";
import { openStore, type ProjectStore } from "./store";

test("the other copy of the server hears of the same documents as the one that wrote them", async () => {
  const { store, database, stop } = await openTestStore();
  const other = await openStore(database, "production");
  const [here, there] = [heardBy(store), heardBy(other)];

  await store.commit(async (tx) => {
    tx.create("pedidos", "P1", { total: 9000 });
    tx.create("productos", "A", { stock_disponible: 7 });
    // For movements the journal reads the data from their own table by the ids in its entry, so
    // two in one transaction must both come back.
    tx.create(MOVEMENTS, "M1", { sku: "A", unidades: -2 });
    tx.create(MOVEMENTS, "M2", { sku: "A", unidades: -1 });
  });
  await store.commit(async (tx) => tx.create(MOVEMENTS, "M3", { sku: "A", unidades: 3 }));
  await store.commit(async (tx) => tx.delete("productos", "A"));
  // The other copy learns of commits by notice or by its regular look, so comparing without this
  // wait could find its list still short.
  await other.journal.reached(store.journal.position);

  expect(here).toHaveLength(3);
  expect(there).toEqual(here);
  await other.close();
  await stop();
});

test("what only functions read is not written a second time: a list of new prices holds everybody up", async () => {
  const { store, database, stop } = await openTestStore();
  await store.commit(async (tx) => {
    for (const collection of ["productos", "productos_precios", "solicitudes_servidor"] as string[])
      tx.create(collection, "A", {});
  });
  // Three documents are created in one transaction, but only the one in `productos` leaves a row.
  const { rows } = await database.pool.query("SELECT data ->> 'collection' AS told FROM production.journal");
  expect(rows).toEqual([{ told: "productos" }]);
  await stop();
});

test("whoever hears of several transactions at once is told what each of them has left", async () => {
  const { store, database, stop } = await openTestStore();
  const other = await openStore(database, "production");
  const [here, there] = [heardBy(store), heardBy(other)];

  // Told in the orders stream, in the events that devices follow, and in neither.
  const collections: string[] = ["pedidos", "clientes", "usuarios"];
  // Begun together they are stored together: nobody can read of the first before the last has changed the same again.
  await Promise.all([
    store.commit(async (tx) => {
      // X goes from PENDIENTE to FACTURADO and Y from existing to deleted. A reader that took the
      // latest state for both transactions would report FACTURADO already in the first.
      for (const collection of collections) {
        tx.create(collection, "X", { estado: "PENDIENTE" });
        tx.create(collection, "Y", {});
      }
    }),
    store.commit(async (tx) => {
      for (const collection of collections) {
        tx.update(collection, "X", { estado: "FACTURADO" });
        tx.delete(collection, "Y");
      }
    }),
  ]);
  await other.journal.reached(store.journal.position);

  expect(here).toHaveLength(2);
  expect(there).toEqual(here);
  await other.close();
  await stop();
});

/** What is passed on to those who follow the journal, whatever its order within a transaction. */
function heardBy(store: ProjectStore): object[] {
  const heard: object[] = [];
  // A map keyed by collection and id compares equal in any order. Position and moment stay outside
  // it and must match exactly.
  const nameOf = ({ collection, id }: CommittedTransaction["changes"][number]) => `${collection}/${id}`;
  store.journal.follow({
    onTransaction: ({ changes, ...transaction }) => {
      heard.push({
        ...transaction,
        changes: new Map(changes.map((change) => [nameOf(change), change.data])),
      });
    },
    // A gap becomes an entry of its own, so one that only a single copy meets makes the lists
    // differ.
    onGap: () => heard.push({ gap: true }),
  });
  return heard;
}
