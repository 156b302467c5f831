import type { KeyboardEvent } from "react";

const STOPS = ":is(input, select, textarea, [type=submit]):enabled:not([readonly], [hidden])";

/**
 * For a list of figures inside a form: Enter ends one, as on a number pad, and goes on to the next. It would send the
 * form half filled. After the last one it leads to the button that sends it.
 */
export function enterGoesOn(event: KeyboardEvent<HTMLElement>): void {
  const { key, target, defaultPrevented } = event;
  if (key !== "Enter" || defaultPrevented || !(target instanceof HTMLInputElement)) return;
  event.preventDefault();
  const stops = [...(target.form?.elements ?? [])].filter((element) => element.matches(STOPS));
  const next = stops[stops.indexOf(target) + 1];
  if (next instanceof HTMLElement) next.focus();
  if (next instanceof HTMLInputElement && next.type === "text") next.select();
}
