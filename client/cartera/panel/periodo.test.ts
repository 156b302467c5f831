// @vitest-environment happy-dom
import { act, renderHook } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { usePeriodoResumen } from "./periodo";

vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

test("receivables that nobody touches over the end of a month are about the new day", () => {
  vi.useFakeTimers({ now: Date.parse("2027-01-31T23:59:30-05:00") });
  const { result } = renderHook(usePeriodoResumen);
  expect(result.current).toMatchObject({ desde: "2027-01-01", hasta: "2027-01-31", corte: "2027-01-31" });
  act(() => vi.advanceTimersByTime(60_000));
  expect(result.current).toMatchObject({ desde: "2027-02-01", hasta: "2027-02-01", corte: "2027-02-01" });
});
