/*
 * Tells in one line what an offer gives. The record is read leniently into a Resumen, which passes
 * through a chain of small functions; each returns a text if the offer is of its kind and nothing
 * otherwise, and the first text wins. Where none answers, the label of the offer or a default
 * phrase stands in. Product names come from an index kept for each catalogue array.
 */
import { formatCop } from "../dinero";
import { aNumero, enCifras } from "../numero";
import { claveSku, type Producto } from "../productos/producto";
import { aTexto, plegarCodigo } from "../texto";
import { comoLista, leer, leerLista, leerTextos, type PorLeer } from "./lectura";
import { type ListaEnVigor, precioSegunLista } from "./preciosOferta";
import type { BeneficioComercial, EstrategiaComercial, ProductoCantidad } from "./registros";

type Condiciones = NonNullable<EstrategiaComercial["condiciones"]>;
type ConfigBonificacion = NonNullable<BeneficioComercial["productos_config"]>[number];

interface Resumen {
  oferta: EstrategiaComercial;
  beneficio: PorLeer<BeneficioComercial>;
  condiciones: PorLeer<Condiciones>;
  nombreDe: (sku: unknown) => string;
  lista: ListaEnVigor;
}

/**
 * What an offer gives, in one line for whoever sells: «Hasta 10% · Todo el pedido». Prices that differ by list are told
 * when the client's list is given.
 */
export function resumenBeneficioOferta(
  oferta: EstrategiaComercial,
  catalogo: readonly Producto[],
  lista: ListaEnVigor = {},
): string {
  // The older parametros_mecanica is read just where beneficio is null or undefined; an empty
  // beneficio object hides it.
  const resumen: Resumen = {
    oferta,
    beneficio: leer<BeneficioComercial>(oferta.beneficio ?? oferta.parametros_mecanica),
    condiciones: leer<Condiciones>(oferta.condiciones),
    nombreDe: nombrador(catalogo),
    lista,
  };
  // The order matters, since kinds share fields. A combo at condiciones.precioFijo 5000 would read
  // as a plain "Precio $ 5.000" if precioFijo came first, and descuento_combo would be told by
  // porcentaje without the word Combo.
  for (const resumir of [combo, kit, escalera, porcentaje, regalo, regalosPorProducto, precioFijo]) {
    const texto = resumir(resumen);
    if (texto) return texto;
  }
  return aTexto(oferta.etiqueta).trim() || "Beneficio automático";
}

/**
 * Keyed by the array, so the names of a catalogue changed in place would stay as first read; a
 * changed catalogue needs a new array.
 */
const nombres = new WeakMap<readonly Producto[], ReadonlyMap<string, string>>();

/** Every offer of a list asks for names of the same catalogue. */
function nombrador(catalogo: readonly Producto[]): (sku: unknown) => string {
  let indice = nombres.get(catalogo);
  if (!indice) {
    indice = new Map(catalogo.map(({ sku, nombre }) => [claveSku(sku), aTexto(nombre).trim()]));
    nombres.set(catalogo, indice);
  }
  const conocidos = indice;
  // A product that is unknown or has a blank name is shown by its trimmed sku.
  return (sku) => conocidos.get(claveSku(sku)) || aTexto(sku).trim();
}

function nombresDe({ nombreDe }: Resumen, skus: readonly unknown[]): string[] {
  // Repeats are removed after naming, so "ARZ" and "arz" give one Arroz, and so would two skus
  // with the same name.
  return [...new Set(skus.map(nombreDe))].filter((nombre) => nombre !== "");
}

/**
 * False, undefined and empty parts drop out, which lets callers write `precio > 0 &&
 * formatCop(precio)` without leaving a stray separator.
 */
const unidos = (...partes: readonly (string | false | undefined)[]) => partes.filter(Boolean).join(" · ");

const tanto = (valor: number) => `${enCifras(valor, 2)}%`;

function claveDe({ oferta }: Resumen): string {
  return plegarCodigo(oferta.estrategia_id || oferta.tipo);
}

function combo(resumen: Resumen): string | undefined {
  const { beneficio, condiciones, oferta, lista } = resumen;
  const productos = leerLista<ProductoCantidad>(beneficio.productos_combo).filter(({ sku }) =>
    aTexto(sku).trim(),
  );
  // One sign is enough. A list of combo products makes a combo of an offer whose key says
  // something else.
  const esCombo = claveDe(resumen).includes("COMBO") || oferta.tipo === "COMBO" || productos.length > 0;
  if (!esCombo) return undefined;
  // Without a product list, the contents come from the leader, its complement and the older
  // condiciones.skus.
  const skus =
    productos.length > 0
      ? productos.map(({ sku }) => sku)
      : [beneficio.sku_lider, beneficio.sku_hueso, ...comoLista(condiciones.skus)];
  const contenido = nombresDe(resumen, skus).join(" + ") || "Productos del combo";
  // A price by list gives 0 when the list in force has none, and then the older fixed price is
  // tried.
  const precio = precioSegunLista(beneficio.precio_combo, lista) || aNumero(condiciones.precioFijo);
  const descuento = aNumero(beneficio.descuento_combo) || aNumero(condiciones.descuentoPct);
  // The discount is told just in the mode "descuento"; otherwise the price is, if there is one,
  // and failing both the contents stand alone.
  const conDescuento = beneficio.modo_combo === "descuento" && descuento > 0;
  return unidos("Combo", conDescuento ? tanto(descuento) : precio > 0 && formatCop(precio), contenido);
}

function kit(resumen: Resumen): string | undefined {
  const { beneficio, lista } = resumen;
  const skus = [
    ...leerLista<ProductoCantidad>(beneficio.productos_kit).map(({ sku }) => sku),
    ...comoLista(beneficio.skus_kit),
  ];
  // Needs both a key with KIT and at least one sku; otherwise the later summaries get their turn.
  if (!claveDe(resumen).includes("KIT") || skus.length === 0) return undefined;
  const precio = precioSegunLista(beneficio.precio_kit, lista);
  return unidos("Kit", precio > 0 && formatCop(precio), nombresDe(resumen, skus).join(" + "));
}

/** On what a discount is given; nothing where the offer doesn't say. */
function alcanceDe(resumen: Resumen): string | undefined {
  const { beneficio, condiciones, nombreDe } = resumen;
  const productos = (skus: unknown) => {
    const suyos = nombresDe(resumen, leerTextos(skus));
    return suyos.length > 0 ? `Productos: ${suyos.join(", ")}` : undefined;
  };
  const categoria = aTexto(beneficio.categoria_escalera).trim();
  const producto = aTexto(beneficio.sku_escalera).trim();
  // A scope whose own field is blank breaks out to the older fields below instead of returning:
  // "CATEGORIA" without a category may still end in the clearance products.
  switch (beneficio.alcance_escalera) {
    case "CATEGORIA":
      if (categoria) return `Categoría: ${categoria}`;
      break;
    case "PRODUCTO":
      if (producto) return `Producto: ${nombreDe(producto)}`;
      break;
    case "SELECCION":
      if (productos(beneficio.skus_escalera)) return productos(beneficio.skus_escalera);
      break;
    case "PEDIDO":
      return "Todo el pedido";
  }
  const deCondicion = nombreDe(condiciones.sku);
  return (
    productos(beneficio.skus_remate) ??
    (deCondicion ? `Producto: ${deCondicion}` : productos(condiciones.skus))
  );
}

function escalera(resumen: Resumen): string | undefined {
  const descuentos = leerLista<{ descuento: number }>(resumen.beneficio.tiers).map(({ descuento }) =>
    aNumero(descuento),
  );
  // The 0 covers an offer without steps, for which Math.max alone would give -Infinity.
  const mayor = Math.max(0, ...descuentos);
  return mayor > 0 ? unidos(`Hasta ${tanto(mayor)}`, alcanceDe(resumen)) : undefined;
}

function porcentaje(resumen: Resumen): string | undefined {
  const { beneficio, condiciones, oferta } = resumen;
  const candidatos: unknown[] = [
    condiciones.descuentoPct,
    oferta.porcentajeDescuento,
    beneficio.descuento_combo,
    beneficio.descuento_agresivo,
    beneficio.beneficio_porcentaje,
    beneficio.descuento_reactivacion,
  ];
  // The first figure other than 0 wins, not the largest: 3 in condiciones.descuentoPct goes before
  // 8 in descuento_agresivo.
  const descuento = candidatos.map((valor) => aNumero(valor)).find((valor) => valor !== 0) ?? 0;
  return descuento > 0 ? unidos(`${tanto(descuento)} de descuento`, alcanceDe(resumen)) : undefined;
}

function regalo({ beneficio, oferta, nombreDe }: Resumen): string | undefined {
  const cada = aNumero(beneficio.cada_unidades);
  // The quantity of the benefit goes before the older cantidadObsequio. With 1 for each 6 and no
  // product named, the text is "Compra 6 · recibe 1 unidad"; without the 6 it is "Regalo · 1
  // unidad".
  const cantidad = aNumero(beneficio.bonificacion_cantidad) || aNumero(oferta.cantidadObsequio);
  if (cantidad <= 0) return undefined;
  const producto = nombreDe(beneficio.sku_bonificado) || nombreDe(oferta.skuObsequio);
  const regalado = `${cantidad} ${producto || (cantidad === 1 ? "unidad" : "unidades")}`;
  return cada > 0 ? `Compra ${cada} · recibe ${regalado}` : `Regalo · ${regalado}`;
}

function regalosPorProducto({ beneficio, nombreDe }: Resumen): string | undefined {
  const [uno, ...otros] = leerLista<ConfigBonificacion>(beneficio.productos_config);
  if (!uno) return undefined;
  // One setting is told in full; several are just counted, the first included, so three read as "3
  // productos configurados".
  if (otros.length > 0) return `Bonificación · ${otros.length + 1} productos configurados`;
  const recibe = `${aNumero(uno.bonificacion_cantidad)} ${nombreDe(uno.sku_bonificado)}`;
  return `Compra ${aNumero(uno.cada_unidades)} · recibe ${recibe}`;
}

function precioFijo({ condiciones, nombreDe }: Resumen): string | undefined {
  const precio = aNumero(condiciones.precioFijo);
  if (precio <= 0) return undefined;
  const producto = nombreDe(condiciones.sku);
  // An empty product name drops out, leaving the price alone.
  return unidos(`Precio ${formatCop(precio)}`, producto && `Producto: ${producto}`);
}
