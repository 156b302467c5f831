import { sumarPesos } from "../dinero";
import { aNumero, redondearUnidades } from "../numero";
import type { ContextoOferta } from "../ofertas/contexto";
import {
  descuentoManual,
  esAgrupada,
  ofertaDeGrupo,
  ofertasDeLinea,
  reiniciarLineaOferta,
} from "../ofertas/lineaOferta";
import { conto } from "../ofertas/mesa";
import type { EstrategiaComercial } from "../ofertas/registros";
import { claveSku, type Producto } from "../productos/producto";
import { aTexto, plegarCodigo } from "../texto";
import { type Acuerdo, emparejar, esPropia, RENGLON_NUEVO } from "./acuerdo";
import { empaqueHabitual } from "./empaques";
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
  /** All price lists of the company by name, in their order. */
  listas?: readonly string[] | undefined;
  producto: (sku: string) => Producto | undefined;
  /**
   * The offers that somebody has chosen, also those that the order doesn't earn just now: whoever types "24" has two
   * units for a moment.
   */
  elegidas: readonly string[];
  /** Whoever may set prices keeps them as they are; for the others each line costs what it may. */
  puedeEditarPrecios?: boolean;
  puedeEditarDescuentos?: boolean;
}

type Lineas = readonly LineaPedido[];

/** A product as it enters an order: at the client's price, and as many as are sold at least. */
export function lineaDeProducto(
  producto: Producto & { sku: string },
  lista: string,
  empaques: readonly ConfiguracionEmpaque[],
  listas: readonly string[] = [],
): LineaPedido {
  const empaque = empaqueHabitual(producto, empaques);
  const precio = packagingPrice(listPriceFor(producto, lista, listas), empaque, empaques);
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

/**
 * A product that is sold already in the same way has more units, and not a second line. What was agreed for so many
 * units isn't touched by it: then it is a line of its own.
 */
export function agregarLinea(
  lineas: Lineas,
  nueva: LineaPedido,
  contexto: ContextoComposicion,
): LineaPedido[] {
  const { acuerdo } = contexto;
  const guardadas = emparejar(lineas, acuerdo?.lineas ?? []);
  const posicion = lineas.findIndex(
    (linea, i) =>
      esPropia(linea) &&
      esPropia(nueva) &&
      claveSku(linea.sku) === claveSku(nueva.sku) &&
      plegarCodigo(linea.empaque) === plegarCodigo(nueva.empaque) &&
      linea.precio === nueva.precio &&
      !tieneTratoPropio(guardadas[i] ?? null, acuerdo),
  );
  const igual = lineas[posicion];
  if (!igual) {
    return conOfertas([...lineas, acuerdo ? { ...nueva, renglon: RENGLON_NUEVO } : nueva], contexto);
  }
  const unidades = redondearUnidades(igual.unidades + nueva.unidades);
  return cambiarLinea(lineas, posicion, { campo: "unidades", valor: unidades }, contexto);
}

/** Whether more units of a stored line might cost something else than it does. */
function tieneTratoPropio(guardada: LineaPedido | null, acuerdo: Acuerdo | undefined): boolean {
  if (!guardada || !acuerdo) return false;
  return descuentoManual(guardada) > 0 || acuerdo.ofertas.some((una) => conto(una, guardada));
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
  const cambiada = cambio.campo === "empaque" ? posicion : undefined;
  return conOfertas(comoSeAcordo(cambiadas, contexto, cambiada), contexto, ofertasEn(lineas));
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
      return alPrecioDeHoy(propia, contexto);
    }
  }
}

/**
 * The lines of a stored order at what they may cost: up to the stored units what was agreed, beyond them today's price.
 * What somebody may set himself isn't changed under his hands, but that another packaging (`cambiada`) has its price.
 */
function comoSeAcordo(lineas: Lineas, contexto: ContextoComposicion, cambiada?: number): Lineas {
  const { acuerdo, puedeEditarPrecios, puedeEditarDescuentos } = contexto;
  if (!acuerdo) return lineas;
  const guardadas = emparejar(lineas, acuerdo.lineas);
  return lineas.map((linea, posicion) => {
    if (!esPropia(linea)) return linea;
    const guardada = guardadas[posicion];
    const manual = guardada ? descuentoManual(guardada) : 0;
    const conDescuento =
      puedeEditarDescuentos || descuentoManual(linea) === manual
        ? linea
        : conSubtotal({ ...reiniciarLineaOferta(linea), descuento: manual, descuento_manual: manual });
    if (puedeEditarPrecios && posicion !== cambiada) return conDescuento;
    if (!guardada) return alPrecioDeHoy(conDescuento, contexto);
    return linea.precio === guardada.precio
      ? conDescuento
      : conSubtotal({ ...conDescuento, precio: guardada.precio });
  });
}

function alPrecioDeHoy(linea: LineaPedido, contexto: ContextoComposicion): LineaPedido {
  const { producto, listaPrecioNombre, empaques, listas } = contexto;
  return repriceOrderLine(linea, producto(linea.sku), listaPrecioNombre, empaques, listas);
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
  if (esAgrupada(quitada)) return quitarOferta(lineas, ofertaDeGrupo(quitada), contexto);
  return conOfertas(comoSeAcordo(lineas.toSpliced(posicion, 1), contexto), contexto, ofertasEn(lineas));
}

/** The order with an offer, or with one more of a combo or kit; null when it earns nothing by it. */
export function agregarOferta(
  lineas: Lineas,
  id: string,
  contexto: ContextoComposicion,
): LineaPedido[] | null {
  const intento = probarOferta(lineas, id, contexto);
  return "lineas" in intento ? intento.lineas : null;
}

/** What becomes of the order with an offer. One that goes only in place of others (`enLugarDe`) isn't added. */
export function probarOferta(
  lineas: Lineas,
  id: string,
  contexto: ContextoComposicion,
): { lineas: LineaPedido[] } | { enLugarDe: string[] } {
  const grupo = lineas.findIndex((linea) => esAgrupada(linea) && ofertaDeGrupo(linea) === id);
  const conUnoMas = lineas.map((linea, i) =>
    i === grupo ? { ...linea, unidades: linea.unidades + 1 } : linea,
  );
  const puestas = ofertasEn(lineas);
  const elegidas = [...contexto.elegidas, ...puestas, id];
  const resultado = aplicarOfertasAlPedido(conUnoMas, elegidas, contexto.ofertas, contexto);
  const salen = resultado.excluidas.filter((una) => una !== id && puestas.includes(una));
  if (salen.length > 0) return { enLugarDe: salen };
  if (resultado.excluidas.includes(id)) return { enLugarDe: puestas };
  const sirve = ofertasEn(resultado.lineas).includes(id) && resultado.excedidas.length === 0;
  return sirve ? { lineas: resultado.lineas } : { enLugarDe: [] };
}

export function quitarOferta(lineas: Lineas, id: string, contexto: ContextoComposicion): LineaPedido[] {
  const propias = lineas
    .filter((linea) => ofertaDeGrupo(linea) !== id || (!linea.esBonificacion && !esAgrupada(linea)))
    .map((linea) => (linea.oferta_aplicada_id === id ? sinDescuentoDeOferta(linea) : linea));
  const elegidas = contexto.elegidas.filter((una) => una !== id);
  return conOfertas(propias, { ...contexto, elegidas });
}

/** A combo stays that of its own offer, and gets its price from it. */
function sinDescuentoDeOferta(linea: LineaPedido): LineaPedido {
  if (esAgrupada(linea)) return { ...linea, oferta_aplicada_id: ofertaDeGrupo(linea) };
  return conSubtotal(reiniciarLineaOferta(linea));
}

export function ofertasEn(lineas: Lineas): string[] {
  return [...new Set(lineas.flatMap(ofertasDeLinea))];
}

export function totalDeLineas(lineas: Lineas): number {
  return sumarPesos(lineas.map(({ subtotal }) => aNumero(subtotal)));
}

/**
 * The lines with the offers that were chosen. As long as no list has come, an order keeps the offers that aren't known
 * here: the engine would take them for some that have ended. One that is missing in the list was deleted, and takes with
 * it what it gave, but for an order that was sold under it.
 */
function conOfertas(
  lineas: Lineas,
  contexto: ContextoComposicion,
  tenia: readonly string[] = ofertasEn(lineas),
): LineaPedido[] {
  const { ofertas, elegidas, acuerdo } = contexto;
  const conocidas = new Set(
    [...ofertas, ...(acuerdo?.ofertas ?? []).map(({ oferta }) => oferta)].map(({ id }) => aTexto(id).trim()),
  );
  const acordadas = ofertasEn(acuerdo?.lineas ?? []);
  const desconocidas = ofertasEn(lineas).filter((id) => !conocidas.has(id));
  if (ofertas.length === 0 && desconocidas.length > 0) return [...lineas];
  const borrada = desconocidas.find((id) => !acordadas.includes(id));
  if (borrada) return quitarOferta(lineas, borrada, contexto);
  const todas = [...elegidas, ...tenia];
  if (todas.length === 0) return [...lineas];
  return aplicarOfertasAlPedido(lineas, todas, ofertas, contexto).lineas;
}

/** The same order on another day: with the offers that hold then. */
export function ponerOfertas(lineas: Lineas, contexto: ContextoComposicion): LineaPedido[] {
  return conOfertas(lineas, contexto);
}

/** The prices of another client, of another list, or of packagings that have changed. What was agreed stays. */
export function repreciar(lineas: Lineas, contexto: ContextoComposicion): LineaPedido[] {
  const conPrecios = lineas.map((linea) => alPrecioDeHoy(linea, contexto));
  return conOfertas(comoSeAcordo(conPrecios, { ...contexto, puedeEditarPrecios: false }), contexto);
}
