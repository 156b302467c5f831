import { createContext, useContext, useMemo } from "react";
import type { Producto } from "#domain/productos/producto";

export type ProductoElegible = Producto & { sku: string; nombre: string };

/** The products that the fields of a form offer to choose from. */
export const CatalogoElegible = createContext<readonly ProductoElegible[]>([]);

/** The name of a product by its SKU; the SKU itself for one that there is no more. */
export function useNombreDeProducto(): (sku: string) => string {
  const catalogo = useContext(CatalogoElegible);
  const nombres = useMemo(() => new Map(catalogo.map(({ sku, nombre }) => [sku, nombre])), [catalogo]);
  return (sku) => nombres.get(sku) ?? sku;
}
