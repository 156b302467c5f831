/**
 * Days as the pickers and filters speak of them: a local day at midnight inside, its key YYYY-MM-DD outside,
 * and the empty text where no day is chosen. Weeks run from Monday to Sunday.
 */

import { diaEnBogota } from "#domain/tiempo";
import { companyNow } from "../base/clockSet";

export type DateRangeShortcut = "today" | "week" | "month" | "year" | "all";

export const DATE_RANGE_SHORTCUT_LABELS: Record<DateRangeShortcut, string> = {
  today: "Hoy",
  week: "Esta semana",
  month: "Este mes",
  year: "Este año",
  all: "Todo",
};

/** The company's day, also on a device whose clock or time zone is another's. */
export function today(): Date {
  const [year = 0, month = 0, day = 0] = diaEnBogota(companyNow()).split("-").map(Number);
  return new Date(year, month - 1, day);
}

/** Doesn't check the length of the month: 31 February reads as a day in March, as stored keys always have. */
export function parsePickerDay(key: string | undefined): Date | undefined {
  if (!key) return undefined;
  const [year, month, day] = key.split("-").map(Number);
  if (!year || !month || !day) return undefined;
  return new Date(year, month - 1, day);
}

export function formatPickerDay(day: Date | undefined): string {
  if (!day) return "";
  const year = String(day.getFullYear()).padStart(4, "0");
  return `${year}-${twoDigits(day.getMonth() + 1)}-${twoDigits(day.getDate())}`;
}

const shownDay = new Intl.DateTimeFormat("es-CO", { day: "2-digit", month: "2-digit", year: "numeric" });
const shownMonth = new Intl.DateTimeFormat("es-CO", { month: "long" });

export function displayPickerDay(day: Date | undefined): string {
  return day ? shownDay.format(day) : "";
}

export function displayPickerMonth(day: Date | undefined): string {
  return day ? shownMonth.format(day) : "Mes";
}

function startOfDay(moment: Date): Date {
  return new Date(moment.getFullYear(), moment.getMonth(), moment.getDate());
}

export function addDays(day: Date, count: number): Date {
  return new Date(day.getFullYear(), day.getMonth(), day.getDate() + count);
}

function startOfWeekMonday(day: Date): Date {
  return addDays(day, -((day.getDay() + 6) % 7));
}

function lastDayOfMonth(day: Date): Date {
  return new Date(day.getFullYear(), day.getMonth() + 1, 0);
}

export interface DayRange {
  from: Date;
  to?: Date | undefined;
}

/** The period a shortcut stands for, cut to the last day that may be chosen; nothing for "Todo". */
export function rangeOfShortcut(
  shortcut: DateRangeShortcut,
  today: Date,
  limit?: Date,
): DayRange | undefined {
  const range = wholeRangeOfShortcut(shortcut, startOfDay(today));
  if (!range || !limit) return range;
  return { from: earlier(range.from, limit), to: earlier(range.to, limit) };
}

function wholeRangeOfShortcut(shortcut: DateRangeShortcut, today: Date): Required<DayRange> | undefined {
  switch (shortcut) {
    case "today":
      return { from: today, to: today };
    case "week": {
      const monday = startOfWeekMonday(today);
      return { from: monday, to: addDays(monday, 6) };
    }
    case "month":
      return { from: new Date(today.getFullYear(), today.getMonth(), 1), to: lastDayOfMonth(today) };
    case "year":
      return { from: new Date(today.getFullYear(), 0, 1), to: new Date(today.getFullYear(), 11, 31) };
    case "all":
      return undefined;
  }
}

/** Two clicks in any order. */
export function rangeBetween(one: Date, other: Date): Required<DayRange> {
  return one <= other ? { from: one, to: other } : { from: other, to: one };
}

function earlier(one: Date, other: Date): Date {
  return one <= other ? one : other;
}

export function twoDigits(value: number): string {
  return String(value).padStart(2, "0");
}
