/*
 * Fills sources of client activity, applies changes to them and reads back records and
 * checkpoints. All tests share one in-memory database, so each works on its own source names. A
 * source has to be replaced once before it accepts changes, because that stores the checkpoint
 * they build on.
 */
import "fake-indexeddb/auto";
import { expect, test } from "vitest";
import type { ChangeRecord } from "../feeds/changes";
import {
  applyClientActivityChanges,
  readClientActivityCheckpoint,
  readClientActivityRecords,
  replaceClientActivitySource,
} from "./clientActivityStore";

const cambio = (id: string, versionMillis: number, rest: Partial<ChangeRecord> = {}): ChangeRecord => ({
  id,
  data: {},
  type: "modified",
  versionMillis,
  ...rest,
});

test("records are found by any identifier of their client, in any spelling, and only in their source", async () => {
  await replaceClientActivitySource(
    "s1",
    [{ id: "v1", clienteCodigo: "c_001", nit: "900.1" }, { id: "v2" }],
    {
      confirmedAt: 10,
    },
  );
  await replaceClientActivitySource("s2", [{ id: "v1", clienteCodigo: "C 001" }], { confirmedAt: 10 });
  const ids = async (source: string, keys?: string[]) =>
    (await readClientActivityRecords(source, keys)).map(({ id }) => id);
  for (const key of ["C 001", "c_001", "900.1"]) expect(await ids("s1", [key])).toEqual(["v1"]);
  // Two keys reach the same record, which is still listed once.
  expect(await ids("s1", ["C 001", "900.1", " "])).toEqual(["v1"]);
  // An empty key finds nothing, not even `v2`, which has no identifier; leaving out the keys reads
  // the whole source.
  expect(await ids("s1", [""])).toEqual([]);
  expect(await ids("s1")).toEqual(["v1", "v2"]);
});

test("an older change doesn't undo a newer one, and the count follows what exists", async () => {
  await replaceClientActivitySource("s3", [{ id: "a", n: 1 }], { confirmedAt: 10 });
  await applyClientActivityChanges(
    "s3",
    [cambio("a", 20, { type: "removed" }), cambio("b", 20, { data: { n: 2 } })],
    0,
  );
  // The removal of `a` at 20 left an entry that outranks 15. `b` is merged without growing the
  // count, and without `advance` its 21 doesn't move `confirmedAt` from 20.
  await applyClientActivityChanges(
    "s3",
    [cambio("a", 15), cambio("b", 21, { data: { m: 3 }, merge: true })],
    0,
    false,
  );
  expect(await readClientActivityRecords("s3")).toEqual([{ id: "b", n: 2, m: 3 }]);
  expect(await readClientActivityCheckpoint("s3")).toEqual({ version: 1, count: 1, confirmedAt: 20 });
});

test("what was never certified can't be changed, and nothing of the attempt stays", async () => {
  await expect(applyClientActivityChanges("s4", [cambio("a", 1)], 5)).rejects.toThrow();
  expect(await readClientActivityRecords("s4")).toEqual([]);
});
