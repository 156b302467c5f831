/*
 * Renders icons to static markup and compares the strings, so no browser is needed: which module
 * names share a drawing, which fall back to a circle, and whether a caller's props win.
 */
import { renderToStaticMarkup } from "react-dom/server";
import { expect, test } from "vitest";
import { ChartTypeIcons } from "./ChartTypeIcons";
import { ModuleIcon } from "./ModuleIcon";

const drawing = (name?: string) => renderToStaticMarkup(<ModuleIcon name={name} />);

test.each([
  ["HOME", "DASHBOARD"],
  ["SETTINGS", "AJUSTES"],
  ["COSTOS", "UTILIDAD"],
  ["GASTOS", "GASTOS_REGISTRO"],
])("%s looks like %s", (one, other) => {
  expect(drawing(one)).toBe(drawing(other));
});

// Names are matched by case, and `constructor`, which plain objects inherit, must not pass for a
// module.
test.each(["APK_ANDROID_DOWNLOAD", "pos", "", undefined, "constructor"])("%j is a plain circle", (name) => {
  expect(drawing(name)).toMatch(/width="28".*<circle cx="12" cy="12" r="10"/);
});

test("a chart glyph lets its caller replace the grid", () => {
  const { Bar } = ChartTypeIcons;
  expect(renderToStaticMarkup(<Bar />)).toContain('viewBox="0 0 24 24"');
  expect(renderToStaticMarkup(<Bar viewBox="0 0 32 32" />)).toContain('viewBox="0 0 32 32"');
});
