import { expect } from "vitest";

/** Prints a figure beside its limit and fails when it is beyond. */
export function expectAtMost(what: string, measured: number, limit: number, unit = ""): void {
  print(what, measured, `at most ${limit}${unit}`, unit);
  expect(measured, what).toBeLessThanOrEqual(limit);
}

export function expectAtLeast(what: string, measured: number, limit: number, unit = ""): void {
  print(what, measured, `at least ${limit}${unit}`, unit);
  expect(measured, what).toBeGreaterThanOrEqual(limit);
}

function print(what: string, measured: number, limit: string, unit: string): void {
  console.log(`${what.padEnd(72)} ${(measured.toFixed(2) + unit).padStart(12)}   ${limit}`);
}

/** What else the machine does slows one round or another, but not the same step each time. */
export function quietest(rounds: readonly (readonly number[])[]): number[] {
  return (rounds[0] ?? []).map((_, step) => Math.min(...rounds.map((times) => times[step] ?? 0)));
}
