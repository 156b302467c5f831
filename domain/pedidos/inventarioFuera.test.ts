import { describe, expect, test } from "vitest";
import type { LineaEntrega } from "../entregas/registros";
import { inventarioFueraDePedido, movimientoDeInventario } from "./inventarioFuera";
import type { LineaPedido, Pedido } from "./pedido";

function linea(cambios: Partial<LineaPedido> = {}): LineaPedido {
  return { sku: "A", precio: 100, unidades: 4, subtotal: 400, ...cambios };
}

function registro(...entregadas: number[]): Pedido["registroEntrega"] {
  const items = entregadas.map((cantidadEntregada) => ({ cantidadEntregada }) as LineaEntrega);
  return { items } as Pedido["registroEntrega"];
}

describe("what a state keeps out of stock", () => {
  test.each([
    ["EN_ESPERA", {}],
    ["ANULADO", {}],
    ["Facturado", { A: 4 }],
    ["ENTREGADO", { A: 4 }],
    ["PARCIAL", { A: 9 }],
    ["RECHAZADO", {}],
    ["NO ENTREGADO", { A: 9 }],
  ])("%s", (estado, esperado) => {
    expect(inventarioFueraDePedido({ estado, items: [linea()], inventarioFuera: { A: 9 } })).toEqual(
      esperado,
    );
  });

  test("after a visit, what the client kept", () => {
    const pedido = { estado: "PARCIAL", items: [linea(), linea({ sku: "B" })] };
    expect(inventarioFueraDePedido({ ...pedido, registroEntrega: registro(1, 0) })).toEqual({ A: 1 });
  });
});

describe("what a line moves", () => {
  test.each([
    ["a gift leaves like a sale", { esBonificacion: true, precio: 0 }, { A: 4 }],
    [
      "a kit moves its components",
      {
        componentes: [
          { sku: "b", qty: 2 },
          { sku: "c", cantidad: 1 },
        ],
      },
      { B: 8, C: 4 },
    ],
    ["a return comes back", { tag: "Devolución" }, { A: -4 }],
    ["spoiled returns stay away", { tag: "Devolución", reintegrarInventario: false }, {}],
    [
      "an exchange gives one for another",
      { tag: "Cambio", cambioRecibido: { sku: "B", unidades: 3 } },
      { A: 4, B: -3 },
    ],
    [
      "the same product exchanged moves nothing",
      { tag: "Cambio", cambioRecibido: { sku: "A", unidades: 4 } },
      {},
    ],
  ])("%s", (_caso, cambios, esperado) => {
    expect(inventarioFueraDePedido({ estado: "FACTURADO", items: [linea(cambios)] })).toEqual(esperado);
  });
});

test("only the difference moves", () => {
  expect(movimientoDeInventario({ A: 4, B: 1 }, { A: 1, B: 1, C: 2 })).toEqual({ A: 3, C: -2 });
});
