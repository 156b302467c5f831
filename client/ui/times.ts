import { twoDigits } from "./days";

/** Times of the day as pickers speak of them: HH:MM on the 24-hour clock. */

const MINUTES_IN_A_DAY = 24 * 60;
const SMALLEST_STEP = 5;
const listsByStep = new Map<number, readonly string[]>();

export function buildTimeOptions(intervalMinutes: number): readonly string[] {
  const step = Math.max(SMALLEST_STEP, intervalMinutes);
  const known = listsByStep.get(step);
  if (known) return known;
  const times: string[] = [];
  for (let minute = 0; minute < MINUTES_IN_A_DAY; minute += step) {
    times.push(`${twoDigits(Math.floor(minute / 60))}:${twoDigits(minute % 60)}`);
  }
  listsByStep.set(step, times);
  return times;
}

export type HourFormat = "24" | "12";

/** What is no valid time is shown as it came, so that nobody reads a time that was never stored. */
export function formatTimeOption(time: string, format: HourFormat = "24"): string {
  if (format === "24" || !/^([01]\d|2[0-3]):[0-5]\d$/.test(time)) return time;
  const hour = Number(time.slice(0, 2));
  return `${twoDigits(hour % 12 || 12)}:${time.slice(3)} ${hour < 12 ? "AM" : "PM"}`;
}

export function isTimeText(time: string | undefined): time is string {
  return time !== undefined && /^\d{2}:\d{2}$/.test(time);
}
