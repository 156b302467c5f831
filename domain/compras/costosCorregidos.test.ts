/*
 * Runs invented purchases of SKU "A" through the correction of costs and checks which cost an
 * already sold line ends up with. The helper costo() carries a sale along the whole path: the
 * purchases state their costs, the first one's noted corrections become the wrong costs, and a
 * line that holds one of them gets the cost that was valid at its moment. The last test covers the
 * moments since when a re-entered or edited purchase has told its costs.
 */
import { expect, test } from "vitest";
import type { LineaPedido } from "../pedidos/pedido";
import { anotarCostos } from "./costos";
import {
  anotarCorregidos,
  corregirCostos,
  costoEntonces,
  costosConFuente,
  equivocadosDe,
  momentosDeCostos,
} from "./costosCorregidos";
import type { FacturaCompra } from "./facturaCompra";

/** A purchase of one product that says so since then. */
const compra = (precioUnitario: number, desde: number, mas: FacturaCompra = {}): FacturaCompra => ({
  mercanciaRecibida: true,
  lineas: [{ sku: "A", cantidad: 10, precioUnitario, ivaPorcentaje: 0 }],
  costosDesde: { A: desde },
  ...mas,
});

const linea = (costoContableSnapshot: number): LineaPedido => ({
  sku: "A",
  precio: 9,
  unidades: 1,
  subtotal: 9,
  costoContableSnapshot,
});

/** What a line costs that was sold then with this cost, once the purchase was corrected. Before any purchase it was 3. */
function costo(guardado: number, vendida: number, factura: FacturaCompra, ...otras: FacturaCompra[]) {
  const dichos = [factura, ...otras].flatMap((una, i) => costosConFuente({ ...una, id: String(i) }));
  const producto = { costo: 5, costoDeCompras: { dicho: 5, antes: 3, hasta: 100 } };
  const deVerdad = () => costoEntonces(producto, dichos, vendida);
  // Only the first purchase brings wrong costs; the others merely state costs that may hold at the
  // time of the sale.
  const equivocados = equivocadosDe(factura.costosCorregidos);
  return corregirCostos([linea(guardado)], vendida, equivocados, deVerdad)[0]?.costoContableSnapshot;
}

/**
 * The state before is always 50 since 100, so that pair is noted as wrong unless the new state
 * still says 50.
 */
const corregida = (despues: FacturaCompra): FacturaCompra => ({
  ...despues,
  costosCorregidos: anotarCorregidos(compra(50, 100), despues),
});

test("what was sold at a wrong cost gets what the newest purchase before its sale says", () => {
  const factura = corregida(compra(5, 100));
  expect(costo(50, 150, factura)).toBe(5);
  // The wrong cost was told from 100 on, so a sale at 99 can't have got its 50 from this purchase.
  expect(costo(50, 99, factura)).toBe(50);
  expect(costo(49, 150, factura)).toBe(49);
  expect(costo(50, 150, factura, compra(7, 140))).toBe(7);
  // 50 counts as wrong for this product, yet the purchase of 140 really says 50, so the lookup
  // gives the same number back.
  expect(costo(50, 150, factura, compra(50, 140))).toBe(50);
  expect(costo(50, 130, factura, compra(7, 140))).toBe(5);
});

// Once the purchase states nothing, no cost is left to pick and the product's `antes`, 3, holds.
test("goods that a purchase had told of by mistake cost what they did before any", () => {
  const sin = corregida({ ...compra(50, 100), lineas: [] });
  expect(costo(50, 150, sin)).toBe(3);
  expect(costo(50, 150, sin, compra(7, 120))).toBe(7);
  expect(costo(50, 150, corregida({ ...compra(50, 100), mercanciaRecibida: false }))).toBe(3);
});

test("a corrected price keeps its time, also when its paper was annulled, and so does what had been left out", () => {
  const momentos = (antes: FacturaCompra, seRetoma = false) => {
    const conOtra = [...(compra(5, 0).lineas ?? []), { sku: "B", cantidad: 1, precioUnitario: 9 }];
    const despues = { ...compra(5, 0), lineas: conOtra };
    return anotarCostos(momentosDeCostos(antes, { seRetoma }), despues, 900);
  };
  expect(momentos(compra(50, 100))).toEqual({ A: 100, B: 100 });
  // An annulled purchase states no costs, so the 100 can come only from its noted corrections,
  // which `seRetoma` makes the code read.
  expect(momentos(corregida({ estado: "ANULADO" }), true)).toEqual({ A: 100, B: 100 });
  // It had been on its way.
  expect(momentos(compra(50, 100, { mercanciaRecibida: false }))).toEqual({ A: 900, B: 900 });
});
