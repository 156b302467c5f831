import { cents, enCentavos } from "../dinero";
import { aNumero, redondearUnidades } from "../numero";
import { claveSku } from "../productos/producto";
import { plegarCodigo, primerTexto } from "../texto";
import type { LineaPedido } from "./pedido";

const EMPAQUES_OBSEQUIO = ["OBSEQUIO", "OBSEQUIOS", "BONIFICADO", "BONIFICADOS", "BONIFICACION"];

/** The packagings under which a product is given away. */
export function esEmpaqueObsequio(empaque: unknown): boolean {
  return EMPAQUES_OBSEQUIO.includes(plegarCodigo(empaque));
}

export const CLASES_DE_LINEA = ["venta", "devolucion", "cambio"] as const;

export type ClaseDeLinea = (typeof CLASES_DE_LINEA)[number];

/** What tells the kind of a line. */
export interface ConClase {
  clase?: unknown;
  tag?: unknown;
  tag_base?: unknown;
  oferta_aplicada_id?: unknown;
}

/** A line's own label. That of an offer says nothing of the line: offers may be called "Cambio de temporada". */
export function etiquetaPropia({ tag, tag_base: propia, oferta_aplicada_id: oferta }: ConClase): unknown {
  return propia || (oferta ? "" : tag);
}

/** Whether a line sells, takes back or exchanges. Older ones don't say it: their label does, as a person wrote it. */
export function claseDeLinea(linea: ConClase): ClaseDeLinea {
  const dicha = CLASES_DE_LINEA.find((una) => una === linea.clase);
  if (dicha) return dicha;
  const etiqueta = plegarCodigo(etiquetaPropia(linea));
  // An exchange that mentions a return is a return.
  if (etiqueta.includes("DEVOLUCION")) return "devolucion";
  return etiqueta.includes("CAMBIO") ? "cambio" : "venta";
}

/** Whether nothing is paid for a line, by whoever's will. `importe` is what it costs in all. */
export function esRegalada({ esBonificacion }: { esBonificacion?: unknown }, importe: number): boolean {
  return esBonificacion === true || importe === 0;
}

/** A combo or kit: one line that holds several products. */
export function esKit(linea: { componentes?: unknown }): boolean {
  return Array.isArray(linea.componentes) && linea.componentes.length > 0;
}

/** A product that a person gives away; what an offer grants is a bonus, not a gift. */
export function isGiftLine(
  linea: ConClase & Pick<LineaPedido, "esBonificacion" | "componentes" | "empaque">,
): boolean {
  return (
    linea.esBonificacion !== true &&
    !esKit(linea) &&
    claseDeLinea(linea) === "venta" &&
    esEmpaqueObsequio(linea.empaque)
  );
}

/**
 * Whether nothing is paid for a line although nobody has decided to give it away: its price is missing, or was emptied, or
 * the client has no price list.
 */
export function faltaPrecio(linea: LineaPedido): boolean {
  const seVende = claseDeLinea(linea) === "venta" && linea.esBonificacion !== true && !esKit(linea);
  return seVende && !esEmpaqueObsequio(linea.empaque) && enCentavos(linea.precio) === 0;
}

/** What is wrong with it, and what whoever reads it can do. */
export function motivoSinPrecio(
  nombre: string,
  { puedeEditarPrecios }: { puedeEditarPrecios: boolean },
): string {
  return puedeEditarPrecios
    ? `"${nombre}" no tiene precio. Escríbelo en su línea; si es un regalo, elige el empaque Obsequio.`
    : `"${nombre}" no tiene precio para este cliente. Pide a la oficina que se lo ponga.`;
}

/** Only what is sold has a price and a quantity of its own: no gifts, returns or exchanges. */
export function seCorrige(linea: LineaPedido): boolean {
  const vendida = claseDeLinea(linea) === "venta" && linea.unidades > 0;
  return vendida && !isGiftLine(linea) && !esRegalada(linea, linea.subtotal) && diceSuPrecio(linea);
}

/** The price of an older kit stands in its subtotal alone. */
function diceSuPrecio(linea: LineaPedido): boolean {
  return !esKit(linea) || esCasiLoMismo(valorPorPrecio(linea), linea.subtotal);
}

/** What the units of a line cost by its price and discount. Not rounded. */
export function valorPorPrecio({
  precio,
  unidades,
  descuento,
}: Pick<LineaPedido, "precio" | "unidades" | "descuento">): number {
  return precio * unidades * (1 - aNumero(descuento) / 100);
}

/** Lines whose price was shared out to the cent may be one cent off. */
export function esCasiLoMismo(uno: number, otro: number): boolean {
  return Math.abs(uno - otro) < 0.011;
}

/** Whether something is given back, and nothing sold or exchanged: that may also be done by a client who buys no more. */
export function soloDevuelve(lineas: readonly ConClase[]): boolean {
  return lineas.length > 0 && lineas.every((linea) => claseDeLinea(linea) === "devolucion");
}

/** Older returns carry no label, only an amount below zero. */
function isReturnOrExchangeLine(linea: ConClase & { subtotal?: unknown }): boolean {
  return claseDeLinea(linea) !== "venta" || aNumero(linea.subtotal) < 0;
}

/** An invoice shows sales first, then returns and exchanges; `indiceOriginal` leads back to the stored line. */
export function orderInvoiceLinesWithIndex<Linea extends ConClase & { subtotal?: unknown }>(
  lineas: readonly Linea[],
): { linea: Linea; indiceOriginal: number }[] {
  const conIndice = lineas.map((linea, indiceOriginal) => ({ linea, indiceOriginal }));
  return [
    ...conIndice.filter(({ linea }) => !isReturnOrExchangeLine(linea)),
    ...conIndice.filter(({ linea }) => isReturnOrExchangeLine(linea)),
  ];
}

export function orderInvoiceLines<Linea extends ConClase & { subtotal?: unknown }>(
  lineas: readonly Linea[],
): Linea[] {
  return orderInvoiceLinesWithIndex(lineas).map(({ linea }) => linea);
}

/** How a product is packed, as a line or the catalogue says it; empty where nobody has: orders keep a dash then. */
export function presentacionDe(
  registro: object | undefined,
  campos: readonly string[] = ["presentacion", "pres"],
): string {
  const dicha = primerTexto(registro, campos);
  return dicha === "-" ? "" : dicha;
}

/** A line of any age with every field that the office's editor shows; whatever else it holds stays. */
export function lineaCompleta(linea: LineaPedido): LineaPedido {
  return {
    ...linea,
    qty: linea.unidades,
    descuento: linea.descuento ?? 0,
    tag: linea.tag ?? "",
    empaque: linea.empaque || "UNIDAD",
    presentacion: primerTexto(linea, ["presentacion", "pres"]),
  };
}

/** For whoever loads an order: where a product lies that doesn't lie with the rest. Empty for all others. */
export function deOtraBodega({ bodegaSalida, bodegaSalidaNombre }: Partial<LineaPedido>): string {
  return bodegaSalida ? `Sale de: ${bodegaSalidaNombre || bodegaSalida}` : "";
}

/** A line of so many units: with its share of the amount, and of what comes back for it. */
export function conUnidades(linea: LineaPedido, unidades: number): LineaPedido {
  const parte = unidades / linea.unidades;
  const { cambioRecibido } = linea;
  return {
    ...linea,
    unidades,
    qty: unidades,
    subtotal: cents(linea.subtotal * parte),
    ...(cambioRecibido && {
      cambioRecibido: { ...cambioRecibido, unidades: redondearUnidades(cambioRecibido.unidades * parte) },
    }),
  };
}

/** The products that a list of lines sells or takes back. */
export function skusOfOrderLines(
  lineas: readonly { sku?: unknown; cambioRecibido?: { sku?: unknown } | null }[],
): string[] {
  return lineas
    .flatMap((linea) => (linea.cambioRecibido ? [linea.sku, linea.cambioRecibido.sku] : [linea.sku]))
    .map(claveSku);
}

/** How much less goods cost than their prices say, by whatever was taken off; for lines that are sold, not returned. */
export function descuentoDeLineas(
  lineas: readonly { precio: number; unidades: number; subtotal: number }[],
): number {
  return lineas.reduce(
    (suma, { precio, unidades, subtotal }) => suma + Math.abs(precio) * Math.abs(unidades) - subtotal,
    0,
  );
}
