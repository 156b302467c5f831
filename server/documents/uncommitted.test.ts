/*
 * Plays random groups of reads and writes against a plain map that has the latest state, and
 * checks each read: what is remembered, or else what the database would show, must equal it. Some
 * database answers are held back and delivered groups later, when they must not cover newer
 * states.
 */
import { expect, test } from "vitest";
import { azarCon } from "#domain/azar";
import { RecentDocuments } from "./recentDocuments";
import { Uncommitted } from "./uncommitted";

test("what groups of transactions remember is what the last of them wrote", () => {
  const pick = azarCon(Number(process.env.SEED));
  const now = new Map<string, { version: number } | null>();
  /** As the database shows them: without what is still being stored. */
  let shown = new Map(now);
  let known = new Uncommitted(new RecentDocuments(5));
  const late: (() => void)[] = [];
  let remembered = 0;

  for (let group = 0; group < 2_000; group++) {
    const before = new Map(now);
    for (let step = 0; step < pick(6); step++) {
      const id = `D${pick(12)}`;
      const found = known.get("productos", id);
      const stored = shown.get(id) ?? null;
      if (found !== undefined) remembered += 1;
      else if (pick(5) === 0)
        late.push(
          (
            (reader) => () =>
              reader.remember("productos", id, stored)
          )(known),
        );
      else known.remember("productos", id, stored);
      expect(found === undefined ? stored : found, `${id} in group ${group}`).toEqual(now.get(id) ?? null);
      if (pick(2) === 0) continue;
      const written = pick(4) === 0 ? null : { version: group * 10 + step };
      now.set(id, written);
      known.write("productos", id, written);
    }
    // An answer of the database may come long after the transaction that had asked has given up.
    if (pick(3) === 0) late.shift()?.();
    // One group behind `now`: the group that has just ended still counts as being stored.
    shown = before;
    known = known.next();
  }
  // With few answers from memory, the comparison above would prove little about it.
  expect(remembered).toBeGreaterThan(500);
});
