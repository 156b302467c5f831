/*
 * Checks the rules for money at the door: what is due for the delivered units, how the payment is
 * named, whether its amount and accounts are accepted, and how cents are rounded. The cases build
 * small orders with `linea` and pair them by position with the quantities from `entregar`. The
 * last table ties the breakdown together: its lines less its reductions must give the very total
 * that is collected.
 */
import { describe, expect, test } from "vitest";
import type { RecompensaFidelizacion } from "../fidelizacion/registros";
import type { LineaPedido, Pedido } from "../pedidos/pedido";
import {
  calcularTotalACobrar,
  cuentasRecibenRecaudo,
  desglosarCobro,
  metodoDeRecaudo,
  motivoRecaudoInvalido,
  redondearCentavos,
  sumarRecaudo,
} from "./recaudo";

function linea(cambios: Partial<LineaPedido> = {}): LineaPedido {
  // The subtotal isn't worked out again from the changes. A case that alters units or discount has
  // to set it too, since the amount due comes from the subtotal and the price serves only when
  // that is missing.
  return { sku: "A", precio: 10_000, unidades: 4, subtotal: 40_000, ...cambios };
}

function entregar(...unidades: number[]) {
  return unidades.map((cantidadEntregada) => ({ cantidadEntregada }));
}

/**
 * Takes 5,000 off, so 40,000 becomes 35,000. Where a line carries an offer, the rule failure is
 * caught and the delivery is valued again without the reward, which leaves 40,000.
 */
const recompensa: RecompensaFidelizacion = {
  id: "r",
  nombre: "Descuento",
  tipo: "DESCUENTO_FIJO",
  puntos: 1,
  valor: 5000,
  tope: 5000,
  vigenciaDias: 1,
};

describe("what the client pays at the door", () => {
  test.each<[string, Pedido, number[], number]>([
    ["all of it", { items: [linea()] }, [4], 40_000],
    ["half of it", { items: [linea()] }, [2], 20_000],
    ["with the line's discount", { items: [linea({ descuento: 10, subtotal: 36_000 })] }, [2], 18_000],
    [
      "an older line without subtotal, by its price",
      { items: [linea({ subtotal: undefined })] },
      [3],
      30_000,
    ],
    [
      "a third of an odd amount, in cents",
      { items: [linea({ unidades: 3, subtotal: 100_000.01 })] },
      [1],
      33_333.34,
    ],
    [
      "a return is taken off",
      { items: [linea(), linea({ precio: -1000, unidades: 2, subtotal: -2000 })] },
      [4, 2],
      38_000,
    ],
    ["less the credit balance", { items: [linea()], saldoFavorAplicado: 10_000 }, [4], 30_000],
    [
      "a balance larger than that isn't touched",
      { items: [linea()], saldoFavorAplicado: 50_000 },
      [4],
      40_000,
    ],
    ["less the reward", { items: [linea()], fidelizacionRecompensa: recompensa }, [4], 35_000],
    [
      "in full when an offer excludes the reward",
      { items: [linea({ oferta_aplicada_id: "o" })], fidelizacionRecompensa: recompensa },
      [4],
      40_000,
    ],
    [
      "nothing for nothing",
      { items: [linea()], saldoFavorAplicado: 10, fidelizacionRecompensa: recompensa },
      [0],
      0,
    ],
  ])("%s", (_caso, pedido, unidades, total) => {
    // The match is exact, so cents matter: 100,000.01 for three units makes one worth
    // 33,333.3366…, charged as 33,333.34. With the discount, 36,000 × 2 / 4 gives 18,000, where
    // the bare price would give 20,000.
    expect(calcularTotalACobrar(pedido, entregar(...unidades))).toBe(total);
  });

  test("a balance counts as used only when the delivery covers it", () => {
    const pedido = { items: [linea()], saldoFavorAplicado: 20_000 };
    // Two units are worth 20,000, just the balance, and equal is enough to use it. One unit is
    // worth 10,000, so the balance stays whole and the client pays all of it.
    expect(desglosarCobro(pedido, entregar(2))).toMatchObject({ saldoFavor: 20_000, total: 0 });
    expect(desglosarCobro(pedido, entregar(1))).toMatchObject({ saldoFavor: 0, total: 10_000 });
  });
});

describe("how it is paid", () => {
  test.each([
    [{ efectivo: 1, transferencia: 1 }, 2, false, "MIXTO"],
    [{ efectivo: 1, transferencia: 0 }, 1, false, "EFECTIVO"],
    [{ efectivo: 0, transferencia: 1 }, 1, false, "TRANSFERENCIA"],
    [{ efectivo: 0, transferencia: 0 }, 0, false, "NO_PAGO"],
    [{ efectivo: 0, transferencia: 0 }, 9, true, "NO_PAGO"],
    [{ efectivo: 0, transferencia: 0 }, 9, false, null],
  ])("%o of %d, on credit %s: %s", (importes, totalACobrar, aCredito, metodo) => {
    // Null differs from `NO_PAGO`: 9 is due, nothing came in and no credit was given, so no method
    // can be named.
    expect(metodoDeRecaudo(importes, { totalACobrar, aCredito })).toBe(metodo);
  });

  test("on credit any part will do, otherwise the whole", () => {
    const formato = new Intl.NumberFormat("es-CO");
    const motivo = (recaudado: number, aCredito: boolean) =>
      motivoRecaudoInvalido(recaudado, { totalACobrar: 30_000, aCredito }, formato);
    expect(motivo(10_000, true)).toBeNull();
    expect(motivo(30_001, true)).toBe("El abono no puede superar el valor entregado.");
    expect(motivo(30_000, false)).toBeNull();
    // The formatter groups thousands with a dot, so 30.000 here is thirty thousand.
    expect(motivo(10_000, false)).toBe("El recaudo debe sumar 30.000.");
  });

  test("a till takes no transfer", () => {
    const caja = { codigo: "1105", nombre: "Caja", tipo: "CAJA" };
    const banco = { codigo: "1110", nombre: "Bancos", tipo: "BANCO" };
    expect(cuentasRecibenRecaudo([caja, banco], { efectivo: 1, transferencia: 1 })).toBe(true);
    // Means that brought nothing need no account, so the till alone will do.
    expect(cuentasRecibenRecaudo([caja], { efectivo: 1, transferencia: 0 })).toBe(true);
    // The code still matches that of the bank account; only the type makes it a till, and that is
    // enough to turn the transfer down.
    const bancoComoCaja = { ...banco, tipo: "CAJA" };
    expect(cuentasRecibenRecaudo([caja, bancoComoCaja], { efectivo: 0, transferencia: 1 })).toBe(false);
  });

  test("cents round up, and what isn't typed is nothing", () => {
    // 1.005 is stored slightly below its written value, so a plain multiply and round would give
    // 1. Halves go upwards, not away from zero, hence -1 for -1.005.
    expect([undefined, 1.005, -1.005, 33_333.335].map(redondearCentavos)).toEqual([0, 1.01, -1, 33_333.34]);
    // Plain addition would give 0.30000000000000004, which `toBe` tells apart from 0.3.
    expect(sumarRecaudo({ efectivo: 0.1, transferencia: 0.2 })).toBe(0.3);
  });
});

test.each<[string, Pedido, number[], string[]]>([
  ["a line's discount", { items: [linea({ subtotal: 36_000 }), linea()] }, [3, 1], []],
  [
    "three thirds",
    { items: [linea({ unidades: 3, subtotal: 100 })], saldoFavorAplicado: 10 },
    [1],
    ["Saldo a favor"],
  ],
  [
    "an order with everything",
    {
      items: [linea(), linea({ unidades: 3, subtotal: 100 })],
      fidelizacionRecompensa: recompensa,
      descuento: 2000,
      saldoFavorAplicado: 3000,
    },
    [4, 1],
    ["Descuento", "Cupón: Descuento", "Saldo a favor"],
  ],
])("the lines less what is taken off are what is collected: %s", (_, pedido, unidades, nombres) => {
  const { lineas, rebajas, total } = desglosarCobro(pedido, entregar(...unidades));
  const suma = lineas.reduce((a, b) => a + b, 0) - rebajas.reduce((a, { valor }) => a + valor, 0);
  // Both sides are compared in whole cents, because adding and subtracting the parts can leave a
  // tiny binary remainder.
  expect(Math.round(suma * 100)).toBe(Math.round(total * 100));
  // The total never drops below 0, so a positive one shows that the sums met without that floor.
  expect(total).toBeGreaterThan(0);
  // Reductions of 0 are left out, and the rest keep a fixed order: discount, coupon, credit
  // balance.
  expect(rebajas.map(({ nombre }) => nombre)).toEqual(nombres);
});
