/*
 * Pins down how dates become days, which days a period spans and how working days are counted.
 * Most tests compare with results written out by hand; the holiday rules and the long windows are
 * checked against a plain walk over the days, with `FESTIVOS` as the independent list. The current
 * day is always passed in, so no result depends on when the tests run.
 */
import { expect, test } from "vitest";
import { azarCon } from "../../azar";
import { sumarDias } from "../../tiempo";
import { businessDaysInPeriod, businessDaysLeft, countBusinessDays, isBusinessDay } from "./diasHabiles";
import { GLOBAL_START, getPeriodDateRange, isDateInPeriod, sumarMeses, toDateKey } from "./periodos";

// The seconds, the `Date` and the bare number of milliseconds stand for one instant, but the bare
// number is refused. What can't be read gives "" and doesn't throw.
test.each([
  ["05/03/2025", "2025-03-05"],
  ["2025-03-05T23:30:00Z", "2025-03-05"],
  [" 2025-03-05 ", "2025-03-05"],
  // 20:30 in Bogotá, already the 6th in UTC.
  [{ seconds: 1_741_224_600, nanoseconds: 0 }, "2025-03-05"],
  [new Date("2025-03-06T01:30:00Z"), "2025-03-05"],
  [1_741_224_600_000, ""],
  ["mañana", ""],
  [null, ""],
])("the day of %j is %j", (valor, dia) => {
  expect(toDateKey(valor)).toBe(dia);
});

const MIERCOLES = "2025-03-05";
const DOMINGO = "2025-03-09";

// Weeks begin on Monday, so a Sunday closes its week. WEEK and YEAR stop at today while MONTH runs
// to its last day. Codes that aren't known, such as THIS_YEAR, fall back to the month.
test.each([
  ["WEEK", DOMINGO, "2025-03-03", DOMINGO],
  ["week", "2025-03-03", "2025-03-03", "2025-03-03"],
  ["LAST_WEEK", MIERCOLES, "2025-02-24", "2025-03-02"],
  ["MONTH", "2024-02-10", "2024-02-01", "2024-02-29"],
  ["LAST_MONTH", "2025-01-31", "2024-12-01", "2024-12-31"],
  ["YEAR", MIERCOLES, "2025-01-01", MIERCOLES],
  ["LAST_YEAR", MIERCOLES, "2024-01-01", "2024-12-31"],
  ["ALL_TIME", MIERCOLES, GLOBAL_START, MIERCOLES],
  ["HOY", MIERCOLES, MIERCOLES, MIERCOLES],
  ["THIS_YEAR", MIERCOLES, "2025-03-01", "2025-03-31"],
  ["", MIERCOLES, "2025-03-01", "2025-03-31"],
])("%s on %s goes from %s to %s", (codigo, hoy, start, end) => {
  expect(getPeriodDateRange(codigo, hoy)).toEqual({ start, end });
});

test("days of one's own replace those of a month, and may be open at either end", () => {
  const elegido = (codigo: string, desde: string, hasta: string) =>
    Object.values(getPeriodDateRange(codigo, MIERCOLES, desde, hasta)).join(" ");
  expect(elegido("MONTH", "2025-01-10", "2025-02-09")).toBe("2025-01-10 2025-02-09");
  // A month needs both days to be replaced; with one missing, the calendar month stays. CUSTOM
  // instead fills the gap with the open start or with today.
  expect(elegido("MONTH", "2025-01-10", "")).toBe("2025-03-01 2025-03-31");
  expect(elegido("CUSTOM", "", "2025-01-31")).toBe(`${GLOBAL_START} 2025-01-31`);
  expect(elegido("CUSTOM", "2025-01-10", "")).toBe(`2025-01-10 ${MIERCOLES}`);
});

test("a window without a first day holds all until its end, one without either end nothing", () => {
  expect(isDateInPeriod("1999-01-01", GLOBAL_START, "")).toBe(true);
  expect(isDateInPeriod(MIERCOLES, GLOBAL_START, "2025-03-04")).toBe(false);
  // Only `GLOBAL_START` opens the beginning. An empty start matches nothing, even where the end
  // would admit the day.
  expect(isDateInPeriod(MIERCOLES, "", "2025-12-31")).toBe(false);
  expect(isDateInPeriod("mañana", GLOBAL_START, "")).toBe(false);
});

test("working days leave out Sundays, holidays, what the card excludes, and mostly Saturdays", () => {
  const diciembre = ["2025-12-01", "2025-12-31"] as const;
  const conSabados = { includeSaturdays: true };
  // 23 weekdays less the 8th and the 25th. The four Saturdays make 25, and of the two excluded
  // days only the 24th counts, as the 27th is a Saturday.
  expect(countBusinessDays(...diciembre)).toBe(21);
  expect(countBusinessDays(...diciembre, conSabados)).toBe(25);
  expect(countBusinessDays(...diciembre, { excludedDates: ["2025-12-24", "2025-12-27"] })).toBe(20);
  expect(countBusinessDays("2025-12-31", "2025-12-01")).toBe(0);
  // An empty day turns into NaN, for which no comparison holds, so the count is 0.
  expect(countBusinessDays("", "2025-12-01")).toBe(0);
  // Crosses the epoch, where day numbers turn negative and rounding must go down: six days from
  // Monday to Saturday, less New Year's Day.
  expect(countBusinessDays("1969-12-29", "1970-01-04", conSabados)).toBe(5);
  // A holiday that is also excluded must be taken off once; twice would give -1.
  expect(countBusinessDays("2025-12-08", "2025-12-08", { excludedDates: ["2025-12-08"] })).toBe(0);
  expect(countBusinessDays("0001-01-01", "9999-12-31")).toBeGreaterThan(2_000_000);
  expect([isBusinessDay("2025-03-08"), isBusinessDay("2025-03-08", conSabados)]).toEqual([false, true]);
});

/** As they were announced, from December 2024 to 2026. */
const FESTIVOS = new Set([
  "2024-12-08",
  "2024-12-25",
  "2025-01-01",
  "2025-01-06",
  "2025-03-24",
  "2025-04-17",
  "2025-04-18",
  "2025-05-01",
  "2025-06-02",
  "2025-06-23",
  "2025-06-30",
  "2025-07-20",
  "2025-08-07",
  "2025-08-18",
  "2025-10-13",
  "2025-11-03",
  "2025-11-17",
  "2025-12-08",
  "2025-12-25",
  "2026-01-01",
  "2026-01-12",
  "2026-03-23",
  "2026-04-02",
  "2026-04-03",
  "2026-05-01",
  "2026-05-18",
  "2026-06-08",
  "2026-06-15",
  "2026-06-29",
  "2026-07-20",
  "2026-08-07",
  "2026-08-17",
  "2026-10-12",
  "2026-11-02",
  "2026-11-16",
  "2026-12-08",
  "2026-12-25",
  "2000-01-01",
]);

test("holidays are known of any year: fixed ones, those that move to Monday, and those that follow Easter", () => {
  for (let dia = "2024-12-01"; dia <= "2026-12-31"; dia = sumarDias(dia, 1)) {
    // Noon in UTC, read in UTC, gives the same weekday whatever the time zone of the machine.
    const diaDeSemana = new Date(`${dia}T12:00:00Z`).getUTCDay();
    expect(isBusinessDay(dia, { includeSaturdays: true }), dia).toBe(diaDeSemana > 0 && !FESTIVOS.has(dia));
  }
  // New Year's Day and Epiphany; in 2027 Easter is on 28 March, in 2038 as late as it can be.
  expect(countBusinessDays("2027-01-01", "2027-01-31")).toBe(19);
  // Thursday and Friday before Easter, 3 and 2 days ahead of it: 28 March in 2027, 25 April in
  // 2038.
  expect(["2027-03-25", "2027-03-26", "2038-04-22", "2038-04-23"].map((dia) => isBusinessDay(dia))).toEqual([
    false,
    false,
    false,
    false,
  ]);
});

test("a long window is counted like its days one by one", () => {
  const azar = azarCon(12);
  for (let vez = 0; vez < 200; vez++) {
    const includeSaturdays = azar(2) === 0;
    // Windows start within some 60 days and last up to about 90, so they end by April 2026. They
    // must stay inside the years that `FESTIVOS` lists, or the walk would miss holidays.
    const desde = sumarDias("2025-11-20", azar(60));
    const hasta = sumarDias(desde, azar(90));
    // The first day may fall beyond the window and must then change nothing; the second is a
    // holiday already and mustn't be taken off twice.
    const excludedDates = [sumarDias(desde, azar(30)), "2025-12-25"];
    let uno = 0;
    for (let dia = desde; dia <= hasta; dia = sumarDias(dia, 1)) {
      const diaDeSemana = new Date(`${dia}T12:00:00Z`).getUTCDay();
      const libre = diaDeSemana === 0 || (diaDeSemana === 6 && !includeSaturdays);
      if (!libre && !FESTIVOS.has(dia) && !excludedDates.includes(dia)) uno++;
    }
    expect(countBusinessDays(desde, hasta, { includeSaturdays, excludedDates }), `${desde} ${hasta}`).toBe(
      uno,
    );
  }
});

test("a card announces the working days of the periods that it can count, else those of the month", () => {
  expect(businessDaysInPeriod("WEEK", MIERCOLES)).toBe(3);
  expect(businessDaysInPeriod("LAST_YEAR", MIERCOLES)).toBe(businessDaysInPeriod("MONTH", MIERCOLES));
  // 31 February rolls over to 3 March, which leaves Friday the 28th and that Monday. Without an
  // end, the count is for March: 21 weekdays less the holiday on the 24th.
  const febrero = { customStart: "2025-02-28", customEnd: "2025-02-31" };
  expect(businessDaysInPeriod("CUSTOM", MIERCOLES, febrero)).toBe(2);
  expect(businessDaysInPeriod("CUSTOM", MIERCOLES, { customStart: "2025-02-28" })).toBe(20);
});

test("of a cycle all days are left before it begins, the last one on its last day, none after", () => {
  const quedan = (hoy: string) => businessDaysLeft("2025-03-03", "2025-03-11", hoy);
  // On the 6th there remain the 6th, 7th, 10th and 11th: today counts, the weekend doesn't.
  expect(["2025-02-20", "2025-03-06", "2025-03-11", "2025-03-12"].map(quedan)).toEqual([7, 4, 1, 0]);
});

test("months are counted across the years", () => {
  expect([sumarMeses("2025-03", -3), sumarMeses("2025-12", 1), sumarMeses("2025-03", -27)]).toEqual([
    "2024-12",
    "2026-01",
    "2022-12",
  ]);
});
