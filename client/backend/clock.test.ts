import { expect, test, vi } from "vitest";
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
  clock.heard(device - 300_000 - 9000, 9000);
  expect(clock.now()).toBe(device - 300_010);
  expect(jumped).toHaveBeenCalledTimes(1);
});

test("when the device's clock is set, the next answer counts alone", () => {
  let device = 1_000_000;
  const clock = new ServerClock(() => device);
  clock.heard(1_000_000, 10);
  device += 600_000;
  clock.heard(1_000_050, 10);
  expect(clock.now()).toBe(1_000_050);
  device -= 600_000;
  clock.heard(1_000_100, 10);
  expect(clock.now()).toBe(1_000_100);
});

test("what was known of the device's clock serves the next page, until the clock is put right", () => {
  const stored = new Map<string, string>();
  const storage = {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
    removeItem: (key: string) => stored.delete(key),
  } as unknown as Storage;
  vi.useFakeTimers({ now: Date.parse("2027-03-11T09:00:00-05:00"), toFake: ["Date"] });
  const open = () =>
    new ServerClock(
      Date.now,
      deviceClockMemory(() => storage),
    );
  const UN_DIA = 86_400_000;

  // The phone is a day ahead.
  open().heard(Date.now() - UN_DIA, 10);
  vi.setSystemTime(Date.now() + 3_600_000);
  expect(open().now()).toBe(Date.now() - UN_DIA);
  vi.setSystemTime(Date.now() - UN_DIA);
  expect(open().now()).toBe(Date.now());
  // A clock that is right leaves nothing behind.
  open().heard(Date.now(), 10);
  expect(stored.size).toBe(0);
  vi.useRealTimers();
});
