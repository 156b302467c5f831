/*
 * Checks that the chain of earlier visit lists stops growing at twenty while the newest list keeps
 * its own changes.
 */
import { expect, test } from "vitest";
import type { VisitaCliente } from "#domain/visitas/registros";
import { recordVisitsChange, visitsRevisionOf } from "./revisionVisitas";

/**
 * Follows `previous` back until it is null, counting the lists passed on the way.
 */
function historyOf(visits: readonly VisitaCliente[]): number {
  let lists = 0;
  for (let list = visitsRevisionOf(visits)?.previous; list; list = visitsRevisionOf(list)?.previous) lists++;
  return lists;
}

test("a list of visits remembers the last twenty, not all of a day", () => {
  let visits: VisitaCliente[] = [];
  recordVisitsChange(visits, null);
  for (let change = 1; change <= 50; change++) {
    const next = [...visits];
    recordVisitsChange(next, visits, [{ id: `v${change}`, value: null }]);
    visits = next;
    // The count climbs to 20 and stays: at change 21 the very first list is cut off.
    expect(historyOf(visits)).toBe(Math.min(change, 20));
  }
  expect(visitsRevisionOf(visits)?.changes).toEqual([{ id: "v50", value: null }]);
});
