import { aNumero, redondearUnidades } from "../numero";
import type { Producto } from "../productos/producto";
import { BODEGA_CONSOLIDADO, BODEGA_PRINCIPAL } from "./registros";

type Existencias = Pick<
  Producto,
  "stock_disponible" | "stock_bodegas" | "stock_en_bodegas" | "bodegas_asignadas"
>;

/** Stock of a product in a warehouse. The main one holds what the others don't. */
export function getWarehouseStock(producto: Existencias, bodegaId: string = BODEGA_PRINCIPAL): number {
  const total = aNumero(producto.stock_disponible);
  if (bodegaId === BODEGA_CONSOLIDADO) return total;
  if (bodegaId === BODEGA_PRINCIPAL) return redondearUnidades(total - stockEnOtrasBodegas(producto));
  return redondearUnidades(aNumero(producto.stock_bodegas?.[bodegaId]));
}

function stockEnOtrasBodegas({ stock_en_bodegas, stock_bodegas }: Existencias): number {
  if (stock_en_bodegas !== undefined && stock_en_bodegas !== null) return aNumero(stock_en_bodegas);
  return Object.values(stock_bodegas ?? {}).reduce((suma, unidades) => suma + aNumero(unidades), 0);
}

/** Whether a product is carried by a warehouse, also while there is none of it there. */
export function isProductInWarehouse(producto: Existencias, bodegaId: string): boolean {
  if ((producto.bodegas_asignadas ?? [BODEGA_PRINCIPAL]).includes(bodegaId)) return true;
  if (Object.hasOwn(producto.stock_bodegas ?? {}, bodegaId)) return true;
  return bodegaId === BODEGA_PRINCIPAL && getWarehouseStock(producto) !== 0;
}

/** The products of a warehouse, each with its stock there as the stock at hand. */
export function productsInWarehouse<Articulo extends Existencias>(
  productos: readonly Articulo[],
  bodegaId: string,
): Articulo[] {
  return productos
    .filter((producto) => isProductInWarehouse(producto, bodegaId))
    .map((producto) => {
      const existencia = getWarehouseStock(producto, bodegaId);
      return producto.stock_disponible === existencia
        ? producto
        : { ...producto, stock_disponible: existencia };
    });
}
