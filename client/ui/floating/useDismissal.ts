import { type RefObject, useEffect, useEffectEvent } from "react";

export interface Dismissal {
  open: boolean;
  /** A press inside any of these is a press inside the panel. */
  inside: RefObject<HTMLElement | null>[];
  /** Says of a panel elsewhere in the page that it belongs to this one. */
  ownsTarget?: (target: Element) => boolean;
  onPressOutside: () => void;
  onEscape: () => void;
}

/** The open panels, the uppermost last: a list may have been opened out of a calendar. */
const openPanels: object[] = [];

let pressClosedPanel = false;

/**
 * Whether the press that goes on has closed a floating panel. It was meant for that alone: the dialog in which the panel
 * was opened stays, with all that is typed in it.
 */
export function pressWasForPanel(): boolean {
  return pressClosedPanel;
}

function spendPress(): void {
  pressClosedPanel = true;
  const next = () => {
    pressClosedPanel = false;
  };
  window.addEventListener("pointerdown", next, { capture: true, once: true });
}

/**
 * Leaves an open panel by a press elsewhere or by Escape. The key is caught before the page's other listeners, so that it
 * closes the uppermost panel and not also the one, or the dialog, in which that was opened.
 */
export function useDismissal({ open, inside, ownsTarget, onPressOutside, onEscape }: Dismissal): void {
  const pressed = useEffectEvent((event: PointerEvent | MouseEvent) => {
    const path = event.composedPath();
    if (inside.some(({ current }) => current && path.includes(current))) return;
    if (event.target instanceof Element && ownsTarget?.(event.target)) return;
    spendPress();
    onPressOutside();
  });
  const keyed = useEffectEvent((event: KeyboardEvent) => {
    event.preventDefault();
    // Not even the panel beneath hears it, which may be the uppermost by then.
    event.stopImmediatePropagation();
    onEscape();
  });

  useEffect(() => {
    if (!open) return;
    const panel = {};
    openPanels.push(panel);
    const stop = new AbortController();
    const listening = { signal: stop.signal, capture: true };
    document.addEventListener("pointerdown", (event) => pressed(event), listening);
    document.addEventListener(
      "keydown",
      (event) => event.key === "Escape" && openPanels.at(-1) === panel && keyed(event),
      listening,
    );
    return () => {
      stop.abort();
      openPanels.splice(openPanels.indexOf(panel), 1);
    };
  }, [open]);
}
