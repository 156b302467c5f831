import { type ReactNode, useEffect, useState } from "react";
import { iconChevronRight as ChevronRight } from "../icons/iconSet";
import { useViewportBelow } from "../viewport";
import styles from "./menuVistaStyles.module.css";

const CONTROLS = "button, a, input, select";
/** Rounding of widths can leave a pixel or two that nobody could scroll to. */
const TOLERANCE = 2;

export interface HorizontalOverflow {
  ref: (element: HTMLElement | null) => void;
  mobile: boolean;
  /** A button at the right end that shows more, and its empty place once the end is reached; null where all fits. */
  indicator: ReactNode;
}

/** "end": the row is too wide, and scrolled to its right end. */
type Overflow = "fits" | "more" | "end";

/** Tells on narrow screens whether a row of controls goes on to the right of what is seen. */
export function useHorizontalOverflow(): HorizontalOverflow {
  const mobile = useViewportBelow(769);
  const [element, ref] = useState<HTMLElement | null>(null);
  const [overflow, setOverflow] = useState<Overflow>("fits");

  useEffect(() => {
    if (!mobile || !element) {
      setOverflow("fits");
      return;
    }
    return watchOverflow(element, setOverflow);
  }, [mobile, element]);

  if (!mobile || !element || overflow === "fits") return { ref, mobile, indicator: null };
  // The button's place stays: a row that changed its width under a finger would drop the swipe.
  const indicator =
    overflow === "end" ? (
      <span className={styles.indicadorDesplazamiento} aria-hidden />
    ) : (
      <button
        type="button"
        className={styles.indicadorDesplazamiento}
        data-overflow-indicator
        data-control-size="custom"
        // By keyboard the row scrolls to what has the focus; this button would vanish under it.
        tabIndex={-1}
        aria-label="Mostrar más opciones a la derecha"
        title="Mostrar más opciones"
        onMouseDown={(event) => event.preventDefault()}
        onClick={(event) => {
          event.stopPropagation();
          scrollBy(element, Math.max(120, element.clientWidth * 0.65));
        }}
      >
        <ChevronRight size={15} aria-hidden />
      </button>
    );
  return { ref, mobile, indicator };
}

function watchOverflow(element: HTMLElement, report: (overflow: Overflow) => void): () => void {
  let frame: number | undefined;
  const measure = () => {
    frame ??= requestAnimationFrame(() => {
      frame = undefined;
      report(measureOverflow(element));
    });
  };
  const sizes = new ResizeObserver(measure);
  const watchSizes = () => {
    sizes.disconnect();
    for (const watched of [element, ...element.children, ...element.querySelectorAll(CONTROLS)]) {
      sizes.observe(watched);
    }
    measure();
  };
  const content = new MutationObserver(watchSizes);

  watchSizes();
  content.observe(element, { childList: true, subtree: true, characterData: true });
  element.addEventListener("scroll", measure, { passive: true });
  return () => {
    if (frame !== undefined) cancelAnimationFrame(frame);
    sizes.disconnect();
    content.disconnect();
    element.removeEventListener("scroll", measure);
  };
}

function measureOverflow(element: HTMLElement): Overflow {
  if (!scrolls(element)) return "fits";
  // Beside the button the row is narrower than what there is for it without one.
  const place = element.nextElementSibling?.classList.contains(styles.indicadorDesplazamiento ?? "")
    ? element.nextElementSibling.clientWidth
    : 0;
  const hidden = element.scrollWidth - element.clientWidth;
  if (hidden - place <= TOLERANCE) return "fits";
  return hidden - Math.max(0, element.scrollLeft) > TOLERANCE ? "more" : "end";
}

function scrolls(element: HTMLElement): boolean {
  return ["auto", "scroll"].includes(getComputedStyle(element).overflowX);
}

/** Brings a tab that is cut off at either end of its menu into view; only on narrow screens. */
export function scrollIntoMenuView(container: HTMLElement, element: HTMLElement): void {
  if (!window.matchMedia("(max-width: 768px)").matches) return;
  const start = container.getBoundingClientRect().left + container.clientLeft + 3;
  const end = start + container.clientWidth - 6;
  const { left, right } = element.getBoundingClientRect();
  if (left < start) scrollBy(container, left - start);
  else if (right > end) scrollBy(container, right - end);
}

/** What moves when the menu is scrolled: the menu itself, or the toolbar zone in which it lies whole. */
export function scrollerOf(menu: HTMLElement): HTMLElement {
  for (let element: HTMLElement | null = menu; element; element = element.parentElement) {
    if (scrolls(element) && element.scrollWidth > element.clientWidth) return element;
  }
  return menu;
}

function scrollBy(element: HTMLElement, distance: number): void {
  const calm = window.matchMedia("(prefers-reduced-motion: reduce)").matches;
  element.scrollBy({ left: distance, behavior: calm ? "instant" : "smooth" });
}
