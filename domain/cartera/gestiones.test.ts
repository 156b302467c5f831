/*
 * Checks how payments decide the state of a promise, and how a changed amount closes or reopens it
 * when it is saved.
 */
import { expect, test } from "vitest";
import { estadoDeGestion, estadoPagoDePromesa } from "./gestiones";

// The due day itself isn't late yet, and a part payment of 40 keeps a late promise out of
// POR_VERIFICAR.
test.each([
  [0, "2026-03-01", "PENDIENTE"],
  [0, "2026-02-28", "POR_VERIFICAR"],
  [40, "2026-02-28", "PENDIENTE"],
  [100, "2026-02-28", "CUMPLIDA"],
])("of 100 promised %d were paid, due on %s: %s", (importeCumplido, proximaFecha, estado) => {
  expect(estadoPagoDePromesa({ importe: 100, importeCumplido, proximaFecha }, "2026-03-01")).toBe(estado);
});

test.each([
  ["another word in the note", 60, "RESUELTO", "RESUELTO"],
  ["a higher amount", 100, "RESUELTO", "PENDIENTE"],
  ["a higher amount, opened by hand", 100, "PENDIENTE", "PENDIENTE"],
  ["a lower amount", 50, "PENDIENTE", "RESUELTO"],
] as const)("a promise of 60 that was paid: %s", (_caso, importe, estado, esperado) => {
  const anterior = { tipo: "PROMESA", estado: "RESUELTO", importe: 60, importeCumplido: 60 } as const;
  expect(estadoDeGestion({ tipo: "PROMESA", estado, importe }, anterior)).toBe(esperado);
  // Without an earlier promise to compare, the state sent is kept.
  expect(estadoDeGestion({ tipo: "PROMESA", estado, importe }, null)).toBe(estado);
});
