import { readFile, stat } from "node:fs/promises";
import { join } from "node:path";
import { build } from "vite";
import { afterAll, beforeAll, expect, test } from "vitest";
import { makeFolder, removeFolder } from "../server/testing/folder";

let folder: string;
const read = (path: string) => readFile(join(folder, path), "utf8");

beforeAll(async () => {
  folder = await makeFolder("build");
  await build({ logLevel: "error", build: { outDir: folder, emptyOutDir: true } });
});
afterAll(() => removeFolder(folder));

test("everything that names the version of a build names the same one", async () => {
  const { version, builtAt } = JSON.parse(await read("version.json"));
  const stamp = builtAt.replace(/\D/g, "").slice(0, 14);
  expect(version).toMatch(new RegExp(`^\\d+\\.\\d+\\.\\d+-${stamp}$`));
  expect(await read("index.html")).toContain(version);
});

test("every file that a device is told to download exists", async () => {
  const { files, entrypoints } = JSON.parse(await read("asset-manifest.json"));
  const paths: string[] = [...Object.values<string>(files), ...entrypoints];
  expect(files["index.html"]).toBe("/index.html");
  expect(entrypoints.some((path: string) => path.endsWith(".js"))).toBe(true);
  for (const path of paths) expect((await stat(join(folder, path))).size, path).toBeGreaterThan(0);
});
