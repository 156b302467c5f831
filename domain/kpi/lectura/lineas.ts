import { aNumero } from "../../numero";
import type { LineaPedido } from "../../pedidos/pedido";
import { claveSku, type Producto } from "../../productos/producto";
import { aTexto, primerPresente, primerTexto } from "../../texto";
import { recordarPorLista } from "../memoria";
import { toMoneyNumber } from "../numeros";

/** What the lines of orders of all ages count. A line says itself what it cost; only where it doesn't, price × units. */

export function lineQuantity(linea: object): number {
  return aNumero(primerPresente(linea, ["qty", "unidades"]));
}

export function lineSubtotal(linea: object): number {
  const subtotal = aNumero(primerPresente(linea, ["subtotal"]));
  return subtotal !== 0 ? subtotal : aNumero(primerPresente(linea, ["precio"])) * lineQuantity(linea);
}

/** Under these names older lines hold what newer ones call `qty` or `unidades`, `precio` and `subtotal`. */
const OTRAS_UNIDADES = ["cantidad", "cant", "cantidad_pedida", "quantity"];
const OTROS_PRECIOS = ["price", "valorUnitario", "unitPrice"];
const OTROS_IMPORTES = ["totalLinea", "total_linea", "valor_total", "importe", "total"];

export interface LineAmount {
  /** Upper case; "UNKNOWN" for a line without one. */
  sku: string;
  /** Below 0 for goods that came back, like the amount. */
  units: number;
  amount: number;
}

/** A line as the charts of products count it: a returned or rejected order takes back what it had sold. */
export function lineAmount(
  escrita: Partial<LineaPedido> | null | undefined,
  estadoDelPedido: unknown,
): LineAmount {
  const linea = escrita ?? {};
  let units = toMoneyNumber(linea.qty ?? linea.unidades ?? primerPresente(linea, OTRAS_UNIDADES));
  const precio = toMoneyNumber(linea.precio ?? primerPresente(linea, OTROS_PRECIOS));
  const guardado: unknown = linea.subtotal ?? primerPresente(linea, OTROS_IMPORTES) ?? "";
  const amount = guardado === "" ? precio * units : toMoneyNumber(guardado);
  if (units === 0 && amount > 0) units = unidadesPorImporte(amount, precio);
  const sku = claveSku(linea.sku || "unknown");
  return esPedidoQueVuelve(estadoDelPedido)
    ? { sku, units: -Math.abs(units), amount: -Math.abs(amount) }
    : { sku, units, amount };
}

/** Lines that hold only their amount still stand for units. */
function unidadesPorImporte(importe: number, precio: number): number {
  return precio > 0 ? Math.round((importe / precio) * 100) / 100 : 1;
}

export function esPedidoQueVuelve(estado: unknown): boolean {
  return estado === "DEVOLUCION" || estado === "RECHAZADO";
}

/** The product that a line's SKU means; of two with one SKU the first. */
export const productosPorSku = recordarPorLista((productos: readonly Producto[]) => {
  const porSku = new Map<string, Producto>();
  for (const producto of productos) {
    const sku = aTexto(producto.sku);
    if (!porSku.has(sku)) porSku.set(sku, producto);
  }
  return porSku;
});

/** The same for SKUs in upper case, as lines are counted. */
export const productosPorSkuPlegado = recordarPorLista((productos: readonly Producto[]) => {
  const porSku = new Map<string, Producto>();
  for (const producto of productos) {
    const sku = claveSku(producto.sku);
    if (!porSku.has(sku)) porSku.set(sku, producto);
  }
  return porSku;
});

const CAMPOS_CATEGORIA = ["categoria", "linea", "category"];
const categorias = recordarPorLista((producto: Producto) => primerTexto(producto, CAMPOS_CATEGORIA));

/** What a product belongs to in charts of categories. */
export function categoriaDe(producto: Producto | undefined, siFalta = "Sin Categoría"): string {
  return (producto && categorias(producto)) || siFalta;
}

/** How a product is packed, by its line, else by the catalogue. */
export function presentacionDe(linea: object, producto: Producto | undefined): string {
  return (
    primerTexto(linea, ["presentacion", "presentation", "unidad"]) ||
    primerTexto(producto, ["presentacion", "unidad"])
  );
}

/** Boxes that lines fill: units over the pack size that the presentation names ("Caja x 24"), rounded up in the end. */
export function countBoxes(lineas: readonly object[], productos: readonly Producto[]): number {
  const porSku = productosPorSku(productos);
  let cajas = 0;
  for (const linea of lineas) {
    const unidades = aNumero(primerPresente(linea, ["qty"])) || aNumero(primerPresente(linea, ["unidades"]));
    const producto = porSku.get(aTexto(primerPresente(linea, ["sku"])));
    const empaque = Number(/\d+/.exec(producto?.presentacion ?? "")?.[0] ?? 1);
    cajas += empaque > 1 ? unidades / empaque : unidades;
  }
  return Math.ceil(cajas);
}
