import { aNumero, decimalesDe, redondearUnidades, sumaDe } from "../numero";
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

/**
 * Whether no more of a product is sold than there is. A record that says nothing is watched, and so is a product that
 * nobody knows.
 */
export function vigilaExistencias(producto: Pick<Producto, "validar_stock"> | undefined): boolean {
  return producto?.validar_stock !== false;
}

/**
 * Whether a product is sold by weight. No record says so, but its quantities do: what there is of it, in any warehouse, or the
 * least that is sold. Of all others "1.250" are a thousand and more.
 */
export function sePesa({
  stock_disponible: todas,
  stock_bodegas: enBodegas = {},
  min_pedido: minimo,
}: Pick<Producto, "stock_disponible" | "stock_bodegas" | "min_pedido">): boolean {
  return [todas, minimo, ...Object.values(enBodegas)].some((cantidad) => decimalesDe(aNumero(cantidad)) > 0);
}

function stockEnOtrasBodegas({ stock_en_bodegas, stock_bodegas }: Existencias): number {
  if (stock_en_bodegas !== undefined && stock_en_bodegas !== null) return aNumero(stock_en_bodegas);
  return sumarBodegas(stock_bodegas ?? {});
}

/** All that the warehouses besides the main one hold of a product. */
export function sumarBodegas(bodegas: { [bodegaId: string]: unknown }): number {
  const unidades = Object.values(bodegas).map((valor) => aNumero(valor));
  return redondearUnidades(sumaDe(unidades));
}

/** The warehouses that a product is assigned to. The office edits the list by hand: what is none counts as absent. */
export function bodegasAsignadas({ bodegas_asignadas: bodegas }: Existencias): readonly string[] {
  return Array.isArray(bodegas) ? bodegas : [BODEGA_PRINCIPAL];
}

/** Whether a product is carried by a warehouse, also while there is none of it there. */
export function isProductInWarehouse(producto: Existencias, bodegaId: string): boolean {
  if (bodegasAsignadas(producto).includes(bodegaId)) return true;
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
