/*
 * Checks how calcularPuntosCompra turns a purchase into points: which rule answers, how much it
 * gives, and which reason comes back when nothing is earned. The cases start from a purchase of
 * one 1000 line and a programme of 1 point per 1000, and state what differs from that. Rules pass
 * through normalizarExtensionPrograma first, so the calculation gets them in the form that
 * function returns.
 */
import { describe, expect, test } from "vitest";
import { normalizarExtensionPrograma } from "./extension";
import { type CompraFidelizacion, calcularPuntosCompra } from "./puntos";
import type { Acumulacion } from "./registros";

const linea = { sku: "A", qty: 1, precio: 1000, subtotal: 1000 };

/**
 * Changes land in the accumulation, not in the programme, whose own minimum and SKU list stay
 * open. A rule's own fields come last and replace the defaults, so a case can name a single field.
 */
function programa({ reglas = [], ...cambios }: { reglas?: object[] } & Partial<Acumulacion> = {}) {
  const acumulacion: Acumulacion = {
    momento: "CONFIRMACION",
    base: "IMPORTE",
    cada: 1000,
    puntos: 1,
    caducidadDias: 0,
    ...cambios,
  };
  const completas = reglas.map((regla, i) => ({
    id: `r${i}`,
    nombre: "Regla",
    base: "IMPORTE",
    cada: 1000,
    puntos: 1,
    ...regla,
  }));
  const extension = normalizarExtensionPrograma({ reglas: completas });
  return { ...extension, acumulacion, compraMinima: 0, skus: [] as string[] };
}

function compra(cambios: Partial<CompraFidelizacion> = {}): CompraFidelizacion {
  // The total follows the lines unless a case states its own, which the spread at the end puts in
  // its place.
  const total = (cambios.items ?? [linea]).reduce((suma, { subtotal = 0 }) => suma + subtotal, 0);
  return {
    clienteId: "C1",
    items: [linea],
    total,
    recaudado: 0,
    entregado: false,
    multiplicador: 1,
    ...cambios,
  };
}

describe("which rule answers", () => {
  test("the higher priority first, then the smaller id", () => {
    // Rule z ranks first but sells another SKU, so it is passed over. Then a and b tie at 1 and
    // the id decides, not the place in the list.
    const reglas = [
      { id: "b", prioridad: 1 },
      { id: "a", prioridad: 1 },
      { id: "z", prioridad: 5, skus: ["OTRO"] },
    ];
    expect(calcularPuntosCompra(programa({ reglas }), compra()).reglaId).toBe("a");
  });

  test("the first that applies, even when it gives nothing and a later one would", () => {
    // 1000 is no whole block of 5000, so a gives 0 and still answers; b alone would give 1.
    const reglas = [{ id: "a", cada: 5000 }, { id: "b" }];
    expect(calcularPuntosCompra(programa({ reglas }), compra())).toMatchObject({
      puntos: 0,
      reglaId: "a",
      motivo: "Aún no completa un bloque de puntos o el pago requerido.",
    });
  });

  test("only the one asked for", () => {
    const reglas = [{ id: "a" }, { id: "b", puntos: 7 }];
    expect(calcularPuntosCompra(programa({ reglas }), compra(), "b").puntos).toBe(7);
  });

  test("a programme without rules has a general one", () => {
    expect(calcularPuntosCompra(programa(), compra())).toMatchObject({
      puntos: 1,
      reglaNombre: "Regla general",
    });
  });

  test.each([
    ["an unlisted category", { categorias: ["Aseo"] }],
    ["too little money", { minimoImporte: 1001 }],
    ["too few units", { minimoUnidades: 2 }],
  ])("none: %s", (_caso, regla) => {
    expect(calcularPuntosCompra(programa({ reglas: [regla] }), compra()).motivo).toBe(
      "La compra no cumple los productos, categorías o mínimos de las reglas.",
    );
  });
});

describe("how much it gives", () => {
  test("the net total is shared out by the lines' subtotals", () => {
    // Two lines of 1000 make 2000 before the discount. A has half of that, so it gets half of the
    // net 1000.
    const items = [linea, { ...linea, sku: "B" }];
    const resultado = calcularPuntosCompra(
      programa({ reglas: [{ skus: ["A"] }] }),
      compra({ items, total: 1000 }),
    );
    expect(resultado.importeElegible).toBe(500);
  });

  // In the first case 2999 makes 2 whole blocks, and 2 x 3 x 1.5 is 9; without rounding the blocks
  // first it would be 13.
  test.each([
    ["whole blocks only, then the level", { puntos: 3 }, { total: 2999, multiplicador: 1.5 }, 9],
    ["a level of 1.15 loses no point to binary fractions", { puntos: 100 }, { multiplicador: 1.15 }, 115],
    ["no level counts as 1", {}, { multiplicador: 0 }, 1],
    ["per unit", { base: "UNIDADES", cada: 2 }, { items: [{ ...linea, qty: 5 }] }, 2],
    ["per order", { base: "PEDIDOS", cada: 1, puntos: 4 }, {}, 4],
    ["paid twice over counts once", { momento: "PAGO" }, { entregado: true, recaudado: 9000 }, 1],
    ["unpaid", { momento: "PAGO" }, { entregado: true, recaudado: 0 }, 0],
  ] as const)("%s", (_caso, acumulacion, cambios, puntos) => {
    expect(calcularPuntosCompra(programa(acumulacion), compra(cambios)).puntos).toBe(puntos);
  });

  test("the category told with the purchase wins over the line's", () => {
    const items = [{ ...linea, fidelizacionCategoria: "Otra" }];
    const conAseo = programa({ reglas: [{ categorias: ["ASEO"] }] });
    // Both spellings fold to the same category, so accent and case don't matter. The line's own
    // "Otra" would not match the rule.
    const categorias = new Map([["A", "áseo"]]);
    expect(calcularPuntosCompra(conAseo, compra({ items, categorias })).puntos).toBe(1);
  });

  // The subtotal stays at 1000, so the purchase still has a total; the refusal comes from the line
  // being dropped.
  test.each([
    ["a gift", { esBonificacion: true }],
    ["an exchange", { tag: "Cambio" }],
    ["a line without price", { precio: 0 }],
  ])("%s never earns", (_caso, cambios) => {
    expect(calcularPuntosCompra(programa(), compra({ items: [{ ...linea, ...cambios }] })).motivo).toBe(
      "La compra no tiene importe neto elegible.",
    );
  });

  test("before the delivery nothing is earned on delivered goods", () => {
    expect(calcularPuntosCompra(programa({ momento: "ENTREGA" }), compra()).motivo).toBe(
      "La compra debe estar entregada.",
    );
  });

  test("an absurd sum is refused", () => {
    // 1e10 / 0.001 x 1,000,000 is 1e19, beyond what a number holds as an exact integer.
    const enorme = programa({ cada: 0.001, puntos: 1_000_000 });
    expect(() => calcularPuntosCompra(enorme, compra({ total: 1e10 }))).toThrow(
      "La acumulación de puntos supera el límite del programa.",
    );
  });
});

test("a provider never takes part, also where everybody may", () => {
  // The other purchases here carry no client, which skips the audience check; this one has to pass
  // it.
  const cliente = { codigo: "C1", tipo_contacto: "BENEFICIARIO_PROVEEDOR" };
  expect(calcularPuntosCompra(programa(), compra({ cliente })).motivo).toBe(
    "El cliente no pertenece a los participantes del programa.",
  );
});
