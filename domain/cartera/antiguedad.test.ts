/*
 * Checks that an age, the due days it stands for and the days late agree around one fixed cut-off
 * day.
 */
import { expect, test } from "vitest";
import { sumarDias } from "../tiempo";
import { diasDeAtraso, rangoDeTramo, TRAMOS, vencimientosDe } from "./antiguedad";

const CORTE = "2026-03-01";

test("every due day has exactly one age", () => {
  // The range crosses both sides of each limit: 0/1, 30/31, 60/61 and 90/91.
  for (let atraso = -40; atraso <= 130; atraso++) {
    const vencimiento = sumarDias(CORTE, -atraso);
    const suyos = TRAMOS.filter(({ rango }) => {
      const { desde, hasta } = vencimientosDe(rango, CORTE);
      // Days written year first compare as text in date order, and "" leaves that end open. For
      // `1_30` the ends are 2026-01-30 and 2026-02-28.
      return (desde === "" || vencimiento >= desde) && (hasta === "" || vencimiento <= hasta);
    });
    expect(suyos).toHaveLength(1);
    expect(suyos[0]?.rango).toBe(
      atraso <= 0
        ? "AL_DIA"
        : atraso <= 30
          ? "1_30"
          : atraso <= 60
            ? "31_60"
            : atraso <= 90
              ? "61_90"
              : "MAS_90",
    );
  }
});

test("what is due in the next days begins tomorrow", () => {
  expect(vencimientosDe("PROXIMOS7", CORTE)).toEqual({ desde: "2026-03-02", hasta: "2026-03-08" });
  expect(vencimientosDe("VENCIDA", CORTE)).toEqual({ desde: "", hasta: "2026-02-28" });
});

test("a bucket that nobody knows yet opens the list of all", () => {
  // Five buckets fill places 0 to 4, so 5 falls back to `TODAS`.
  expect([0, 4, 5].map(rangoDeTramo)).toEqual(["AL_DIA", "MAS_90", "TODAS"]);
});

test.each([
  ["", 0],
  [CORTE, 0],
  ["2026-02-28", 1],
  ["2026-03-02", 0],
])("an invoice due on %j is %d days late", (vencimiento, dias) => {
  expect(diasDeAtraso(vencimiento, CORTE)).toBe(dias);
});
