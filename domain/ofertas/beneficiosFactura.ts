/*
 * Validates the settings of the strategies that give a discount, a price or free goods on a sale.
 * Each exported validator hands its settings to a table of controls, pairs of a condition and the
 * message for when it fails, and returns the messages. Combos and kits also have their extra
 * benefit checked by validarBeneficioAdicional. The tables are constants declared below the
 * functions that use them, which works because they are read only when a validator is called.
 */
import { aNumero } from "../numero";
import { esRegistro } from "../registro";
import { esHora } from "../tiempo";
import { productosKit, validarBeneficioAdicional } from "./beneficioAdicional";
import { sonSkusDistintos } from "./beneficiosAcuerdo";
import { type Control, mensajesDe, primerMensaje } from "./controles";
import {
  algunoLleno,
  esEnteroEntre,
  esPorcentaje,
  esPositivo,
  esTextoLleno,
  estaLleno,
  hayRepetidos,
  leerLista,
  type PorLeer,
} from "./lectura";
import type { BeneficioComercial, ProductoCantidad } from "./registros";

/** The settings of the strategies that an invoice can carry. */

type Beneficio = PorLeer<BeneficioComercial>;

/**
 * Any mode but "independiente", a missing one included, is judged as a single relation.
 */
export function validarDocena13(beneficio: Beneficio): string[] {
  return primerMensaje(beneficio, beneficio.modo_aplicacion === "independiente" ? PAREJAS : RELACION);
}

/**
 * The first control is not superfluous: the second one holds for an empty list as well. Each pair
 * carries the same fields as a whole offer, so it is read as one and shares
 * esBonificacionCompleta.
 */
const PAREJAS: readonly Control<Beneficio>[] = [
  [
    ({ productos_config: parejas }) => leerLista(parejas).length > 0,
    "Configura al menos una relación de producto líder y bonificado.",
  ],
  [
    ({ productos_config: parejas }) =>
      leerLista<BeneficioComercial>(parejas).every(
        (pareja) => estaLleno(pareja.sku_lider) && esBonificacionCompleta(pareja),
      ),
    "Cada bonificación independiente debe tener SKUs y cantidades válidas.",
  ],
];

/**
 * A single leader in sku_lider is as good as a list in skus_lider, so offers that have not been
 * through beneficioActual can pass too.
 */
const RELACION: readonly Control<Beneficio>[] = [
  [
    (beneficio) =>
      (estaLleno(beneficio.sku_lider) || algunoLleno(beneficio.skus_lider)) &&
      esBonificacionCompleta(beneficio),
    "Configura productos líderes, producto bonificado y la relación de cantidades.",
  ],
];

/**
 * The relation needs both numbers: for every 12 units one free means cada_unidades 12 and
 * bonificacion_cantidad 1.
 */
function esBonificacionCompleta(bonificacion: Beneficio): boolean {
  return (
    estaLleno(bonificacion.sku_bonificado) &&
    esPositivo(bonificacion.cada_unidades) &&
    esPositivo(bonificacion.bonificacion_cantidad)
  );
}

export function validarComboCandado(beneficio: Beneficio): string[] {
  const mensajes = primerMensaje(beneficio, COMBO);
  // The extra benefit is looked at only when the combo itself has no fault, as its discount is
  // measured against the combo's price.
  return mensajes.length > 0 ? mensajes : validarBeneficioAdicional(beneficio, "COMBO_CANDADO");
}

/**
 * The last two controls divide the modes between them: "descuento" needs a percentage, and any
 * other value, even none, counts as a fixed price. Repeated products are compared by the SKU as it
 * is written.
 */
const COMBO: readonly Control<Beneficio>[] = [
  [
    ({ productos_combo }) => {
      const productos = leerLista<ProductoCantidad>(productos_combo);
      return (
        productos.length >= 2 &&
        productos.every(({ sku, cantidad }) => esTextoLleno(sku) && esPositivo(cantidad))
      );
    },
    "El combo requiere al menos dos productos con cantidades válidas.",
  ],
  [
    ({ productos_combo }) =>
      !hayRepetidos(leerLista<ProductoCantidad>(productos_combo).map(({ sku }) => sku)),
    "El combo no puede repetir el mismo producto en varias líneas.",
  ],
  [
    ({ modo_combo, descuento_combo }) => modo_combo !== "descuento" || esPorcentaje(descuento_combo),
    "El porcentaje del combo debe estar entre 0 y 100.",
  ],
  [
    ({ modo_combo, precio_combo }) => modo_combo === "descuento" || esPrecioPorLista(precio_combo),
    "El combo de precio fijo requiere un precio mayor que cero.",
  ],
];

/**
 * With prices by list one positive price is enough, so a list may be left without one. A record
 * with no prices at all fails, because some finds nothing in it.
 */
function esPrecioPorLista(precio: unknown): boolean {
  return esRegistro(precio) ? Object.values(precio).some(esPositivo) : esPositivo(precio);
}

export function validarEscaleraVol(beneficio: Beneficio): string[] {
  return primerMensaje(beneficio, ESCALERA);
}

/**
 * Quantities are compared as numbers, so a level at 5 and one at "5" are a repetition. The scope
 * controls ask only for the field that belongs to the chosen scope: CATEGORIA, PRODUCTO and
 * SELECCION each need theirs, while PEDIDO or a missing scope needs none.
 */
const ESCALERA: readonly Control<Beneficio>[] = [
  [
    ({ tiers }) => {
      const niveles = leerLista<{ cantidad: number; descuento: number }>(tiers);
      return (
        niveles.length > 0 &&
        niveles.every(({ cantidad, descuento }) => esPositivo(cantidad) && esPorcentaje(descuento))
      );
    },
    "La escalera requiere niveles con cantidad y descuento válidos.",
  ],
  [
    ({ tiers }) =>
      !hayRepetidos(leerLista<{ cantidad: number }>(tiers).map(({ cantidad }) => aNumero(cantidad))),
    "La escalera no admite cantidades repetidas.",
  ],
  [
    ({ alcance_escalera: alcance, categoria_escalera }) =>
      alcance !== "CATEGORIA" || estaLleno(categoria_escalera),
    "La escalera por categoría requiere una categoría.",
  ],
  [
    ({ alcance_escalera: alcance, sku_escalera }) => alcance !== "PRODUCTO" || estaLleno(sku_escalera),
    "La escalera por producto requiere un producto.",
  ],
  [
    ({ alcance_escalera: alcance, skus_escalera }) => alcance !== "SELECCION" || algunoLleno(skus_escalera),
    "La escalera por selección requiere al menos un producto.",
  ],
];

/**
 * One filled SKU is enough for the clearance list, whereas IMPULSO demands that all are filled and
 * distinct.
 */
export function validarRematazo(beneficio: Beneficio): string[] {
  return mensajesDe(beneficio, [
    [({ skus_remate: skus }) => algunoLleno(skus), "Selecciona los productos que entran al remate."],
    [
      ({ descuento_agresivo: descuento }) => esPorcentaje(descuento),
      "El descuento de remate debe estar entre 0 y 100.",
    ],
    [({ motivo_remate: motivo }) => estaLleno(motivo), "Selecciona el motivo del remate."],
  ]);
}

/**
 * Unlike with a combo, the extra benefit is checked even if the kit has faults, so messages about
 * both can appear together. If the kit has no readable price, the discount is judged without that
 * comparison.
 */
export function validarKitPro(beneficio: Beneficio): string[] {
  return [...mensajesDe(beneficio, KIT), ...validarBeneficioAdicional(beneficio, "KIT_PRO")];
}

/**
 * The products are read through productosKit, so an older kit that has only skus_kit passes the
 * quantity control with one of each.
 */
const KIT: readonly Control<Beneficio>[] = [
  [(beneficio) => productosKit(beneficio).length >= 2, "El kit requiere al menos dos productos."],
  [
    (beneficio) =>
      productosKit(beneficio).every(
        ({ sku, cantidad }) => esTextoLleno(sku) && esEnteroEntre(cantidad, 1, 100_000),
      ),
    "Define una cantidad entera y mayor que cero para cada producto del kit.",
  ],
  [
    (beneficio) => !hayRepetidos(productosKit(beneficio).map(({ sku }) => sku)),
    "El kit no puede repetir el mismo producto.",
  ],
  [({ precio_kit: precio }) => esPrecioPorLista(precio), "Define un precio válido para el kit."],
  [({ temporada }) => estaLleno(temporada), "Selecciona la ocasión del kit."],
];

export function validarTiraImpulso(beneficio: Beneficio): string[] {
  return mensajesDe(beneficio, IMPULSO);
}

/**
 * The controls for discount and free goods let the other kind pass, so neither of them would
 * notice an unknown tipo_beneficio_impulso. The last control is there to catch it.
 */
const IMPULSO: readonly Control<Beneficio>[] = [
  [({ skus_lider: skus }) => sonSkusDistintos(skus), "Selecciona los productos de impulso sin repetirlos."],
  [
    ({ cada_unidades: unidades }) => esEnteroEntre(unidades, 1, 100_000),
    "Indica cuántas unidades debe comprar el cliente, entre 1 y 100.000.",
  ],
  [
    ({ tipo_beneficio_impulso: tipo, descuento_impulso: descuento }) =>
      tipo !== "DESCUENTO" || esPorcentaje(descuento),
    "El descuento debe ser mayor que cero y no superar el 100 %.",
  ],
  [
    ({ tipo_beneficio_impulso: tipo, sku_bonificado: sku, bonificacion_cantidad: cantidad }) =>
      tipo !== "BONIFICACION" || (estaLleno(sku) && esEnteroEntre(cantidad, 1, 100_000)),
    "Selecciona el producto bonificado y su cantidad, entre 1 y 100.000.",
  ],
  [
    ({ tipo_beneficio_impulso: tipo }) => tipo === "DESCUENTO" || tipo === "BONIFICACION",
    "Selecciona el descuento o la bonificación que recibe el cliente.",
  ],
];

/**
 * The hour and the percentage are judged independently of each other.
 */
export function validarMadrugon(beneficio: Beneficio): string[] {
  return mensajesDe(beneficio, [
    [({ hora_limite: hora }) => esHora(hora), "Define una hora límite válida."],
    [
      ({ beneficio_porcentaje: porcentaje }) => esPorcentaje(porcentaje),
      "El descuento debe estar entre 0 y 100.",
    ],
  ]);
}

/**
 * The days are held only to esPositivo, without the range that kit quantities have. The action has
 * to be filled in as well, so a discount alone is not a complete reactivation.
 */
export function validarBarrido(beneficio: Beneficio): string[] {
  return mensajesDe(beneficio, [
    [({ dias_sin_compra: dias }) => esPositivo(dias), "Define los días de inactividad."],
    [
      ({ descuento_reactivacion: descuento }) => esPorcentaje(descuento),
      "Define un descuento de reactivación válido.",
    ],
    [({ oferta_reactivacion: accion }) => estaLleno(accion), "Describe la acción de reactivación."],
  ]);
}
