import { claveSku, type Producto, seVende } from "../productos/producto";
import type { RecompensaFidelizacion } from "./registros";

/** The products that a reward is for, where it is for nothing else. */
export function productosDeRecompensa({
  tipo,
  sku = "",
  alcance,
  skus = [],
  categorias = [],
}: RecompensaFidelizacion): string[] {
  if (tipo === "PRODUCTO") return [claveSku(sku)];
  return alcance === "PRODUCTOS" && categorias.length === 0 ? skus.map(claveSku) : [];
}

/**
 * Why a reward would be paid for in vain: no order could use it, since all that it is for was withdrawn. Empty while it is
 * good for something. `productos` holds those that exist, by SKU.
 */
export function porQueNoSirve(
  recompensa: RecompensaFidelizacion,
  productos: ReadonlyMap<string, Producto>,
): string {
  const suyos = productosDeRecompensa(recompensa);
  if (suyos.length === 0 || suyos.some((sku) => seVende(productos.get(sku) ?? {}))) return "";
  const nombres = suyos.map((sku) => `"${productos.get(sku)?.nombre || sku}"`).join(", ");
  return suyos.length === 1 ? `${nombres} ya no se vende.` : `${nombres} ya no se venden.`;
}
