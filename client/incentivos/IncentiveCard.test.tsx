// @vitest-environment happy-dom
import { render, screen } from "@testing-library/react";
import { expect, test } from "vitest";
import type { IncentiveRule } from "#domain/incentivos/incentivo";
import { IncentiveCard } from "./IncentiveCard";

test("says from when to when, as people write days", () => {
  const rule: IncentiveRule = {
    id: "i",
    metricType: "PERFECT_ORDER",
    assignedUserId: "ALL",
    startDate: "2027-01-31",
  };
  render(<IncentiveCard rule={rule} />);
  // The start is written day first. The missing end still gets its row with a dash, because one
  // date is enough for the period to appear.
  expect(screen.getAllByRole("definition").map(({ textContent }) => textContent)).toEqual([
    "31/01/2027",
    "—",
  ]);
});
