import type { KeyboardEvent } from "react";
import { findTyped, type TypeAhead, typeLetter } from "./typeAhead";

/** Where a key leads from the focused entry of a menu, and what has been typed by then. Other keys lead nowhere. */
export function entryByKey(
  event: KeyboardEvent,
  entries: readonly HTMLElement[],
  typed: TypeAhead,
): { entry?: HTMLElement | undefined; typed: TypeAhead } {
  const current = entries.findIndex((entry) => entry.matches(":focus"));
  switch (event.key) {
    case "ArrowDown":
      return { entry: entries[(current + 1) % entries.length], typed };
    case "ArrowUp":
      return { entry: entries.at(current <= 0 ? -1 : current - 1), typed };
    case "Home":
      return { entry: entries[0], typed };
    case "End":
      return { entry: entries.at(-1), typed };
  }
  const isLetter = event.key.length === 1 && event.key !== " ";
  if (!isLetter || event.ctrlKey || event.altKey || event.metaKey) return { typed };
  const now = typeLetter(typed, event.key, performance.now());
  const texts = entries.map((entry) => entry.textContent ?? "");
  return { entry: entries[findTyped(texts, now.letters, current)], typed: now };
}
