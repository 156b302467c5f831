/*
 * Checks that what the writers of result texts produce comes back unchanged in meaning through the
 * readers. Names are the risk, since they may hold the very separators, line breaks or amounts
 * that give a text its structure. Long and hostile names therefore go through each written form
 * and also, unescaped, into the readers. The remaining cases fix how single lines are read,
 * including damaged ones.
 */
import { expect, test } from "vitest";
import { parseChartResultText } from "./tarjetas/graficoDeTarjeta";
import { parseKpiNumber, parseZoneLabel } from "./tarjetas/valor";
import {
  readPointLine,
  readRankingLine,
  readResultPoints,
  readSecondaryText,
  splitResultText,
  textoConPorcentaje,
  textoConSecundario,
  textoDeLider,
  textoDeLiderEnDosLineas,
  textoDePuesto,
  textoDePunto,
  unirLineas,
} from "./textoDeResultado";

test("the points of a chart are read as they were written", () => {
  // The "::" inside the details is split with the rest of the line and must be joined again before
  // the JSON is parsed. 79.6 is rounded when written, so 80 comes back.
  const texto = unirLineas([
    textoDePunto("Ene 2026", -1200.5, { nota: "a::b", pedidos: 2 }),
    textoConPorcentaje(textoDePunto("Ana", 300), 79.6),
    textoDePunto("Sin datos", 0),
  ]);
  expect(readResultPoints(texto)).toEqual([
    {
      label: "Ene 2026",
      valueText: "-1200.5",
      value: -1200.5,
      details: [{ nota: "a::b", pedidos: 2 }],
      percent: 0,
    },
    { label: "Ana", valueText: "300", value: 300, details: [], percent: 80 },
    { label: "Sin datos", valueText: "0", value: 0, details: [], percent: 0 },
  ]);
});

/**
 * Long enough for a pattern that backtracks over each start to become noticeably slow, and far
 * beyond the 200 characters kept of a name.
 */
const LARGO = 20_000;

/** Names as somebody types them who wants to stop the office's dashboards, and others that only look like more. */
test.each([
  ["blanks", `A${" ".repeat(LARGO)}B`, "A B"],
  ["line breaks", "A\r\n\n B", "A B"],
  ["digits after a separator", `A::$${"1".repeat(LARGO)}x2x`, `A - $${"1".repeat(195)}`],
  ["separators", `A${"::".repeat(LARGO)}${"|||".repeat(LARGO)}B`, "A - - B"],
  ["a colon at its end", "Promo: ", "Promo"],
])("a name with %s spoils no figure, and takes no time to read", (_, nombre, escrito) => {
  // The label is the cleaned name, while the details keep the raw one, since JSON already escapes
  // its line breaks.
  const punto = { label: escrito, valueText: "5", value: 5, details: [{ nombre }], percent: 0 };
  expect(readResultPoints(textoDePunto(nombre, 5, { nombre }))).toEqual([punto]);
  expect(readRankingLine(textoDePuesto(1, nombre, "$ 5", 80))).toMatchObject({ label: escrito, percent: 80 });
  const lider = { zoneLabel: escrito, zoneAmount: "$ 5" };
  expect(parseZoneLabel(textoDeLiderEnDosLineas(nombre, "$ 5"))).toEqual(lider);
  expect(parseZoneLabel(textoDeLider(nombre, "$ 5"))).toEqual(lider);
  expect(readSecondaryText(textoConSecundario(nombre, nombre)).main).toMatch(/^[^\n]*$/);

  // Some figures are a name alone, and older copies hold names as they were.
  const leidos = [
    parseChartResultText(nombre).allDataPoints,
    readResultPoints(`A::${nombre}`),
    readRankingLine(`1. ${nombre}`),
    readSecondaryText(nombre),
    parseZoneLabel(`${nombre}$ 5`),
    parseKpiNumber(nombre),
  ];
  // What the six reads return isn't checked; it matters that each one comes to an end without
  // throwing.
  expect(leidos).toHaveLength(6);
});

test("a title is no point, and neither is a line without a value", () => {
  // "solo texto" has no "::" and so gives no point, and the blanks around "B::2" are trimmed.
  const texto = "__TITLE__::Ventas de marzo\nA::1\n\n  B::2  \nsolo texto";
  expect(splitResultText(texto).title).toBe("Ventas de marzo");
  expect(readResultPoints(texto).map(({ label, value }) => [label, value])).toEqual([
    ["A", 1],
    ["B", 2],
  ]);
});

// A plain number is tried first, so the dot in "1234.5" is a decimal one. Otherwise dots part
// thousands, and with a "$" the last amount counts. "12 días" has digits but no readable number,
// which gives 0.
test.each([
  ["1234.5", 1234.5],
  ["$ 1.234,5", 1234.5],
  ["2 pedidos por $ 1.234.567", 1234567],
  ["- $ 1.500", 1500],
  ["1.234,5", 1234.5],
  ["12 días", 0],
])("the value %s reads %d", (texto, valor) => {
  expect(readPointLine(`A::${texto}`)?.value).toBe(valor);
});

test("a value without digits is no number, and details that were cut off are none", () => {
  // NaN, unlike 0, lets charts leave the point out.
  expect(readPointLine("A::nada")?.value).toBeNaN();
  expect(readPointLine('A::1::[{"a":1},{"b"')?.details).toEqual([]);
  // The mark is found in small letters too, but "x" after it is no number and reads as 0.
  expect(readPointLine("A::1::pct::x")?.percent).toBe(0);
});

test("a line of a ranking tells its place, its name and how much of a goal was reached", () => {
  // The name has brackets of its own; only the last pair holds the amount.
  const linea = { rank: 2, label: "Ana (norte)", valueText: "$ 1.200.000" };
  expect(readRankingLine("2. Ana (norte) ($ 1.200.000) ::PCT::80")).toEqual({ ...linea, percent: 80 });
  expect(readRankingLine("2. Ana (norte) ($ 1.200.000)")).toEqual({ ...linea, percent: 0 });
  expect(readRankingLine("Ana - $ 3")).toBeNull();
});

test("a smaller text follows the main one only where there is one", () => {
  expect(readSecondaryText(textoConSecundario("Venta", "05/03/2026"))).toEqual({
    main: "Venta",
    secondary: "05/03/2026",
  });
  // No separator is added, so the text stays exactly the main one.
  expect(textoConSecundario("Venta", "")).toBe("Venta");
});
