import type { ContextoOferta } from "../comercial/contexto";
import { esAgrupada, reiniciarLineaOferta } from "../comercial/lineaOferta";
import type { EstrategiaComercial } from "../comercial/registros";
import { sumarPesos } from "../dinero";
import { aNumero, redondearUnidades } from "../numero";
import { claveSku, type Producto } from "../productos/producto";
import { aTexto, plegarCodigo } from "../texto";
import { claseDeLinea, esEmpaqueObsequio, esKit } from "./lineas";
import { aplicarOfertasAlPedido } from "./ofertasDePedido";
import type { LineaPedido } from "./pedido";
import {
  type ConfiguracionEmpaque,
  listPriceFor,
  packagingPrice,
  repriceOrderLine,
  subtotalDeLinea,
} from "./precios";

/**
 * An order while somebody puts it together: its lines as he sees them, offers included. Each of these answers the lines
 * after one change, priced as the server will price them again.
 */

export interface ContextoComposicion extends ContextoOferta {
  ofertas: readonly EstrategiaComercial[];
  empaques: readonly ConfiguracionEmpaque[];
  /** Under this name products hold the client's prices. */
  listaPrecioNombre: string;
  producto: (sku: string) => Producto | undefined;
  /**
   * The offers that somebody has chosen, also those that the order doesn't earn just now: whoever types "24" has two
   * units for a moment.
   */
  elegidas: readonly string[];
}

type Lineas = readonly LineaPedido[];

export const UNIDAD = "Unidad";

/** How a product is sold unless somebody chooses otherwise. What is given away is never the rule. */
function empaqueHabitual({ empaque }: Producto, empaques: readonly ConfiguracionEmpaque[]): string {
  const propio = plegarCodigo(empaque);
  if (propio === "" || esEmpaqueObsequio(propio)) return UNIDAD;
  const conocido = [UNIDAD, ...empaques.map(({ nombre }) => aTexto(nombre))];
  return conocido.find((nombre) => plegarCodigo(nombre) === propio) ?? UNIDAD;
}

/** A product as it enters an order: at the client's price, and as many as are sold at least. */
export function lineaDeProducto(
  producto: Producto & { sku: string },
  lista: string,
  empaques: readonly ConfiguracionEmpaque[],
): LineaPedido {
  const empaque = empaqueHabitual(producto, empaques);
  const precio = packagingPrice(listPriceFor(producto, lista), empaque, empaques);
  const unidades = Math.max(1, aNumero(producto.min_pedido, 1));
  return {
    sku: producto.sku,
    nombre: aTexto(producto.nombre),
    precio,
    unidades,
    subtotal: subtotalDeLinea(precio, unidades, 0),
    clase: "venta",
    tag: "Base",
    empaque,
    presentacion: aTexto(producto.presentacion) || "-",
  };
}

/** A product that is sold already in the same way has more units, and not a second line. */
export function agregarLinea(
  lineas: Lineas,
  nueva: LineaPedido,
  contexto: ContextoComposicion,
): LineaPedido[] {
  const posicion = lineas.findIndex(
    (linea) =>
      claseDeLinea(linea) === "venta" &&
      claseDeLinea(nueva) === "venta" &&
      !linea.esBonificacion &&
      !esKit(linea) &&
      claveSku(linea.sku) === claveSku(nueva.sku) &&
      plegarCodigo(linea.empaque) === plegarCodigo(nueva.empaque) &&
      linea.precio === nueva.precio,
  );
  const igual = lineas[posicion];
  if (!igual) return conOfertas([...lineas, nueva], contexto);
  const unidades = redondearUnidades(igual.unidades + nueva.unidades);
  return cambiarLinea(lineas, posicion, { campo: "unidades", valor: unidades }, contexto);
}

export type CambioDeLinea =
  { campo: "unidades" | "descuento" | "precio"; valor: number } | { campo: "empaque"; valor: string };

export function cambiarLinea(
  lineas: Lineas,
  posicion: number,
  cambio: CambioDeLinea,
  contexto: ContextoComposicion,
): LineaPedido[] {
  const cambiadas = lineas.map((linea, i) => (i === posicion ? conCambio(linea, cambio, contexto) : linea));
  return conOfertas(cambiadas, contexto, ofertasEn(lineas));
}

function conCambio(linea: LineaPedido, cambio: CambioDeLinea, contexto: ContextoComposicion): LineaPedido {
  switch (cambio.campo) {
    case "unidades":
      return conSubtotal({ ...linea, unidades: cambio.valor, qty: cambio.valor });
    case "descuento":
      return conSubtotal({ ...linea, descuento: cambio.valor, descuento_manual: cambio.valor });
    case "precio":
      return conSubtotal({ ...linea, precio: cambio.valor });
    case "empaque": {
      const propia = { ...linea, empaque: cambio.valor };
      const { listaPrecioNombre, empaques, producto } = contexto;
      return repriceOrderLine(propia, producto(linea.sku), listaPrecioNombre, empaques);
    }
  }
}

function conSubtotal(linea: LineaPedido): LineaPedido {
  const { precio, unidades, descuento = 0 } = linea;
  return {
    ...linea,
    subtotal: subtotalDeLinea(precio, unidades, descuento),
    precio_unitario_final: precio * (1 - descuento / 100),
  };
}

/** Without a combo or kit all goes that its offer had given. */
export function quitarLinea(lineas: Lineas, posicion: number, contexto: ContextoComposicion): LineaPedido[] {
  const quitada = lineas[posicion];
  if (!quitada) return [...lineas];
  if (esAgrupada(quitada)) return quitarOferta(lineas, quitada.oferta_aplicada_id ?? "", contexto);
  return conOfertas(lineas.toSpliced(posicion, 1), contexto, ofertasEn(lineas));
}

/** The order with an offer, or with one more of a combo or kit; null when it earns nothing by it. */
export function agregarOferta(
  lineas: Lineas,
  id: string,
  contexto: ContextoComposicion,
): LineaPedido[] | null {
  const grupo = lineas.findIndex((linea) => linea.oferta_aplicada_id === id && esAgrupada(linea));
  const conUnoMas = lineas.map((linea, i) =>
    i === grupo ? { ...linea, unidades: linea.unidades + 1 } : linea,
  );
  const resultado = conOfertas(conUnoMas, contexto, [...ofertasEn(lineas), id]);
  return ofertasEn(resultado).includes(id) ? resultado : null;
}

export function quitarOferta(lineas: Lineas, id: string, contexto: ContextoComposicion): LineaPedido[] {
  const propias = lineas
    .filter((linea) => linea.oferta_aplicada_id !== id || (!linea.esBonificacion && !esAgrupada(linea)))
    .map((linea) => (linea.oferta_aplicada_id === id ? conSubtotal(reiniciarLineaOferta(linea)) : linea));
  const elegidas = contexto.elegidas.filter((una) => una !== id);
  return conOfertas(propias, { ...contexto, elegidas });
}

export function ofertasEn(lineas: Lineas): string[] {
  return [...new Set(lineas.flatMap(({ oferta_aplicada_id: id }) => (id ? [id] : [])))];
}

export function totalDeLineas(lineas: Lineas): number {
  return sumarPesos(lineas.map(({ subtotal }) => aNumero(subtotal)));
}

/**
 * The lines with the offers that were chosen. An order that holds an offer which isn't known here keeps what it had, as
 * long as no list has come or when it was agreed: the engine would take it for one that has ended. One that is missing in
 * the list was deleted, and takes with it what it gave.
 */
function conOfertas(
  lineas: Lineas,
  contexto: ContextoComposicion,
  tenia: readonly string[] = ofertasEn(lineas),
): LineaPedido[] {
  const { ofertas, elegidas, ofertasAcordadas } = contexto;
  const conocidas = new Set(ofertas.map(({ id }) => aTexto(id).trim()));
  const desconocidas = ofertasEn(lineas).filter((id) => !conocidas.has(id));
  const borrada = ofertas.length > 0 && desconocidas.find((id) => !ofertasAcordadas?.has(id));
  if (borrada) return quitarOferta(lineas, borrada, contexto);
  const todas = [...elegidas, ...tenia];
  if (todas.length === 0 || desconocidas.length > 0) return [...lineas];
  return aplicarOfertasAlPedido(lineas, todas, ofertas, contexto).lineas;
}

/** The prices of another client, of another list, or of packagings that have changed. */
export function repreciar(lineas: Lineas, contexto: ContextoComposicion): LineaPedido[] {
  const { listaPrecioNombre, empaques, producto } = contexto;
  const conPrecios = lineas.map((linea) =>
    repriceOrderLine(linea, producto(linea.sku), listaPrecioNombre, empaques),
  );
  return conOfertas(conPrecios, contexto);
}
