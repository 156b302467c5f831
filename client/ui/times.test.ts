/*
 * Checks which times a step yields and how a time reads on the 12-hour clock.
 */
import { expect, test } from "vitest";
import { buildTimeOptions, formatTimeOption } from "./times";

// A step of 3 is raised to 5, hence 288 times. With 50 the last is 28 × 50 = 1400 minutes, 23:20.
test.each([
  [15, 96, "23:45"],
  [5, 288, "23:55"],
  [3, 288, "23:55"],
  [50, 29, "23:20"],
])("a step of %i minutes gives %i times up to %s", (step, count, last) => {
  const times = buildTimeOptions(step);
  expect([times.length, times[0], times.at(-1)]).toEqual([count, "00:00", last]);
});

test("the list of a step is built once", () => {
  expect(buildTimeOptions(5)).toBe(buildTimeOptions(5));
});

// The last two are no valid times and stay as they came.
test.each([
  ["00:30", "12:30 AM"],
  ["12:00", "12:00 PM"],
  ["13:05", "01:05 PM"],
  ["7:05", "7:05"],
  ["24:00", "24:00"],
])("%s reads %s on the 12-hour clock", (time, shown) => {
  expect(formatTimeOption(time, "12")).toBe(shown);
  expect(formatTimeOption(time)).toBe(time);
});
