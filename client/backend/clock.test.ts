/*
 * Checks with made-up device times how the server's clock is inferred from its answers, and what a
 * page without a network makes of the remembered difference. The clocks get their device time as a
 * function or through a faked `Date`, so nothing waits.
 */
import { afterEach, describe, expect, test, vi } from "vitest";
import { onClockSet } from "../base/clockSet";
import { deviceClockMemory, ServerClock } from "./clock";

test("a slow answer neither moves the clock ahead nor spoils what a quick one told", () => {
  let device = 1_000_000;
  const clock = new ServerClock(() => device);
  const jumped = vi.fn();
  onClockSet(jumped);
  expect(clock.now()).toBe(1_000_000);

  device += 20; // Asked at 0, answered within 20 ms; the server is 5 minutes behind.
  clock.heard(device - 300_000 - 10, 20);
  expect(clock.now()).toBe(device - 300_010);

  device += 9000; // Nine seconds on the way back.
  // The first answer bounds the difference to −300,010 to −299,990, this one to −309,000 to
  // −300,000. They overlap, so the higher lower bound stays and no second jump is announced.
  clock.heard(device - 300_000 - 9000, 9000);
  expect(clock.now()).toBe(device - 300_010);
  expect(jumped).toHaveBeenCalledTimes(1);
});

test("when the device's clock is set, the next answer counts alone", () => {
  let device = 1_000_000;
  const clock = new ServerClock(() => device);
  clock.heard(1_000_000, 10);
  // The difference falls from about 0 to −599,950; the bounds don't meet, and the old ones are
  // dropped.
  device += 600_000;
  clock.heard(1_000_050, 10);
  expect(clock.now()).toBe(1_000_050);
  device -= 600_000;
  clock.heard(1_000_100, 10);
  expect(clock.now()).toBe(1_000_100);
});

describe("a phone that is opened without a network", () => {
  const HORA = 3_600_000;
  const DIA = 24 * HORA;
  afterEach(() => void vi.useRealTimers());

  // `ahead` is the device's error when the server spoke, `passes` what its clock moves until the
  // next opening, `after` the expected time since then.
  test.each([
    ["was right and still is", 0, HORA, HORA],
    ["was right, and has begun anew with an old date", 0, -60 * DIA, 0],
    ["is a day ahead", DIA, HORA, HORA],
    ["was a day ahead, and was put right", DIA, HORA - DIA, HORA],
    ["is a day behind", -DIA, HORA, HORA],
    ["was a day behind, and was put right", -DIA, HORA + DIA, HORA],
    ["was a day behind, and has begun anew with an old date", -DIA, -60 * DIA, 0],
  ])("%s: it knows the time", (_, ahead, passes, after) => {
    const stored = new Map<string, string>();
    const storage = {
      getItem: (key: string) => stored.get(key) ?? null,
      setItem: (key: string, value: string) => stored.set(key, value),
    } as unknown as Storage;
    const server = Date.parse("2027-03-11T09:00:00-05:00");
    vi.useFakeTimers({ now: server + ahead, toFake: ["Date"] });
    const open = () =>
      new ServerClock(
        Date.now,
        deviceClockMemory(() => storage),
      );
    // Keeps the difference; the second `open` reads it as a new page would.
    open().heard(server, 10);
    // What its own clock shows of the hour that goes by.
    vi.setSystemTime(server + ahead + passes);
    expect(open().now() - server).toBe(after);
  });
});
