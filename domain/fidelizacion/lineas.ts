import { aNumero } from "../numero";
import type { ClaseDeLinea } from "../pedidos/lineas";
import { claveSku, type Producto } from "../productos/producto";

/** What the loyalty rules read of a line of an order, an invoice or a delivery. */
export interface LineaFidelizable {
  sku?: string;
  qty?: number;
  unidades?: number;
  cantidadEntregada?: number;
  precio?: number;
  subtotal?: number;
  clase?: ClaseDeLinea;
  tag?: string;
  tag_base?: string;
  esBonificacion?: boolean;
  oferta_aplicada_id?: string | null;
  /** The product's category when it was sold. */
  fidelizacionCategoria?: string;
}

export function skuDeLinea(linea: LineaFidelizable): string {
  return (linea.sku ?? "").trim();
}

export function unidadesDeLinea(linea: LineaFidelizable): number {
  return aNumero(linea.qty ?? linea.unidades ?? linea.cantidadEntregada);
}

export function valorDeLinea(linea: LineaFidelizable): number {
  const { subtotal } = linea;
  if (subtotal === undefined || subtotal === null) return unidadesDeLinea(linea) * aNumero(linea.precio);
  return aNumero(subtotal);
}

/** Rewards for categories need to know those of the lines, which an order under way doesn't say. */
export function conCategoria<Linea extends LineaFidelizable>(
  lineas: readonly Linea[],
  catalogo: readonly Producto[],
): Linea[] {
  const pedidas = new Set(lineas.map(({ sku }) => claveSku(sku)));
  const categorias = new Map(
    catalogo.flatMap(({ sku, categoria = "" }) =>
      pedidas.has(claveSku(sku)) ? [[claveSku(sku), categoria] as const] : [],
    ),
  );
  return lineas.map((linea) => ({
    ...linea,
    fidelizacionCategoria: categorias.get(claveSku(linea.sku)) ?? linea.fidelizacionCategoria ?? "",
  }));
}
