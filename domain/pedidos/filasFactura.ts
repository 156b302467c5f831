import { cents } from "../dinero";
import { aNumero, contar } from "../numero";
import { aTexto, enMayusculas, plegar, primerPresente } from "../texto";
import { claseDeLinea, esKit, etiquetaPropia, isGiftLine, orderInvoiceLinesWithIndex } from "./lineas";
import type { LineaPedido } from "./pedido";

/** How an invoice on the screen shows its lines: one row for each, but two for an exchange. */

/** A line with what the delivery made of it. */
export type LineaDeFactura = LineaPedido & {
  entregaTag?: string;
  cantidadSolicitada?: number;
  cantidad?: number;
  cantidadEntregada?: number;
  /** Of an exchange: what is handed over, or what is taken back. */
  cambioRol?: "entregar" | "recoger";
};

export interface FilaDeFactura {
  linea: LineaDeFactura;
  /** The place of the line among those of the order, which is what changes are made by. */
  indiceOriginal: number;
}

/** Sales first, then returns, then what exchanges hand over; what they take back stands apart. */
export function filasDeFactura(lineas: readonly LineaDeFactura[]): {
  filas: FilaDeFactura[];
  porRecoger: FilaDeFactura[];
} {
  const todas = orderInvoiceLinesWithIndex(lineas);
  const esCambio = ({ linea }: FilaDeFactura) => claseDeLinea(linea) === "cambio";
  const cambios = todas.filter(esCambio);
  const sinCosto = { precio: 0, subtotal: 0 };
  return {
    filas: [
      ...todas.filter((fila) => !esCambio(fila)),
      ...cambios.map(({ linea, indiceOriginal }) => ({
        linea: { ...linea, ...sinCosto, cambioRol: "entregar" as const, tag: "Cambio · Entregar" },
        indiceOriginal,
      })),
    ],
    porRecoger: cambios.flatMap(({ linea, indiceOriginal }) => {
      const { cambioRecibido: recibido } = linea;
      if (!recibido) return [];
      const { sku, nombre = "", presentacion = "", unidades } = recibido;
      const recogida = { ...linea, ...sinCosto, cambioRol: "recoger" as const };
      return [{ linea: { ...recogida, sku, nombre, presentacion, unidades }, indiceOriginal }];
    }),
  };
}

export type EstadoEntregaLinea = "PARCIAL" | "NO RECIBIDO";

/** What the client took of a line, when it was less than all of it. */
export function estadoEntregaDeLinea(linea: LineaDeFactura): EstadoEntregaLinea | null {
  const anotado = enMayusculas(linea.entregaTag);
  if (anotado === "PARCIAL" || anotado === "NO RECIBIDO") return anotado;
  // Older records have null where nothing was delivered.
  const cantidadEntregada: unknown = linea.cantidadEntregada;
  const pedidas = aNumero(primerPresente(linea, ["cantidadSolicitada", "cantidad", "qty", "unidades"]));
  const entregadas = cantidadEntregada === null ? 0 : aNumero(cantidadEntregada, Number.NaN);
  if (pedidas > 0 && !Number.isNaN(entregadas)) {
    if (entregadas <= 0) return "NO RECIBIDO";
    if (entregadas < pedidas) return "PARCIAL";
  }
  // Of what comes back the label tells why.
  if (claseDeLinea(linea) !== "venta") return null;
  const tag = aTexto(etiquetaPropia(linea)).toLowerCase();
  if (tag.includes("no recibido")) return "NO RECIBIDO";
  return tag.includes("parcial") ? "PARCIAL" : null;
}

export interface InsigniaDeLinea {
  texto: string;
  tono:
    | "bonificacion"
    | "bloqueada"
    | "oferta"
    | "vuelta"
    | "entregar"
    | "parcial"
    | "no-recibida"
    | "apagada";
}

const DE_OFERTA = ["oferta", "descuento", "combo", "sugerido", "obsequio"];

/** What stands before the name of a line: why it is there, and what became of it. */
export function insigniasDeLinea(
  linea: LineaDeFactura,
  {
    etiquetaDeOferta = "",
    siempreVueltas = false,
    yaNoSeVende = false,
  }: { etiquetaDeOferta?: string; siempreVueltas?: boolean; yaNoSeVende?: boolean },
): InsigniaDeLinea[] {
  const { esBonificacion = false, bloqueado = false, oferta_aplicada_id: oferta, cambioRol } = linea;
  const texto = aTexto(linea.tag).trim();
  const insignias: InsigniaDeLinea[] = [];
  const plegado = plegar(texto);
  const esVuelta = claseDeLinea(linea) !== "venta";
  const esDeOferta = DE_OFERTA.some((palabra) => plegado.includes(palabra));
  const libre = !oferta && !bloqueado && !esBonificacion;
  if ((esVuelta || esDeOferta) && (libre || (esVuelta && siempreVueltas))) {
    const deVuelta = cambioRol === "entregar" ? "entregar" : "vuelta";
    insignias.push({ texto, tono: esDeOferta ? "oferta" : deVuelta });
  }
  if (esBonificacion) {
    insignias.push({ texto: `🎁 ${texto || etiquetaDeOferta || "BONIFICACIÓN"}`, tono: "bonificacion" });
  } else if (bloqueado && texto !== "") {
    insignias.push({ texto, tono: "bloqueada" });
  }
  if (yaNoSeVende) insignias.push({ texto: "YA NO SE VENDE", tono: "apagada" });
  const entrega = estadoEntregaDeLinea(linea);
  if (entrega) insignias.push({ texto: entrega, tono: entrega === "PARCIAL" ? "parcial" : "no-recibida" });
  // The line itself shows what was ordered until the office approves the rest.
  const entregadas = aNumero(linea.cantidadEntregada);
  if (entrega === "PARCIAL" && entregadas > 0) {
    insignias.push({ texto: contar(entregadas, "ENTREGADA", "ENTREGADAS"), tono: "parcial" });
  }
  return insignias;
}

export interface DerechosDeFactura {
  /** The order is only to be read. */
  bloqueada: boolean;
  puedeEditarPrecio: boolean;
  puedeEditarDescuento: boolean;
}

/** What a person may change of a line. */
export interface ControlesDeLinea {
  unidades: boolean;
  descuento: boolean;
  precio: boolean;
  empaque: boolean;
  quitar: boolean;
}

export function controlesDeLinea(
  linea: LineaDeFactura,
  { bloqueada, puedeEditarPrecio, puedeEditarDescuento }: DerechosDeFactura,
): ControlesDeLinea {
  const libre = !bloqueada && linea.bloqueado !== true;
  const clase = claseDeLinea(linea);
  const tag = aTexto(etiquetaPropia(linea)).toLowerCase();
  const rotulada = ["oferta", "descuento", "obsequio"].some((palabra) => tag.includes(palabra));
  const unidades = libre && clase === "venta" && !esKit(linea);
  return {
    unidades,
    empaque: unidades,
    descuento: unidades && !rotulada && puedeEditarDescuento,
    precio:
      libre && puedeEditarPrecio && clase !== "cambio" && !esKit(linea) && !rotulada && !isGiftLine(linea),
    quitar: libre && linea.cambioRol !== "recoger",
  };
}

/** What the lines of an invoice add up to, and what came off them. */
export interface SumasDeFactura {
  bruto: number;
  descuento: number;
  /** Below zero when something is given back. */
  devoluciones: number;
}

export function sumarFactura(lineas: readonly LineaPedido[]): SumasDeFactura {
  let bruto = 0;
  let neto = 0;
  let devoluciones = 0;
  for (const linea of lineas) {
    const clase = claseDeLinea(linea);
    const subtotal = aNumero(linea.subtotal);
    if (clase === "devolucion") devoluciones += subtotal;
    if (clase !== "venta") continue;
    neto += subtotal;
    bruto += esKit(linea) ? subtotal : aNumero(linea.unidades) * aNumero(linea.precio);
  }
  return { bruto: cents(bruto), descuento: cents(bruto - neto), devoluciones: cents(devoluciones) };
}
