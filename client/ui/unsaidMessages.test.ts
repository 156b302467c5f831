/*
 * Checks that the list of unsaid messages equals the catalog keys found in no source text under
 * `client` and `domain`. It reads the sources as one string, leaving out tests and the two files
 * that merely list the keys.
 */
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { messageCatalog } from "./messages";
import { UNSAID_MESSAGES } from "./unsaidMessages";

const ROOT = join(import.meta.dirname, "../..");
/** They name messages without saying them. */
const SILENT = /(\.test\.tsx?|ui\/(messages|unsaidMessages)\.ts)$/;

test("the messages that nobody can word are those that no source says", () => {
  const sources = ["client", "domain"]
    .flatMap((folder) =>
      readdirSync(join(ROOT, folder), { recursive: true, encoding: "utf8" }).map((path) =>
        join(folder, path),
      ),
    )
    .filter((path) => /\.tsx?$/.test(path) && !SILENT.test(path))
    .map((path) => readFileSync(join(ROOT, path), "utf8"))
    .join("\n");
  // A key counts as said when it stands whole in double quotes; one pieced together at run time
  // isn't found. The filter keeps the catalog's order, and the comparison below depends on it.
  const unsaid = Object.keys(messageCatalog).filter((key) => !sources.includes(`"${key}"`));
  expect([...UNSAID_MESSAGES]).toEqual(unsaid);
});
