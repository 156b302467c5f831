// @vitest-environment happy-dom
import { act, renderHook } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { usePeriodoResumen } from "./periodo";

// Vitest lifts this call above the imports, so the hook loads with the fake session.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

test("receivables that nobody touches over the end of a month are about the new day", () => {
  // Half a minute before midnight at UTC-5; the 60 seconds below lead to 00:00:30 on 1 February.
  vi.useFakeTimers({ now: Date.parse("2027-01-31T23:59:30-05:00") });
  const { result } = renderHook(usePeriodoResumen);
  expect(result.current).toMatchObject({ desde: "2027-01-01", hasta: "2027-01-31", corte: "2027-01-31" });
  act(() => vi.advanceTimersByTime(60_000));
  expect(result.current).toMatchObject({ desde: "2027-02-01", hasta: "2027-02-01", corte: "2027-02-01" });
});

test("whoever looks back at the end of a year sees the payments until then, or those that he asks for", () => {
  vi.useFakeTimers({ now: Date.parse("2027-01-02T10:00:00-05:00") });
  const { result } = renderHook(usePeriodoResumen);
  // Only the cut-off is chosen, so both ends of the period remain empty and are derived from it,
  // not from today.
  act(() => result.current.elegir({ corte: "2026-12-31" }));
  expect(result.current).toMatchObject({ desde: "2026-12-01", hasta: "2026-12-31", corte: "2026-12-31" });
  // The choice is merged into the earlier one, so the cut-off survives although the period now
  // lies after it.
  act(() => result.current.elegir({ desde: "2027-01-01", hasta: "2027-01-02" }));
  expect(result.current).toMatchObject({ desde: "2027-01-01", hasta: "2027-01-02", corte: "2026-12-31" });
});
