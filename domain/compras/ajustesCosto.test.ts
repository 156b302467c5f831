/*
 * Takes sold lines through completarCostos, then hands its items and ajustes to revertirCostos to
 * see that the sale's own costs return. The second case does the same for a product inside a
 * combo.
 */
import { expect, test } from "vitest";
import type { LineaPedido } from "../pedidos/pedido";
import { completarCostos, revertirCostos } from "./ajustesCosto";

const linea = (sku: string, costoContableSnapshot?: number): LineaPedido => ({
  sku,
  precio: 10,
  unidades: 1,
  subtotal: 10,
  costoContableSnapshot,
});

test("a purchase tells what was sold without a cost, and takes it back with itself", () => {
  // A cost of 0 and an absent one both count as unknown. "C" stays at 0 because the purchase
  // doesn't hold it.
  const vendidas = [linea("a", 0), linea("A", 5), linea("B"), linea("C", 0)];
  const costos = new Map([
    ["A", 7],
    ["B", 8],
  ]);
  const completadas = completarCostos(vendidas, costos);
  expect(completadas?.items.map((item) => item.costoContableSnapshot)).toEqual([7, 5, 8, 0]);
  const revertidas = revertirCostos(completadas?.items ?? [], completadas?.ajustes ?? []);
  // The line sold at 5 keeps it, since only a cost equal to the correction's 7 is taken back.
  expect(revertidas.map((item) => item.costoContableSnapshot)).toEqual([0, 5, 0, 0]);
  expect(completarCostos([linea("A", 5)], costos)).toBeNull();
});

test("a purchase also tells what was missing in a combo", () => {
  const componentes = [
    { sku: "A", qty: 2, costoContableSnapshot: 0 },
    { sku: "Z", qty: 1, costoContableSnapshot: 4 },
  ];
  const combo = { ...linea("COMBO-1", 4), componentes };
  const completado = completarCostos([combo], new Map([["A", 7]]));
  // 2 × 7 + 1 × 4 = 18.
  expect(completado?.items).toMatchObject([{ costoContableSnapshot: 18 }]);
  expect(revertirCostos(completado?.items ?? [], completado?.ajustes ?? [])).toEqual([combo]);
});
