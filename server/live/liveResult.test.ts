/*
 * Follows one ascending event feed through a thousand moments without a database and compares the
 * reported indexes with a full list kept beside it. `LiveResult` drops events of earlier moments
 * as it goes, so the indexes are right only if it counts what it dropped.
 */
import { expect, test } from "vitest";
import { encodeValue, Timestamp } from "#domain/documents";
import type { LiveChange, Query } from "#domain/protocol";
import { LiveResult } from "./liveResult";

const FEED: Query = {
  collection: "erp_sync_events",
  filters: [{ field: "collection", operator: "==", value: "clientes" }],
  orderBy: { field: "occurredAt", direction: "asc" },
};

const event = (moment: number, ordinal: number) => ({
  collection: FEED.collection,
  id: `${moment}-${ordinal}`,
  position: moment,
  data: { collection: "clientes", occurredAt: encodeValue(Timestamp.fromMillis(moment)) },
});

const places = (changes: readonly LiveChange[] | null) =>
  changes?.map((change) => (change.type === "removed" ? null : [change.document.id, change.index]));

test("a feed that is followed for long keeps its end only, and still says where each event stands", () => {
  const result = new LiveResult(FEED);
  const stored = [event(1000, 0), event(1001, 0), event(1001, 1)];
  expect(result.replace(stored)).toHaveLength(3);
  for (let moment = 1002; moment < 2000; moment++) {
    const events = [event(moment, 0), event(moment, 1)];
    const changes = result.apply(events, moment);
    stored.push(...events);
    // For moment 1002 three events are stored before, so the indexes are 3 and 4, although the
    // result itself held only the two of 1001.
    expect(places(changes)).toEqual(events.map(({ id }) => [id, stored.findIndex((one) => one.id === id)]));
  }
  expect([...result.ids]).toEqual(["1999-0", "1999-1"]);

  // Some were missed: the whole feed is read anew, and only they are told.
  stored.push(event(2000, 0), event(2001, 0));
  // Events before 1999 are no longer held, yet they aren't told again, and those of 1999 have kept
  // their position. The list has 2001 events by now, so the new ones stand at 1999 and 2000.
  expect(places(result.replace(stored))).toEqual([
    ["2000-0", stored.length - 2],
    ["2001-0", stored.length - 1],
  ]);
});
