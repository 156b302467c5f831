import { setTimeout as wait } from "node:timers/promises";
import { afterAll, beforeAll, expect, test } from "vitest";
import { openTestDatabase, type TestDatabase } from "../testing/testDatabase";
import { schedule } from "./schedule";

let database: TestDatabase;
beforeAll(async () => {
  database = await openTestDatabase();
});
afterAll(() => database.stop());

test("a job runs again and again, never twice at once, also after a failure", async () => {
  let running = 0;
  let most = 0;
  let runs = 0;
  const job = {
    name: "test",
    everyMs: 10,
    async run() {
      running += 1;
      most = Math.max(most, running);
      await wait(20);
      running -= 1;
      runs += 1;
      if (runs === 1) throw new Error("This failure belongs to the test.");
    },
  };
  const copies = [schedule(database, "production", [job]), schedule(database, "production", [job])];
  await expect.poll(() => runs, { timeout: 10_000 }).toBeGreaterThan(4);
  await Promise.all(copies.map((copy) => copy.stop()));
  const done = runs;
  await wait(100);
  expect({ most, runs }).toEqual({ most: 1, runs: done });
});
