/*
 * Publishes small builds one after another and checks which folders are served, kept and removed.
 * The tests share one temporary folder: each build replaces the last in "build", while the
 * published ones gather in "builds".
 */
import { chmod, chown, mkdir, readdir, readFile, rm, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { expect, test } from "vitest";
import { makeFolder, removeFolder } from "../testing/folder";
import { forThisFile } from "../testing/forThisFile";
import { publishBuild } from "./publish";

const folder = await forThisFile(() => makeFolder("publish"), removeFolder);

/**
 * Month 4 gives 2.0.0-20260401000000, with the fourteen digits that a version needs.
 */
const versionOf = (month: number) => `2.0.0-2026${String(month).padStart(2, "0")}01000000`;

async function buildAndPublish(month: number) {
  const build = join(folder, "build");
  await removeFolder(build);
  await mkdir(build);
  await writeFile(join(build, "version.json"), JSON.stringify({ version: versionOf(month) }));
  await writeFile(join(build, "index.html"), `month ${month}`);
  return publishBuild(build, join(folder, "builds"));
}

test("a published build stays as it is, with the two before it", async () => {
  for (const month of [1, 2, 3]) await buildAndPublish(month);
  const { webDir, earlier } = await buildAndPublish(4);
  await rm(join(folder, "build"), { recursive: true });
  expect(await readFile(join(webDir, "index.html"), "utf8")).toBe("month 4");
  // Month 4 finds 1, 2 and 3: the younger two stay, newest first, and 1 is removed.
  expect(earlier).toEqual([3, 2].map((month) => join(folder, "builds", versionOf(month))));
  expect((await readdir(join(folder, "builds"))).sort()).toEqual([2, 3, 4].map(versionOf));
});

test.runIf(process.getuid?.() === 0)("what root has published is in nobody's way", async () => {
  const builds = join(folder, "builds");
  await removeFolder(builds);
  for (const month of [1, 2, 3]) await buildAndPublish(month);
  // Root removes its own build folder here, as the other user could not empty it.
  await removeFolder(join(folder, "build"));
  // The user can now add month 4, but the version folders inside stay root's: removing month 1
  // fails, and publishing must still succeed.
  await chown(builds, 54_321, 54_321);
  await chmod(folder, 0o777);
  process.seteuid?.(54_321);
  try {
    const earlier = [3, 2].map((month) => join(builds, versionOf(month)));
    expect(await buildAndPublish(4)).toEqual({ webDir: join(builds, versionOf(4)), earlier });
  } finally {
    process.seteuid?.(0);
  }
});

test("what can't be copied, or has no version, is served where it lies", async () => {
  const plain = join(folder, "plain");
  await mkdir(plain);
  expect(await publishBuild(plain, join(folder, "builds"))).toEqual({ webDir: plain, earlier: [] });
});
