/*
 * Checks the conversions between stored times, moments and days, mostly on one evening that falls
 * on different days in Bogotá and in UTC. Expected values are written out by hand, so they don't
 * depend on the time zone of the machine that runs them.
 */
import { expect, test } from "vitest";
import { Timestamp } from "./documents";
import {
  aMilisegundos,
  aMilisegundosExactos,
  diaEnBogota,
  diaEscrito,
  diasEntre,
  diaUtc,
  esDia,
  finDeMes,
  horaEnBogota,
  horaEscrita,
  lunesDe,
  momentoEnBogota,
  momentoEscrito,
  sumarDias,
} from "./tiempo";

/**
 * In Bogotá this is 21:30:15.250 on 5 March. The odd 15.250 seconds show what a reading in whole
 * minutes drops.
 */
const MOMENTO = Date.parse("2026-03-06T02:30:15.250Z");

// 500,900,000 ns are 500.9 ms, so 1500.9 is rounded down to 1500. Seconds given as text are no
// timestamp and give 0.
test.each([
  [new Timestamp(1, 500_900_000), 1500],
  [{ seconds: 1, nanoseconds: 500_900_000 }, 1500],
  [{ seconds: 2 }, 2000],
  [{ __cacheType: "timestamp", seconds: "2" }, 0],
  [new Date(1500), 1500],
  [new Date("nunca"), 0],
  ["2026-03-06T02:30:15.250Z", MOMENTO],
  ["2026-03-05", Date.parse("2026-03-05T00:00:00-05:00")],
  [MOMENTO, MOMENTO],
  ["ayer", 0],
  [" ", 0],
  [Number.NaN, 0],
  [null, 0],
  [undefined, 0],
  [true, 0],
])("the stored time %o is %o ms", (valor, esperado) => {
  expect(aMilisegundos(valor)).toBe(esperado);
});

test("the exact reading keeps what the nanoseconds tell", () => {
  expect(aMilisegundosExactos({ seconds: 1, nanoseconds: 500_500_000 })).toBe(1500.5);
});

test("an evening in Bogotá belongs to its own day there and to the next one in UTC", () => {
  expect(diaEnBogota(MOMENTO)).toBe("2026-03-05");
  expect(horaEnBogota(MOMENTO)).toBe("21:30");
  expect(diaUtc(MOMENTO)).toBe("2026-03-06");
  expect(momentoEnBogota("2026-03-05", "21:30")).toBe(MOMENTO - 15_250);
});

// 1 day to New Year, 31 in January and 28 in February make 60.
test("days are counted over the ends of months and years", () => {
  expect(sumarDias("2028-02-28", 2)).toBe("2028-03-01");
  expect(sumarDias("2026-01-01", -1)).toBe("2025-12-31");
  expect(diasEntre("2025-12-31", "2026-03-01")).toBe(60);
});

// 3 January 2027 is a Sunday, day 0 for `getUTCDay`: (0 + 6) % 7 goes back six days, into the year
// before.
test.each([
  ["2028-02-29", "2028-02-28", "2028-02-29"],
  ["2027-02-01", "2027-02-01", "2027-02-28"],
  ["2027-01-03", "2026-12-28", "2027-01-31"],
  ["2026-12-31", "2026-12-28", "2026-12-31"],
])("the week of %s began on %s, its month ends on %s", (dia, lunes, fin) => {
  expect([lunesDe(dia), finDeMes(dia)]).toEqual([lunes, fin]);
});

test.each([
  ["2026-02-28", true],
  ["2026-02-30", false],
  ["2026-13-01", false],
  ["2026-2-1", false],
  [20260201, false],
])("%o is a day of the calendar: %o", (valor, esperado) => {
  expect(esDia(valor)).toBe(esperado);
});

// Hours 0 and 12 both leave 0 after % 12 and are shown as 12. A text that is no time or day comes
// back unchanged.
test("people read days and times as they are written in Colombia", () => {
  expect(momentoEscrito(MOMENTO)).toBe("05/03/2026 09:30\u00a0p.\u00a0m.");
  expect(momentoEscrito(undefined)).toBe("");
  expect(["00:05", "12:00", "23:59", "9 y media"].map(horaEscrita)).toEqual([
    "12:05\u00a0a.\u00a0m.",
    "12:00\u00a0p.\u00a0m.",
    "11:59\u00a0p.\u00a0m.",
    "9 y media",
  ]);
  expect(["2026-03-05", "", "pronto"].map(diaEscrito)).toEqual(["05/03/2026", "", "pronto"]);
});
