import type { KeyboardEvent } from "react";
import { trapTab } from "../focusTrap";

/**
 * Tab goes round in a floating dialog. The panel stands at the end of the page, so a dialog in which it was opened
 * would take the key for one pressed outside and call the focus back.
 */
export function keepTabInside(event: KeyboardEvent<HTMLElement>): void {
  if (event.key !== "Tab" || !(event.target instanceof Node)) return;
  event.stopPropagation();
  // A list opened from the panel is its child for React, but stands beside it in the page.
  if (event.currentTarget.contains(event.target)) trapTab(event.nativeEvent, event.currentTarget);
}
