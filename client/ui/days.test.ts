/*
 * Checks how day keys are read, written and shown, and which periods the shortcuts and two clicks
 * give. Expectations are mostly compared as keys, so they hold in whatever time zone the tests
 * run.
 */
import { describe, expect, test } from "vitest";
import {
  type DateRangeShortcut,
  displayPickerDay,
  displayPickerMonth,
  formatPickerDay,
  parsePickerDay,
  rangeBetween,
  rangeOfShortcut,
} from "./days";

/**
 * A key that can't be read becomes an invalid date, so the helper always returns a `Date`.
 */
const day = (key: string) => parsePickerDay(key) ?? new Date(Number.NaN);

describe("day keys", () => {
  // February 2025 has 28 days, so its 31st runs on to 3 March. Month 0 and parts that are no
  // number give no day at all.
  test.each([
    ["2025-03-05", "2025-03-05", "05/03/2025"],
    ["2025-02-31", "2025-03-03", "03/03/2025"],
    ["", "", ""],
    ["2025-00-10", "", ""],
    ["ayer", "", ""],
    ["2025-03-05T10:00:00Z", "", ""],
  ])("%j reads as %j and shows %j", (key, same, shown) => {
    expect(formatPickerDay(parsePickerDay(key))).toBe(same);
    expect(displayPickerDay(parsePickerDay(key))).toBe(shown);
  });

  test("a month shows by its name", () => {
    expect(displayPickerMonth(day("2025-03-05"))).toBe("marzo");
    expect(displayPickerMonth(undefined)).toBe("Mes");
  });
});

describe("shortcuts", () => {
  test.each<[DateRangeShortcut, string, string, string]>([
    ["today", "2025-03-05", "2025-03-05", "2025-03-05"],
    ["week", "2025-03-09", "2025-03-03", "2025-03-09"], // a Sunday closes its week
    ["week", "2025-03-10", "2025-03-10", "2025-03-16"],
    ["week", "2025-12-31", "2025-12-29", "2026-01-04"],
    ["month", "2024-02-10", "2024-02-01", "2024-02-29"],
    ["year", "2025-06-30", "2025-01-01", "2025-12-31"],
  ])("%s on %s runs from %s to %s", (shortcut, today, from, to) => {
    // Three in the afternoon, since the time of day must not move the period.
    const range = rangeOfShortcut(shortcut, new Date(day(today).getTime() + 15 * 3_600_000));
    expect([formatPickerDay(range?.from), formatPickerDay(range?.to)]).toEqual([from, to]);
  });

  test("everything is no period", () => {
    expect(rangeOfShortcut("all", day("2025-03-05"))).toBeUndefined();
  });

  test("a limit cuts the end, and never leaves the start after it", () => {
    const cut = (limit: string) => {
      const range = rangeOfShortcut("month", day("2025-03-05"), day(limit));
      return [formatPickerDay(range?.from), formatPickerDay(range?.to)];
    };
    expect(cut("2025-03-10")).toEqual(["2025-03-01", "2025-03-10"]);
    // The limit lies before 1 March, so both ends fall back to it and one day remains.
    expect(cut("2025-02-20")).toEqual(["2025-02-20", "2025-02-20"]);
  });
});

test("two clicks make a period in either order", () => {
  const early = day("2025-03-05");
  const late = day("2025-03-09");
  expect(rangeBetween(late, early)).toEqual({ from: early, to: late });
  // The same day clicked twice is a period of one day.
  expect(rangeBetween(early, early)).toEqual({ from: early, to: early });
});
