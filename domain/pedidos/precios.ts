import { cents } from "../dinero";
import { aNumero } from "../numero";
import type { PrecioLista, Producto } from "../productos/producto";
import { RuleFailure } from "../ruleFailure";
import { plegarCodigo } from "../texto";
import { claseDeLinea, esEmpaqueObsequio, esKit, valorPorPrecio } from "./lineas";
import type { LineaPedido } from "./pedido";

/** How much dearer a product is in a packaging. An entry of the packaging master. */
export interface ConfiguracionEmpaque {
  nombre?: string;
  incrementoPrecioPorcentaje?: number | string | null;
}

export function packagingIncrementPercent(
  empaque: unknown,
  configuracion: readonly ConfiguracionEmpaque[] = [],
): number {
  if (esEmpaqueObsequio(empaque)) return 0;
  const nombre = plegarCodigo(empaque);
  const encontrado = configuracion.find((candidato) => plegarCodigo(candidato.nombre) === nombre);
  const incremento = Number(encontrado?.incrementoPrecioPorcentaje ?? 0);
  if (!Number.isFinite(incremento) || incremento < 0) {
    throw new RuleFailure("El incremento del empaque debe ser un porcentaje válido mayor o igual a 0.");
  }
  return incremento;
}

export function packagingPrice(
  precioBase: number,
  empaque: unknown,
  configuracion: readonly ConfiguracionEmpaque[] = [],
): number {
  if (esEmpaqueObsequio(empaque)) return 0;
  const incremento = packagingIncrementPercent(empaque, configuracion);
  const precio = precioBase * (1 + incremento / 100);
  if (!Number.isFinite(precio) || precioBase < 0) {
    throw new RuleFailure("El precio del empaque no es válido.");
  }
  return incremento === 0 ? precioBase : cents(precio);
}

/**
 * A product's price in a list. List names were typed more than once: the same letters and digits will do. A product
 * without that list sells at the first one of the company's (`listas`, in their order) that it has.
 */
export function listPriceFor(
  producto: Pick<Producto, "precios">,
  lista: string,
  listas: readonly string[] = [],
): number {
  const precios = producto.precios ?? {};
  if (lista.trim() === "") return 0;
  for (const una of [lista, ...listas]) {
    const clave = claveDeLista(precios, una);
    if (clave !== undefined) return precioBase(precios[clave]);
  }
  // Priced only in lists that the company has no more.
  return precioBase(precios[Object.keys(precios)[0] ?? ""]);
}

/** The name under which a product holds its price in a list; none where it has no price there. */
export function claveDeLista(precios: Producto["precios"], lista: string): string | undefined {
  const nombre = lista.trim().toLowerCase();
  const listas = Object.keys(precios ?? {});
  return (
    listas.find((candidata) => candidata.trim().toLowerCase() === nombre) ??
    listas.find((candidata) => letrasYDigitos(candidata) === letrasYDigitos(nombre))
  );
}

/** What a product costs by its own price in a list; 0 where it has none there, and sells at that of another. */
export function precioDeLista({ precios }: Pick<Producto, "precios">, lista: string): number {
  return precioBase(precios?.[claveDeLista(precios, lista) ?? ""]);
}

/** What an entry of `precios` says that a unit costs; 0 for none. */
export function precioBase(precio: PrecioLista | number | undefined): number {
  return Math.max(0, aNumero(typeof precio === "object" ? precio?.precio_base : precio));
}

/** Accented letters go too, unlike elsewhere: lists that differ in them only are two lists. */
function letrasYDigitos(texto: string): string {
  return texto.toLowerCase().replace(/[^a-z0-9]/g, "");
}

export function subtotalDeLinea(precio: number, unidades: number, descuento: number): number {
  return cents(valorPorPrecio({ precio, unidades, descuento }));
}

/**
 * A line at the prices of another client, list or packaging. Kits, bonus lines, returns and exchanges keep theirs,
 * and so does what the catalogue no longer has.
 */
export function repriceOrderLine(
  linea: LineaPedido,
  producto: Pick<Producto, "precios"> | null | undefined,
  lista: string,
  configuracion: readonly ConfiguracionEmpaque[] = [],
  listas: readonly string[] = [],
): LineaPedido {
  if (linea.esBonificacion === true || esKit(linea) || claseDeLinea(linea) !== "venta") return linea;
  const obsequio = esEmpaqueObsequio(linea.empaque);
  if (!obsequio && !producto) return linea;

  const precio = packagingPrice(
    producto ? listPriceFor(producto, lista, listas) : 0,
    linea.empaque,
    configuracion,
  );
  const descuento = aNumero(obsequio ? (linea.descuento_manual ?? linea.descuento) : linea.descuento);
  const precios = {
    precio,
    subtotal: subtotalDeLinea(precio, aNumero(linea.unidades), descuento),
    precio_unitario_final: precio * (1 - descuento / 100),
  };
  if (!obsequio) return { ...linea, ...precios };

  const {
    descuento_oferta: _descuento,
    oferta_aplicada_id: oferta,
    oferta_grupo_id: _grupo,
    oferta_nombre: _nombre,
    oferta_detalle: _detalle,
    blindaje_aplicado: _blindaje,
    ...sinOferta
  } = linea;
  const tag = linea.tag_base || (oferta ? "Base" : linea.tag);
  return {
    ...sinOferta,
    ...precios,
    descuento,
    descuento_manual: descuento,
    ...(tag === undefined ? {} : { tag }),
    bloqueado: false,
  };
}
