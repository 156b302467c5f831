/*
 * Reads and validates the extra benefit that a combo or kit may carry, and lists a kit's products
 * in one form whatever its age. The validation first asks beneficioAdicionalDe whether a benefit
 * is in force, then picks the controls by its tipo, and holds a discount against the prices of the
 * combo or kit itself. Nothing here changes the settings it is given.
 */
import { aNumero } from "../numero";
import { claveSku } from "../productos/producto";
import { esRegistro } from "../registro";
import { type Control, esListaDeProductos, mensajesDe, primerMensaje } from "./controles";
import { comoLista, esEnteroEntre, esPositivo, leer, type PorLeer } from "./lectura";
import type { BeneficioAdicional, BeneficioComercial } from "./registros";

type Beneficio = PorLeer<BeneficioComercial>;
type Adicional = PorLeer<BeneficioAdicional>;

/** What a combo or kit brings on top, unless it was switched off. */
export function beneficioAdicionalDe(beneficio: Beneficio, clave: string): Adicional | null {
  const esKit = clave === "KIT_PRO";
  if (!esKit && clave !== "COMBO" && clave !== "COMBO_CANDADO") return null;
  // Combos and kits keep the switch and the benefit in separate fields, so the pair is chosen once
  // here.
  const [encendido, adicional] = esKit
    ? [beneficio.dar_beneficio_adicional_kit, beneficio.beneficio_adicional_kit]
    : [beneficio.dar_beneficio_adicional_combo, beneficio.beneficio_adicional_combo];
  // Only an explicit false switches the benefit off: settings without the switch keep the benefit
  // that they name.
  return encendido === false || !adicional ? null : leer<BeneficioAdicional>(adicional);
}

export function validarBeneficioAdicional(
  beneficio: Beneficio,
  clave: "KIT_PRO" | "COMBO_CANDADO",
): string[] {
  const adicional = beneficioAdicionalDe(beneficio, clave);
  if (!adicional) {
    // Without a benefit there is a complaint only if the switch is exactly true; a missing switch
    // means that none was promised.
    const encendido =
      clave === "KIT_PRO" ? beneficio.dar_beneficio_adicional_kit : beneficio.dar_beneficio_adicional_combo;
    return encendido === true ? ["Selecciona el beneficio adicional."] : [];
  }
  const { tipo } = adicional;
  if (tipo === "PAGUE_LLEVE") return mensajesDe(adicional, PAGUE_LLEVE);
  const conProductos = tipo === "PRODUCTOS" || tipo === "MIXTO";
  const conDescuento = tipo === "DESCUENTO" || tipo === "MIXTO";
  const precios = preciosDelConjunto(beneficio, clave);
  // An unknown tipo yields just the first message, as both other parts stay empty. MIXTO goes
  // through the controls of products and of discount alike.
  return [
    ...primerMensaje(conProductos || conDescuento, [
      [(valido) => valido, "Selecciona un beneficio adicional válido."],
    ]),
    ...(conProductos ? mensajesDe(adicional, PRODUCTOS_GRATIS) : []),
    ...(conDescuento && !esDescuentoPosible(adicional.descuento, precios) ? [DESCUENTO_IMPOSIBLE] : []),
  ];
}

/**
 * The check of pague has to come first, because the lower bound for lleve is built from it: with
 * pague 2, lleve starts at 3, and with pague 100.000 no lleve can pass.
 */
const PAGUE_LLEVE: readonly Control<Adicional>[] = [
  [
    ({ pague, lleve }) => esEnteroEntre(pague, 1, 100_000) && esEnteroEntre(lleve, pague + 1, 100_000),
    "Pague y Lleve deben ser enteros: Lleve debe ser mayor que Pague, sin superar 100.000.",
  ],
];

const PRODUCTOS_GRATIS: readonly Control<Adicional>[] = [
  [
    ({ productos }) => esListaDeProductos(productos, { productos: 30, unidades: 100_000, clave: claveSku }),
    "Selecciona los productos gratis y sus cantidades sin repetirlos.",
  ],
];

const DESCUENTO_IMPOSIBLE =
  "El descuento adicional debe ser mayor que cero y menor que el precio de cada lista, con máximo dos decimales.";

function esDescuentoPosible(descuento: unknown, precios: readonly number[]): boolean {
  // Floating point makes 19.99 * 100 slightly less than 1999, hence the small tolerance. 12.345
  // gives 1234.5, which is half a cent away from a whole number and is refused.
  const centavos = aNumero(descuento) * 100;
  const enteros = Math.round(centavos);
  return (
    esPositivo(descuento) &&
    Number.isSafeInteger(enteros) &&
    Math.abs(centavos - enteros) < 0.00001 &&
    precios.every((precio) => aNumero(descuento) < precio)
  );
}

/** The prices that the discount is taken from; a combo that is itself a discount has none before it is sold. */
function preciosDelConjunto(beneficio: Beneficio, clave: "KIT_PRO" | "COMBO_CANDADO"): number[] {
  if (clave === "COMBO_CANDADO" && beneficio.modo_combo === "descuento") return [];
  const precio = clave === "KIT_PRO" ? beneficio.precio_kit : beneficio.precio_combo;
  // A price may be one value or a record with one per list. The discount must be below each of
  // them: with 900 and 1200 it has to be less than 900. Unreadable prices become NaN and drop out,
  // since as 0 they would rule out every discount.
  const precios = esRegistro(precio) ? Object.values(precio) : [precio];
  return precios.map((valor) => aNumero(valor, Number.NaN)).filter((valor) => !Number.isNaN(valor));
}

/** The products of a kit with their quantities; older kits name one of each. */
export function productosKit({ productos_kit, skus_kit }: Beneficio): { sku: unknown; cantidad: unknown }[] {
  // Only a missing productos_kit falls back to skus_kit, where ["A", "B"] becomes one A and one B.
  // A list that is present but empty does not.
  if (productos_kit === undefined || productos_kit === null) {
    return comoLista(skus_kit).map((sku) => ({ sku, cantidad: 1 }));
  }
  return comoLista(productos_kit).map((entrada) => {
    const { sku, cantidad } = leer<{ sku: string; cantidad: number }>(entrada);
    return { sku, cantidad };
  });
}
