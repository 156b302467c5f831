/*
 * Tests the ray-crossing check on a concave shape, where a bounding box would wrongly take in the
 * missing quarter.
 */
import { expect, test } from "vitest";
import { isPointInPolygon } from "./poligono";

/** An L: the upper right quarter is missing. */
const ELE = [
  { lat: 0, lng: 0 },
  { lat: 0, lng: 4 },
  { lat: 2, lng: 4 },
  { lat: 2, lng: 2 },
  { lat: 4, lng: 2 },
  { lat: 4, lng: 0 },
];

test.each([
  [1, 3, true],
  [3, 1, true],
  [3, 3, false],
  [1, 5, false],
  [-1, 1, false],
])("latitude %d, longitude %d is inside: %o", (lat, lng, esperado) => {
  expect(isPointInPolygon({ lat, lng }, ELE)).toBe(esperado);
  // The corners may run either way round, as only the parity of the crossings counts.
  expect(isPointInPolygon({ lat, lng }, ELE.toReversed())).toBe(esperado);
});

test("nothing is inside an area without corners", () => {
  expect(isPointInPolygon({ lat: 0, lng: 0 }, [])).toBe(false);
});
