import { aNumero, redondearUnidades } from "../../numero";
import { claseDeLinea, presentacionDe } from "../../pedidos/lineas";
import type { LineaPedido } from "../../pedidos/pedido";
import { claveSku, type Producto } from "../../productos/producto";
import { esRegistro } from "../../registro";
import { aTexto, primerPresente, primerTexto } from "../../texto";
import { recordarPorLista } from "../memoria";
import { toMoneyNumber } from "../numeros";

/** What the lines of orders of all ages count. A line says itself what it cost; only where it doesn't, price × units. */

/** What nobody can read among the lines of an old order is left out: the others count. */
export function lineasDe({ items }: { items?: unknown }): readonly LineaPedido[] {
  if (!Array.isArray(items)) return [];
  const lineas: readonly LineaPedido[] = items;
  return lineas.every(esRegistro) ? lineas : lineas.filter(esRegistro);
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

/** What a line sold. Goods that came back are taken off again. */
export function lineAmount(linea: Partial<LineaPedido>): LineAmount {
  let units = toMoneyNumber(linea.qty ?? linea.unidades ?? primerPresente(linea, OTRAS_UNIDADES));
  const precio = toMoneyNumber(linea.precio ?? primerPresente(linea, OTROS_PRECIOS));
  const guardado: unknown = linea.subtotal ?? primerPresente(linea, OTROS_IMPORTES) ?? "";
  const amount = guardado === "" ? precio * units : toMoneyNumber(guardado);
  if (units === 0 && amount > 0) units = unidadesPorImporte(amount, precio);
  const sku = claveSku(linea.sku) || SIN_SKU;
  // Older returns carry no label, only an amount below zero.
  const vuelve = claseDeLinea(linea) === "devolucion" || amount < 0;
  return vuelve ? { sku, units: -Math.abs(units), amount: -Math.abs(amount) } : { sku, units, amount };
}

/** Stands for the product of a line that names none. */
export const SIN_SKU = "UNKNOWN";

/** Lines that hold only their amount still stand for units. */
function unidadesPorImporte(importe: number, precio: number): number {
  return precio > 0 ? Math.round((importe / precio) * 100) / 100 : 1;
}

const CAMPOS_COSTO = ["costoContableSnapshot", "costo"];

/**
 * What the goods of a line cost the company, as when they were sold. What came back costs nothing: it is taken off
 * again, also what came back in an exchange. `costoDe` tells what the line doesn't know.
 */
export function lineCost(
  linea: Partial<LineaPedido>,
  { sku, units }: Pick<LineAmount, "sku" | "units">,
  costoDe: (sku: string) => number,
): number {
  const propio = CAMPOS_COSTO.map((campo) => toMoneyNumber(primerPresente(linea, [campo]))).find(
    (costo) => costo > 0,
  );
  const { cambioRecibido: recibido } = linea;
  const costo = units * (propio ?? costoDe(sku));
  if (!recibido || claseDeLinea(linea) !== "cambio") return costo;
  const deRecibido = aNumero(recibido.costoContableSnapshot) || costoDe(claveSku(recibido.sku));
  return costo - aNumero(recibido.unidades) * deRecibido;
}

const costos = recordarPorLista((producto: object) => {
  const precios = primerPresente(producto, ["precios"]);
  const lista = esRegistro(precios) && esRegistro(precios.lista1) ? precios.lista1 : {};
  return aNumero(primerPresente(producto, ["costo"])) || aNumero(lista.costo);
});

/** What a unit costs the company today: its own cost, else that of the first price list. */
export function costoDeProducto(producto: object | undefined): number {
  return producto ? costos(producto) : 0;
}

/** A product as people call it; `escrito` is how an order names it. */
export function nombreDeProducto(producto: object | undefined, escrito = ""): string {
  return primerTexto(producto, ["nombre", "descripcion"]) || escrito;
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

/** How a product is packed, by what a line or a point notes of it. */
export function presentacionAnotada(registro: object): string {
  return presentacionDe(registro, ["presentacion", "presentation", "unidad"]);
}

/** The same, else by the catalogue. */
export function presentacionConocida(linea: object, producto: Producto | undefined): string {
  return presentacionAnotada(linea) || primerTexto(producto, ["presentacion", "unidad"]);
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
  return Math.ceil(redondearUnidades(cajas));
}
