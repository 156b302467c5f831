import { aNumero } from "../numero";
import { claveSku } from "../productos/producto";
import { plegarCodigo, primerTexto } from "../texto";
import type { LineaPedido } from "./pedido";

const EMPAQUES_OBSEQUIO = ["OBSEQUIO", "OBSEQUIOS", "BONIFICADO", "BONIFICADOS", "BONIFICACION"];

/** The packagings under which a product is given away. */
export function esEmpaqueObsequio(empaque: unknown): boolean {
  return EMPAQUES_OBSEQUIO.includes(plegarCodigo(empaque));
}

/** What a line's label says it is. An exchange that mentions a return is a return. */
export function claseDeLinea(linea: { tag?: unknown }): "venta" | "devolucion" | "cambio" {
  const tag = plegarCodigo(linea.tag);
  if (tag.includes("DEVOLUCION")) return "devolucion";
  return tag.includes("CAMBIO") ? "cambio" : "venta";
}

export function esKit(linea: { componentes?: unknown }): boolean {
  return Array.isArray(linea.componentes) && linea.componentes.length > 0;
}

/** A product that a person gives away; what an offer grants is a bonus, not a gift. */
export function isGiftLine(
  linea: Pick<LineaPedido, "esBonificacion" | "componentes" | "tag" | "empaque">,
): boolean {
  return (
    linea.esBonificacion !== true &&
    !esKit(linea) &&
    claseDeLinea(linea) === "venta" &&
    esEmpaqueObsequio(linea.empaque)
  );
}

/** Older returns carry no label, only an amount below zero. */
export function isReturnOrExchangeLine(linea: { tag?: unknown; subtotal?: unknown }): boolean {
  return claseDeLinea(linea) !== "venta" || aNumero(linea.subtotal) < 0;
}

/** An invoice shows sales first, then returns and exchanges; `indiceOriginal` leads back to the stored line. */
export function orderInvoiceLinesWithIndex<Linea extends { tag?: unknown; subtotal?: unknown }>(
  lineas: readonly Linea[],
): { linea: Linea; indiceOriginal: number }[] {
  const conIndice = lineas.map((linea, indiceOriginal) => ({ linea, indiceOriginal }));
  return [
    ...conIndice.filter(({ linea }) => !isReturnOrExchangeLine(linea)),
    ...conIndice.filter(({ linea }) => isReturnOrExchangeLine(linea)),
  ];
}

export function orderInvoiceLines<Linea extends { tag?: unknown; subtotal?: unknown }>(
  lineas: readonly Linea[],
): Linea[] {
  return orderInvoiceLinesWithIndex(lineas).map(({ linea }) => linea);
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

/** The products that a list of lines sells or takes back. */
export function skusOfOrderLines(
  lineas: readonly { sku?: unknown; cambioRecibido?: { sku?: unknown } | null }[],
): string[] {
  return lineas
    .flatMap((linea) => (linea.cambioRecibido ? [linea.sku, linea.cambioRecibido.sku] : [linea.sku]))
    .map(claveSku);
}
