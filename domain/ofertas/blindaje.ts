/*
 * Works out whether a client earns an offer by how much of his spending in one category goes to
 * the products chosen for it. Settings are checked first, then the cart or the purchases of the
 * offer's period are turned into one list of purchases, split into amounts per product and added
 * up twice: for the whole category and for its strategic products. The benefit depends on the
 * ratio of those sums, on a minimum spend and on what is in the cart now. Whatever stops the
 * measuring comes out as an unknown result with a reason, not as an exception.
 */
import { enCentavos, formatCopExacto } from "../dinero";
import { aNumero, enCifras, sumaDe } from "../numero";
import { claseDeLinea } from "../pedidos/lineas";
import type { LineaPedido } from "../pedidos/pedido";
import { comoSeCobran, repartirConjunto } from "../pedidos/reparto";
import type { Producto } from "../productos/producto";
import { esRegistro } from "../registro";
import { aTexto, plegarCodigo } from "../texto";
import { esDia } from "../tiempo";
import { type Compra, compraDeOrigen, esDevolucion, idDeCompra } from "./compras";
import { type Control, mensajesDe } from "./controles";
import { comoLista, esPorcentaje, estaLleno, hayRepetidos, leer, type PorLeer } from "./lectura";
import {
  ajustesDePatron,
  categoriaDe,
  categoriaDeParte,
  comprasDeVigencia,
  type DatosDeCompra,
  esBodega,
  esCompraDelCarrito,
  esDePatron,
  esSku,
  exigirDetalle,
  lineasMedidas,
  motivoDe,
  partesDe,
  productosPorSku,
  sonProductosConCantidad,
  tieneVigencia,
} from "./patronesCompra";
import type { BeneficioComercial, ConfigBlindaje, EstrategiaComercial } from "./registros";
import { pedidoConPremio } from "./unaVez";

/** Clients who buy most of a category from its strategic products get a benefit. */

export interface ResultadoBlindaje {
  /**
   * False when the answer couldn't be worked out; the zeros beside it are then no measurement.
   */
  conocido: boolean;
  cumple: boolean;
  importeCategoria: number;
  /**
   * Part of importeCategoria, not an addition to it: a strategic product's amount stands in both.
   */
  importeEstrategico: number;
  /** Percent. */
  participacion: number;
  detalle: string;
}

type Beneficio = PorLeer<BeneficioComercial>;

const COMPRA_MAXIMA = 1_000_000_000_000;

export function esEstrategiaBlindaje(estrategia: EstrategiaComercial): boolean {
  return esDePatron(estrategia, "BLINDAJE", "blindaje");
}

export function validarBlindaje(beneficio: Beneficio = {}): string[] {
  if (!esRegistro(beneficio.blindaje)) {
    return ["Selecciona la categoría, los productos estratégicos y el beneficio de Blindaje."];
  }
  // The target share is stored on the benefit, outside its blindaje settings, so it is joined to
  // them here for one list of checks to cover both.
  return mensajesDe(
    { ...leer<ConfigBlindaje>(beneficio.blindaje), objetivo: beneficio.porcentaje_objetivo },
    AJUSTES,
  );
}

/**
 * Every failing check adds its sentence, in this order. The checks for descuento and productos
 * pass by themselves when tipo is the other kind, so values left over from that kind don't block
 * the offer.
 */
const AJUSTES: readonly Control<PorLeer<ConfigBlindaje> & { objetivo?: unknown }>[] = [
  [({ categoria }) => estaLleno(categoria), "Selecciona la categoría que quieres impulsar."],
  [({ skus }) => sonEstrategicos(skus), "Selecciona los productos estratégicos sin repetirlos."],
  [
    ({ objetivo }) => typeof objetivo === "number" && esPorcentaje(objetivo),
    "Define una participación mayor que cero y hasta el 100 %.",
  ],
  [({ compraMinima }) => esCompraMinima(compraMinima), "Define el importe mínimo de compra de la categoría."],
  [
    ({ periodo }) => periodo === "FACTURA" || periodo === "VIGENCIA",
    "Selecciona el período para medir las compras.",
  ],
  [
    ({ frecuencia }) => frecuencia === "UNA_VEZ" || frecuencia === "CADA_COMPRA",
    "Selecciona cuándo se recibe el beneficio.",
  ],
  [
    ({ tipo }) => tipo === "DESCUENTO" || tipo === "PRODUCTOS",
    "Selecciona descuento o productos bonificados.",
  ],
  [
    ({ tipo, descuento }) =>
      tipo !== "DESCUENTO" || (typeof descuento === "number" && esPorcentaje(descuento)),
    "Define un descuento mayor que cero y hasta el 100 %.",
  ],
  [
    ({ tipo, productos }) => tipo !== "PRODUCTOS" || sonProductosConCantidad(productos, 30),
    "Selecciona los productos bonificados y sus cantidades, sin repetirlos.",
  ],
  [({ bodegaId }) => esBodega(bodegaId), "Selecciona la bodega de salida del beneficio."],
];

function sonEstrategicos(valor: unknown): boolean {
  const skus = comoLista(valor);
  // Codes are folded before they are compared, so two ways of writing one SKU count as a repeat.
  return skus.length >= 1 && skus.length <= 100 && skus.every(esSku) && !hayRepetidos(skus.map(plegarCodigo));
}

/**
 * Numbers in text form are refused, and the two bounds also keep out NaN and Infinity.
 */
export function esCompraMinima(valor: unknown): boolean {
  return typeof valor === "number" && valor > 0 && valor <= COMPRA_MAXIMA;
}

export function evaluarBlindaje(estrategia: EstrategiaComercial, datos: DatosDeCompra): ResultadoBlindaje {
  try {
    return medirBlindaje(estrategia, datos);
  } catch (error) {
    return sinBeneficio(motivoDe(error, "Completa el detalle de las compras."), { conocido: false });
  }
}

function sinBeneficio(detalle: string, { conocido }: { conocido: boolean }): ResultadoBlindaje {
  return { conocido, cumple: false, importeCategoria: 0, importeEstrategico: 0, participacion: 0, detalle };
}

function medirBlindaje(estrategia: EstrategiaComercial, datos: DatosDeCompra): ResultadoBlindaje {
  const { historial, actual = [], catalogo = [], fecha } = datos;
  const ajustes = ajustesDePatron(estrategia);
  const { blindaje, porcentaje_objetivo: objetivo = 0 } = ajustes;
  // These requirements come before any measuring, because the steps below use the settings
  // unchecked. One that fails ends in the catch of evaluarBlindaje, with conocido false.
  exigirDetalle(
    blindaje !== undefined && validarBlindaje(ajustes).length === 0 && esDia(fecha),
    "Completa la configuración de Blindaje.",
  );
  exigirDetalle(Array.isArray(historial), "El historial de compras todavía no está disponible.");
  exigirDetalle(tieneVigencia(estrategia), "Selecciona una vigencia válida.");

  const productos = productosPorSku(catalogo);
  const categoria = plegarCodigo(blindaje.categoria);
  const estrategicos = new Set(blindaje.skus.map(plegarCodigo));
  exigirDetalle(
    [...estrategicos].every((sku) => plegarCodigo(categoriaDe(productos.get(sku))) === categoria),
    "Los productos estratégicos deben pertenecer a la categoría elegida.",
  );
  // Having had the benefit is a settled answer, so conocido is true, though the amounts stay zero
  // because nothing was measured.
  if (blindaje.frecuencia === "UNA_VEZ" && pedidoConPremio(estrategia, historial)) {
    return sinBeneficio("El cliente ya recibió el beneficio de Blindaje.", { conocido: true });
  }

  // FACTURA measures the cart alone. VIGENCIA measures the stored purchases less what the cart
  // brings back; goods being bought now don't add to its amounts.
  const compras =
    blindaje.periodo === "FACTURA"
      ? comoCompra(
          actual.map((linea) => sinSuDescuento(linea, estrategia)),
          "FACTURADO",
        )
      : [
          ...comoSeDevuelven(comprasDeVigencia(estrategia, { historial, fecha }, { exigirOrigen: true })),
          ...comoCompra(actual.filter(esDevolucionDelCarrito), "DEVOLUCION"),
        ];
  const importes = compras.flatMap((compra) => importesDe(compra, { categoria, estrategicos, productos }));
  const importeCategoria = enPesos(importes.map(({ importe }) => importe));
  const importeEstrategico = enPesos(importes.filter((uno) => uno.estrategico).map(({ importe }) => importe));
  // Returns of other products can shrink the category below its strategic part: 80,000 strategic
  // and -30,000 of the rest leave 50,000, and the share would be 160 %. One cent of difference is
  // allowed for rounding.
  exigirDetalle(
    importeEstrategico <= importeCategoria + 0.01,
    "Revisa las compras y devoluciones de la categoría.",
  );

  const participacion = importeCategoria > 0 ? (importeEstrategico / importeCategoria) * 100 : 0;
  // Past purchases alone are not enough: the cart must also be buying a strategic product. The
  // small margins absorb floating-point error: 57,000 of 100,000 comes out as 56.99999999999999
  // and still meets a target of 57.
  const cumple =
    actual.some((linea) => esCompraDelCarrito(linea) && estrategicos.has(plegarCodigo(linea.sku))) &&
    importeCategoria + 0.001 >= blindaje.compraMinima &&
    participacion + 0.000001 >= objetivo;
  const avance = `${enCifras(participacion, 2)}% de participación; ${formatCopExacto(importeCategoria)} de ${formatCopExacto(blindaje.compraMinima)} en la categoría.`;
  const detalle = cumple ? `${avance} Beneficio disponible.` : avance;
  return { conocido: true, cumple, importeCategoria, importeEstrategico, participacion, detalle };
}

function comoCompra(items: LineaPedido[], estado: string): Compra[] {
  return items.length > 0 ? [{ estado, items }] : [];
}

/**
 * A gift takes its share of the price as soon as something comes back: returned goods are worth that much less. So the purchase
 * that they are taken off has to be valued in the same way.
 */
function comoSeDevuelven(compras: readonly Compra[]): Compra[] {
  const devueltas = new Set(compras.filter(esDevolucion).map(compraDeOrigen));
  return compras.map((compra) => {
    const { items } = compra;
    return items && devueltas.has(idDeCompra(compra))
      ? { ...compra, items: comoSeCobran(items, []) }
      : compra;
  });
}

/** The benefit itself must not make the purchase too small for it. */
function sinSuDescuento(linea: LineaPedido, { id }: EstrategiaComercial): LineaPedido {
  // Gifts and lines discounted by another offer keep their subtotal; only this offer's own
  // discount is undone.
  if (linea.esBonificacion || linea.oferta_aplicada_id !== aTexto(id).trim()) return linea;
  const unidades = aNumero(linea.qty ?? linea.unidades);
  // The manual discount stays: 3 units at 10,000 with 10 % off by hand count 27,000, whatever this
  // offer had taken off.
  return { ...linea, subtotal: linea.precio * unidades * (1 - aNumero(linea.descuento_manual) / 100) };
}

/**
 * A gift that comes back is left out, so it takes nothing off the category.
 */
function esDevolucionDelCarrito(linea: LineaPedido): boolean {
  return linea.esBonificacion !== true && claseDeLinea(linea) === "devolucion";
}

/** What a purchase counts for the category: of a combo, each of its products with its share. */
function importesDe(
  compra: Compra,
  {
    categoria,
    estrategicos,
    productos,
  }: { categoria: string; estrategicos: ReadonlySet<string>; productos: ReadonlyMap<string, Producto> },
): { importe: number; estrategico: boolean }[] {
  return lineasMedidas(compra).flatMap(({ linea, contada }) => {
    const partes = partesDe(linea).map(({ sku, qty, cantidad, costoContableSnapshot: costo }) => ({
      sku,
      unidades: aNumero(qty ?? cantidad, 1),
      costo,
    }));
    // The amount is shared among all parts before the category is looked at. If a combo of 100,000
    // splits into 60,000 and 40,000 and only the first part belongs, 60,000 counts; filtering
    // first would give it everything. Shares are matched to parts by position, so both lists must
    // keep their order.
    const importes = repartirConjunto(contada.amount, partes);
    return partes.flatMap(({ sku }, i) =>
      categoriaDeParte(sku, { compra, linea, productos }) === categoria
        ? [{ importe: importes[i] ?? 0, estrategico: estrategicos.has(plegarCodigo(sku)) }]
        : [],
    );
  });
}

/**
 * More returned than bought counts as zero, which keeps the share from turning negative.
 */
function enPesos(importes: readonly number[]): number {
  return Math.max(0, enCentavos(sumaDe(importes)) / 100);
}
