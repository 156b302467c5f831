import { redondearUnidades } from "../numero";
import type { Producto } from "../productos/producto";
import { getWarehouseStock } from "./existencias";
import { moverStock } from "./movimiento";
import type { CambioInventario } from "./registros";

/**
 * A product with what was counted of it, by warehouse, and the entries of the journal that say so. Warehouses that were
 * not counted keep theirs.
 */
export function ajustarExistencias<Contado extends Producto & { sku: string }>(
  producto: Contado,
  contadas: Readonly<Record<string, number>>,
): { producto: Contado; movimientos: CambioInventario[] } {
  let ajustado = producto;
  const movimientos: CambioInventario[] = [];
  for (const [bodegaId, contada] of Object.entries(contadas)) {
    const unidades = redondearUnidades(contada - getWarehouseStock(ajustado, bodegaId));
    if (unidades === 0) continue;
    const { stock, existencia } = moverStock(ajustado, { bodegaId, unidades });
    ajustado = { ...ajustado, ...stock };
    movimientos.push({ sku: producto.sku, bodegaId, unidades, existencia });
  }
  return { producto: ajustado, movimientos };
}
