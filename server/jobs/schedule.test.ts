/*
 * Starts the scheduler twice on one test database, as two copies of the server would, with jobs
 * that count their own runs. A job raises `running` on entry and lowers it before it ends, and
 * `most` keeps the highest value, so 1 means that no two runs overlapped. The first test has a job
 * at intervals, the second one that follows writes.
 */
import { setTimeout as wait } from "node:timers/promises";
import { expect, test } from "vitest";
import { versionOf } from "#domain/documents";
import { openStore } from "../documents/store";
import { forThisFile } from "../testing/forThisFile";
import { openTestStore } from "../testing/testDatabase";
import type { Job } from "./job";
import { schedule } from "./schedule";

const company = await forThisFile(openTestStore);

function start(jobs: readonly Job[], { store } = company) {
  return schedule(company.database, store, jobs);
}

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
      // Longer than `everyMs`, so a second run that didn't wait for this one would be counted in
      // `most`.
      await wait(20);
      running -= 1;
      runs += 1;
      if (runs === 1) throw new Error("This failure belongs to the test.");
    },
  };
  const copies = [start([job]), start([job])];
  await expect.poll(() => runs).toBeGreaterThan(4);
  await Promise.all(copies.map((copy) => copy.stop()));
  const done = runs;
  await wait(100);
  // A hundred milliseconds are ten intervals: a timer that outlived `stop` would have raised
  // `runs`.
  expect({ most, runs }).toEqual({ most: 1, runs: done });
});

test("a job that follows writes takes in each of them, once for all copies of the server", async () => {
  const { store, database } = company;
  const write = (collection: string) => store.commit(async (tx) => tx.set(collection, "uno", {}));
  const other = await openStore(database, "production");
  const seen: number[] = [];
  let running = 0;
  let most = 0;
  const job: Job = {
    name: "follow",
    follows: ["zonas_distribucion"],
    quietMs: 250,
    latestMs: 300,
    async run() {
      running += 1;
      most = Math.max(most, running);
      seen.push(versionOf((await store.get("zonas_distribucion", "uno")) ?? {}) ?? 0);
      await wait(20);
      running -= 1;
    },
  };
  const present = async () => versionOf((await store.get("zonas_distribucion", "uno")) ?? {});
  // The second schedule gets a store of its own on the same database, so it must learn of the
  // writes made through the first.
  const restart = () => [start([job]), start([job], { ...company, store: other })];
  await write("zonas_distribucion");
  let copies = restart();
  await expect.poll(() => seen).toEqual([await present()]);

  await write("rutas");
  // Longer than both `quietMs` and `latestMs`, so a run caused by the other collection would have
  // shown up.
  await wait(400);
  expect(seen).toHaveLength(1);

  const began = performance.now();
  while (seen.length < 3) {
    await write("zonas_distribucion");
    await wait(10);
  }
  // Never quiet, and yet it ran, but not after each write.
  expect(performance.now() - began).toBeGreaterThan(250);
  await expect.poll(() => seen.at(-1)).toBe(await present());

  await Promise.all(copies.map((copy) => copy.stop()));
  // Written while no schedule is running: the new ones have to find out that the last run is
  // outdated.
  await write("zonas_distribucion");
  copies = restart();
  await expect.poll(() => seen.at(-1)).toBe(await present());
  await Promise.all(copies.map((copy) => copy.stop()));
  await other.close();
  expect(most).toBe(1);
});
