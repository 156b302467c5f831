import { aNumero } from "../numero";
import { esKit } from "../pedidos/lineas";
import type { LineaPedido } from "../pedidos/pedido";
import type { Producto } from "../productos/producto";
import { aTexto } from "../texto";
import type { EstrategiaComercial } from "./registros";

/** What the engine does with a line: back to what a person set, the best discount, a line that is given. */

/** A line of a cart or an order; what the engine doesn't know of it stays as it is. */
export type LineaOferta = LineaPedido;

/** The catalogue by SKU, exactly as it is written. */
export type IndiceCatalogo = ReadonlyMap<string, Producto>;

export function idDeEstrategia({ id }: EstrategiaComercial): string {
  return aTexto(id).trim();
}

/** A percentage from 0 to 100. */
export function acotar(porcentaje: unknown): number {
  return Math.min(100, Math.max(0, aNumero(porcentaje)));
}

/** What a line is worth before offers. */
export function valorLinea(linea: LineaOferta): number {
  return importes(linea, acotar(linea.descuento_manual)).subtotal;
}

function importes({ precio, unidades }: LineaOferta, descuento: number) {
  const parte = 1 - descuento / 100;
  return {
    descuento,
    subtotal: aNumero(precio) * aNumero(unidades) * parte,
    precio_unitario_final: aNumero(precio) * parte,
  };
}

/** A combo or kit that an offer put on the order. */
export function esAgrupada(linea: LineaOferta): boolean {
  return esKit(linea) && Boolean(linea.oferta_aplicada_id);
}

/**
 * The offer that put a combo or kit on the order, which its code names. Another one may have lowered its price since, and
 * stands on the line as the one that is applied.
 */
export function ofertaDeGrupo(linea: LineaOferta): string {
  const { sku, oferta_aplicada_id: aplicada = "" } = linea;
  return (esKit(linea) && /^(?:COMBO|KIT)-(.+)$/.exec(sku)?.[1]?.trim()) || aplicada;
}

/** All offers without which a line wouldn't be what it is. */
export function ofertasDeLinea(linea: LineaOferta): string[] {
  const { oferta_aplicada_id: aplicada } = linea;
  if (!aplicada) return [];
  return esKit(linea) ? [...new Set([ofertaDeGrupo(linea), aplicada])] : [aplicada];
}

function teniaOferta({ descuento_oferta, oferta_aplicada_id }: LineaOferta): boolean {
  return Boolean(oferta_aplicada_id) || aNumero(descuento_oferta) !== 0;
}

/** The discount that a person gave, apart from that of offers. */
export function descuentoManual(linea: LineaOferta): number {
  return acotar(linea.descuento_manual ?? (teniaOferta(linea) ? 0 : linea.descuento));
}

/** The line as a person left it, without what an earlier run made of it. */
export function reiniciarLineaOferta(linea: LineaOferta): LineaOferta {
  const {
    descuento_oferta: _descuento,
    oferta_aplicada_id: _oferta,
    oferta_nombre: _nombre,
    oferta_detalle: _detalle,
    blindaje_aplicado: _blindaje,
    tag,
    tag_base: etiquetaBase,
    ...propia
  } = linea;
  const manual = descuentoManual(linea);
  const etiqueta = etiquetaBase ?? (teniaOferta(linea) ? undefined : tag);
  return {
    ...propia,
    ...importes(linea, manual),
    descuento_manual: manual,
    ...(etiqueta === undefined ? {} : { tag: etiqueta, tag_base: etiqueta }),
    bloqueado: false,
  };
}

/** The line with this discount, unless a better one stands on it already. Of two alike the later one stays. */
export function aplicarDescuentoOferta(
  linea: LineaOferta,
  estrategia: EstrategiaComercial,
  porcentaje: unknown,
  detalle: string,
): LineaOferta {
  const descuento = acotar(porcentaje);
  const manual = acotar(linea.descuento_manual);
  if (descuento < Math.max(manual, aNumero(linea.descuento_oferta))) return linea;
  const nombre = aTexto(estrategia.nombre);
  return {
    ...linea,
    ...importes(linea, Math.max(manual, descuento)),
    descuento_oferta: descuento,
    oferta_aplicada_id: idDeEstrategia(estrategia),
    oferta_nombre: nombre,
    oferta_detalle: detalle,
    tag: aTexto(estrategia.etiqueta) || nombre,
  };
}

/** So many units of a product that an offer gives. */
export interface Regalo {
  sku: string;
  unidades: number;
  grupo: string;
  /** The lines of this order that have earned it; none where several orders have. */
  ganadaCon?: readonly LineaOferta[];
}

export function crearLineaBonificacion(
  estrategia: EstrategiaComercial,
  producto: Producto,
  { unidades, grupo, ganadaCon = [] }: Regalo,
): LineaOferta {
  return {
    sku: aTexto(producto.sku),
    nombre: aTexto(producto.nombre),
    unidades,
    ...REGALADA,
    tag: aTexto(estrategia.etiqueta) || "Bonificación",
    // Products are given by the piece, whatever they are packed in.
    empaque: "Unidad",
    oferta_aplicada_id: idDeEstrategia(estrategia),
    oferta_grupo_id: grupo,
    oferta_nombre: aTexto(estrategia.nombre),
    oferta_detalle: `${unidades} ${unidades === 1 ? "unidad bonificada" : "unidades bonificadas"}`,
    ...(ganadaCon.length > 0 && { ganadaCon: [...new Set(ganadaCon.map(({ sku }) => sku))] }),
  };
}

/** What all lines have in common that cost nothing. */
export const REGALADA = {
  precio: 0,
  subtotal: 0,
  descuento: 100,
  descuento_manual: 0,
  descuento_oferta: 100,
  precio_unitario_final: 0,
  bloqueado: true,
  esBonificacion: true,
} as const;

/** One line for all products of a combo or kit. None when a product is missing, or without price or units. */
export function crearLineaAgrupada(
  estrategia: EstrategiaComercial,
  componentes: readonly { sku: unknown; cantidad: unknown }[],
  precio: number,
  indice: IndiceCatalogo,
  clase: "COMBO" | "KIT",
  unidades: number,
): LineaOferta | null {
  const productos = componentes.flatMap(({ sku, cantidad }) => {
    const producto = indice.get(aTexto(sku));
    if (!producto) return [];
    const { nombre, presentacion } = producto;
    return [
      {
        sku: aTexto(producto.sku),
        nombre: aTexto(nombre),
        qty: aNumero(cantidad),
        presentacion: aTexto(presentacion),
      },
    ];
  });
  if (productos.length < componentes.length || !(precio > 0) || !(unidades > 0)) return null;
  return {
    sku: `${clase}-${aTexto(estrategia.id)}`,
    nombre: aTexto(estrategia.nombre),
    precio,
    unidades,
    subtotal: precio * unidades,
    descuento: 0,
    descuento_manual: 0,
    descuento_oferta: 0,
    precio_unitario_final: precio,
    tag: aTexto(estrategia.etiqueta) || clase,
    empaque: clase,
    componentes: productos,
    oferta_aplicada_id: idDeEstrategia(estrategia),
    oferta_grupo_id: `${aTexto(estrategia.id)}:agrupado`,
    oferta_nombre: aTexto(estrategia.nombre),
    oferta_detalle: `Precio especial ${clase.toLowerCase()}`,
    bloqueado: false,
  };
}
