import { randomUUID } from "node:crypto";
import { encodeValue, type Fields, Timestamp } from "#domain/documents";
import { exigirExistencias, type MovimientoDeProducto, moverStock } from "#domain/inventario/movimiento";
import type { CambioInventario, OrigenMovimiento } from "#domain/inventario/registros";
import { aNumero } from "#domain/numero";
import { claveSku, type Producto } from "#domain/productos/producto";
import { comoRegistro } from "#domain/registro";
import type { Reader } from "../documents/transaction";
import type { Call } from "../functions/function";
import { buscarEntre } from "./buscarEntre";

export interface Existencia {
  sku: string;
  bodegaId: string;
  existencia: number;
}

interface Motivo {
  origen: OrigenMovimiento;
  /** The order or purchase invoice that moves the goods. */
  documentoId: string;
  /** What else is to be said of it. */
  motivo?: string;
  /** Of which movements there must be enough, where a product's stock is watched; of none unless said. */
  exigirExistencias?: (movimiento: MovimientoDeProducto) => boolean;
}

/** The products that exist among these, by SKU. Most stand under it, older ones only hold it. */
export async function leerProductos(
  reader: Reader,
  skus: Iterable<string>,
): Promise<Map<string, Producto & { id: string }>> {
  const claves = [...skus].map(claveSku).filter((sku) => sku !== "");
  const guardados = await reader.getMany("productos", claves);
  const productos = new Map([...guardados].map(([id, data]) => [id, comoRegistro<Producto>(id, data)]));
  const faltan = claves.filter((sku) => !productos.has(sku));
  for (const { id, data } of await buscarEntre(reader, "productos", "sku", faltan)) {
    const sku = claveSku(data.sku);
    if (!productos.has(sku)) productos.set(sku, comoRegistro<Producto>(id, data));
  }
  return productos;
}

/** The products with what that warehouse held of them at an earlier moment. */
export async function conExistenciasDeAntes<Conocido extends Producto>(
  reader: Reader,
  productos: ReadonlyMap<string, Conocido>,
  bodegaId: string,
  momento: number,
): Promise<Map<string, Conocido>> {
  const deEntonces = new Map(productos);
  const movidos = await reader.query({
    collection: "historial_cambios_inventario",
    filters: [
      { field: "sku", operator: "in", value: [...productos.keys()] },
      { field: "createdAt", operator: ">", value: encodeValue(Timestamp.fromMillis(momento)) },
    ],
  });
  for (const { data } of movidos) {
    const sku = claveSku(data.sku);
    const producto = deEntonces.get(sku);
    if (!producto || data.bodegaId !== bodegaId) continue;
    const { stock } = moverStock(producto, { bodegaId, unidades: -aNumero(data.unidades) });
    deEntonces.set(sku, { ...producto, ...stock });
  }
  return deEntonces;
}

/** The products of these SKUs as they are stored now, whole: devices take them over. */
export async function productosGuardados(
  reader: Reader,
  skus: Iterable<string>,
): Promise<{ id: string; data: Fields }[]> {
  const ids = [...(await leerProductos(reader, skus)).values()].map(({ id }) => id);
  return [...(await reader.getMany("productos", ids))].map(([id, data]) => ({ id, data }));
}

/**
 * Moves stock, enters each movement in the journal, and answers what the warehouses hold then. Products that are gone
 * from the catalogue have no stock.
 */
export async function moverInventario(
  call: Call,
  movimientos: readonly MovimientoDeProducto[],
  { origen, documentoId, motivo, exigirExistencias: exigir }: Motivo,
): Promise<Existencia[]> {
  const existencias: Existencia[] = [];
  const productos = await leerProductos(
    call,
    movimientos.map(({ sku }) => sku),
  );
  for (const movimiento of movimientos) {
    const { sku, bodegaId, unidades } = movimiento;
    const producto = productos.get(sku);
    if (!producto || unidades === 0) continue;
    if (exigir?.(movimiento)) exigirExistencias(producto, movimiento);
    const { stock, existencia } = moverStock(producto, movimiento);
    // Two movements of one product follow each other.
    productos.set(sku, { ...producto, ...stock });
    existencias.push({ sku, bodegaId, existencia });
    call.update("productos", producto.id, stock);
    call.create("historial_cambios_inventario", randomUUID(), {
      sku,
      bodegaId,
      unidades,
      existencia,
      origen,
      documentoId,
      ...(motivo !== undefined && { motivo }),
      usuario: call.actor.nombre,
      usuarioId: call.actor.userId,
    } satisfies CambioInventario);
  }
  return existencias;
}
