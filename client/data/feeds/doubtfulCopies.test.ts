// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";

/** What the server's document says now, as the page hears it. */
let tell: (data: object | undefined) => void = () => undefined;
vi.mock("../backendSession", () => ({
  serverNow: () => 1000,
  backendDb: {
    listenDocument(_collection: string, _id: string, onSnapshot: (snapshot: object) => void) {
      tell = (data) => onSnapshot({ data });
      return () => undefined;
    },
  },
}));

test("each window doubts its copies once after a restoration, also when another one has heard of it first", async () => {
  const windows = [];
  for (let number = 0; number < 2; number += 1) {
    vi.resetModules();
    const { onDoubtfulCopies } = await import("./doubtfulCopies");
    const doubts = vi.fn();
    onDoubtfulCopies(doubts);
    windows.push({ doubts, tell });
  }
  for (const data of [undefined, { momento: 7 }, { momento: 7 }]) {
    for (const window of windows) window.tell(data);
  }
  expect(windows.map(({ doubts }) => doubts.mock.calls.length)).toEqual([1, 1]);

  // A page that opens now reads only copies that were confirmed since.
  vi.resetModules();
  const { onDoubtfulCopies } = await import("./doubtfulCopies");
  const doubts = vi.fn();
  onDoubtfulCopies(doubts);
  tell({ momento: 7 });
  expect(doubts).not.toHaveBeenCalled();
});
