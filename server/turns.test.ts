/*
 * Checks the limit on simultaneous work and the order of pauses with real timers. Each test fills
 * one person's line and then lets a second person through to show that lines are separate.
 */
import { expect, test } from "vitest";
import { Turns } from "./turns";

test("a person has four things done at once, whatever becomes of them, and holds up nobody else", async () => {
  const turns = new Turns(4);
  let atWork = 0;
  let most = 0;
  const work = async (n: number) => {
    atWork += 1;
    most = Math.max(most, atWork);
    await new Promise((resolve) => setTimeout(resolve, 5));
    atWork -= 1;
    if (n % 3 === 0) throw new Error("refused");
    return n;
  };
  const all = Promise.allSettled(Array.from({ length: 40 }, (_, n) => turns.take("ana", () => work(n))));
  expect(await turns.take("luis", async () => atWork)).toBe(4);
  const done = await all;
  // The numbers 0, 3, 6 up to 39 are refused, 14 of the 40, which leaves 26.
  expect(done.filter(({ status }) => status === "fulfilled")).toHaveLength(26);
  expect(most).toBe(4);
});

test("the pauses of one person follow each other, and nobody else has them", async () => {
  const turns = new Turns(4);
  const began = performance.now();
  // Takes up all four places, with pauses that end after about 30, 60, 90 and 120 ms.
  for (let n = 0; n < 4; n += 1) turns.ask("ana").endAfter(30);
  const times: number[] = [];
  const next = Array.from({ length: 4 }, () =>
    turns.take("ana", async () => {
      times.push(performance.now() - began);
      await new Promise((resolve) => setTimeout(resolve, 500));
    }),
  );
  await turns.take("luis", async () => expect(times).toEqual([]));
  await Promise.all(next);
  // Two milliseconds are allowed for timers that fire slightly early.
  for (const [n, time] of times.entries()) expect(time).toBeGreaterThanOrEqual(30 * (n + 1) - 2);
});
