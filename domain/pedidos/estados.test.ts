import { expect, test } from "vitest";
import { direccionMovimientoInventario } from "./estados";

test.each([
  ["Pendiente", "En_Ruta", "SUBTRACT"],
  ["ENTREGADO", "ANULADO", "ADD"],
  ["FACTURADO", "ENTREGADO", "NONE"],
  ["ANULADO", "ANULADO", "NONE"],
  ["PARCIAL", "ANULADO", "NONE"],
])("from %s to %s: %s", (antes, despues, esperado) => {
  expect(direccionMovimientoInventario(antes, despues)).toBe(esperado);
});
