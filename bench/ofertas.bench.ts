import { test } from "vitest";
import { aplicarOfertas, type LineaOferta } from "../domain/ofertas/motor";
import type { BeneficioComercial, EstrategiaComercial } from "../domain/ofertas/registros";
import { type Acuerdo, acuerdoDe } from "../domain/pedidos/acuerdo";
import { expectAtMost } from "./limits";

/** A cart is priced anew with every key and every scan, while the cashier looks at it. */

const PRODUCTS = 5000;
const LINES = 100;
const OFFERS = 50;

const sku = (i: number) => `SKU-${i % PRODUCTS}`;
const catalogo = Array.from({ length: PRODUCTS }, (_, i) => ({
  sku: sku(i),
  nombre: `Producto ${i}`,
  categoria: `Categoría ${i % 40}`,
  presentacion: "Caja x 24",
  precios: { General: 1000 + i, Mayorista: { precio_base: 900 + i } },
}));
const lineas = Array.from({ length: LINES }, (_, i): LineaOferta => {
  const precio = 1000 + i;
  return { sku: sku(i), precio, unidades: 12, subtotal: precio * 12, descuento: i % 7, empaque: "UNIDAD" };
});

const mecanicas: readonly ((i: number) => [clave: string, beneficio: BeneficioComercial])[] = [
  (i) => [
    "REMATAZO",
    { skus_remate: [sku(i), sku(i + 1)], descuento_agresivo: 20 + (i % 9), motivo_remate: "Rotación" },
  ],
  (i) => ["ESCALERA_VOL", { categoria_escalera: `Categoría ${i}`, tiers: [{ cantidad: 10, descuento: 10 }] }],
  () => ["ESCALERA_VOL", { alcance_escalera: "PEDIDO", tiers: [{ cantidad: 100, descuento: 6 }] }],
  (i) => [
    "DOCENA_13",
    { sku_lider: sku(i), sku_bonificado: sku(i + 200), cada_unidades: 12, bonificacion_cantidad: 1 },
  ],
  (i) => [
    "COMBO_CANDADO",
    {
      productos_combo: [1, 2, 3].map((n) => ({ sku: sku(i + n), cantidad: n })),
      modo_combo: "descuento",
      descuento_combo: 10,
    },
  ],
];

const ofertas = Array.from({ length: OFFERS }, (_, i): EstrategiaComercial => {
  const [estrategia_id, beneficio] = mecanicas[i % mecanicas.length]?.(i) ?? ["", {}];
  const regla_activacion = [{ criterio: "PEDIDO_MIN_CATEGORIAS", valor: 3 }];
  return { id: `o${i}`, nombre: `Oferta ${i}`, activo: true, estrategia_id, beneficio, regla_activacion };
});

const ids = ofertas.map(({ id = "" }) => id);
const contexto = { catalogo, fechaHora: Date.now(), listaPrecioNombre: "General" };

/** Milliseconds to price the first lines of the cart, as they are when the next one is scanned. */
function timePricing(lines: number, acuerdo?: Acuerdo): number {
  const carrito = lineas.slice(0, lines);
  const start = performance.now();
  const { ofertasAplicadas } = aplicarOfertas(carrito, ids, ofertas, { ...contexto, acuerdo });
  const took = performance.now() - start;
  if (lines === LINES && ofertasAplicadas.length < OFFERS / 2)
    throw new Error("Most offers apply to nothing.");
  return took;
}

test(`a cart of ${LINES} lines with ${OFFERS} offers and ${PRODUCTS} products`, () => {
  const filling = Array.from({ length: LINES }, (_, i) => timePricing(i + 1)).sort((a, b) => a - b);
  const full = Array.from({ length: 60 }, () => timePricing(LINES)).sort((a, b) => a - b);
  // Whatever else the machine does takes its share of some of them.
  expectAtMost("while the first cart of a shift fills", filling[LINES / 2] ?? 0, 16, " ms");
  expectAtMost("when it is full", full[30] ?? 0, 16, " ms");

  const antes = ofertas.map((oferta, i) => (i % 2 === 0 ? oferta : { ...oferta, prioridad: 90 }));
  const vendido = aplicarOfertas(lineas, ids, antes, contexto).lineas;
  const acuerdo = acuerdoDe({ items: vendido }, antes);
  const stored = Array.from({ length: 60 }, () => timePricing(LINES, acuerdo)).sort((a, b) => a - b);
  expectAtMost("when it was sold under other offers", stored[30] ?? 0, 16, " ms");
});
