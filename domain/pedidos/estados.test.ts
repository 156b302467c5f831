import { expect, test } from "vitest";
import { direccionMovimientoInventario, rotuloDePedido } from "./estados";

test.each([
  ["Pendiente", "En_Ruta", "SUBTRACT"],
  ["ENTREGADO", "ANULADO", "ADD"],
  ["FACTURADO", "ENTREGADO", "NONE"],
  ["ANULADO", "ANULADO", "NONE"],
  ["PARCIAL", "ANULADO", "NONE"],
])("from %s to %s: %s", (antes, despues, esperado) => {
  expect(direccionMovimientoInventario(antes, despues)).toBe(esperado);
});

test("only an order that is invoiced is called so", () => {
  const rotulos = [{ estado: "Facturado" }, { status: "no_entregado" }, { estado: "ANULADO" }].map(
    rotuloDePedido,
  );
  expect(rotulos).toEqual(["Pedido facturado", "Pedido NO ENTREGADO", "Pedido ANULADO"]);
});
