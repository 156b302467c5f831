/*
 * Runs the file reader on a real file and counts readings through the function that changes the
 * bytes, which also makes the first reading fail.
 */
import { writeFile } from "node:fs/promises";
import { join } from "node:path";
import { expect, test } from "vitest";
import { makeFolder, removeFolder } from "../testing/folder";
import { createFileReader } from "./files";

test("a file that a thousand ask for at once is read once, and again after a failure or a change", async () => {
  const folder = await makeFolder("files");
  const path = join(folder, "app.js");
  await writeFile(path, "first");
  let readings = 0;
  const read = createFileReader((bytes) => {
    readings += 1;
    if (readings === 1) throw new Error("The disk was busy.");
    return bytes;
  });
  await expect(read(path)).rejects.toThrow("busy");
  const files = await Promise.all(Array.from({ length: 1000 }, () => read(path)));
  // One failed reading and one shared by the thousand; all of them hold the same object.
  expect([readings, new Set(files).size]).toEqual([2, 1]);
  // The text grows from 5 to 10 bytes, so the change shows even if the time stamp does not move.
  await writeFile(path, "the second");
  expect((await read(path)).bytes.toString()).toBe("the second");
  await removeFolder(folder);
});
