/*
 * Checks that a query with an equality filter, an order and a limit is answered from an index
 * among 100,000 documents. The plan is looked at first, then the time, beside reading the same
 * documents by their ids. The rows are inserted with plain SQL in the setup.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import type { Query } from "#domain/protocol";
import { type Database, openDatabase } from "../server/database/database";
import { querySql } from "../server/documents/querySql";
import { openStore, type ProjectStore } from "../server/documents/store";
import { makeFolder, removeFolder } from "../server/testing/folder";
import { expectAtMost } from "./limits";

const DOCUMENTS = 100_000;

let dataDir: string;
let database: Database;
let store: ProjectStore;

beforeAll(async () => {
  dataDir = await makeFolder("bench");
  database = await openDatabase({ dataDir });
  store = await openStore(database, "production");
  // `n % 1000` gives each client 100 documents, so the limit of 50 cuts C7's in half. The seconds
  // rise with `n`, so no two documents tie in the order.
  await database.pool.query(
    `INSERT INTO production.documents
     SELECT 'pedidos', 'P' || n, 0, jsonb_build_object('clienteId', 'C' || n % 1000, 'estado', 'PENDIENTE', 'total', n,
       'createdAt', jsonb_build_object('__snapshotType', 'timestamp', 'seconds', 1700000000 + n, 'nanoseconds', 0))
     FROM generate_series(1, $1) AS n`,
    [DOCUMENTS],
  );
  // Refreshes the planner's statistics after the bulk insert; the plan checked below rests on
  // them.
  await database.pool.query("ANALYZE");
});
afterAll(async () => {
  await store.close();
  await database.stop();
  await removeFolder(dataDir);
});

test("50 of 100,000 documents by equality and order come from an index", async () => {
  const query: Query = {
    collection: "pedidos",
    filters: [{ field: "clienteId", operator: "==", value: "C7" }],
    orderBy: { field: "createdAt", direction: "desc" },
    limit: 50,
  };
  const { text, values } = querySql("production", query);
  // EXPLAIN plans the query without running it.
  const { rows } = await database.pool.query<{ "QUERY PLAN": string }>(`EXPLAIN ${text}`, values);
  const plan = rows.map((row) => row["QUERY PLAN"]).join("\n");
  // Descending order means reading the index from its end. With no Sort in the plan, the order
  // comes from the index itself.
  expect(plan).toContain("Index Scan Backward");
  expect(plan).not.toMatch(/Seq Scan|Sort/);

  const timeOf = async (measured: () => Promise<unknown>) => {
    // An unmeasured first call, so that the average of 200 leaves out the cost of a cold start.
    await measured();
    const start = performance.now();
    for (let i = 0; i < 200; i++) await measured();
    return (performance.now() - start) / 200;
  };
  // Beside reading the same documents by their ids, which is the least that must be done.
  const ids = (await store.query(query)).map(({ id }) => id);
  expect(ids).toHaveLength(50);
  const byId = await timeOf(() => store.getMany("pedidos", ids));
  // A ratio depends less on the machine than a time does: if reading by id takes 1 ms, the query
  // may take 3 ms.
  expectAtMost(
    "50 of 100,000 documents by equality and order, beside reading them by id",
    (await timeOf(() => store.query(query))) / byId,
    3,
  );
});
