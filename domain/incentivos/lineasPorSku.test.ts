/*
 * Checks how getOrderSkuLines turns an order into signed units and amounts per product. The first
 * table varies one line inside a plain invoiced order, the second keeps the line and varies the
 * order around it, and the third expects a thrown message. Both builders cast loose objects, so
 * the cases can hold stored shapes that the types would refuse.
 */
import { describe, expect, test } from "vitest";
import type { LineaEntrega, RegistroEntrega } from "../entregas/registros";
import type { Pedido } from "../pedidos/pedido";
import { getOrderSkuLines } from "./lineasPorSku";

/**
 * The accented lower-case code reaches the expected "A1" only by folding. Its subtotal equals 3 ×
 * 1000, so the case that blanks it must arrive at the same amount by price.
 */
const linea = { sku: "á1", precio: 1000, qty: 3, subtotal: 3000 };

/**
 * The changes are spread last, so a case can replace the state, the total or the items themselves.
 */
function pedido(item: object, cambios: object = {}): Pedido & { id: string } {
  return { id: "p1", estado: "FACTURADO", total: 3000, items: [item], ...cambios } as Pedido & { id: string };
}

function entrega(cantidadEntregada: number, sku = "A1"): { registroEntrega: RegistroEntrega } {
  const items = [{ sku, cantidadEntregada }] as LineaEntrega[];
  return { registroEntrega: { estadoFinal: "ENTREGADO_PARCIAL", items } as RegistroEntrega };
}

describe("one line", () => {
  test.each([
    ["as it is", linea, [{ sku: "A1", units: 3, amount: 3000 }]],
    [
      "older names and written amounts",
      { codigo: "A1", cant: "3", totalLinea: "2.700,50" },
      [{ sku: "A1", units: 3, amount: 2700.5 }],
    ],
    ["without an amount, by its price", { ...linea, subtotal: "" }, [{ sku: "A1", units: 3, amount: 3000 }]],
    ["a return", { ...linea, tag: "Devolución" }, [{ sku: "A1", units: -3, amount: -3000 }]],
    [
      "a negative amount is a return",
      { ...linea, subtotal: -3000 },
      [{ sku: "A1", units: -3, amount: -3000 }],
    ],
    ["an exchange", { ...linea, tag: "Cambio" }, []],
    ["a gift", { ...linea, esBonificacion: true }, []],
    [
      "paid for, whatever its offer is called",
      { ...linea, tag: "Bonificación sin devolución ni cambio", oferta_aplicada_id: "o1" },
      [{ sku: "A1", units: 3, amount: 3000 }],
    ],
    ["nothing charged", { ...linea, subtotal: 0 }, []],
    [
      "a gift that came back",
      { ...linea, esBonificacion: true, tag: "Devolución" },
      [{ sku: "A1", units: -3, amount: -3000 }],
    ],
  ])("%s", (_caso, item, esperado) => {
    expect(getOrderSkuLines(pedido(item))).toEqual(esperado);
  });
});

describe("what became of the order", () => {
  // With 2 of 3 units delivered the amount shrinks in proportion: 3000 × 2 / 3 = 2000. Once the
  // order is ENTREGADO and its novelty settled, the same delivery record is ignored and all 3
  // count.
  test.each([
    ["void, in any spelling", { estado: "anulado total" }, []],
    ["refused at the door", { entregaInfo: { status: "RECHAZADO" } }, []],
    ["delivered in part", { estado: "PARCIAL", ...entrega(2) }, [{ sku: "A1", units: 2, amount: 2000 }]],
    [
      "in part, and settled since",
      { estado: "ENTREGADO", novedadGestionada: true, ...entrega(2) },
      [{ sku: "A1", units: 3, amount: 3000 }],
    ],
    ["nothing bought", { items: [], total: 0 }, []],
  ])("%s", (_caso, cambios, esperado) => {
    expect(getOrderSkuLines(pedido(linea, cambios))).toEqual(esperado);
  });

  // The first case fails because the builder's total of 3000 stays; with a total of 0 the same
  // empty order gives an empty list.
  test.each([
    ["money without products", { items: [] }, "El pedido p1 tiene importe pero no tiene productos locales."],
    ["in part, of unknown parts", { estado: "PARCIAL" }, "El pedido parcial p1 no tiene el detalle"],
    ["more than ordered", { estado: "PARCIAL", ...entrega(3.00001) }, "no coincide con su línea 1."],
    ["another product", { estado: "PARCIAL", ...entrega(1, "B") }, "no coincide con su línea 1."],
  ])("%s is a failure", (_caso, cambios, mensaje) => {
    expect(() => getOrderSkuLines(pedido(linea, cambios))).toThrow(mensaje);
  });

  // The excess of 0.0000005 is within the tolerance of 0.000001, while 3.00001 above is beyond it.
  test("a hair more than ordered is rounding", () => {
    expect(getOrderSkuLines(pedido(linea, { estado: "PARCIAL", ...entrega(3.0000005) }))).toHaveLength(1);
  });
});
