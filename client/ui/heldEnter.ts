/**
 * An Enter that is held a moment too long comes again, and would answer what the first one has opened: send a payment, or
 * a count that nobody has made. It counts once. In a text of several lines it goes on making new ones.
 */
export function takeEnterOnce(): void {
  const takeOnce = (event: KeyboardEvent) => {
    if (event.key !== "Enter" || !event.repeat || event.target instanceof HTMLTextAreaElement) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  window.addEventListener("keydown", takeOnce, { capture: true });
}
