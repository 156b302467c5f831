/*
 * Checks the arithmetic of daily goals and projections on small figures that can be worked out by
 * hand, with the edge cases that return zero or the unchanged value.
 */
import { expect, test } from "vitest";
import { GLOBAL_START } from "./periodos";
import { computeDailyGoalProgress, dailyTargetForRemaining, projectToPeriodEnd } from "./ritmo";

test("what a goal still lacks spreads over the days that are left, today among them", () => {
  // Day 7 has six days behind it, so 24 - 6 = 18 are left and (1200 - 300) / 18 = 50; selling 45
  // of 50 is 90 %.
  expect(computeDailyGoalProgress("1200", 300, 45, 24, 7)).toEqual({
    baseDailyGoal: 50,
    accumulatedSalesBeforeDay: 300,
    salesForDay: 45,
    accumulatedSalesThroughDay: 345,
    remainingBusinessDays: 18,
    dailyGoal: 50,
    pendingSalesThroughDay: 855,
    compliancePercent: 90,
  });
  // Ordinal 0 takes no day away: 900 / 24 = 37.5 is shown as 38, but the percentage uses the
  // unrounded 37.5, hence 120.
  expect(computeDailyGoalProgress(1200, 300, 45, 24, 0)).toMatchObject({
    remainingBusinessDays: 24,
    dailyGoal: 38,
    compliancePercent: 120,
  });
});

test("without a goal or without working days only the sales are told", () => {
  const sinMeta = { salesForDay: 2.5, accumulatedSalesThroughDay: 3.5, dailyGoal: 0, compliancePercent: 0 };
  expect(computeDailyGoalProgress(0, 1, 2.5, 20, 3)).toMatchObject(sinMeta);
  expect(computeDailyGoalProgress(1000, 1, 2.5, 0, 0)).toMatchObject(sinMeta);
});

test("a goal that was passed asks for nothing more", () => {
  expect(dailyTargetForRemaining(1000, 1200, 5)).toBe(0);
  expect(dailyTargetForRemaining(1000, 200, 5)).toBe(160);
  // Unlike the calculation above, this one accepts numbers only, so a goal stored as text yields
  // 0.
  expect(dailyTargetForRemaining("1000", 200, 5)).toBe(0);
});

test.each([
  ["2025-03-11", 310],
  ["2025-03-01", 3100],
  ["2025-03-02", 3100],
  ["2025-03-31", 100],
  ["2025-02-28", 0],
])("100 sold by the %s become %d at the end of March", (hoy, proyectado) => {
  // By the 11th ten full days have passed: 100 / 10 * 31 = 310. The first day counts as one day
  // passed, which avoids dividing by zero.
  expect(projectToPeriodEnd(100, "2025-03-01", "2025-03-31", hoy)).toBeCloseTo(proyectado);
  expect(projectToPeriodEnd(100, GLOBAL_START, "2025-03-31", hoy)).toBe(100);
});
