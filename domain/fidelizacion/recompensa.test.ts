/*
 * Checks what a redeemed reward takes off an invoice and what is then collected for the delivered
 * units. The fixtures are one line worth 10,000 and a reward whose fields each case overrides. The
 * first group calls the discount calculation directly, with the invoice's base as a separate
 * argument; the last goes through the delivery calculation, which works out that base itself and
 * asks for the discount silently.
 */
import { describe, expect, test } from "vitest";
import { calcularDescuentoRecompensa, calcularNetoEntregaConRecompensa } from "./recompensa";
import type { RecompensaFidelizacion } from "./registros";

const linea = { sku: "A", qty: 2, precio: 5000, subtotal: 10_000 };

/**
 * The defaults leave the cap of 1,000,000 out of play, and a value of 50,000 exceeds most bases
 * here. A case that overrides neither is therefore bounded by the invoice.
 */
function recompensa(cambios: Partial<RecompensaFidelizacion> = {}): RecompensaFidelizacion {
  return {
    id: "r",
    nombre: "Descuento",
    tipo: "DESCUENTO_FIJO",
    puntos: 10,
    valor: 50_000,
    tope: 1_000_000,
    vigenciaDias: 30,
    ...cambios,
  };
}

const porcentaje = { tipo: "PORCENTAJE", valor: 10 } as const;

describe("discount on an invoice", () => {
  // Columns: name, reward changes, lines, base, expected discount. In the shrunk case the lines
  // add up to 20,000 against a base of 10,000, so A's 10,000 counts as 5,000 and 10% gives 500.
  // The gift of three takes two units at 5,000 and one at 4,000: 14,000.
  test.each([
    ["never more than the invoice", { tope: 20_000 }, [linea], 15_000, 15_000],
    ["never more than its cap", { tope: 20_000 }, [linea], 90_000, 20_000],
    ["a percentage of the whole invoice", porcentaje, [linea], 10_000, 1000],
    [
      "a percentage of listed products, shrunk with the invoice",
      { ...porcentaje, alcance: "PRODUCTOS", skus: ["A"] },
      [linea, { ...linea, sku: "B" }],
      10_000,
      500,
    ],
    [
      "of listed categories, in any letters",
      { ...porcentaje, alcance: "PRODUCTOS", categorias: ["Aseo"] },
      [{ ...linea, fidelizacionCategoria: "ASEO " }],
      10_000,
      1000,
    ],
    [
      "one unit of the cheapest product",
      { tipo: "PORCENTAJE", valor: 100, alcance: "MENOR_PRECIO" },
      [{ ...linea, subtotal: 12_000 }, linea, linea],
      32_000,
      5000,
    ],
    [
      "no more of it than there is",
      { tipo: "PORCENTAJE", valor: 100, alcance: "MENOR_PRECIO" },
      [{ ...linea, qty: 0.2, unidades: 0.2, subtotal: 400 }, linea],
      10_400,
      400,
    ],
    [
      "a gift, taken from several lines",
      { tipo: "PRODUCTO", sku: "A", cantidad: 3 },
      [linea, { ...linea, subtotal: 8000 }],
      18_000,
      14_000,
    ],
    [
      "a gift, not from units that were free anyway",
      { tipo: "PRODUCTO", sku: "A", cantidad: 2 },
      [{ ...linea, subtotal: 0 }, linea],
      10_000,
      10_000,
    ],
    ["nothing on a free invoice", {}, [linea], 0, 0],
  ] as const)("%s", (_caso, cambios, lineas, base, descuento) => {
    // The rows are `as const`, so their lists are readonly, while the reward type wants mutable
    // arrays; hence the cast.
    const completa = recompensa(cambios as Partial<RecompensaFidelizacion>);
    expect(calcularDescuentoRecompensa(completa, lineas, base)).toBe(descuento);
  });

  test.each([
    [
      "too few units of the gift",
      { tipo: "PRODUCTO", sku: "A", cantidad: 3 },
      "Añade 3 unidades de A para canjear este producto.",
    ],
    [
      "no eligible product",
      { alcance: "PRODUCTOS", skus: ["Z"] },
      "La factura no contiene productos elegibles para esta recompensa.",
    ],
  ] as const)("%s: refused, or nothing when silent", (_caso, cambios, mensaje) => {
    const completa = recompensa(cambios as Partial<RecompensaFidelizacion>);
    expect(() => calcularDescuentoRecompensa(completa, [linea], 10_000)).toThrow(mensaje);
    // With `silencioso` the same refusal becomes 0.
    expect(calcularDescuentoRecompensa(completa, [linea], 10_000, true)).toBe(0);
  });

  test("an offer on a line excludes a reward that doesn't combine, also silently", () => {
    const conOferta = [{ ...linea, oferta_aplicada_id: "o1" }];
    // The offer check runs before silence is considered, so the fourth argument doesn't soften it.
    expect(() => calcularDescuentoRecompensa(recompensa(), conOferta, 10_000, true)).toThrow(
      "Esta recompensa no se combina con otras ofertas.",
    );
    expect(calcularDescuentoRecompensa(recompensa({ combinarOfertas: true }), conOferta, 10_000)).toBe(
      10_000,
    );
  });
});

describe("what to collect at the door", () => {
  const fidelizacionRecompensa = recompensa({ valor: 1000 });

  // Half of 10,000 is 5,000, less 1,000 leaves 4,000. Beside the return, 10,000 - 1,000 - 1,000
  // gives 8,000; counting the order's 2,000 as well would give 6,000.
  test.each([
    ["half delivered", { items: [linea], fidelizacionRecompensa }, [1], 4000],
    ["less the order's discount", { items: [linea], descuento: 2000, fidelizacionRecompensa }, [2], 7000],
    [
      "the order's discount doesn't count beside a return",
      {
        items: [linea, { sku: "B", qty: 1, subtotal: -1000, tag: "Devolución" }],
        descuento: 2000,
        fidelizacionRecompensa,
      },
      [2, 1],
      8000,
    ],
    ["nothing delivered", { items: [linea], fidelizacionRecompensa }, [0], 0],
  ])("%s", (_caso, pedido, unidades, neto) => {
    // Order matters: each quantity belongs to the item at the same position.
    const entregadas = unidades.map((cantidadEntregada) => ({ cantidadEntregada }));
    expect(calcularNetoEntregaConRecompensa(pedido, entregadas)).toBe(neto);
  });
});
