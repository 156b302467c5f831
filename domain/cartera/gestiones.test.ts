import { expect, test } from "vitest";
import { estadoPagoDePromesa } from "./gestiones";

test.each([
  [0, "2026-03-01", "PENDIENTE"],
  [0, "2026-02-28", "POR_VERIFICAR"],
  [40, "2026-02-28", "PENDIENTE"],
  [100, "2026-02-28", "CUMPLIDA"],
])("of 100 promised %d were paid, due on %s: %s", (importeCumplido, proximaFecha, estado) => {
  expect(estadoPagoDePromesa({ importe: 100, importeCumplido, proximaFecha }, "2026-03-01")).toBe(estado);
});
