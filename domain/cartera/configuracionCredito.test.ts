/*
 * Follows credit settings from what a person sends to what is stored, and then to what the client
 * can still spend. A save is checked against the stored settings by version: `SIN_CREDITO` stands
 * at 0, so `enviada` with version 0 counts as made on current data.
 */
import { expect, test } from "vitest";
import {
  cupoAprobado,
  cupoDisponible,
  revisarConfiguracionCredito,
  SIN_CREDITO,
} from "./configuracionCredito";

const AHORA = "2026-03-05T12:00:00.000Z";
const enviada = { habilitado: true, cupo: 1_000_000, dias: 30, version: 0 };

test("new settings get the next version, and the term of their last instalment", () => {
  const planPagos = [
    { dias: 0, porcentaje: 33.33 },
    { dias: 45, porcentaje: 66.67 },
  ];
  // The 30 days that were sent give way to the 45 of the last instalment. Shares are added in
  // hundredths, 3,333 + 6,667 = 10,000, so the total is exact.
  expect(revisarConfiguracionCredito({ ...enviada, planPagos }, SIN_CREDITO, AHORA)).toEqual({
    habilitado: true,
    cupo: 1_000_000,
    dias: 45,
    planPagos,
    version: 1,
    updatedAt: AHORA,
  });
});

test.each([
  ["all that he hasn't used", { habilitado: true, cupo: 100_000 }, 33_333.33, 66_666.67],
  ["nothing once his limit was lowered under what he owes", { habilitado: true, cupo: 10_000 }, 30_000, 0],
  ["nothing by a limit that he has no longer", { habilitado: false, cupo: 100_000 }, 0, 0],
  ["nothing where nobody gave him any", undefined, undefined, 0],
])("a client can still buy on credit %s", (_que, credito, creditoComprometido, disponible) => {
  // Without settings this stays undefined, which makes the code fall back to `SIN_CREDITO`.
  const creditoConfiguracion = credito && { ...SIN_CREDITO, ...credito };
  expect(cupoDisponible({ creditoConfiguracion, creditoComprometido })).toBe(disponible);
});

test("a limit that was taken from a client is shown as none", () => {
  const de = (habilitado: boolean) => ({
    creditoConfiguracion: { ...SIN_CREDITO, cupo: 100_000, habilitado },
  });
  expect([cupoAprobado(de(true)), cupoAprobado(de(false))]).toEqual([100_000, 0]);
});

// Each row spoils one field of a valid save. Day 0 fails only because credit is enabled without a
// plan; a plan may end on day 0.
test.each([
  { cupo: -1 },
  { cupo: 0.5 },
  { cupo: 1e12 + 1 },
  { dias: 0 },
  { dias: 366 },
  { dias: Number.NaN },
])("%o is refused", (campos) => {
  expect(() => revisarConfiguracionCredito({ ...enviada, ...campos }, SIN_CREDITO, AHORA)).toThrow(
    "El cupo o el plazo no es válido.",
  );
});

// An empty plan is still a plan and gets checked. The last one adds up to 100, so only the rule on
// each share stops it.
test.each([
  [[]],
  [[{ dias: 10, porcentaje: 99.99 }]],
  [
    [
      { dias: 10, porcentaje: 50 },
      { dias: 10, porcentaje: 50 },
    ],
  ],
  [
    [
      { dias: 10, porcentaje: 110 },
      { dias: 20, porcentaje: -10 },
    ],
  ],
])("the plan %o is refused", (planPagos) => {
  expect(() => revisarConfiguracionCredito({ ...enviada, planPagos }, SIN_CREDITO, AHORA)).toThrow(
    "Las cuotas deben sumar 100 % y tener días en orden.",
  );
});

test("a save that was stored already changes nothing, another one on old settings is refused", () => {
  const guardada = revisarConfiguracionCredito(enviada, SIN_CREDITO, AHORA);
  // The version is old, 0 against 1, but the terms are equal: the stored object itself comes back,
  // without a new version or time.
  expect(revisarConfiguracionCredito(enviada, guardada, "después")).toBe(guardada);
  expect(() => revisarConfiguracionCredito({ ...enviada, cupo: 5 }, guardada, AHORA)).toThrow(
    "El cupo cambió mientras lo editabas.",
  );
});
