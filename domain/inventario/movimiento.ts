import { aNumero, enCifras, redondearUnidades } from "../numero";
import type { Producto } from "../productos/producto";
import { RuleFailure } from "../ruleFailure";
import { getWarehouseStock, sumarBodegas, vigilaExistencias } from "./existencias";
import { BODEGA_PRINCIPAL } from "./registros";

export interface MovimientoStock {
  bodegaId: string;
  /** Above 0 goods come in, below 0 they leave. */
  unidades: number;
}

export type MovimientoDeProducto = MovimientoStock & { sku: string };

/** The stock fields of a product, as written after a movement. */
export type StockProducto = {
  stock_disponible: number;
  stock_bodegas?: { [bodegaId: string]: number };
  stock_en_bodegas?: number;
};

/**
 * The one step by which stock changes, for orders, deliveries, purchases and counter sales: the product's new stock
 * fields, and what its warehouse then holds, for the journal of movements.
 */
export function moverStock(
  producto: Producto,
  { bodegaId, unidades }: MovimientoStock,
): { stock: StockProducto; existencia: number } {
  const stock: StockProducto = {
    stock_disponible: redondearUnidades(aNumero(producto.stock_disponible) + unidades),
  };
  if (bodegaId !== BODEGA_PRINCIPAL) {
    const antes = aNumero(producto.stock_bodegas?.[bodegaId]);
    const bodegas = { ...producto.stock_bodegas, [bodegaId]: redondearUnidades(antes + unidades) };
    stock.stock_bodegas = bodegas;
    stock.stock_en_bodegas = sumarBodegas(bodegas);
  }
  return { stock, existencia: getWarehouseStock({ ...producto, ...stock }, bodegaId) };
}

/** Refuses to take more of a product than there is. */
export function exigirExistencias(producto: Producto, movimiento: MovimientoStock): void {
  const motivo = motivoSinExistencias(producto, movimiento);
  if (motivo) throw new RuleFailure(motivo);
}

/**
 * Why no more of a product can be taken than the warehouse holds, where its stock is watched; empty where it can. Goods
 * that come back are never refused, however low the stock is.
 */
export function motivoSinExistencias(producto: Producto, { bodegaId, unidades }: MovimientoStock): string {
  if (!vigilaExistencias(producto) || unidades >= 0) return "";
  const disponible = getWarehouseStock(producto, bodegaId);
  if (redondearUnidades(disponible + unidades) >= 0) return "";
  return `Stock insuficiente para "${producto.nombre || producto.sku || ""}". Disponible: ${enCifras(Math.max(0, disponible))}.`;
}
