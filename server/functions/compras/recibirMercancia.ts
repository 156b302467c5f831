import type { FacturaCompra } from "#domain/compras/facturaCompra";
import type { MovimientoCompra } from "#domain/compras/guardado";
import { bodegasAsignadas } from "#domain/inventario/existencias";
import type { BodegaConId } from "#domain/inventario/funciones";
import { BODEGA_PRINCIPAL, type Bodega } from "#domain/inventario/registros";
import { aNumero, enCifras } from "#domain/numero";
import { claveSku } from "#domain/productos/producto";
import { comoRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";
import { type Existencia, leerProductos, moverInventario } from "../../steps/inventario";
import type { Call } from "../function";

/** Puts the goods of a purchase into its warehouse, or takes them back. Answers the warehouses that changed. */
export async function recibirMercancia(
  call: Call,
  movimientos: readonly MovimientoCompra[],
  { id, numeroFactura }: FacturaCompra & { id: string },
): Promise<{ bodegas: BodegaConId[]; advertencias: string[] }> {
  await asignarBodegas(call, movimientos);
  // Also where there isn't enough: a wrong invoice is put right although its goods were sold, and the office is told.
  const existencias = await moverInventario(call, movimientos, {
    origen: "COMPRA",
    documentoId: id,
    // The invoice may be deleted, and its goods have moved all the same.
    ...(numeroFactura && { motivo: numeroFactura }),
  });
  await retirarDeBodegas(call, id, existencias);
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

/** What only this purchase ever brought to a warehouse, and has taken back, was never carried there: its till would offer it. */
async function retirarDeBodegas(
  call: Call,
  compraId: string,
  existencias: readonly Existencia[],
): Promise<void> {
  for (const { sku, bodegaId, existencia } of existencias) {
    if (existencia !== 0 || bodegaId === BODEGA_PRINCIPAL) continue;
    const producto = (await leerProductos(call, [sku])).get(sku);
    if (!producto || (await seMovioPorOtro(call, { sku, bodegaId }, compraId))) continue;
    const { [bodegaId]: _vacia, ...stock_bodegas } = producto.stock_bodegas ?? {};
    const bodegas_asignadas = bodegasAsignadas(producto).filter((asignada) => asignada !== bodegaId);
    call.update("productos", producto.id, { stock_bodegas, bodegas_asignadas });
  }
}

async function seMovioPorOtro(
  call: Call,
  { sku, bodegaId }: Pick<Existencia, "sku" | "bodegaId">,
  documentoId: string,
): Promise<boolean> {
  for (const operator of ["<", ">"] as const) {
    const movidos = await call.query({
      collection: "historial_cambios_inventario",
      filters: [
        { field: "sku", operator: "==", value: sku },
        { field: "bodegaId", operator: "==", value: bodegaId },
        { field: "documentoId", operator, value: documentoId },
      ],
      limit: 1,
    });
    if (movidos.length > 0) return true;
  }
  return false;
}
