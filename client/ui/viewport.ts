import { useSyncExternalStore } from "react";

/**
 * The size of the viewport, measured once for the whole application: one set of window listeners and at most one
 * measurement a frame, however many components ask.
 */

interface Size {
  width: number;
  height: number;
}

const WITHOUT_A_PAGE: Size = { width: 1024, height: 768 };

let size = measure();
const listeners = new Set<() => void>();
let pendingFrame: number | undefined;

/** True while the viewport is narrower than `breakpoint`. The styles' narrow layout (768 px and less) is 769 here. */
export function useViewportBelow(breakpoint = 768): boolean {
  return useSyncExternalStore(
    subscribeViewport,
    () => size.width < breakpoint,
    () => WITHOUT_A_PAGE.width < breakpoint,
  );
}

export function subscribeViewport(listener: () => void): () => void {
  if (listeners.size === 0) watchWindow();
  listeners.add(listener);
  requestMeasurement();
  return () => {
    listeners.delete(listener);
    if (listeners.size === 0) leaveWindow();
  };
}

function measure(): Size {
  if (typeof window === "undefined") return WITHOUT_A_PAGE;
  return {
    width: window.innerWidth || WITHOUT_A_PAGE.width,
    height: window.innerHeight || WITHOUT_A_PAGE.height,
  };
}

function requestMeasurement(): void {
  pendingFrame ??= requestAnimationFrame(() => {
    pendingFrame = undefined;
    const measured = measure();
    if (measured.width === size.width && measured.height === size.height) return;
    size = measured;
    for (const listener of [...listeners]) listener();
  });
}

function watchWindow(): void {
  window.addEventListener("resize", requestMeasurement, { passive: true });
  window.addEventListener("orientationchange", requestMeasurement, { passive: true });
  window.visualViewport?.addEventListener("resize", requestMeasurement, { passive: true });
}

function leaveWindow(): void {
  window.removeEventListener("resize", requestMeasurement);
  window.removeEventListener("orientationchange", requestMeasurement);
  window.visualViewport?.removeEventListener("resize", requestMeasurement);
  if (pendingFrame !== undefined) cancelAnimationFrame(pendingFrame);
  pendingFrame = undefined;
}
