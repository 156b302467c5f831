import { expect, test } from "vitest";
import type { Pedido } from "../pedidos/pedido";
import { sinDevueltas, unidadesDevueltas } from "./devoluciones";

test("what came back takes its units and its share of the money with it", () => {
  const devolucion: Pedido = {
    items: [
      { sku: "a ", tag: "Devolución", precio: -10, unidades: 5, subtotal: -50 },
      { sku: "B", precio: 10, unidades: 1, subtotal: 10 },
    ],
  };
  const compra = {
    items: [
      { sku: "A", unidades: 4, subtotal: 40 },
      { sku: "A", unidades: 2, subtotal: 20 },
      { sku: "B", unidades: 4, subtotal: 40 },
    ],
    total: 50,
  };
  expect(sinDevueltas(compra, unidadesDevueltas([devolucion, {}]))).toMatchObject({
    items: [{ unidades: 0 }, { unidades: 1, subtotal: 10 }, { unidades: 4 }],
    total: 25,
  });
});

test("a gift that comes back takes nothing along of what was paid for", () => {
  const devolucion: Pedido = {
    items: [{ sku: "A", clase: "devolucion", precio: 0, unidades: 1, subtotal: 0 }],
  };
  const compra = {
    items: [
      { sku: "A", unidades: 4, subtotal: 40 },
      { sku: "A", unidades: 1, subtotal: 0, esBonificacion: true },
    ],
    total: 40,
  };
  expect(sinDevueltas(compra, unidadesDevueltas([devolucion]))).toMatchObject({
    items: [{ unidades: 4 }, { unidades: 0 }],
    total: 40,
  });
});
