/*
 * Checks the figures drawn from sums by day, all seen from one fixed cut-off day. Amounts are
 * chosen so that a total shows which days went into it, and days sit on both sides of each limit.
 * The last test also checks that the points of the series join up and cover the period.
 */
import { expect, test } from "vitest";
import { sumarDias } from "../tiempo";
import { evolucionDeAbonos, periodoDeAbonos, resumirVencimientos } from "./resumen";

const CORTE = "2026-03-31";
/**
 * Days count backwards from the cut-off: `hace(30, 16)` fell due 30 days before it, `hace(-7, 2)`
 * falls due 7 days after.
 */
const hace = (dias: number, importe: number) => ({ dia: sumarDias(CORTE, -dias), importe, cantidad: 1 });

test("every instalment has its age, and the ages add up to all that is owed", () => {
  const resumen = resumirVencimientos(
    [
      hace(-8, 1),
      hace(-7, 2),
      hace(0, 4),
      hace(1, 8),
      hace(30, 16),
      hace(31, 32),
      hace(90, 64),
      hace(91, 128),
    ],
    CORTE,
  );
  // Each amount is another power of two, so a sum has one possible make-up: 248 is 8+16+32+64+128,
  // all that fell due before the cut-off.
  expect(resumen).toMatchObject({
    pendiente: 255,
    vencido: 248,
    vencenHoy: { importe: 4, cantidad: 1 },
    proximos7: { importe: 2, cantidad: 1 },
  });
  expect(resumen.antiguedad.map(({ importe }) => importe)).toEqual([7, 24, 32, 64, 128]);
});

test("without days the payments of this month are meant", () => {
  expect(periodoDeAbonos({ desde: "", hasta: "" }, CORTE)).toEqual({ desde: "2026-03-01", hasta: CORTE });
  for (const periodo of [
    { desde: "2026-02-30", hasta: CORTE },
    { desde: CORTE, hasta: "2026-03-30" },
    { desde: "ayer", hasta: CORTE },
  ]) {
    expect(() => periodoDeAbonos(periodo, CORTE)).toThrow("El período no es válido.");
  }
});

test.each([
  [1, 1],
  [31, 31],
  [32, 16],
  [365, 31],
  [100_000, 31],
])("%d days are shown by %d points without a gap", (dias, puntos) => {
  // Both ends count, hence `1 - dias`. For 32 days a point takes ceil(32 / 31) = 2 days, which
  // gives 16 points; for 365 it takes 12, and the 31st holds the 5 days left.
  const periodo = { desde: sumarDias(CORTE, 1 - dias), hasta: CORTE };
  const { serie, total, anterior } = evolucionDeAbonos(
    [hace(0, 5), hace(dias - 1, 5), hace(dias, 7)],
    periodo,
  );
  expect(serie).toHaveLength(puntos);
  expect([serie[0]?.desde, serie.at(-1)?.hasta]).toEqual([periodo.desde, CORTE]);
  for (const [i, punto] of serie.entries()) {
    if (i > 0) expect(punto.desde).toBe(sumarDias(serie[i - 1]?.hasta ?? "", 1));
  }
  expect(total).toBe(10);
  expect(serie.reduce((suma, { importe }) => suma + importe, 0)).toBe(total);
  expect(anterior).toBe(7);
});
