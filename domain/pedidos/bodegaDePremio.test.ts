/*
 * Checks from which warehouse conBodega lets a prize leave when an order is edited. Each case
 * gives a line and the order's earlier lines, and compares bodegaSalida, where undefined stands
 * for the main warehouse.
 */
import { expect, test } from "vitest";
import { conBodega } from "./bodegaDePremio";
import type { LineaPedido } from "./pedido";

/**
 * Names the warehouse of the offer only; the line itself has no bodegaSalida until a case adds it.
 */
const premio = (bodegaId: string, campos: Partial<LineaPedido> = {}): LineaPedido => ({
  sku: "A",
  precio: 0,
  unidades: 1,
  subtotal: 0,
  esBonificacion: true,
  oferta_aplicada_id: "pasaporte",
  premio_pasaporte: { ciclos: 1, bodegaId },
  ...campos,
});
const nuevo = premio("norte");
/**
 * A prize that already left "sur": it holds for a new line only if product, offer and being a
 * bonus all agree.
 */
const delSur = (campos: Partial<LineaPedido> = {}) => premio("sur", { bodegaSalida: "sur", ...campos });

test.each<[caso: string, linea: LineaPedido, anteriores: LineaPedido[], bodega: string | undefined]>([
  ["a new prize leaves that of its offer", nuevo, [], "norte"],
  ["an offer of the main one names none", premio("principal"), [], undefined],
  ["one that the order had stays with that which it has left", nuevo, [delSur()], "sur"],
  ["also where that was the main one", nuevo, [premio("principal")], undefined],
  ["what another offer gave is another prize", nuevo, [delSur({ oferta_aplicada_id: "otra" })], "norte"],
  ["and so is another product", nuevo, [delSur({ sku: "B" })], "norte"],
  ["or what was sold of its own", nuevo, [delSur({ esBonificacion: false })], "norte"],
  ["what is sold leaves that of its order", premio("norte", { esBonificacion: false }), [], undefined],
])("the warehouse of an edited order's prize: %s", (_caso, linea, anteriores, bodega) => {
  expect(conBodega(linea, anteriores).bodegaSalida).toBe(bodega);
});
