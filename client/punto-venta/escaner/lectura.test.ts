/*
 * Checks where a run of timed keystrokes is cut into what a person typed and what a scanner sent,
 * with made-up times instead of a page or a clock. One helper spreads a text over time, the other
 * sets an Enter after it and turns the index found into text. The first table settles what counts
 * as a scan, the second what stays of the text before it.
 */
import { expect, test } from "vitest";
import { comienzoDeLectura, comienzoDelEscaner, type Golpe, textoDesde } from "./lectura";

/**
 * The lengths matter: LEC-1L has six characters, too few for a slow scan into a field, while
 * 77020015 has just the eight that one needs.
 */
const CODIGOS = new Set(["77020015", "7702001500013", "LEC-1L"]);

/** Typed one character every `pausa` milliseconds, from `desde` on. */
function teclear(texto: string, pausa: number, desde = 0): Golpe[] {
  // teclear("770", 5, 300) gives the moments 300, 305 and 310; a pause of 0 puts all at one
  // moment.
  return Array.from(texto, (caracter, i) => ({ texto: caracter, momento: desde + i * pausa }));
}

/** What is taken for a scan when Enter follows `hastaEnter` milliseconds later; null when nothing is. */
function leer(golpes: readonly Golpe[], hastaEnter: number): string | null {
  const enter = (golpes.at(-1)?.momento ?? 0) + hastaEnter;
  const desde = comienzoDeLectura(golpes, enter, (texto) => CODIGOS.has(texto));
  return desde < 0 ? null : textoDesde(golpes, desde);
}

// Several rows sit on a limit: 50 ms between keys and 100 before Enter still pass, 101 doesn't.
// Held up in the middle, LEC-1L has one gap of 195 ms, but four of its five gaps are quick, so the
// known code is found. For the unknown one, 125 ms joins 7709 to 1234, and the 9 typed 300 ms
// earlier stays out.
test.each<[que: string, golpes: Golpe[], hastaEnter: number, codigo: string | null]>([
  ["a code that nobody knows", teclear("7709", 5), 5, "7709"],
  ["at the slowest pace of a quick scanner", teclear("ZZ-9", 50), 100, "ZZ-9"],
  ["three characters", teclear("770", 5), 5, null],
  ["an Enter that comes later", teclear("7709", 5), 101, null],
  ["a word, typed", teclear("chocolate", 80), 80, null],
  ["an amount, typed", teclear("1500000", 80), 60, null],
  [
    "a short code, typed where no field is",
    teclear("LEC-1L", 90).map((golpe) => ({ ...golpe, suelto: true })),
    90,
    "LEC-1L",
  ],
  ["a slow scanner", teclear("77020015", 400), 400, "77020015"],
  ["a slow code that nobody knows", teclear("77020016", 60), 20, null],
  ["a short code, typed", teclear("LEC-1L", 60), 60, null],
  [
    "a quantity typed right before",
    [...teclear("3", 0), ...teclear("7702001500013", 20, 300)],
    20,
    "7702001500013",
  ],
  [
    "a quantity typed before a slow one",
    [...teclear("3", 0), ...teclear("77020015", 90, 300)],
    90,
    "77020015",
  ],
  ["held up in the middle", [...teclear("LE", 5), ...teclear("C-1L", 5, 200)], 5, "LEC-1L"],
  ["held up before its end", [...teclear("LEC-", 5), ...teclear("1L", 5, 200)], 5, "LEC-1L"],
  [
    "a code that nobody knows, held up",
    [...teclear("9", 0), ...teclear("7709", 5, 300), ...teclear("1234", 5, 440)],
    5,
    "77091234",
  ],
  ["held up before its Enter", teclear("LEC-1L", 5), 150, "LEC-1L"],
  ["a code put in whole", [{ texto: "LEC-1L", momento: 0 }], 10, "LEC-1L"],
  ["a word that the keyboard proposed", [{ texto: "queso", momento: 0 }], 10, null],
  ["nothing", [], 0, null],
])("%s", (_que, golpes, hastaEnter, codigo) => {
  expect(leer(golpes, hastaEnter)).toBe(codigo);
});

test.each<[que: string, golpes: Golpe[], queda: string]>([
  ["the kind of code", [...teclear("50", 90), ...teclear("]E0LEC-1L", 5, 400)], "50"],
  ["the zero of a longer code", [...teclear("50000", 90), ...teclear("077020015", 5, 700)], "50000"],
  ["nothing", [...teclear("3", 0), ...teclear("LEC-1L", 5, 300)], "3"],
  ["a quantity typed in haste", [...teclear("30", 5), ...teclear("LEC-1L", 5, 15)], "30"],
])("before a code %s comes with it, and what a person has typed stays", (_que, golpes, queda) => {
  // In the first row the code begins at index 5, behind 50 and ]E0, while the scanner began at
  // index 2, so only 50 stays.
  const desde = comienzoDeLectura(golpes, (golpes.at(-1)?.momento ?? 0) + 5, (texto) => CODIGOS.has(texto));
  // Guards the next check: if no scan were found, -1 would yield just the last character, which is
  // no code.
  expect(CODIGOS).toContain(textoDesde(golpes, desde));
  expect(textoDesde(golpes.slice(0, comienzoDelEscaner(golpes, desde)), 0)).toBe(queda);
});
