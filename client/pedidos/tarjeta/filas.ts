/*
 * Prepares order lines for display, so that the components only have to draw them. The host's data
 * and callbacks travel in a context that useMesa reads, and verFila combines one line with that
 * catalogue, those offers and those rights into a flat row. Signs, names and missing values are
 * settled there. A row keeps the line's original position, since edits and removals are addressed
 * by it.
 */
import { createContext, useContext } from "react";
import { cents, formatCop } from "#domain/dinero";
import { sePesa } from "#domain/inventario/existencias";
import { aNumero } from "#domain/numero";
import {
  type ControlesDeLinea,
  controlesDeLinea,
  type DerechosDeFactura,
  type FilaDeFactura,
  type InsigniaDeLinea,
  insigniasDeLinea,
  type LineaDeFactura,
} from "#domain/pedidos/filasFactura";
import { claseDeLinea, esKit, presentacionDe } from "#domain/pedidos/lineas";
import { compararTextos, plegarCodigo } from "#domain/texto";
import type { ProductoDeCatalogo } from "../buscador/catalogo";
import type { CampoDeLinea, OfertaDePedido } from "./propiedades";

/** What all rows of an order share. */
export interface MesaDeLineas {
  derechos: DerechosDeFactura;
  /** The office may take units off an invoice. */
  esOficina: boolean;
  porSku: ReadonlyMap<string, ProductoDeCatalogo>;
  ofertas: readonly OfertaDePedido[];
  empaques: readonly string[];
  /**
   * Undefined where the host takes no changes to lines; the fields then call nothing, and the
   * packaging is shown as text.
   */
  cambiar: ((posicion: number, campo: CampoDeLinea, valor: number | string) => void) | undefined;
  quitar: (posicion: number) => void;
}

export const MesaContext = createContext<MesaDeLineas | null>(null);

export function useMesa(): MesaDeLineas {
  const mesa = useContext(MesaContext);
  // The context starts as null, so a line drawn outside its provider fails at once and not later
  // on a missing property.
  if (!mesa) throw new Error("A line is shown on an order.");
  return mesa;
}

interface OfertaEnLinea {
  nombre: string;
  detalle: string;
  unitario: string;
}

/** A row as it is read, whatever the width of the screen. */
export interface FilaVista {
  linea: LineaDeFactura;
  /**
   * The line's place in the order, not among the rows as drawn. The calls to cambiar pass it back,
   * so a sorted or grouped display must not renumber it.
   */
  posicion: number;
  controles: ControlesDeLinea;
  insignias: InsigniaDeLinea[];
  esDevolucion: boolean;
  esVuelta: boolean;
  esKit: boolean;
  /**
   * Keeps its sign on a sale only: -3 on a sale reads -3, on a return or an exchange it reads 3.
   */
  unidades: number;
  /** Whoever types "1.250" means a kilo and a quarter. */
  sePesa: boolean;
  precio: number;
  presentacion: string;
  empaque: string;
  componentes: readonly { clave: string; texto: string }[];
  oferta: OfertaEnLinea | null;
  tituloDeQuitar: string;
}

export function verFila(
  { linea, indiceOriginal }: FilaDeFactura,
  { derechos, porSku, ofertas }: MesaDeLineas,
  { ancha }: { ancha: boolean },
): FilaVista {
  const clase = claseDeLinea(linea);
  const producto = porSku.get(linea.sku);
  // The offer may no longer be in the list. It is then undefined, and the names and labels below
  // have fallbacks for that.
  const deOferta = ofertas.find(({ id }) => id === linea.oferta_aplicada_id);
  const conjunto = esKit(linea);
  const { componentes = [] } = linea;
  // A kit is judged by its components, any other line by its own product. One that the catalogue
  // doesn't hold is undefined and doesn't count as withdrawn; only an explicit activo of false
  // does.
  const vendidos = conjunto ? componentes.map(({ sku }) => porSku.get(sku)) : [producto];
  return {
    linea,
    posicion: indiceOriginal,
    controles: controlesDeLinea(linea, derechos),
    insignias: insigniasDeLinea(linea, {
      etiquetaDeOferta: deOferta?.etiqueta ?? "",
      siempreVueltas: ancha,
      // What was sold is history; what is still being put together has to be changed.
      yaNoSeVende:
        !derechos.bloqueada && clase !== "devolucion" && vendidos.some((uno) => uno?.activo === false),
    }),
    esDevolucion: clase === "devolucion",
    esVuelta: clase !== "venta",
    esKit: conjunto,
    unidades: clase === "venta" ? aNumero(linea.unidades) : Math.abs(aNumero(linea.unidades)),
    sePesa: sePesa(producto ?? {}),
    // Of what was paid with a reward a unit may have cost fractions of a cent.
    precio: cents(Math.abs(aNumero(linea.precio))),
    presentacion: conjunto ? "" : presentacionDe(linea) || presentacionDe(producto) || "-",
    empaque: conjunto ? "" : empaqueALaVista(linea.empaque || producto?.empaque),
    componentes: componentesDe(linea),
    oferta: ofertaDe(linea, deOferta),
    tituloDeQuitar: tituloDeQuitar(linea, clase === "cambio"),
  };
}

function componentesDe({ componentes = [] }: LineaDeFactura): { clave: string; texto: string }[] {
  // The first map makes a new array, so sorting leaves the line's own components in their order.
  // The count is qty, or cantidad where that is missing, and 0 becomes 1: a qty of 2 reads "2 x"
  // and the name.
  return componentes
    .map(({ nombre, sku, qty, cantidad }) => ({
      nombre: nombre || sku || "Producto",
      cuantos: aNumero(qty ?? cantidad) || 1,
      clave: sku,
    }))
    .sort((a, b) => compararTextos(a.nombre, b.nombre))
    .map(({ nombre, cuantos, clave }) => ({ clave, texto: `${cuantos} x ${nombre}` }));
}

function ofertaDe(linea: LineaDeFactura, deOferta: OfertaDePedido | undefined): OfertaEnLinea | null {
  if (!linea.oferta_aplicada_id || linea.esBonificacion) return null;
  // The order matters: descuento_oferta takes descuento as its default, so that has to be read
  // first.
  const { descuento = 0, descuento_oferta = descuento, oferta_detalle, precio_unitario_final } = linea;
  // Without a stored final price the unit price comes from the discount: 10000 at 15 percent gives
  // 10000 × 0.85 = 8500.
  return {
    nombre: linea.oferta_nombre || deOferta?.nombre || "Beneficio comercial",
    detalle: oferta_detalle || `${descuento_oferta}% de descuento`,
    unitario: formatCop(precio_unitario_final ?? linea.precio * (1 - descuento / 100)),
  };
}

function tituloDeQuitar({ bloqueado }: LineaDeFactura, esCambio: boolean): string {
  // A blocked line gets this title even if it belongs to an exchange, because the test comes
  // first.
  if (bloqueado) return "Línea bloqueada (bonificación)";
  return esCambio ? "Quitar el cambio completo" : "Quitar línea";
}

/** Older lines have it in capitals. */
function empaqueALaVista(empaque = ""): string {
  // A line without packaging counts as a unit too. Other names pass through as they are written.
  return ["", "UNIDAD"].includes(plegarCodigo(empaque)) ? "Unidad" : empaque;
}

/** The choices of a line's packaging, with the one that it has under whatever spelling. */
export function opcionesDeEmpaque(
  empaques: readonly string[],
  actual: string,
): { opciones: string[]; elegido: string } {
  // "Unidad" is put first and taken out of the configured list, so it appears exactly once.
  const opciones = ["Unidad", ...empaques.filter((nombre) => plegarCodigo(nombre) !== "UNIDAD")];
  const elegido = opciones.find((nombre) => plegarCodigo(nombre) === plegarCodigo(actual));
  // Packaging that is no longer configured is added at the end, so the select can still show it:
  // with "Unidad" and "Caja" to choose from, a line in "Bulto" gets all three.
  return elegido ? { opciones, elegido } : { opciones: [...opciones, actual], elegido: actual };
}
