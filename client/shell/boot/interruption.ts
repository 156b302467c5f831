const ACTIVITY_WINDOW_MS = 2000;
const DEFAULT_BUSY_MS = 60_000;
const MAX_BUSY_MS = 600_000;
const MAX_DEFERRALS = 120;

/** What the page shows at the moment of the question. */
export interface SessionSigns {
  editing: boolean;
  hidden: boolean;
}

/** Decides whether a reload may interrupt the person at work. Times are milliseconds of one clock. */
export function createInterruptionTest(startedAt: number) {
  let lastActivityAt = startedAt;
  let busyUntil = 0;
  let deferrals = 0;

  return {
    noteActivity(now: number): void {
      lastActivityAt = now;
    },

    /** A mark never shortens an earlier one. */
    markBusy(now: number, durationMs?: unknown): void {
      const asked = Number(durationMs);
      const duration = Number.isFinite(asked) && asked > 0 ? asked : DEFAULT_BUSY_MS;
      busyUntil = Math.max(busyUntil, now + Math.min(duration, MAX_BUSY_MS));
    },

    /** After many refusals in a row it gives way: a phone left in a text field must get its update some day. */
    canInterrupt(now: number, signs: SessionSigns, ignoreRecentActivity = false): boolean {
      const active = !ignoreRecentActivity && now - lastActivityAt < ACTIVITY_WINDOW_MS;
      if (!signs.editing && !signs.hidden && !active && now >= busyUntil) {
        deferrals = 0;
        return true;
      }
      deferrals += 1;
      return deferrals >= MAX_DEFERRALS;
    },
  };
}

/** A field marked `data-resting` has the focus whenever nothing else has, as at a till with a scanner: empty, it rests. */
export function isEditable(element: Element | null): boolean {
  if (!(element instanceof HTMLElement)) return false;
  if (element instanceof HTMLInputElement && "resting" in element.dataset && element.value === "")
    return false;
  return element.matches("input, textarea, select") || element.isContentEditable;
}
