/*
 * Checks grouping and the Pareto count on figures small enough to add by hand.
 */
import { expect, test } from "vitest";
import { contarPareto, reduceGroupedValues } from "./sumas";

test("groups are summed, and the first met wins between equals", () => {
  const ventas = [
    { ruta: "Sur", total: 50 },
    { ruta: "Norte", total: 30 },
    { ruta: "Norte", total: 20 },
    { total: 5 },
  ];
  // Both routes add up to 50, so the first met wins. Spaces are made plain because currency
  // formats may use a non-breaking one.
  expect(String(reduceGroupedValues(ventas, "ruta", "total", "BEST_KEY")).replace(/\s/g, " ")).toBe(
    "Sur - $ 50",
  );
  // Of 105 in total, 50 is too little and 100 is enough.
  expect(reduceGroupedValues(ventas, "ruta", "total", "PARETO_COUNT")).toBe(2);
  expect(String(reduceGroupedValues(ventas, "ruta", "total", "RANKING_LIST")).split("\n")[2]).toMatch(
    /^3\. N\/A \(/,
  );
  expect(reduceGroupedValues([], "ruta", "total", "PARETO_COUNT")).toBe("Sin datos");
  expect(contarPareto([50, 30, 20])).toBe(2);
});

test("four fifths that are reached exactly are reached, also in amounts with cents", () => {
  for (let centavos = 1; centavos < 3000; centavos++) {
    // Shares of 5, 3 and 2 put the first two at exactly 80%.
    const importes = [5, 3, 2].map((partes) => (partes * centavos) / 100);
    expect(contarPareto(importes), String(importes)).toBe(2);
  }
});
