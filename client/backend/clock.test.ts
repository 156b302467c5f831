import { expect, test } from "vitest";
import { ServerClock } from "./clock";

test("a slow answer neither moves the clock ahead nor spoils what a quick one told", () => {
  let device = 1_000_000;
  const clock = new ServerClock(() => device);
  expect(clock.now()).toBe(1_000_000);

  device += 20; // Asked at 0, answered within 20 ms; the server is 5 minutes behind.
  clock.heard(device - 300_000 - 10, 20);
  expect(clock.now()).toBe(device - 300_010);

  device += 9000; // Nine seconds on the way back.
  clock.heard(device - 300_000 - 9000, 9000);
  expect(clock.now()).toBe(device - 300_010);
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
