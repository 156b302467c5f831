// @vitest-environment happy-dom
import { afterEach, expect, test } from "vitest";
import { installNumericInputMode } from "./numericInputMode";
import "./platform";
import { resetViewScroll } from "./resetViewScroll";

afterEach(() => {
  // If a test left the mode installed, this call returns the remover already in place; otherwise
  // it installs and removes at once. Either way no observer or listener reaches the next test.
  installNumericInputMode()();
  document.body.innerHTML = "";
  window.TalvoNative = undefined;
});

/**
 * In document order, with null for a field that has no such attribute.
 */
const modes = () => [...document.querySelectorAll("input")].map((input) => input.getAttribute("inputmode"));

test("number fields ask for the keyboard that fits their step", () => {
  // A missing step counts as 1, and "any" as a fraction. The field with step 0.5 keeps the mode it
  // came with, and the telephone field is left alone.
  document.body.innerHTML = `
    <input type="number"><input type="number" step="1"><input type="number" step="0.01">
    <input type="number" step="any"><input type="number" step="0.5" inputmode="numeric"><input type="tel">`;
  installNumericInputMode();
  expect(modes()).toEqual(["numeric", "numeric", "decimal", "decimal", "numeric", null]);
});

test("fields that come later are served too, and the remover ends it", async () => {
  const remove = installNumericInputMode();
  expect(installNumericInputMode()).toBe(remove);
  document.body.innerHTML = '<div><input type="number"></div>';
  await expect.poll(() => modes()).toEqual(["numeric"]);
  remove();
  document.body.innerHTML = '<input type="number">';
  // Mutation observers report after the running script, so one turn of the event loop is allowed
  // to pass before checking that nothing was set.
  await new Promise((resolve) => setTimeout(resolve));
  expect(modes()).toEqual([null]);
});

test("the Android application keeps its own keyboard", () => {
  window.TalvoNative = { isNativePlatform: () => true };
  document.body.innerHTML = '<input type="number">';
  installNumericInputMode();
  expect(modes()).toEqual([null]);
});

test("a view starts from its top without a focused field", () => {
  document.body.innerHTML = '<main class="view-container"><input></main>';
  const view = document.querySelector("main");
  if (!view) throw new Error("no view");
  view.scrollTop = 300;
  document.querySelector("input")?.focus();
  resetViewScroll();
  expect(view.scrollTop).toBe(0);
  expect(document.activeElement).toBe(document.body);
});
