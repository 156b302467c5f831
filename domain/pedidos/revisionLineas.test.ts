import { expect, test } from "vitest";
import type { LineaPedido } from "./pedido";
import { type ContextoLineas, exigirTotal, revisarLineas } from "./revisionLineas";

const contexto: ContextoLineas = {
  productos: new Map([
    ["A", { costo: 60, categoria: "Aseo", precios: { General: 100.5 } }],
    ["B", { costo: 10 }],
  ]),
  listaPrecios: "General",
  empaques: [{ nombre: "Caja", incrementoPrecioPorcentaje: 10 }],
  ofertasVigentes: new Set(["o1"]),
  puedeEditarPrecios: false,
  puedeEditarDescuentos: false,
  esOficina: false,
};

const linea = (campos: Partial<LineaPedido> = {}): LineaPedido => ({
  sku: "a",
  precio: 100.5,
  unidades: 3,
  subtotal: 1,
  ...campos,
});

const combo = linea({
  sku: "COMBO-1",
  oferta_aplicada_id: "o1",
  precio: 50,
  subtotal: 120,
  componentes: [
    { sku: "A", qty: 1 },
    { sku: "B", cantidad: 2 },
  ],
});

test.each<[string, LineaPedido, Partial<LineaPedido>]>([
  [
    "a sale is priced anew",
    linea(),
    { qty: 3, subtotal: 301.5, costoContableSnapshot: 60, fidelizacionCategoria: "Aseo" },
  ],
  ["a packaging raises the price", linea({ empaque: "Caja", precio: 110.55 }), { subtotal: 331.65 }],
  ["an offer sets its own price", linea({ precio: 7, oferta_aplicada_id: "o1" }), { subtotal: 21 }],
  [
    "a return gives money back, however it was written",
    linea({ tag: "Devolución", precio: 40, unidades: -2 }),
    { precio: -40, unidades: 2, qty: 2, subtotal: -80 },
  ],
  [
    "an exchange costs nothing",
    linea({ tag: "Cambio", cambioRecibido: { sku: "b", unidades: 3 } }),
    { precio: 0, subtotal: 0 },
  ],
  ["a kit keeps the price of its offer", combo, { subtotal: 120, costoContableSnapshot: 80 }],
])("%s", (_titulo, enviada, esperada) => {
  expect(revisarLineas([enviada], contexto).items[0]).toMatchObject(esperada);
});

test.each<[string, LineaPedido]>([
  ["an unknown product", linea({ sku: "X" })],
  ["an unknown product coming back", linea({ tag: "Cambio", cambioRecibido: { sku: "X", unidades: 1 } })],
  ["an unknown component", { ...combo, componentes: [{ sku: "X", qty: 1 }] }],
  ["a kit dearer than its price", { ...combo, subtotal: 150.01 }],
  ["no units", linea({ unidades: 0 })],
  ["units that are no number", linea({ unidades: Number.NaN })],
  ["more units than there can be", linea({ unidades: 1e300 })],
  ["units below zero", linea({ unidades: -1 })],
  ["a price below zero", linea({ precio: -5, oferta_aplicada_id: "o1" })],
  ["another price than the list's", linea({ precio: 90 })],
  ["an offer that makes a product dearer", linea({ precio: 101, oferta_aplicada_id: "o1" })],
  ["a discount without the right to it", linea({ descuento: 5 })],
  ["a discount over 100 %", linea({ descuento: 101, oferta_aplicada_id: "o1" })],
])("%s is refused", (_titulo, enviada) => {
  expect(() => revisarLineas([enviada], contexto)).toThrow("Revisa las líneas del pedido.");
});

test.each<[string, LineaPedido]>([
  ["a price", linea({ precio: 7, oferta_aplicada_id: "o2" })],
  ["a bonus", linea({ precio: 0, esBonificacion: true })],
  ["a kit", { ...combo, oferta_aplicada_id: "o2" }],
])("%s without an offer in force behind it is refused", (_titulo, enviada) => {
  expect(() => revisarLineas([enviada], contexto)).toThrow("ya no está vigente");
});

test("what was agreed with the client may stay when the order is edited", () => {
  const acordada = linea({ precio: 90, descuento: 5 });
  const { items } = revisarLineas([{ ...acordada, unidades: 10 }], { ...contexto, anteriores: [acordada] });
  expect(items[0]?.subtotal).toBe(855);
});

test("an order costs no more than an amount can be", () => {
  const cara = linea({ precio: 1e12 });
  expect(() => revisarLineas([cara], { ...contexto, puedeEditarPrecios: true })).toThrow(
    "El importe no es válido.",
  );
});

test("an order has lines, and their total is the one that was shown", () => {
  expect(() => revisarLineas([], contexto)).toThrow("No se puede crear un pedido vacío.");
  const revisadas = revisarLineas([linea(), linea({ tag: "Devolución", precio: 40 })], contexto);
  expect(revisadas.total).toBe(181.5);
  expect(() => exigirTotal(181.52, revisadas)).not.toThrow();
  expect(() => exigirTotal(181.53, revisadas)).toThrow("no coincide con sus productos");
});
