/*
 * Pins down how orders are read from loosely written data: states compare after folding case,
 * accents and underscores, and absent fields fall back to older names or a default.
 */
import { expect, test } from "vitest";
import { esEstadoAnulado } from "./estados";
import { estadoDePedido, mismoEstado, vendedorDePedido } from "./pedido";

test("a state is the same in every spelling", () => {
  expect(mismoEstado("no_entregado", "NO ENTREGADO")).toBe(true);
  expect(mismoEstado("En tránsito", "EN TRANSITO")).toBe(true);
  expect(mismoEstado("PARCIAL", "ENTREGADO")).toBe(false);
});

test.each([
  ["No entregado", true],
  ["anulado_total", true],
  ["ENTREGADO", false],
  [undefined, false],
])("the state %o is no sale: %o", (estado, esperado) => {
  expect(esEstadoAnulado(estado)).toBe(esperado);
});

test("older orders tell state and seller under older names", () => {
  expect(estadoDePedido({})).toBe("Facturado");
  expect(estadoDePedido({ status: "ENVIADO" })).toBe("ENVIADO");
  // An empty `vendedorId` counts as absent, so the search goes on to `creado_por`, the last name
  // it tries.
  expect(vendedorDePedido({ vendedorId: "", creado_por: "ana" })).toBe("ana");
});
