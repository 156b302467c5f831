/**
 * While something is being saved its fields and buttons are closed, and the browser takes the cursor out of them. Whoever
 * goes by keyboard has it back as soon as they are open again: he corrects what was refused, and would be behind the dialog
 * otherwise.
 */
export function returnFocus(): void {
  let closed: HTMLElement | null = null;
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
