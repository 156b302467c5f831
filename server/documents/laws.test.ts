/*
 * Holds two README pages to their tests: a table row naming a test file and a quoted title needs
 * that title in that file.
 */
import { readFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import { expect, test } from "vitest";

const LAW = /^\| .+ \| `([^`]+)`: "(.+)" \|$/gm;

test.each(["server/documents/README.md", "client/data/README.md"])(
  "each law of %s has its test",
  async (page) => {
    const laws = [...(await readFile(page, "utf8")).matchAll(LAW)];
    // A page whose rows no longer match the pattern would otherwise pass unchecked.
    expect(laws.length).toBeGreaterThan(0);
    for (const [, file = "", name = ""] of laws) {
      expect(await readFile(join(dirname(page), file), "utf8"), file).toContain(`"${name}"`);
    }
  },
);
