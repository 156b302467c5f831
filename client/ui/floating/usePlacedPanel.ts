import { type RefObject, useLayoutEffect } from "react";
import { type Box, type PanelOptions, placePanel } from "./placePanel";

export interface PlacedPanel extends PanelOptions {
  open: boolean;
  anchor: RefObject<HTMLElement | null>;
  panel: RefObject<HTMLElement | null>;
}

/**
 * Keeps an open panel beside its trigger while the page scrolls, the window changes, the phone's keyboard comes
 * up or either of them grows. Writes the place straight onto the panel, so that placing it never renders it.
 */
export function usePlacedPanel({ open, anchor, panel, ...options }: PlacedPanel): void {
  const { margin, align, centerUpTo, opensUp, heightWithin, minHeight, maxHeight, maxShare } = options;

  useLayoutEffect(() => {
    const anchorElement = anchor.current;
    const panelElement = panel.current;
    if (!open || !anchorElement || !panelElement) return;

    let written = "";
    const update = () => {
      const frame = visibleFrame();
      const anchorBox = anchorElement.getBoundingClientRect();
      const place = placePanel(anchorBox, contentSize(panelElement), frame, {
        margin,
        align,
        centerUpTo,
        opensUp,
        heightWithin,
        minHeight,
        maxHeight,
        maxShare,
      });
      const next = `${place.left} ${place.top} ${place.maxHeight}`;
      if (next === written) return;
      written = next;
      panelElement.style.left = `${place.left}px`;
      panelElement.style.top = `${place.top}px`;
      panelElement.style.maxHeight = `${place.maxHeight}px`;
      panelElement.dataset.positioned = "true";
    };

    takeColors(anchorElement, panelElement);
    update();
    return watchLayout([anchorElement, panelElement], update);
  }, [open, anchor, panel, margin, align, centerUpTo, opensUp, heightWithin, minHeight, maxHeight, maxShare]);
}

const VIEW_COLORS = ["--view-accent", "--qv-client-selection"];

/** The panel hangs at the end of the page, where the colours of the view around its trigger don't reach it. */
function takeColors(anchor: HTMLElement, panel: HTMLElement): void {
  const around = getComputedStyle(anchor);
  for (const name of VIEW_COLORS) {
    const color = around.getPropertyValue(name);
    if (color) panel.style.setProperty(name, color);
  }
}

function visibleFrame(): Box {
  const viewport = window.visualViewport;
  if (!viewport) return { left: 0, top: 0, width: window.innerWidth, height: window.innerHeight };
  return {
    left: viewport.offsetLeft,
    top: viewport.offsetTop,
    width: viewport.width,
    height: viewport.height,
  };
}

function contentSize(panel: HTMLElement): { width: number; height: number } {
  const borders = panel.offsetHeight - panel.clientHeight;
  return { width: panel.offsetWidth, height: panel.scrollHeight + borders };
}

/** Once more on the next frame and shortly after, because a dialog may still be sliding in under the trigger. */
function watchLayout(elements: HTMLElement[], onChange: () => void): () => void {
  const frame = requestAnimationFrame(onChange);
  const timer = setTimeout(onChange, 40);
  const sizes = new ResizeObserver(onChange);
  for (const element of elements) sizes.observe(element);
  const stop = new AbortController();
  const { signal } = stop;
  window.addEventListener("resize", onChange, { signal });
  window.addEventListener("scroll", onChange, { signal, capture: true, passive: true });
  window.visualViewport?.addEventListener("resize", onChange, { signal });
  window.visualViewport?.addEventListener("scroll", onChange, { signal });
  return () => {
    cancelAnimationFrame(frame);
    clearTimeout(timer);
    sizes.disconnect();
    stop.abort();
  };
}
