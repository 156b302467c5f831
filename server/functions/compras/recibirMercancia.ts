import type { FacturaCompra } from "#domain/compras/facturaCompra";
import type { MovimientoCompra } from "#domain/compras/guardado";
import { bodegasAsignadas } from "#domain/inventario/existencias";
import type { BodegaConId } from "#domain/inventario/funciones";
import type { Bodega } from "#domain/inventario/registros";
import { aNumero, enCifras } from "#domain/numero";
import { claveSku } from "#domain/productos/producto";
import { comoRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";
import { leerProductos, moverInventario } from "../../steps/inventario";
import type { Call } from "../function";

/** Puts the goods of a purchase into its warehouse, or takes them back. Answers the warehouses that changed. */
export async function recibirMercancia(
  call: Call,
  movimientos: readonly MovimientoCompra[],
  { id, numeroFactura }: FacturaCompra & { id: string },
): Promise<{ bodegas: BodegaConId[]; advertencias: string[] }> {
  await asignarBodegas(call, movimientos);
  const existencias = await moverInventario(call, movimientos, {
    origen: "COMPRA",
    documentoId: id,
    // The invoice may be deleted, and its goods have moved all the same.
    ...(numeroFactura && { motivo: numeroFactura }),
    // What was sold already can't be taken back, but the invoice may still be wrong: the office is told.
    exigirExistencias: false,
  });
  const ids = new Set(movimientos.map(({ bodegaId }) => bodegaId));
  for (const [id, bodega] of await call.getMany("inventario_bodegas", ids)) {
    call.update("inventario_bodegas", id, { revision: aNumero(bodega.revision) + 1 });
  }
  const bodegas = await call.getMany("inventario_bodegas", ids);
  const faltantes = existencias.filter(({ existencia }) => existencia < 0);
  const productos = await leerProductos(
    call,
    faltantes.map(({ sku }) => sku),
  );
  const advertencias = faltantes.map(({ sku, bodegaId, existencia }) => {
    const bodega = aTexto(bodegas.get(bodegaId)?.nombre) || bodegaId;
    const nombre = productos.get(claveSku(sku))?.nombre || sku;
    return `"${nombre}" queda con ${enCifras(existencia)} unidades en ${bodega}: ya se vendió parte de esta compra.`;
  });
  return { bodegas: [...bodegas].map(([id, data]) => comoRegistro<Bodega>(id, data)), advertencias };
}

/** A product belongs to every warehouse that has received it. */
async function asignarBodegas(call: Call, movimientos: readonly MovimientoCompra[]): Promise<void> {
  for (const { sku, bodegaId, unidades } of movimientos) {
    const producto = (await leerProductos(call, [sku])).get(sku);
    if (!producto || unidades < 0 || bodegasAsignadas(producto).includes(bodegaId)) continue;
    call.update("productos", producto.id, { bodegas_asignadas: [...bodegasAsignadas(producto), bodegaId] });
  }
}
