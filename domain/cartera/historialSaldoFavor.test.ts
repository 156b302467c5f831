/*
 * Checks when a stored page of credit-balance movements may still be shown and when it must be
 * asked for again. Both tests vary one valid page built by `entrada` and pass a fixed present, so
 * the limits don't depend on the clock.
 */
import { expect, test } from "vitest";
import {
  type HistorialCreditoCacheado,
  isCreditHistoryStale,
  isValidCreditHistoryEntry,
} from "./historialSaldoFavor";

const AHORA = Date.parse("2026-03-05T12:00:00Z");
const HORA = 3_600_000;
const CAMBIO = "2026-03-01T10:00:00.000Z";

const movimiento = { id: "m1", anticipo: 1000, motivo: "Anticipo recibido", createdAt: CAMBIO };

/**
 * `historial` is a loose object spread last, so a case can replace a good field with a broken one.
 */
function entrada(cambios: { savedAt?: number; historial?: object } = {}): HistorialCreditoCacheado {
  const { savedAt = AHORA, historial = {} } = cambios;
  return {
    clienteId: "C1",
    savedAt,
    historial: {
      disponible: 1000,
      siguiente: "",
      movimientos: [movimiento],
      clienteActualizado: { id: "C1", saldoFavorUpdatedAt: CAMBIO },
      ...historial,
    },
  };
}

// The cases stand on both sides of the limits: less than 48 hours old and at most 20 movements. A
// page saved even 1 ms ahead of the present is refused.
test.each<[string, unknown, boolean]>([
  ["47 hours old", entrada({ savedAt: AHORA - 47 * HORA }), true],
  ["49 hours old", entrada({ savedAt: AHORA - 49 * HORA }), false],
  ["from the future", entrada({ savedAt: AHORA + 1 }), false],
  ["with 20 movements", entrada({ historial: { movimientos: Array(20).fill(movimiento) } }), true],
  ["with 21 movements", entrada({ historial: { movimientos: Array(21).fill(movimiento) } }), false],
  ["of another client", entrada({ historial: { clienteActualizado: { id: "C2" } } }), false],
  [
    "with a spoiled movement",
    entrada({ historial: { movimientos: [{ ...movimiento, createdAt: "x" }] } }),
    false,
  ],
  ["that is none", null, false],
])("a page %s", (_titulo, pagina, valida) => {
  expect(isValidCreditHistoryEntry(pagina, "C1", AHORA)).toBe(valida);
});

// Four minutes is fresh, exactly five is old. A fresh page is stale too once the client's balance
// has another date.
test.each<[HistorialCreditoCacheado | null, string, boolean]>([
  [entrada({ savedAt: AHORA - 240_000 }), CAMBIO, false],
  [entrada({ savedAt: AHORA - 300_000 }), CAMBIO, true],
  [entrada(), "2026-03-02T10:00:00.000Z", true],
  [null, CAMBIO, true],
])("a page is asked for again when it is old or the balance changed", (pagina, cambio, vieja) => {
  expect(isCreditHistoryStale(pagina, cambio, AHORA)).toBe(vieja);
});
