/*
 * Applies random writes to a test database, publishes now and then through either of two
 * publishers, and checks that the contributions built up step by step equal those counted anew.
 * Nothing is cleared between seeds, so a later seed starts from the documents the former one left.
 */
import { expect, test } from "vitest";
import { azarCon } from "#domain/azar";
import { type Cambio, cambioAlAzar } from "../testing/empresaAlAzar";
import { forThisFile } from "../testing/forThisFile";
import { openTestStore } from "../testing/testDatabase";
import { openSummaries } from "./index";
import { Publisher } from "./publish";

const company = await forThisFile(openTestStore);
const { publisher } = await openSummaries(company.database, company.store);
// Two copies of the server: each misses what the other has taken in.
const publishers = [publisher, new Publisher(company.database, company.store)];

async function contributions(): Promise<unknown[]> {
  // Sorted, because toEqual compares the two arrays position by position.
  const { rows } = await company.database.pool.query(
    "SELECT * FROM production.kpi_contributions ORDER BY source, id",
  );
  return rows;
}

async function write(changes: readonly Cambio[]) {
  await company.store.commit(async (tx) => {
    for (const [collection, id, data] of changes) {
      if (data) tx.set(collection, id, data);
      else tx.delete(collection, id);
    }
  });
}

test("figures that followed every change are those of a company that is counted for the first time", async () => {
  for (let seed = 1; seed <= 6; seed++) {
    const azar = azarCon(seed);
    for (let step = 0; step < 25; step++) {
      await write(Array.from({ length: 1 + azar(6) }, () => cambioAlAzar(azar)));
      if (azar(3) > 0) await publishers[azar(2)]?.publish();
    }
    // Takes in what steps without a publish left over; otherwise the rows could lag behind the
    // documents and differ for that reason alone.
    await publishers[azar(2)]?.publish();
    const followed = await contributions();
    await publishers[0]?.startAnew();
    await publishers[0]?.publish();
    expect(followed, `seed ${seed}`).toEqual(await contributions());
  }
});
