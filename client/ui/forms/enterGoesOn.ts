import type { KeyboardEvent } from "react";

const STOPS = ":is(input, select, textarea, button):enabled:not([readonly], [hidden])";

/**
 * For a list of figures inside a form: Enter ends one, as on a number pad, and goes on to the next. It would send the
 * form half filled. After the last one it leads to what follows the list, such as the button for one more line: in another
 * field of the form the next Enter would send it all the same.
 */
export function enterGoesOn(event: KeyboardEvent<HTMLElement>): void {
  const { key, target, currentTarget, defaultPrevented } = event;
  if (key !== "Enter" || defaultPrevented || !(target instanceof HTMLInputElement)) return;
  event.preventDefault();
  // Neither what takes a line away nor, below the fields, what leaves the form.
  const isPassed = (element: Element) =>
    element.matches("[type=button]") && (currentTarget.contains(element) || !element.closest("fieldset"));
  const stops = [...(target.form?.elements ?? [])].filter(
    (element) => element.matches(STOPS) && !isPassed(element),
  );
  const next = stops[stops.indexOf(target) + 1];
  if (next instanceof HTMLElement) next.focus();
  if (next instanceof HTMLInputElement && next.type === "text") next.select();
}
