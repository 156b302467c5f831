/*
 * Checks which sources the content security policy lists for one rule when single settings differ
 * from the defaults. The page has no inline script, so no hashes appear among the expected
 * sources.
 */
import { expect, test } from "vitest";
import { DEFAULT_PAGE_SETTINGS } from "#domain/protocol";
import { contentSecurityPolicy } from "./page";

/** The sources that a rule allows. */
function allowed(rule: string, settings: Partial<typeof DEFAULT_PAGE_SETTINGS>): string[] {
  const policy = contentSecurityPolicy("<head></head>", { ...DEFAULT_PAGE_SETTINGS, ...settings });
  const found = policy.split("; ").find((part) => part.startsWith(`${rule} `));
  // A missing rule gives an empty list, so the comparison fails instead of the helper.
  return found?.split(" ").slice(1) ?? [];
}

test("scripts of the maps service run only where its key is set", () => {
  expect(allowed("script-src", {})).toEqual(["'self'"]);
  expect(allowed("script-src", { mapsKey: "una-clave" })).toEqual([
    "'self'",
    "https://maps.googleapis.com",
    "https://maps.gstatic.com",
    "blob:",
    "'unsafe-eval'",
  ]);
  expect(allowed("font-src", { mapsKey: "una-clave" })).toContain("https://fonts.gstatic.com");
});

test("map tiles may come from their own server, and from none where there are none", () => {
  const tileAddress = "http://teselas.local:8081/{z}/{x}/{y}.png";
  // Only the origin counts: the port stays, the path with its placeholders goes.
  expect(allowed("img-src", { tileAddress })).toContain("http://teselas.local:8081");
  expect(allowed("img-src", { tileAddress: "" })).toEqual(["'self'", "data:", "blob:", "https:"]);
});
