import { DIA_MS } from "../tiempo";
import type { Producto } from "./producto";

type Precios = Producto["precios"];

/**
 * What a product cost until lately, the latest last. Collection `productos_precios`, under the product's id: devices load
 * the products, and have no use for this.
 */
export type PreciosAnteriores = {
  cambios: { hasta: number; precios: NonNullable<Precios> }[];
};

/** So long a sale may be on its way that was agreed where there is no signal. */
export const VENTA_EN_CAMINO_MS = 2 * DIA_MS;

/** With the prices that hold no longer from `ahora` on. */
export function conPreciosAnteriores(
  { cambios }: PreciosAnteriores,
  precios: Precios = {},
  ahora: number,
): PreciosAnteriores {
  const recientes = cambios.filter(({ hasta }) => hasta > ahora - VENTA_EN_CAMINO_MS);
  return { cambios: [...recientes, { hasta: ahora, precios }] };
}

/** A product at the prices that it had at that moment. */
export function productoEn<Conocido extends Producto>(
  producto: Conocido,
  { cambios }: PreciosAnteriores,
  momento: number,
): Conocido {
  const siguiente = cambios.find(({ hasta }) => hasta > momento);
  return siguiente ? { ...producto, precios: siguiente.precios } : producto;
}
