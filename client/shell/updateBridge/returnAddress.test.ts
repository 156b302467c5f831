/*
 * Checks that foreign, script and malformed addresses lead to the start page, while a path with
 * two slashes keeps this site's origin before it.
 */
import { expect, test } from "vitest";
import { returnAddress } from "./returnAddress";

const SITE = "https://talvo.co";

test.each([
  ["/clientes?zona=2#lista", "/clientes?zona=2#lista"],
  [null, "/"],
  ["https://example.org/clientes", "/"],
  ["//example.org", "/"],
  [`${SITE}//example.org`, "//example.org"],
  ["/update-bridge.html?return=%2F", "/"],
  ["javascript:alert(1)", "/"],
  ["https://", "/"],
])("%s leads to %s of this site", (asked, path) => {
  expect(returnAddress(asked, { origin: SITE })).toBe(SITE + path);
});
