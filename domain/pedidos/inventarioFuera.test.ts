/*
 * Checks which goods an order keeps out of stock in each state, and what has to move when its
 * state or lines change. Expected quantities are grouped by warehouse and then by SKU; positive
 * means out of stock, negative means brought in by the client. A movement has the opposite sense:
 * above zero goods return to stock. The cases go from single states to changes of state, then to
 * kinds of line, the need for enough stock, and several warehouses.
 */
import { describe, expect, test } from "vitest";
import type { LineaEntrega } from "../entregas/registros";
import {
  anotarInventario,
  efectoEnInventario,
  entregaMas,
  inventarioFueraDePedido,
  inventarioYaFuera,
  movimientoDeInventario,
} from "./inventarioFuera";
import type { LineaPedido, Pedido } from "./pedido";

function linea(cambios: Partial<LineaPedido> = {}): LineaPedido {
  return { sku: "A", precio: 100, unidades: 4, subtotal: 400, ...cambios };
}

/**
 * Delivered quantities are matched to order lines by position, so the arguments must follow the
 * order of `items`. The casts allow records that hold nothing else.
 */
function registro(...entregadas: number[]): Pedido["registroEntrega"] {
  const items = entregadas.map((cantidadEntregada) => ({ cantidadEntregada }) as LineaEntrega);
  return { items } as Pedido["registroEntrega"];
}

describe("what a state keeps out of stock", () => {
  // The noted 9 differs on purpose from the 4 on the line, so the result tells which source was
  // used. Just PARCIAL, here without a visit record, falls back on the note; the other states go
  // by the line or give nothing.
  test.each([
    ["EN_ESPERA", {}],
    ["ANULADO", {}],
    ["Facturado", { principal: { A: 4 } }],
    ["ENTREGADO", { principal: { A: 4 } }],
    ["PARCIAL", { principal: { A: 9 } }],
    ["RECHAZADO", {}],
    ["NO ENTREGADO", { principal: { A: 4 } }],
  ])("%s", (estado, esperado) => {
    expect(inventarioFueraDePedido({ estado, items: [linea()], inventarioFuera: { A: 9 } })).toEqual(
      esperado,
    );
  });

  // An empty note and no visit record mean the order never went out, so unlike the NO ENTREGADO
  // case above it holds nothing.
  test("only what had left waits outside for another trip", () => {
    expect(
      inventarioFueraDePedido({ estado: "NO ENTREGADO", items: [linea()], inventarioFuera: {} }),
    ).toEqual({});
  });

  test("after a visit, what the client kept", () => {
    const pedido = { estado: "PARCIAL", items: [linea(), linea({ sku: "B" })] };
    // The share delivered is 1 of 4, which applied to 4 units leaves 1 outside. B comes to zero
    // and is dropped rather than listed as 0.
    expect(inventarioFueraDePedido({ ...pedido, registroEntrega: registro(1, 0) })).toEqual({
      principal: { A: 1 },
    });
  });
});

test.each([
  ["Pendiente", "En_Ruta", "SUBTRACT"],
  ["FACTURADO", "ENTREGADO", "NONE"],
  ["ENTREGADO", "ANULADO", "ADD"],
  ["FACTURADO", "ANULADO", "ADD"],
  ["FACTURADO", "RECHAZADO", "ADD"],
  ["PARCIAL", "ANULADO", "ADD"],
  ["PARCIAL", "FACTURADO", "SUBTRACT"],
  ["PARCIAL", "ENTREGADO", "NONE"],
  ["ENTREGADO", "NO ENTREGADO", "NONE"],
])("whoever moves an order from %s to %s hears what that does to stock: %s", (estado, hacia, efecto) => {
  // The starting stock has to suit the state: a partial order has 1 of its 4 units outside, a
  // pending one has no note, the rest have all 4. So PARCIAL to FACTURADO takes 3 more, while
  // PARCIAL to ENTREGADO stays NONE because approving a partial delivery is answered before any
  // difference is worked out.
  const enParte = { registroEntrega: registro(1), inventarioFuera: { A: 1 } };
  const entero: Partial<Pedido> = estado === "Pendiente" ? {} : { inventarioFuera: { A: 4 } };
  const fuera = estado === "PARCIAL" ? enParte : entero;
  expect(efectoEnInventario({ estado, items: [linea()], ...fuera }, hacia)).toBe(efecto);
});

test("nobody hears that goods are back which never came", () => {
  const vuelve = { estado: "FACTURADO", items: [linea({ clase: "devolucion" })], inventarioFuera: {} };
  // Voiding compares nothing with nothing. Delivering goes from 0 to -4 outside, a difference of
  // +4, hence ADD.
  expect(["ANULADO", "ENTREGADO"].map((hacia) => efectoEnInventario(vuelve, hacia))).toEqual(["NONE", "ADD"]);
});

describe("what a line moves, on its way and once it has come", () => {
  // Each row gives the line's changes, then what is out while the order travels and once it is
  // delivered. What comes back counts in the second alone. The kit has 4 units with 2 of b each,
  // so 8 of B; an exchange of A for A ends at 4 - 4 and vanishes.
  test.each([
    ["a gift leaves like a sale", { esBonificacion: true, precio: 0 }, { A: 4 }, { A: 4 }],
    [
      "a kit moves its components",
      {
        componentes: [
          { sku: "b", qty: 2 },
          { sku: "c", cantidad: 1 },
        ],
      },
      { B: 8, C: 4 },
      { B: 8, C: 4 },
    ],
    ["a return comes back", { tag: "Devolución" }, {}, { A: -4 }],
    ["spoiled returns stay away", { tag: "Devolución", reintegrarInventario: false }, {}, {}],
    [
      "an exchange gives one for another",
      { tag: "Cambio", cambioRecibido: { sku: "B", unidades: 3 } },
      { A: 4 },
      { A: 4, B: -3 },
    ],
    [
      "the same product exchanged moves nothing in the end",
      { tag: "Cambio", cambioRecibido: { sku: "A", unidades: 4 } },
      { A: 4 },
      {},
    ],
  ])("%s", (_caso, cambios, enCamino, entregado) => {
    const fuera = (estado: string) =>
      inventarioFueraDePedido({ estado, items: [linea(cambios)] }).principal ?? {};
    expect([fuera("FACTURADO"), fuera("ENTREGADO")]).toEqual([enCamino, entregado]);
  });
});

describe("whether there must be enough of what leaves stock", () => {
  const vuelve = linea({ clase: "devolucion" });
  const cambio = linea({ clase: "cambio", cambioRecibido: { sku: "A", unidades: 4 } });
  test.each<[caso: string, antes: Pedido | null, despues: Pedido, pide: boolean]>([
    ["a new order", null, { estado: "FACTURADO", items: [linea()] }, true],
    [
      "more is sold",
      { estado: "FACTURADO", items: [linea()] },
      { estado: "FACTURADO", items: [linea({ unidades: 5 })] },
      true,
    ],
    [
      "it was delivered, and not refused",
      { estado: "RECHAZADO", items: [linea()] },
      { estado: "ENTREGADO", items: [linea()] },
      false,
    ],
    [
      "it goes out once more, after it was refused",
      { estado: "RECHAZADO", items: [linea()] },
      { estado: "FACTURADO", items: [linea()] },
      true,
    ],
    [
      "it is handed over without ever having gone out",
      { estado: "PENDIENTE", items: [linea()] },
      { estado: "ENTREGADO", items: [linea()] },
      true,
    ],
    [
      "a return is void",
      { estado: "ENTREGADO", items: [vuelve], inventarioFuera: { A: -4 } },
      { estado: "ANULADO", items: [vuelve] },
      false,
    ],
    [
      "a return that stands in stock already, and goes out to be fetched",
      { estado: "FACTURADO", items: [vuelve], inventarioFuera: { A: -4 } },
      { estado: "EN RUTA", items: [vuelve] },
      false,
    ],
    [
      "an exchange of which both halves stand in stock already",
      { estado: "FACTURADO", items: [cambio], inventarioFuera: {} },
      { estado: "EN RUTA", items: [cambio] },
      false,
    ],
  ])("%s", (_caso, antes, despues, pide) => {
    // Both orders are compared without what they bring back, so a voided return or an exchange
    // already noted as settled asks for no stock: for the exchange, 4 handed over is not more than
    // 4. Correcting a refusal to a delivery asks for none either, as the goods left on that visit.
    expect(entregaMas(antes, despues)({ sku: "A", bodegaId: "principal" })).toBe(pide);
  });
});

test("a prize leaves its own warehouse, what is sold that of the order", () => {
  const items = [linea(), linea({ unidades: 1, esBonificacion: true, bodegaSalida: "norte" })];
  const pedido = { estado: "FACTURADO", items };
  const fuera = inventarioFueraDePedido(pedido);
  expect(fuera).toEqual({ principal: { A: 4 }, norte: { A: 1 } });
  // Noting splits the main warehouse from the others, and reading joins them again. The changed
  // state shows that the note is what is read back.
  expect(
    inventarioYaFuera({ ...pedido, estado: "NO ENTREGADO", ...anotarInventario(pedido, fuera) }),
  ).toEqual(fuera);
});

test("only the difference moves, in each warehouse by itself", () => {
  const antes = { principal: { A: 4, B: 1 }, norte: { A: 2 } };
  const despues = { principal: { A: 1, B: 1, C: 2 }, sur: { A: 2 } };
  // Quantities are never netted across warehouses: the 2 of A returning to norte and the 2 leaving
  // sur stay separate movements. B is unchanged and produces none. The order of the list matters
  // here, with the warehouses known before coming first.
  expect(movimientoDeInventario(antes, despues)).toEqual([
    { bodegaId: "principal", sku: "A", unidades: 3 },
    { bodegaId: "principal", sku: "C", unidades: -2 },
    { bodegaId: "norte", sku: "A", unidades: 2 },
    { bodegaId: "sur", sku: "A", unidades: -2 },
  ]);
});
