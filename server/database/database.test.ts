import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { openDatabase } from "./database";

let dataDir: string;
beforeAll(async () => {
  dataDir = await mkdtemp(join(tmpdir(), "talvo-database-"));
});
afterAll(() => rm(dataDir, { recursive: true, force: true }));

test("what was stored is there after the next start, which is quick", async () => {
  const first = await openDatabase({ dataDir });
  await first.pool.query("CREATE TABLE things AS SELECT 'kept' AS name");
  await first.stop();

  const started = Date.now();
  const second = await openDatabase({ dataDir });
  const { rows } = await second.pool.query("SELECT name FROM things");
  expect(Date.now() - started).toBeLessThan(2000);
  await second.stop();
  expect(rows).toEqual([{ name: "kept" }]);
});
