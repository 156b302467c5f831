/*
 * Checks the one-line summary of an offer against a table of records, each beside the exact text
 * expected, and then against a record of wrong shapes. The table mixes present settings with older
 * ones, so it also fixes which field speaks first.
 */
import { expect, test } from "vitest";
import type { EstrategiaComercial } from "./registros";
import { resumenBeneficioOferta } from "./resumenBeneficio";

/**
 * The blanks around Café are deliberate: the expected texts show the name trimmed.
 */
const catalogo = [
  { sku: "ARZ", nombre: "Arroz" },
  { sku: "CAF", nombre: " Café " },
];
/** The currency format writes a blank that doesn't break. */
const conBlancos = (texto: string) => texto.replace(/\s/g, " ");

// Some rows pin small rules: steps of 5, 10 and 8 read as the largest; "arz " finds ARZ; a
// repeated sku is named once; X9, not in the catalogue, appears as its code.
test.each<[string, EstrategiaComercial]>([
  [
    "Hasta 10% · Todo el pedido",
    {
      beneficio: {
        tiers: [5, 10, 8].map((descuento) => ({ cantidad: 1, descuento })),
        alcance_escalera: "PEDIDO",
      },
    },
  ],
  [
    "Combo · 12,5% · Arroz + Café",
    {
      estrategia_id: "COMBO_CANDADO",
      beneficio: {
        modo_combo: "descuento",
        descuento_combo: 12.5,
        productos_combo: [
          { sku: "arz ", cantidad: 1 },
          { sku: "CAF", cantidad: 2 },
        ],
      },
    },
  ],
  ["Combo · $ 5.000 · Productos del combo", { tipo: "COMBO", condiciones: { precioFijo: 5000 } }],
  [
    "Combo · $ 9.000 · Arroz",
    { tipo: "COMBO", beneficio: { precio_combo: { Tienda: 9000 }, sku_lider: "ARZ" } },
  ],
  [
    "Kit · Arroz + Café",
    { estrategia_id: "KIT_PRO", parametros_mecanica: { skus_kit: ["ARZ", "CAF", "arz"] } },
  ],
  [
    "8% de descuento · Productos: Café, X9",
    { beneficio: { descuento_agresivo: 8, skus_remate: ["CAF", "X9"] } },
  ],
  ["3% de descuento · Producto: Arroz", { condiciones: { descuentoPct: 3, sku: "ARZ" } }],
  ["Compra 6 · recibe 1 unidad", { beneficio: { cada_unidades: 6, bonificacion_cantidad: 1 } }],
  ["Regalo · 2 Café", { cantidadObsequio: 2, skuObsequio: "CAF" }],
  ["Precio $ 1.200 · Producto: Arroz", { condiciones: { precioFijo: 1200, sku: "ARZ" } }],
  ["Beneficio automático", { etiqueta: "  ", beneficio: { tiers: [] } }],
  ["Promo", { etiqueta: " Promo " }],
])("an offer reads: %s", (resumen, oferta) => {
  // The list is given as "tienda" while the combo's price stands under Tienda, so that row also
  // covers folded list names.
  expect(conBlancos(resumenBeneficioOferta(oferta, catalogo, { listaPrecioNombre: "tienda" }))).toBe(resumen);
});

test("records that people have filled with anything are read all the same", () => {
  const roto: unknown = {
    condiciones: "x",
    beneficio: { tiers: [null, 3], productos_combo: {}, sku_lider: 7 },
  };
  // None of the summaries may throw or claim the offer, which leaves the default text.
  expect(resumenBeneficioOferta(roto as EstrategiaComercial, catalogo)).toBe("Beneficio automático");
});
