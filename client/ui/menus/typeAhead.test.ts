/*
 * Types keys at a steady pace on an invented clock and checks which option each one reaches,
 * feeding letters and position back in as a menu would.
 */
import { expect, test } from "vitest";
import { findTyped, NOTHING_TYPED, typeLetter } from "./typeAhead";

const OPTIONS = ["Agua", "Bolsa", "Bote", "Café"];

test.each([
  ["one letter walks on", ["b", "b"], 100, ["Bolsa", "Bote"]],
  ["one letter comes round", ["b", "b", "b"], 100, ["Bolsa", "Bote", "Bolsa"]],
  ["a word is looked for from the next option on", ["b", "o"], 100, ["Bolsa", "Bote"]],
  ["a pause starts anew", ["b", "c"], 700, ["Bolsa", "Café"]],
  ["accents count", ["c", "a", "f", "e"], 100, ["Café", "Café", "Café", undefined]],
  ["capitals don't", ["A"], 100, ["Agua"]],
])("%s", (_, keys, pause, expected) => {
  let typed = NOTHING_TYPED;
  // Nothing is focused yet, so the search starts at index 0.
  let current = -1;
  const found = keys.map((key, index) => {
    typed = typeLetter(typed, key, index * pause);
    const next = findTyped(OPTIONS, typed.letters, current);
    // A miss leaves the position where it was.
    if (next >= 0) current = next;
    return OPTIONS[next];
  });
  expect(found).toEqual(expected);
});
