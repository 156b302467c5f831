/** What the counter decides of a product for itself. Collection `pos_catalogo`. */
export type ProductoPos = {
  /** The SKU, URI-encoded. */
  id: string;
  sku: string;
  /** The least units in one sale. */
  minimo: number;
  activo: boolean;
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

export const MINIMO_POS = { menor: 0.001, mayor: 1_000_000 };
