/*
 * Drives real `SharedQuery` and `Turns` objects over a context whose `read` stays pending until
 * the test answers it. Pending readings stand in `readings` in the order they began, and
 * deliveries gather in `served` as person and collection. The tests compare both lists after
 * letting the event loop go round, so that waiting turns can move on.
 */
import { setImmediate as nextRound } from "node:timers/promises";
import { expect, test } from "vitest";
import type { Query } from "#domain/protocol";
import type { PlacedResult } from "../documents/store";
import { Turns } from "../turns";
import { SharedQuery } from "./sharedQuery";

/** Live queries over a database that answers when the test says so. */
function slowDatabase() {
  const readings: { collection: string; answer: () => Promise<void> }[] = [];
  const context = {
    read: ({ collection }: Query) =>
      new Promise<PlacedResult>((resolve) => {
        const answer = async () => {
          readings.splice(readings.indexOf(reading), 1);
          // Even an empty result is noted in `served`: `#greet` tells newcomers regardless of how
          // many changes there are, whereas `#report` skips an empty list.
          resolve({ documents: [], position: 1, moment: 1 });
          // Gives the query time to settle and the next turn to begin, so callers can check
          // `beingRead` at once.
          await nextRound();
        };
        const reading = { collection, answer };
        readings.push(reading);
      }),
    setReading: () => undefined,
    noteMembers: () => undefined,
    turns: new Turns(4),
  };
  const served: string[] = [];
  const listen = (query: SharedQuery, person: string) => {
    const listener = {
      person,
      onSnapshot: () => void served.push(`${person} ${query.query.collection}`),
      onFailure: (failure: Error) => {
        throw failure;
      },
    };
    query.join(listener);
    return () => query.leave(listener);
  };
  const queries = (count: number) =>
    Array.from({ length: count }, (_, number) => new SharedQuery({ collection: `c${number}` }, context));
  const beingRead = () => readings.map(({ collection }) => collection);
  const answerAll = async () => {
    // Looked up afresh each time, because an answer can free a turn and so add another reading.
    while (readings[0]) await readings[0].answer();
  };
  return { queries, listen, served, beingRead, readings, answerAll };
}

test("who asks for everything at once waits for himself, and nobody waits for him", async () => {
  const { queries, listen, served, beingRead, readings, answerAll } = slowDatabase();
  const all = queries(10);
  const stops = all.map((query) => listen(query, "ana"));
  await nextRound();
  expect(beingRead()).toEqual(["c0", "c1", "c2", "c3"]);

  // He asks for what she stands in line for: it is read for him, and for her with it.
  listen(all[9] as SharedQuery, "luis");
  await nextRound();
  expect(beingRead()).toEqual(["c0", "c1", "c2", "c3", "c9"]);
  await readings[4]?.answer();
  expect(served).toEqual(["ana c9", "luis c9"]);

  // What she no longer wants isn't read, and what is being read for her keeps its place in her line.
  for (const stop of stops.slice(2, 8)) stop();
  await nextRound();
  expect(beingRead()).toEqual(["c0", "c1", "c2", "c3"]);
  await readings[0]?.answer();
  // c4 to c7 left the line before their turns began, so the turn that c0 frees goes to c8.
  expect(beingRead()).toEqual(["c1", "c2", "c3", "c8"]);
  await answerAll();
  expect(served).toEqual(["ana c9", "luis c9", "ana c0", "ana c1", "ana c8"]);
});

test("a result is read once more when transactions were missed while it was being read", async () => {
  const { queries, listen, served, beingRead, readings, answerAll } = slowDatabase();
  const [query] = queries(1) as [SharedQuery];
  listen(query, "ana");
  await nextRound();
  // Ana is still a newcomer here, so this only marks the running reading as missed; its answer is
  // discarded and her loop in `#serve` reads again.
  query.renew();
  await readings[0]?.answer();
  expect([served, beingRead()]).toEqual([[], ["c0"]]);
  await answerAll();
  expect(served).toEqual(["ana c0"]);
});
