import { type KeyboardEvent, type RefObject, useEffect, useRef } from "react";

/**
 * Many buttons that belong together are one stop for Tab, as a list is; the arrows, Home and End move between them.
 *
 *     const parada = useOneTabStop<HTMLDivElement>();
 *     <div {...parada}>{productos.map(…)}</div>
 */
export function useOneTabStop<Group extends HTMLElement>(): {
  ref: RefObject<Group | null>;
  onKeyDown: (event: KeyboardEvent) => void;
} {
  const ref = useRef<Group>(null);
  const reached = useRef<HTMLElement>(null);

  /** On the page itself: for each of them to be told by its properties, all would be drawn anew with every step. */
  function setStop() {
    const buttons = buttonsOf(ref.current);
    const pressed = buttons.find(({ ariaPressed }) => ariaPressed === "true");
    const stop = buttons.find((button) => button === reached.current) ?? pressed ?? buttons[0];
    for (const button of buttons) button.tabIndex = button === stop ? 0 : -1;
  }

  useEffect(setStop);

  function onKeyDown(event: KeyboardEvent) {
    if (event.ctrlKey || event.altKey || event.metaKey) return;
    const next = neighbour(buttonsOf(ref.current), event.key);
    if (!next) return;
    event.preventDefault();
    reached.current = next;
    setStop();
    next.focus();
  }
  return { ref, onKeyDown };
}

function buttonsOf(group: HTMLElement | null): HTMLElement[] {
  return [...(group?.querySelectorAll<HTMLElement>("button:not(:disabled)") ?? [])];
}

/** Where a key leads from the focused button; up and down in the rows in which the buttons are seen. */
function neighbour(buttons: readonly HTMLElement[], key: string): HTMLElement | undefined {
  const from = buttons.find((button) => button === document.activeElement);
  if (!from) return undefined;
  const current = buttons.indexOf(from);
  switch (key) {
    case "ArrowRight":
      return buttons[current + 1];
    case "ArrowLeft":
      return buttons[current - 1];
    case "Home":
      return buttons[0];
    case "End":
      return buttons.at(-1);
    case "ArrowDown":
      return nearestInRow(
        from,
        buttons.filter(({ offsetTop }) => offsetTop > from.offsetTop),
      );
    case "ArrowUp":
      return nearestInRow(from, buttons.filter(({ offsetTop }) => offsetTop < from.offsetTop).reverse());
    default:
      return undefined;
  }
}

/** Of the first row among `beyond`, which begins with the nearest one. */
function nearestInRow(from: HTMLElement, beyond: readonly HTMLElement[]): HTMLElement | undefined {
  const distance = ({ offsetLeft }: HTMLElement) => Math.abs(offsetLeft - from.offsetLeft);
  return beyond
    .filter(({ offsetTop }) => offsetTop === beyond[0]?.offsetTop)
    .toSorted((one, other) => distance(one) - distance(other))[0];
}
