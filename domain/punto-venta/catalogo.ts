import { claveSku } from "../productos/producto";

/** What the counter decides of a product for itself. Collection `pos_catalogo`. */
export type ProductoPos = {
  /** The SKU, URI-encoded. */
  id: string;
  sku: string;
  /** The least units in one sale. */
  minimo: number;
  activo: boolean;
  /** When it was switched off last. */
  retiradoMs?: number;
  imagenUrl: string;
  revision: number;
};

export function idProductoPos(sku: string): string {
  return encodeURIComponent(sku);
}

/** A product that the counter has decided nothing of. */
export function productoPosNuevo(sku: string): ProductoPos {
  return { id: idProductoPos(sku), sku, minimo: 1, activo: true, imagenUrl: "", revision: 0 };
}

/**
 * What is decided of each product, by the key of its SKU. The code of a product may be written otherwise by now, or
 * have been so twice: then the one that was changed more often counts.
 */
export function ajustesPorSku<Ajuste extends ProductoPos>(
  ajustes: readonly Ajuste[],
): ReadonlyMap<string, Ajuste> {
  const ordenados = ajustes.toSorted(
    (uno, otro) => uno.revision - otro.revision || (uno.id < otro.id ? -1 : 1),
  );
  return new Map(ordenados.map((ajuste) => [claveSku(ajuste.sku), ajuste]));
}

export const MINIMO_POS = { menor: 0.001, mayor: 1_000_000 };
