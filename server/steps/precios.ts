import {
  conPreciosAnteriores,
  type PreciosAnteriores,
  productoEn,
} from "#domain/productos/preciosAnteriores";
import type { Producto } from "#domain/productos/producto";
import type { Reader, Transaction } from "../documents/transaction";

type Productos = ReadonlyMap<string, Producto & { id: string }>;

/** Notes what products cost so far, whenever the company gives them other prices: sales agreed before may be on their way. */
export async function recordarPrecios(
  tx: Transaction,
  productos: readonly (Producto & { id: string })[],
): Promise<void> {
  const anteriores = await leerAnteriores(tx, productos);
  for (const { id, precios } of productos) {
    tx.set("productos_precios", id, conPreciosAnteriores(anteriores(id), precios, tx.now));
  }
}

/** The products at the prices of an earlier moment. */
export async function preciosDeAntes(
  reader: Reader,
  productos: Productos,
): Promise<(momento: number) => Productos> {
  const anteriores = await leerAnteriores(reader, [...productos.values()]);
  return (momento) =>
    new Map([...productos].map(([sku, uno]) => [sku, productoEn(uno, anteriores(uno.id), momento)]));
}

async function leerAnteriores(
  reader: Reader,
  productos: readonly { id: string }[],
): Promise<(id: string) => PreciosAnteriores> {
  const guardados = await reader.getMany(
    "productos_precios",
    productos.map(({ id }) => id),
  );
  return (id) => guardados.get(id) ?? { cambios: [] };
}
