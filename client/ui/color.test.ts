/*
 * Checks which texts count as a colour and that the conversion between hexadecimal code and hue,
 * saturation and value loses nothing either way.
 */
import { expect, test } from "vitest";
import { hexToHsv, hsvToHex, normalizeHexColor } from "./color";

test.each([
  ["#A1B2C3", "#a1b2c3"],
  ["  12ab56 ", "#12ab56"],
  ["#abc", ""],
  ["#11223344", ""],
  ["##112233", ""],
  ["11 22 33", ""],
  ["red;}body{display:none", ""],
])("%j normalizes to %j", (text, color) => {
  expect(normalizeHexColor(text)).toBe(color);
});

test.each([
  ["#ff0000", { h: 0, s: 100, v: 100 }],
  ["#00ff00", { h: 120, s: 100, v: 100 }],
  ["#0000ff", { h: 240, s: 100, v: 100 }],
  ["#ff00ff", { h: 300, s: 100, v: 100 }],
  ["#000000", { h: 0, s: 0, v: 0 }],
])("%s is %j, both ways", (hex, hsv) => {
  expect(hexToHsv(hex)).toEqual(hsv);
  expect(hsvToHex(hsv)).toBe(hex);
});

test("a text that is no colour reads as black", () => {
  expect(hexToHsv("azul")).toEqual({ h: 0, s: 0, v: 0 });
});

test("every colour survives the way there and back", () => {
  // Steps of 4,099 (hexadecimal 1003) spread the samples over the whole range and change all three
  // channels: #000000, #001003, #002006 and so on to 4,092 × 4,099 = 16,773,108, just below
  // #ffffff.
  const colors = Array.from(
    { length: 4_093 },
    (_, index) => `#${(index * 4_099).toString(16).padStart(6, "0")}`,
  );
  expect(colors.map((color) => hsvToHex(hexToHsv(color)))).toEqual(colors);
});
