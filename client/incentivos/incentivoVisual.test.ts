/*
 * Checks the wording, colours and icon of an incentive's card against fixed tables. Colour cases
 * pass a bare id and theme, while the texts and icons start from one complete rule and change only
 * the fields that decide the result.
 */
import { Gift, Truck, Wallet, Zap } from "lucide-react";
import { describe, expect, test } from "vitest";
import type { IncentiveRule } from "#domain/incentivos/incentivo";
import {
  INCENTIVE_PALETTE,
  incentiveCategoryLabel,
  incentiveColors,
  incentiveGoal,
  incentiveIcon,
  incentiveObjective,
} from "./incentivoVisual";

function regla(cambios: Partial<IncentiveRule> = {}): IncentiveRule {
  // Spread last, so an explicit undefined wins over 1500, which is how the "—" case loses its
  // target.
  return { id: "i", metricType: "SALES_VOLUME", assignedUserId: "ALL", targetValue: 1500, ...cambios };
}

// Theme 12 lies outside the ten colours, so "abc" is hashed: 97, then 98 + 97 × 31 = 3105, then 99
// + 3105 × 31 = 96354, and 96354 % 10 gives place 4.
test.each([
  ["the colours chosen", { id: "x", colorTheme: 3 }, 3],
  ["unknown ones follow from the id", { id: "abc", colorTheme: 12 }, 4],
  ["an id whose sum leaves 32 bits keeps its colours", { id: "incentivo-2024" }, 0],
])("%s", (_caso, incentivo, lugar) => {
  expect(incentiveColors(incentivo)).toBe(INCENTIVE_PALETTE[lugar]);
});

describe("what a card says", () => {
  test.each<[Partial<IncentiveRule>, string, string]>([
    [{}, "Volumen de ventas", "$ 1.500"],
    [{ metricType: "ORDER_COUNT" }, "Total de pedidos", "1.500"],
    [{ metricType: "STRATEGY" }, "Estrategia por producto", "1.500 uds"],
    [
      { metricType: "POS_TARGET", pos: { metrica: "IMPORTE", cajaNombre: "Centro" } },
      "Importe neto · Centro",
      "$ 1.500",
    ],
    [{ metricType: "POS_TARGET", targetValue: undefined }, "Ventas confirmadas · POS", "—"],
    [{ metricType: "COMMERCIAL_TARGET", commercial: {} }, "Reto de equipo · Acción comercial", "1.500 uds"],
  ])("%o", (cambios, objetivo, meta) => {
    expect(incentiveObjective(regla(cambios))).toBe(objetivo);
    // \s also matches a no-break space, so the expected amounts can be typed with a plain one.
    expect(incentiveGoal(regla(cambios)).replace(/\s/g, " ")).toBe(meta);
  });

  test("an offer's challenge is named as such, whatever its category", () => {
    expect(incentiveCategoryLabel(regla({ title: "Reto Oferta X", category: "BONO" }))).toBe("Reto oferta");
    expect(incentiveCategoryLabel(regla())).toBe("Reto");
  });
});

// "constructor" is inherited by every plain object, so only an own-key check lets this case fall
// through to the contest's Gift.
test.each([
  [{ iconName: "Zap", category: "CONCURSO" }, Zap],
  [{ iconName: "constructor", category: "CONCURSO" }, Gift],
  [{ metricType: "DELIVERIES_COMPLETED" as const }, Truck],
  [{}, Wallet],
])("the icon of %o", (cambios, icono) => {
  expect(incentiveIcon(regla(cambios))).toBe(icono);
});
