const FOCUSABLE =
  'button:not(:disabled), a[href], input:not(:disabled), select:not(:disabled), textarea:not(:disabled), [tabindex="0"]';

/** Keeps Tab inside a dialog: from the last element to the first and back. Other moves are the browser's. */
export function trapTab(event: KeyboardEvent, dialog: HTMLElement): void {
  const reachable = [...dialog.querySelectorAll<HTMLElement>(FOCUSABLE)].filter(
    (element) => element.getClientRects().length > 0,
  );
  const first = reachable[0];
  const last = reachable.at(-1);
  if (!first || !last) {
    event.preventDefault();
    return;
  }
  const focused = document.activeElement;
  const edge = event.shiftKey ? first : last;
  if (focused !== edge && dialog.contains(focused) && focused !== dialog) return;
  event.preventDefault();
  (event.shiftKey ? last : first).focus();
}
