/*
 * Builds the application once into a temporary folder and then examines the files that came out.
 * The tests only read that folder, so their order does not matter.
 */
import { readdir, readFile, stat } from "node:fs/promises";
import { join } from "node:path";
import { build } from "vite";
import { expect, test } from "vitest";
import { makeFolder, removeFolder } from "../server/testing/folder";
import { forThisFile } from "../server/testing/forThisFile";

/**
 * Uses folder before its declaration, which works because nobody calls read until the build below
 * is done.
 */
const read = (path: string) => readFile(join(folder, path), "utf8");

const folder = await forThisFile(() => makeFolder("build"), removeFolder);
await build({ logLevel: "error", build: { outDir: folder, emptyOutDir: true } });

test("everything that names the version of a build names the same one", async () => {
  const { version, builtAt } = JSON.parse(await read("version.json"));
  // Keeps the digits down to the second: 2026-01-02T03:04:05.678Z becomes 20260102030405, and the
  // version must end in that.
  const stamp = builtAt.replace(/\D/g, "").slice(0, 14);
  expect(version).toMatch(new RegExp(`^\\d+\\.\\d+\\.\\d+-${stamp}$`));
  expect(await read("index.html")).toContain(version);
});

test("no device downloads what would draw pages as pictures", async () => {
  const scripts = (await readdir(join(folder, "assets"))).filter((name) => name.endsWith(".js"));
  const texts = await Promise.all(scripts.map((name) => read(`assets/${name}`)));
  // Words of the two libraries that would do so.
  for (const word of ["data-html2canvas-ignore", "text-before-edge"]) {
    // texts has the same order as scripts, so a place in one is valid in the other.
    expect(scripts.filter((_name, place) => texts[place]?.includes(word))).toEqual([]);
  }
});

test("every file that a device is told to download exists", async () => {
  const { files, entrypoints } = JSON.parse(await read("asset-manifest.json"));
  const paths: string[] = [...Object.values<string>(files), ...entrypoints];
  expect(files["index.html"]).toBe("/index.html");
  expect(entrypoints.some((path: string) => path.endsWith(".js"))).toBe(true);
  for (const path of paths) expect((await stat(join(folder, path))).size, path).toBeGreaterThan(0);
});
