import { type RefObject, useLayoutEffect } from "react";

/** Notes in `place` how far an element's panel is scrolled, and scrolls it there again when the element comes back. */
export function useScrollPlace(element: RefObject<Element | null>, place: { scrolled: number }): void {
  useLayoutEffect(() => {
    const panel = panelAround(element.current);
    const source = panel === document.scrollingElement ? document : panel;
    const note = () => {
      place.scrolled = panel.scrollTop;
    };
    // After the frame in which every view is put to its top.
    const { scrolled } = place;
    const frame = requestAnimationFrame(() => {
      panel.scrollTo({ top: scrolled, behavior: "instant" });
      source.addEventListener("scroll", note, { passive: true });
    });
    return () => {
      cancelAnimationFrame(frame);
      source.removeEventListener("scroll", note);
    };
  }, [element, place]);
}

/** What scrolls around an element; the page where nothing else does. */
export function panelAround(element: Element | null): Element {
  for (
    let parent = element?.parentElement;
    parent && parent !== document.body;
    parent = parent.parentElement
  ) {
    if (/auto|scroll/.test(getComputedStyle(parent).overflowY)) return parent;
  }
  return document.scrollingElement ?? document.documentElement;
}
