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
  expect(done.filter(({ status }) => status === "fulfilled")).toHaveLength(26);
  expect(most).toBe(4);
});
