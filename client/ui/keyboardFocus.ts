/** Where somebody is who goes by keyboard; null for whoever points. */
export function keyboardFocus(): HTMLElement | null {
  const focused = document.activeElement;
  return focused instanceof HTMLElement && focused.matches(":focus-visible") ? focused : null;
}
