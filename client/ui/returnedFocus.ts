/** Where somebody was who goes by keyboard, for as long as that is closed. */
let closed: HTMLElement | null = null;

/**
 * While something is being saved its fields and buttons are closed, and the browser takes the cursor out of them. Whoever
 * goes by keyboard has it back as soon as they are open again: he corrects what was refused, and would be behind the dialog
 * otherwise.
 */
export function returnFocus(): void {
  const follow = () => {
    const focused = document.activeElement;
    // Told of before the browser takes the cursor away.
    if (focused instanceof HTMLElement && focused.matches(":disabled:focus-visible")) closed = focused;
    if (!closed || closed.matches(":disabled")) return;
    if (focused === document.body) closed.focus({ preventScroll: true });
    closed = null;
  };
  new MutationObserver(follow).observe(document, {
    subtree: true,
    attributes: true,
    attributeFilter: ["disabled"],
  });
}

/** For what opens over the page and gives the focus back: a failure may be told while the form is still closed. */
export function placeOfFocus(): Element | null {
  const focused = document.activeElement;
  return focused === document.body && closed?.isConnected ? closed : focused;
}
