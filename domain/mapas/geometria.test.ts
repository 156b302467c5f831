/*
 * Checks the spherical formulas against each other and against known values: a point is projected,
 * then distance and bearing must lead back to what was asked for.
 */
import { expect, test } from "vitest";
import { azarCon } from "../azar";
import {
  bearingDegrees,
  distanceMeters,
  normalizeHeading,
  pointAhead,
  signedHeadingDelta,
  smoothHeading,
} from "./geometria";

const IBAGUE = { lat: 4.4389, lng: -75.2322 };

test("a point ahead lies as far and in the direction asked for", () => {
  const azar = azarCon(Number(process.env.SEED));
  for (let i = 0; i < 200; i++) {
    const rumbo = azar(360);
    const metros = 5 + azar(20_000);
    const punto = pointAhead(IBAGUE, rumbo, metros);
    expect(Math.abs(distanceMeters(IBAGUE, punto) - metros)).toBeLessThan(0.01);
    // The difference is folded because a bearing of 359.995 for a heading of 0 is off by 0.005,
    // not by almost 360.
    expect(Math.abs(signedHeadingDelta(bearingDegrees(IBAGUE, punto) - rumbo))).toBeLessThan(0.01);
  }
});

test("a degree of latitude is 111 km", () => {
  expect(distanceMeters({ lat: 4, lng: -75 }, { lat: 5, lng: -75 }) / 1000).toBeCloseTo(111.2, 1);
});

test("headings turn the short way, across north", () => {
  expect(signedHeadingDelta(1 - 359)).toBe(2);
  // The turn is +2, half of it gives 360, and that wraps to 0.
  expect(smoothHeading(359, 1, 0.5)).toBeCloseTo(0);
  expect(smoothHeading(1, 359, 1)).toBe(359);
  expect(normalizeHeading(-90)).toBe(270);
});
