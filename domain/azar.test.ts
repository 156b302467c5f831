/*
 * Checks that azarCon doesn't repeat itself within 100,000 draws.
 */
import { expect, test } from "vitest";
import { azarCon } from "./azar";

test("a long history doesn't go round in a circle", () => {
  const azar = azarCon(7);
  // The limit equals the generator's modulus, so each draw is its whole state.
  const vistos = new Set(Array.from({ length: 100_000 }, () => azar(2_147_483_648)));
  expect(vistos.size).toBe(100_000);
});
