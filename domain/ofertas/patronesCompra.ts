import { getOrderSkuLines, type OrderSkuLine } from "../incentivos/lineasPorSku";
import { aNumero } from "../numero";
import { significadoDe } from "../pedidos/estados";
import { claseDeLinea, esKit } from "../pedidos/lineas";
import type { CiclosOferta, ComponenteKit, LineaPedido } from "../pedidos/pedido";
import type { Producto } from "../productos/producto";
import { esRegistro } from "../registro";
import { RuleFailure } from "../ruleFailure";
import { aTexto, plegarCodigo, primerTexto } from "../texto";
import { type Dia, esDia } from "../tiempo";
import {
  type Compra,
  compraDeOrigen,
  diaDeCompra,
  esDevolucion,
  estaAnulada,
  estadoDeCompra,
  estaEntregada,
  idDeCompra,
} from "./compras";
import { esListaDeProductos } from "./controles";
import { esEnteroEntre, esTextoLleno, leerLista } from "./lectura";
import type { BeneficioComercial, EstrategiaComercial, ProductoCantidad } from "./registros";

/** What the strategies that reward a pattern of purchases have in common. */

export interface DatosDeCompra {
  /** The client's orders and returns; without them nothing is granted. */
  historial: readonly Compra[] | undefined;
  /** The lines of the cart. */
  actual?: readonly LineaPedido[];
  catalogo?: readonly Producto[];
  fecha: Dia;
}

type Bloque = "blindaje" | "pasaporte" | "micro_exhibidor";

/** Whether a strategy is of this kind and set up. Its older settings (`parametros_mecanica`) never held these. */
export function esDePatron(estrategia: EstrategiaComercial, clave: string, bloque: Bloque): boolean {
  const { beneficio } = estrategia;
  return (
    plegarCodigo(estrategia.estrategia_id || estrategia.tipo) === clave &&
    esRegistro(beneficio) &&
    Boolean(beneficio[bloque])
  );
}

export function ajustesDePatron({ beneficio }: EstrategiaComercial): BeneficioComercial {
  return beneficio ?? {};
}

/** More units than an invoice takes of one product. */
export const CANTIDAD_MAXIMA = 100_000;

export function sonProductosConCantidad(valor: unknown, maximo: number, clave = plegarCodigo): boolean {
  const limites = { productos: maximo, unidades: CANTIDAD_MAXIMA, clave };
  return (
    esListaDeProductos(valor, limites) && leerLista<ProductoCantidad>(valor).every(({ sku }) => esSku(sku))
  );
}

/** Products are stored under their SKU, and ids hold no "/". */
export function esSku(valor: unknown): boolean {
  return esTextoLleno(valor) && !valor.includes("/");
}

export function esBodega(valor: unknown): boolean {
  return /^[A-Za-z0-9_-]{1,100}$/.test(aTexto(valor).trim());
}

export function tieneVigencia({ fecha_inicio: inicio, fecha_fin: fin }: EstrategiaComercial): boolean {
  return esDia(inicio) && (!fin || esDia(fin));
}

export function enVigencia(estrategia: EstrategiaComercial, dia: Dia): boolean {
  const { fecha_inicio: inicio = "", fecha_fin: fin } = estrategia;
  return dia >= inicio && (!fin || dia <= fin);
}

export function haTerminado({ fecha_fin: fin }: EstrategiaComercial, hoy: Dia): boolean {
  return esDia(fin) && fin < hoy;
}

/** Goes on only with what can be decided; the sentence says what is missing. */
export function exigirDetalle(condicion: boolean, mensaje: string): asserts condicion {
  if (!condicion) throw new RuleFailure(mensaje);
}

/** Why a goal couldn't be decided. */
export function motivoDe(error: unknown, siNoDice: string): string {
  return error instanceof RuleFailure ? error.message : siNoDice;
}

/** What was granted is a whole number of cycles; anything else was written by another hand. */
export function sonCiclos(marca: CiclosOferta | undefined): marca is CiclosOferta {
  return esEnteroEntre(marca?.ciclos, 1, CANTIDAD_MAXIMA);
}

/** The bonus lines that a strategy gave with an order. */
export function bonificacionesDe(estrategia: EstrategiaComercial, { items = [] }: Compra): LineaPedido[] {
  const id = aTexto(estrategia.id).trim();
  return items.filter(({ oferta_aplicada_id: oferta, esBonificacion }) => esBonificacion && oferta === id);
}

/**
 * Orders that have given their client something, or will: what nobody was there to receive goes out again. Those that
 * were undone gave nothing.
 */
export function sinAnular(historial: readonly Compra[]): Compra[] {
  return historial.filter((compra) => {
    const estado = estadoDeCompra(compra);
    const porSalir = significadoDe(estado)?.sePuedeDespachar === true;
    return (porSalir || !estaAnulada(compra)) && estado !== "DEVOLUCION";
  });
}

/**
 * The delivered purchases and the returns that count for a strategy's validity. A return counts on the day of the
 * purchase that it gives back.
 */
export function comprasDeVigencia(
  estrategia: EstrategiaComercial,
  { historial, fecha }: { historial: readonly Compra[]; fecha: Dia },
  { exigirOrigen }: { exigirOrigen: boolean },
): Compra[] {
  const porId = new Map(historial.map((compra) => [idDeCompra(compra), compra]));
  return historial.filter((compra) => {
    if (estaAnulada(compra)) return false;
    const idOrigen = compraDeOrigen(compra);
    const origen = idOrigen === "" ? undefined : porId.get(idOrigen);
    if (esDevolucion(compra)) {
      exigirDetalle(
        origen !== undefined || (idOrigen === "" && !exigirOrigen),
        "Falta la compra original de una devolución.",
      );
      if (origen && !estaEntregada(origen)) return false;
    } else if (!estaEntregada(compra)) {
      return false;
    }
    const dia = diaDeCompra(origen ?? compra);
    exigirDetalle(esDia(dia), "Una compra tiene la fecha incompleta.");
    return dia <= fecha && enVigencia(estrategia, dia);
  });
}

/** Each line that counts for a goal, with what was sold or came back of it. */
export function lineasMedidas(compra: Compra): { linea: LineaPedido; contada: OrderSkuLine }[] {
  const { items = [] } = compra;
  exigirDetalle(items.length > 0, "Falta el detalle de una compra.");
  const estado = estadoDeCompra(compra) === "DEVOLUCION" ? "DEVOLUCION" : "FACTURADO";
  const contadas = getOrderSkuLines(compra);
  return items
    .filter((linea) => getOrderSkuLines({ estado, items: [linea] }).length > 0)
    .map((linea, posicion) => {
      const contada = contadas[posicion];
      exigirDetalle(contada !== undefined, "La compra tiene un detalle de entrega incompleto.");
      return { linea, contada };
    });
}

/** What a line is made of: the products of a kit, or its own. */
export function partesDe(linea: LineaPedido): readonly ComponenteKit[] {
  return esKit(linea) ? (linea.componentes ?? []) : [{ sku: linea.sku, qty: 1 }];
}

/**
 * The category of a product: today's, or for what the catalogue has lost the one noted when it was sold. Where an order
 * and its line have noted different ones, each strategy keeps to the one by which it has always granted.
 */
export function categoriaDeParte(
  sku: string,
  {
    compra,
    linea,
    productos,
    mandaLaLinea = false,
  }: {
    compra: Compra;
    linea: LineaPedido;
    productos: ReadonlyMap<string, Producto>;
    mandaLaLinea?: boolean;
  },
): string {
  const clave = plegarCodigo(sku);
  const deProducto = categoriaDe(productos.get(clave));
  const notadas = ["categoriasMicro", "fidelizacionCategorias"].map((campo) => {
    const porSku: unknown = Reflect.get(compra, campo);
    return esRegistro(porSku) ? primerTexto(porSku, [clave]) : "";
  });
  const deLinea = primerTexto(linea, ["fidelizacionCategoria"]);
  const enOrden = mandaLaLinea ? [deLinea, ...notadas] : [...notadas, deLinea];
  const categoria =
    [deProducto, ...enOrden].find((nombre) => nombre !== "") ?? primerTexto(linea, ["categoria"]);
  exigirDetalle(categoria !== "", "Falta la categoría de un producto comprado.");
  return plegarCodigo(categoria);
}

export function categoriaDe(producto: Producto | undefined): string {
  return primerTexto(producto, ["categoria", "categoria_id"]);
}

const indices = new WeakMap<readonly Producto[], ReadonlyMap<string, Producto>>();

/** The catalogue by SKU, however it is written. Several strategies ask for the same one at each change of a cart. */
export function productosPorSku(catalogo: readonly Producto[]): ReadonlyMap<string, Producto> {
  const indice =
    indices.get(catalogo) ?? new Map(catalogo.map((producto) => [plegarCodigo(producto.sku), producto]));
  indices.set(catalogo, indice);
  return indice;
}

/** Whether a line of the cart is bought by the client, and neither given, returned nor exchanged. */
export function esCompraDelCarrito(linea: LineaPedido): boolean {
  return (
    linea.esBonificacion !== true &&
    claseDeLinea(linea) === "venta" &&
    aNumero(linea.qty ?? linea.unidades) > 0 &&
    aNumero(linea.precio) > 0
  );
}
