/*
 * Checks how returned units are taken off a purchase, and how its total shrinks in proportion to
 * the value that is left. The cases cover repeated lines, gifts, goods earned together and parts
 * of a kit.
 */
import { expect, test } from "vitest";
import type { LineaPedido, Pedido } from "../pedidos/pedido";
import { type Devuelta, sinDevueltas, unidadesDevueltas } from "./devoluciones";

test("what came back takes its units and its share of the money with it", () => {
  const devolucion: Pedido = {
    items: [
      { sku: "a ", tag: "Devolución", precio: -10, unidades: 5, subtotal: -50 },
      { sku: "B", precio: 10, unidades: 1, subtotal: 10 },
    ],
  };
  const compra = {
    items: [
      { sku: "A", precio: 10, unidades: 4, subtotal: 40 },
      { sku: "A", precio: 10, unidades: 2, subtotal: 20 },
      { sku: "B", precio: 10, unidades: 4, subtotal: 40 },
    ],
    total: 50,
  };
  // Both A lines cost 10 a unit, so the five units come off in line order: four, then one. What is
  // left is worth 10 + 40 of the former 100, and half of the total of 50 is 25. The positive B
  // line is no return and takes nothing.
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
      { sku: "A", precio: 10, unidades: 4, subtotal: 40 },
      { sku: "A", precio: 0, unidades: 1, subtotal: 0, esBonificacion: true },
    ],
    total: 40,
  };
  // A refund of 0 matches the gift's value exactly and is 10 away from the paid units, so the gift
  // goes.
  expect(sinDevueltas(compra, unidadesDevueltas([devolucion]))).toMatchObject({
    items: [{ unidades: 4 }, { unidades: 0 }],
    total: 40,
  });
});

// Two for one spreads 30 over six units, 5 each; at equal value the free ones go first, leaving 15
// on the paying line. The combo splits 30 by cost, 4 against 2 × 1, so both B units take 10 away
// and the kit itself stays.
test.each<[string, LineaPedido[], Devuelta, object]>([
  [
    "half of what came two for one",
    [
      { sku: "O", precio: 10, unidades: 3, subtotal: 30 },
      {
        sku: "O",
        precio: 0,
        unidades: 3,
        subtotal: 0,
        esBonificacion: true,
        ganadaCon: ["O"],
        pesoDeRegalo: 1,
      },
    ],
    { sku: "O", unidades: 3, precio: 5 },
    {
      items: [
        { unidades: 3, subtotal: 15 },
        { unidades: 0, subtotal: 0 },
      ],
      total: 15,
    },
  ],
  [
    "a part of a combo",
    [
      {
        sku: "COMBO",
        precio: 30,
        unidades: 1,
        subtotal: 30,
        componentes: [
          { sku: "A", qty: 1, costoContableSnapshot: 4 },
          { sku: "B", qty: 2, costoContableSnapshot: 1 },
        ],
      },
    ],
    { sku: "B", unidades: 2, precio: 5 },
    { items: [{ unidades: 1, subtotal: 20, componentes: [{ qty: 1 }, { qty: 0 }] }], total: 20 },
  ],
])("what was paid together counts by its shares: %s", (_caso, items, devuelta, quedan) => {
  expect(sinDevueltas({ items, total: 30 }, [devuelta])).toMatchObject(quedan);
});
