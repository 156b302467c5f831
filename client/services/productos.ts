import { type DocumentRecord, versionOf } from "#domain/documents";
import { claveSku } from "#domain/productos/producto";
import { DOCUMENT_ID } from "#domain/protocol";
import { backendDb } from "../data";
import { mirror } from "./mirror";

/** As many values as one filter takes. */
const BLOCK = 30;

/** The stored products behind these SKUs. Most stand under their SKU, older ones only hold it. */
export async function resolverReferenciasProductos(
  skus: Iterable<string>,
): Promise<Map<string, DocumentRecord>> {
  const buscados = [...new Set([...skus].map(claveSku))].filter((sku) => sku !== "");
  const productos = new Map((await buscar(DOCUMENT_ID, buscados)).map((producto) => [producto.id, producto]));
  const faltantes = buscados.filter((sku) => !productos.has(sku));
  for (const producto of await buscar("sku", faltantes)) {
    const sku = claveSku(producto.data.sku);
    if (!productos.has(sku)) productos.set(sku, producto);
  }
  return productos;
}

async function buscar(field: string, values: readonly string[]): Promise<DocumentRecord[]> {
  const blocks = Array.from({ length: Math.ceil(values.length / BLOCK) }, (_, index) =>
    values.slice(index * BLOCK, (index + 1) * BLOCK),
  );
  const found = await Promise.all(
    blocks.map((value) =>
      backendDb.query({ collection: "productos", filters: [{ field, operator: "in", value }] }),
    ),
  );
  return found.flat();
}

/** Shows the stock that an order has just moved, without waiting for its change events. */
export async function refrescarProductosLocales(skus: Iterable<string>): Promise<void> {
  const productos = await resolverReferenciasProductos(skus);
  await Promise.all(
    [...productos.values()].map(({ id, data }) =>
      mirror("productos", id, { ...data, id }, { merge: false, versionMillis: versionOf(data) }),
    ),
  );
}
