/*
 * Checks the label of an order, read from either of two fields and in any of the spellings tried,
 * and the states offered under each of two permissions.
 */
import { expect, test } from "vitest";
import type { PagoPuntoVenta } from "../punto-venta/turno";
import { estadosPosibles, rotuloDePedido } from "./estados";

test("only an order that is invoiced is called so", () => {
  const rotulos = [{ estado: "Facturado" }, { status: "no_entregado" }, { estado: "ANULADO" }].map(
    rotuloDePedido,
  );
  expect(rotulos).toEqual(["Pedido facturado", "Pedido NO ENTREGADO", "Pedido ANULADO"]);
});

test("an order is offered only the states that it can take", () => {
  const anula = (permiso: string) => permiso === "pedidos:anular";
  const cambia = (permiso: string) => permiso === "pedidos:cambiar_estado";
  // An empty puntoVenta is enough to mark a counter sale, since only its presence is asked for.
  const [facturado, anulado, deCaja] = [{}, { estado: "Anulado" }, { puntoVenta: {} as PagoPuntoVenta }];
  expect([facturado, anulado, deCaja].map((uno) => estadosPosibles(uno, anula))).toEqual([
    ["ANULADO"],
    [],
    [],
  ]);
  expect(estadosPosibles(anulado, cambia)).toContain("FACTURADO");
  expect(estadosPosibles(anulado, cambia)).not.toContain("ANULADO");
  // PARCIAL carries a reason why nobody can choose it, so even the wider permission doesn't offer
  // it.
  expect(estadosPosibles(facturado, cambia)).not.toContain("PARCIAL");
  expect(estadosPosibles(deCaja, cambia)).toEqual([]);
});
