/** How long each step of the start took, kept on the window beside the timings of the index page. */

export interface StartupMetric {
  phase: string;
  durationMs: number;
  /** On the page clock. */
  startedAt: number;
  status: "ready" | "failed";
  platform: "android" | "ios" | "desktop";
}

declare global {
  interface Window {
    __TALVO_STARTUP_METRICS__?: StartupMetric[];
  }
}

const MAX_METRICS = 120;
const DEBUG_KEY = "app_perf_debug";

/** Milliseconds since the page started. */
export function pageClock(): number {
  return performance.now();
}

export function recordStartupMetric(
  phase: string,
  startedAt: number,
  status: StartupMetric["status"] = "ready",
): void {
  if (typeof window === "undefined") return;
  const metric: StartupMetric = {
    phase,
    durationMs: Math.max(0, Math.round(pageClock() - startedAt)),
    startedAt: Math.round(startedAt),
    status,
    platform: platformOf(navigator.userAgent),
  };
  window.__TALVO_STARTUP_METRICS__ = [...(window.__TALVO_STARTUP_METRICS__ ?? []), metric].slice(
    -MAX_METRICS,
  );
  if (hasDebugFlag(DEBUG_KEY)) console.info("[StartupPerf]", metric);
}

function platformOf(userAgent: string): StartupMetric["platform"] {
  if (/android/i.test(userAgent)) return "android";
  return /iphone|ipad|ipod/i.test(userAgent) ? "ios" : "desktop";
}

/** Whether somebody who looks for what is slow has set this key on his device to "1". */
export function hasDebugFlag(key: string): boolean {
  try {
    return localStorage.getItem(key) === "1";
  } catch {
    return false; // The browser refuses its storage: nobody can have set the flag.
  }
}
